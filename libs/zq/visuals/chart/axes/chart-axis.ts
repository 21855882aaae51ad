import { LumoAxis } from '../../axis/axis';
import type { LumoAxisInfo } from '../../axis/axis-info';
import type { AxisPosition } from '../../axis/axis-options';

/**
 * An axis of a chart. It speaks of places in the plot area, which is as long as the axis without the room that its
 * labels need beyond its ends. Values are indexes on a category axis and milliseconds on a time axis.
 */
export class LumoChartAxis extends LumoAxis {
  /** From a place along the axis to one in the plot area. Tenths of a pixel keep the drawing small and without gaps. */
  axisToPlotArea(coord: number | null): number | null {
    if (coord === null || this.getPosition() === 'tangential') return coord;
    return Math.round((coord - this.getLeftOverflow()) * 10) / 10;
  }

  plotAreaToAxis(coord: number | null): number | null {
    if (coord === null || this.getPosition() === 'tangential') return coord;
    return coord + this.getLeftOverflow();
  }

  // Places and values

  /** Null for a value that isn't to be seen. */
  getCoordAt(value: number | null): number | null {
    return this.axisToPlotArea(this.#info.getCoordAt(value));
  }

  /** For a value that isn't to be seen the end that is nearest to it. */
  getBoundedCoordAt(value: number | null): number | null {
    return this.axisToPlotArea(this.#info.getBoundedCoordAt(value));
  }

  /** Also beyond the ends of the axis. */
  getUnboundedCoordAt(value: number | null): number | null {
    return this.axisToPlotArea(this.#info.getUnboundedCoordAt(value));
  }

  /** Null beyond the ends of the axis. */
  getValAt(coord: number | null): number | null {
    return this.#info.getValAt(this.plotAreaToAxis(coord));
  }

  getUnboundedValAt(coord: number | null): number | null {
    return this.#info.getUnboundedValAt(this.plotAreaToAxis(coord));
  }

  getUnboundedLinearValAt(coord: number | null): number | null {
    return this.actualToLinear(this.getUnboundedValAt(coord));
  }

  /** Linear values grow evenly along the axis, such as the powers of ten on a logarithmic one. */
  actualToLinear(value: number | null): number | null {
    return this.#info.actualToLinear(value);
  }

  linearToActual(value: number | null): number | null {
    return this.#info.linearToActual(value);
  }

  /** Where bars and areas begin. */
  getBaselineCoord(): number | null {
    return this.axisToPlotArea(this.#info.getBaselineCoord());
  }

  /** Where the gridlines of the ticks are in the plot area. */
  getMajorTickCoords(): number[] {
    return this.#info.getMajorTickCoords().map((coord) => this.axisToPlotArea(coord)!);
  }

  getMinorTickCoords(): number[] {
    return this.#info.getMinorTickCoords().map((coord) => this.axisToPlotArea(coord)!);
  }

  // Ranges

  getLinearViewportMin(): number {
    return this.#info.getLinearViewportMin();
  }

  getLinearViewportMax(): number {
    return this.#info.getLinearViewportMax();
  }

  getLinearGlobalMin(): number {
    return this.#info.getLinearGlobalMin();
  }

  getLinearGlobalMax(): number {
    return this.#info.getLinearGlobalMax();
  }

  /** Whether all of the axis is to be seen. */
  isFullViewport(): boolean {
    return (
      this.getLinearViewportMin() === this.getLinearGlobalMin() &&
      this.getLinearViewportMax() === this.getLinearGlobalMax()
    );
  }

  // The axis itself

  isGroupAxis(): boolean {
    return this.#info.isGroupAxis();
  }

  getPosition(): AxisPosition {
    return this.Options.position;
  }

  /** How far labels reach beyond the left end of the axis, in pixels. The plot area is that much shorter. */
  getLeftOverflow(): number {
    return this.#info.getLeftOverflow();
  }

  getRightOverflow(): number {
    return this.#info.getRightOverflow();
  }

  /** The ends of the axis in the plot area: the lesser and the greater coordinate. */
  getMinCoord(): number {
    return this.axisToPlotArea(Math.min(this.#info.getStartCoord(), this.#info.getEndCoord()))!;
  }

  getMaxCoord(): number {
    return this.axisToPlotArea(Math.max(this.#info.getStartCoord(), this.#info.getEndCoord()))!;
  }

  /** An axis of a chart has been measured or drawn before anybody asks it for a place. */
  get #info(): LumoAxisInfo {
    return this.getInfo()!;
  }
}
