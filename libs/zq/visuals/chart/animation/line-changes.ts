/*
 * Animates a line or an area from its state before a data change to its state after it. Old and
 * new points are matched by group, the shape is set back to the old places, and the parameters
 * read before and after that step are the two ends of the animation. Lines that are not too long
 * also get indicators for their changes while it plays.
 */
import { Playable } from 'zqs/zqlumo-toolkit';
import ZqMap from 'zqs/zqmap';
import { LumoChartCoord } from '../shapes/coord';
import type { LumoChartLineArea } from '../shapes/line-area';
import { animateParams } from '../shapes/shape-animations';
import { LumoChartDataChangeHandler } from './change-handlers';
import { createIndicator, MAX_INDICATORS } from './change-indicators';

/** Lets each point of a line or an area move from where it was. New points come out of their neighbours. */
export class LineChangeHandler extends LumoChartDataChangeHandler<LumoChartLineArea> {
  protected override createUpdateAnim(oldShape: LumoChartLineArea, oldHandler: LineChangeHandler): Playable {
    const { _shape: shape, _updateDuration: duration } = this;
    // Kept from before the filtered points are dropped, because the shape gets its full list back
    // once the animation ends.
    const [coords, baseCoords] = [shape.getCoords(), shape.getBaseCoords()];
    shape.dropFilteredCoords();

    // The end has to be read before setCoords moves the shape to its start, as getAnimParams
    // follows the current points.
    const [drawn, end] = [shape.getCoords(), shape.getAnimParams()];
    const start = placeCoords(drawn, oldShape.getCoords());
    // An old shape without base points had a level base, so one is made at its baseline for the
    // new base to start from.
    const oldBase = oldShape.getBaseCoords() ?? makeFlat(oldShape.getCoords(), oldShape.getBaseline());
    const drawnBase = shape.getBaseCoords();
    shape.setCoords(start, drawnBase && placeCoords(drawnBase, oldBase));
    const animation = animateParams(shape, duration, shape.getAnimParams(), end);
    if (!shape.isArea() && drawn.length <= MAX_INDICATORS) this.#markChanges(drawn, oldHandler, animation);
    Playable.appendOnEnd(animation, () => shape.setCoords(coords, baseCoords));
    return animation;
  }

  #markChanges(coords: readonly LumoChartCoord[], oldHandler: LineChangeHandler, animation: Playable): void {
    const { _shape: line } = this;
    const oldCoords = oldHandler._shape.getCoords();
    const oldIndices = new ZqMap(oldCoords.map(({ group, groupIndex }) => [group, groupIndex]));
    for (const { group, groupIndex } of coords) {
      // A group that the old line lacked is passed on as index -1. Null means that the point gets
      // no indicator.
      const isUp = this.compareTo(oldHandler, groupIndex, oldIndices.get(group) ?? -1);
      if (isUp !== null) line.addIndicator(groupIndex, createIndicator(line, isUp, animation), isUp);
    }
    Playable.appendOnEnd(animation, () => line._indicatorMap.clear());
  }
}

function makeFlat(coords: readonly LumoChartCoord[], y: number): LumoChartCoord[] {
  return coords.map(({ x, groupIndex, group }) => new LumoChartCoord(x, y, y, groupIndex, group));
}

/** Where the points of a shape come from. Missing ones are missing from the start. */
function placeCoords(
  coords: readonly LumoChartCoord[],
  oldCoords: readonly LumoChartCoord[],
): LumoChartCoord[] {
  const drawn = oldCoords.filter(({ x, filtered }) => x !== null && !filtered);
  const byGroup = new ZqMap(drawn.map((coord) => [coord.group, coord]));
  let previous: LumoChartCoord | undefined;
  return coords.map((coord) => {
    if (coord.x === null) return coord;
    // With old groups A and B and new ones A, N and B, the point N starts where A was. A new point
    // ahead of all known ones starts at the first drawn old point.
    previous = byGroup.get(coord.group) ?? previous ?? drawn[0];
    if (!previous) return coord;
    const { x, y1, y2 } = previous;
    return new LumoChartCoord(x, y1, y2, coord.groupIndex, coord.group);
  });
}
