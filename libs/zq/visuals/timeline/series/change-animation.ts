import {
  AnimFadeIn,
  AnimFadeOut,
  AnimMoveTo,
  type Displayable,
  ParallelPlayable,
  type Playable,
  Point,
  SequentialPlayable,
} from 'zqs/zqlumo-toolkit';
import type { LumoTimelineSeriesNode } from '../items/series-node';
import { LumoTimelineStyleUtils as Styles } from '../styles';
import type { Timeline } from '../timeline';

/** What new data has done to the items of a series. */
export interface SeriesChanges {
  /** The bubbles of items that are gone. */
  removed: Displayable[];
  /** Items that stay, with the places that they had. */
  kept: { item: LumoTimelineSeriesNode; before: Point }[];
  added: LumoTimelineSeriesNode[];
}

function getPlace(displayable: Displayable): Point {
  return new Point(displayable.getTranslateX(), displayable.getTranslateY());
}

/**
 * Leads from the last drawing to the new one, which stands already: first goes what is gone, then others move, and then
 * the rest appears. Nothing where there is nothing to see.
 */
export function animateChanges(timeline: Timeline, changes: readonly SeriesChanges[]): Playable | null {
  const context = timeline.getCtx();
  const seconds = Styles.getAnimationDuration(timeline.getOptions());
  const removed = changes.flatMap((change) => change.removed);
  const moved = changes
    .flatMap(({ kept }) => kept)
    .flatMap(({ item, before }) => {
      if (!item.bubble) return [];
      const after = getPlace(item.bubble);
      return after.x === before.x && after.y === before.y
        ? []
        : [{ item, bubble: item.bubble, before, after }];
    });
  // Lines and bars don't stretch. They come back when their items have arrived.
  const following = moved.flatMap(({ item }) => [item.feeler, item.bar]);
  const added = changes
    .flatMap((change) => change.added)
    .flatMap((item) => [item.bubble, item.feeler, item.bar]);
  const appearing = [...following, ...added].filter((drawn) => drawn !== null);
  if (removed.length + moved.length + appearing.length === 0) return null;
  for (const { bubble, before } of moved) bubble.setTranslate(before.x, before.y);
  const moves = moved.map(({ bubble, after }) => new AnimMoveTo(context, bubble, after, seconds));
  return new SequentialPlayable(
    context,
    removed.length > 0 ? new AnimFadeOut(context, removed, seconds) : null,
    moves.length > 0 ? new ParallelPlayable(context, moves) : null,
    appearing.length > 0 ? new AnimFadeIn(context, appearing, seconds) : null,
  );
}
