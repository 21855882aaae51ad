import { KeyUtils } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { KeySet } from 'zqs/zqkeyset';
import type { ItemPosition } from './place-keeper';

/** How a collection reads its rows, and where it is scrolled to. */
export interface ReadingProps {
  data?: DataProvider | null;
  expanded?: KeySet;
  scrollPolicy?: ScrollPolicy;
  scrollPolicyOptions?: { fetchSize?: number; maxCount?: number; scroller?: string | Element | null };
  scrollPosition?: ItemPosition;
  onScrollPositionChanged?(position: ItemPosition): void;
}

type ScrollPolicy = 'loadMoreOnScroll' | 'loadAll';
const POLICIES: ScrollPolicy[] = ['loadMoreOnScroll', 'loadAll'];
const NUMBER = { type: 'number' } as const;

/** The metadata of the properties that say how rows are read. */
export const SCROLL_POLICY_METADATA = {
  scrollPolicy: { type: 'string', enumValues: POLICIES },
  scrollPolicyOptions: {
    type: 'object',
    properties: { fetchSize: NUMBER, maxCount: NUMBER, scroller: { type: 'string|object' } },
  },
} as const;

/**
 * Whether other props need rendering. What the collection itself has told of its position doesn't.
 * @param reported that position
 */
export function needRendering<P extends ReadingProps>(props: P, next: P, reported?: object): boolean {
  if (!KeyUtils.equals(next.scrollPosition, reported)) return true;
  const names = Object.keys({ ...props, ...next }) as (keyof P)[];
  return names.some((name) => name !== 'scrollPosition' && next[name] !== props[name]);
}

/** Whether the rows still come from the same place, in the same way. */
export function haveSameSource(props: ReadingProps, previous: ReadingProps): boolean {
  return (
    props.data === previous.data &&
    props.scrollPolicy === previous.scrollPolicy &&
    KeyUtils.equals(props.scrollPolicyOptions, previous.scrollPolicyOptions)
  );
}
