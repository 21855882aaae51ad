import { Component, createRef, type VNode } from 'preact';
import { clamp } from 'zqs/zqcore-base';
import { Collection } from './collection';
import { type DataState, findIndex, getItem, type Item, type Range } from './data-state';
import {
  getElementTopBottom,
  getViewportRange,
  getVirtualizedRangeExtractor,
  type RangeExtractor,
  scrollToVisible,
} from './virtual-range';

export { getVirtualizedRangeExtractor } from './virtual-range';

export const PLACEHOLDER_STYLE_CLASS = 'zq-collection-placeholder';
/** Pixels for each row, as long as none has been measured. */
const DEFAULT_PLACEHOLDER_SIZE = 48;
/** No row has one of these. */
const PLACEHOLDER_KEYS = {
  topPlaceholder: Symbol('top'),
  middlePlaceholder: Symbol('middle'),
  bottomPlaceholder: Symbol('bottom'),
};

const DEFAULT_FETCH_SIZE = 25;
const DEFAULT_OVERSCAN = 8;
/** How often to render again at once when rows turn out lower than they were thought to be. */
const MOST_CORRECTIONS = 3;

/** Stands in for the rows from one index up to, but not with, another. */
export interface PlaceholderContext {
  fromIndex: number;
  toIndex: number;
  which: keyof typeof PLACEHOLDER_KEYS;
  /** 0 as long as no row has been measured. */
  estimateItemSize: number;
}

interface PlaceholderProps {
  context: PlaceholderContext;
  /** Pixels, in place of the estimate. */
  placeholderHeight?(context: PlaceholderContext): number;
}

export function Placeholder({ context, placeholderHeight }: PlaceholderProps) {
  const { fromIndex, toIndex, which, estimateItemSize } = context;
  const estimated = Math.max(0, toIndex - fromIndex) * (estimateItemSize || DEFAULT_PLACEHOLDER_SIZE);
  const height = placeholderHeight?.(context) ?? estimated;
  return (
    <div
      key={PLACEHOLDER_KEYS[which]}
      class={PLACEHOLDER_STYLE_CLASS}
      style={{ height: `${height}px`, display: height === 0 ? 'none' : undefined }}
    />
  );
}

export interface VirtualizedRowContext<K, D> {
  index: number;
  /** Absent for a row that is still to come. */
  data: Item<K, D> | undefined;
  /** How high such a row is to be, in pixels. */
  estimateItemSize: number;
}

export interface VirtualizedCollectionProps<K, D> {
  data: DataState<K, D>;
  /** Renders a row as one element with a key. */
  children(context: VirtualizedRowContext<K, D>): VNode;
  /** Without it all rows show that are held. Default: true. */
  isVirtualized?: boolean;
  /** How many rows to render beyond those that can be seen, on each side. Default: 8. */
  overscan?: number;
  rangeExtractor?: RangeExtractor;
  /** A row that stays while others are scrolled out of the page, such as the one that the user works in. */
  keptIndex?: number;
  placeholderHeight?: PlaceholderProps['placeholderHeight'];
  /** Asks for rows that are to show and aren't held. */
  onLoadRange?(range: Range): void;
}

interface State {
  range: Range;
  /** The mean height of the rendered rows in pixels; 0 before there are any. */
  itemSize: number;
}

/** A row in the page, and how far it is from the top of the window. */
interface Anchor {
  row: Element;
  top: number;
}

/** A row by its index, or what stands for several. */
type Entry = number | PlaceholderContext;

const getEnd = ({ offset, count }: Range) => offset + count;

function contains(range: Range, part: Range, size: number): boolean {
  return range.offset <= part.offset && getEnd(range) >= Math.min(getEnd(part), size);
}

/** The element that scrolls the content of another one, or the page's. */
function findScroller(root: Element): Element {
  for (let element: Element | null = root; element; element = element.parentElement) {
    const isFull = element.scrollHeight > element.clientHeight;
    if (isFull && /auto|scroll/.test(getComputedStyle(element).overflowY)) return element;
  }
  return document.documentElement;
}

const initialRange = getVirtualizedRangeExtractor(DEFAULT_FETCH_SIZE);

/**
 * Renders only the rows near the viewport. What it does for a scroll step depends neither on the number of rows nor on
 * the place. The rows that the user looks at stay where they are while others change, come or go.
 */
export class VirtualizedCollection<K, D> extends Component<VirtualizedCollectionProps<K, D>, State> {
  override state: State = { range: initialRange({}), itemSize: 0 };

  readonly #root = createRef<HTMLDivElement>();
  readonly #observer = new ResizeObserver(() => {
    // What had room for all rows may scroll now.
    this.#scroller = undefined;
    this.#follow();
  });
  #entries: Entry[] = [];
  #scroller?: Element;
  /** The row that is to be scrolled to, once it is there. */
  #revealed?: number;
  /** The row that was scrolled to since the last update began. */
  #shown?: number;
  #corrections = 0;
  /** Where the last update was to leave a row. Browsers scroll by whole pixels only, which would add up. */
  #anchor?: Anchor;
  /** What was asked for last, and what was held then. */
  #asked?: { range: Range; held: Range };

  override componentDidMount(): void {
    const root = this.#root.current!;
    this.#observer.observe(root);
    // In the capture phase, since scrolling doesn't bubble. Whatever scrolls around the rows moves them.
    document.addEventListener('scroll', this.#handleScroll, { capture: true, passive: true });
    addEventListener('resize', this.#follow);
    this.#follow();
  }

  override componentWillUnmount(): void {
    this.#observer.disconnect();
    document.removeEventListener('scroll', this.#handleScroll, { capture: true });
    removeEventListener('resize', this.#follow);
  }

  /** Rows may have come or gone before those that the user looks at. */
  override componentWillReceiveProps({ data }: VirtualizedCollectionProps<K, D>): void {
    const { range } = this.state;
    if (data === this.props.data || !this.#root.current || this.#isTopInSight()) return;
    const index = this.getFirstVisibleIndex();
    const item = getItem(this.props.data, index);
    const newIndex = item ? findIndex(data, item.metadata.key, index) : -1;
    if (newIndex === -1 || newIndex === index) return;
    this.setState({ range: { ...range, offset: Math.max(0, range.offset + newIndex - index) } });
  }

  /**
   * The rows in sight with their places, first the one that the user works in. The first of them that is still there
   * afterwards stays where it is.
   */
  override getSnapshotBeforeUpdate({ data }: VirtualizedCollectionProps<K, D>) {
    this.#shown = undefined;
    const rows = this.#getVisibleRows();
    const workplace = rows.find((row) => row.contains(document.activeElement));
    // Whoever only looks at the top wants to see what comes there.
    if (!workplace && this.#isTopInSight()) return [];
    const candidates = workplace ? [workplace, ...rows] : rows;
    return candidates.slice(0, data === this.props.data ? 1 : undefined).map((row) => {
      const { top } = row.getBoundingClientRect();
      const isWhereItWas = row === this.#anchor?.row && Math.abs(top - this.#anchor.top) < 1;
      return { row, top: isWhereItWas ? this.#anchor!.top : top };
    });
  }

  override componentDidUpdate(
    { data }: VirtualizedCollectionProps<K, D>,
    _: State,
    rowsBefore: Anchor[],
  ): void {
    this.#anchor = rowsBefore.find(({ row }) => row.isConnected);
    const shift = this.#anchor ? this.#anchor.row.getBoundingClientRect().top - this.#anchor.top : 0;
    if (Math.abs(shift) >= 1) this.#getScroller().scrollTop += shift;
    // The list has scrolled to its current row before this, which is undone now.
    if (this.#shown !== undefined) this.reveal(this.#shown);
    if (this.#revealed !== undefined) {
      const revealed = this.#revealed;
      this.#revealed = undefined;
      // By now it is rendered, or isn't there at all.
      if (this.getRow(revealed)) this.reveal(revealed);
    } else {
      if (data !== this.props.data) this.#corrections = 0;
      if (this.#corrections++ < MOST_CORRECTIONS) this.#update();
    }
    this.#requestRows();
  }

  override render({ data, children, placeholderHeight }: VirtualizedCollectionProps<K, D>, state: State) {
    const estimateItemSize = state.itemSize || DEFAULT_PLACEHOLDER_SIZE;
    this.#entries = this.#divideRows();
    return (
      <div ref={this.#root} role="presentation" style={{ overflowAnchor: 'none' }}>
        <Collection items={this.#entries}>
          {({ data: entry }) =>
            typeof entry === 'number'
              ? children({ index: entry, data: getItem(data, entry), estimateItemSize })
              : Placeholder({ context: entry, placeholderHeight })
          }
        </Collection>
      </div>
    );
  }

  /**
   * Scrolls as little as shows the row.
   * @param mayMovePage whether to scroll the whole page too, where nothing else scrolls around the rows
   */
  reveal(index: number, mayMovePage = true): void {
    if (!mayMovePage && this.#getScroller() === document.documentElement) return;
    const row = this.getRow(index);
    if (row) {
      this.#shown = index;
      scrollToVisible(row, this.#getScroller());
      return;
    }
    this.#revealed = index;
    const { count } = this.state.range;
    this.setState({ range: { offset: Math.max(0, index - Math.floor(count / 2)), count } });
  }

  /** The element of a row that is rendered. */
  getRow(index: number): HTMLElement | undefined {
    return this.#root.current?.children[this.#entries.indexOf(index)] as HTMLElement | undefined;
  }

  getFirstVisibleIndex(): number {
    const [first] = this.#getVisibleRows();
    const place = first ? Array.prototype.indexOf.call(this.#root.current!.children, first) : -1;
    const entry = this.#entries[place];
    return typeof entry === 'number' ? entry : 0;
  }

  /** How many rows fit into the viewport. */
  getPageSize(): number {
    const { top, bottom } = getElementTopBottom(this.#getScroller());
    return Math.max(1, Math.floor((bottom - top) / (this.state.itemSize || DEFAULT_PLACEHOLDER_SIZE)) - 1);
  }

  /** With one more where nobody knows whether rows follow, so that it is asked for. */
  #getSize(): number {
    const { totalSize, sizePrecision } = this.props.data;
    return sizePrecision === 'atLeast' ? totalSize + 1 : totalSize;
  }

  #getRange(): Range {
    const { data, isVirtualized = true } = this.props;
    if (!isVirtualized) return { offset: data.offset, count: data.data.length };
    const { offset, count } = this.state.range;
    const size = this.#getSize();
    const start = clamp(offset, 0, size - count);
    return { offset: start, count: Math.min(count, size - start) };
  }

  #divideRows(): Entry[] {
    const { isVirtualized = true, keptIndex = -1 } = this.props;
    const range = this.#getRange();
    const indexes = Array.from({ length: range.count }, (_, place) => range.offset + place);
    if (!isVirtualized) return indexes;
    const size = this.#getSize();
    if (keptIndex >= 0 && keptIndex < range.offset) indexes.unshift(keptIndex);
    if (keptIndex >= getEnd(range) && keptIndex < size) indexes.push(keptIndex);

    const entries: Entry[] = [];
    const skip = (which: PlaceholderContext['which'], fromIndex: number, toIndex: number) =>
      entries.push({ which, fromIndex, toIndex, estimateItemSize: this.state.itemSize });
    let next = indexes[0] ?? 0;
    skip('topPlaceholder', 0, next);
    for (const index of indexes) {
      if (index > next) skip('middlePlaceholder', next, index);
      entries.push(index);
      next = index + 1;
    }
    skip('bottomPlaceholder', next, size);
    return entries;
  }

  readonly #handleScroll = ({ target }: Event): void => {
    if (!(target instanceof Node && target.contains(this.#root.current))) return;
    if (target !== this.#scroller) this.#scroller = undefined;
    this.#follow();
  };

  /** Renders other rows when the viewport has moved or changed its size. */
  readonly #follow = (): void => {
    this.#corrections = 0;
    this.#update();
    this.#requestRows();
  };

  #update(): void {
    const { isVirtualized = true, overscan = DEFAULT_OVERSCAN, rangeExtractor = initialRange } = this.props;
    if (!isVirtualized) return;
    const itemSize = this.#measureRows() || this.state.itemSize;
    // Nothing is there yet, or it is hidden.
    if (!itemSize) return;
    const getRange = (further: number) =>
      getViewportRange(this.#getScroller(), this.#root.current, further, rangeExtractor, itemSize)!;
    // A range serves until the viewport comes near its end, so that most steps render nothing.
    const isEnough = contains(this.#getRange(), getRange(Math.floor(overscan / 2)), this.#getSize());
    if (isEnough && this.state.itemSize) return;
    this.setState({ range: getRange(overscan), itemSize });
  }

  /** The mean height of the rows that are rendered for the viewport. */
  #measureRows(): number {
    const { offset, count } = this.#getRange();
    const [first, last] = [this.getRow(offset), this.getRow(offset + count - 1)];
    return first && last
      ? (last.getBoundingClientRect().bottom - first.getBoundingClientRect().top) / count
      : 0;
  }

  #requestRows(): void {
    const { data, isVirtualized = true, onLoadRange } = this.props;
    const range = this.#getRange();
    const held = { offset: data.offset, count: data.data.length };
    if (!onLoadRange || !isVirtualized || contains(held, range, this.#getSize())) return;
    // In blocks, so that the next steps need no others.
    const offset = Math.floor(range.offset / DEFAULT_FETCH_SIZE) * DEFAULT_FETCH_SIZE;
    const end = Math.ceil(getEnd(range) / DEFAULT_FETCH_SIZE) * DEFAULT_FETCH_SIZE;
    const asked = { offset, count: end - offset };
    // Rows may change all the time while others are on their way.
    const isAnswered = this.#asked?.held.offset !== held.offset || this.#asked.held.count !== held.count;
    if (!isAnswered && contains(this.#asked!.range, asked, end)) return;
    this.#asked = { range: asked, held };
    onLoadRange(asked);
  }

  #getScroller(): Element {
    this.#scroller ??= findScroller(this.#root.current!);
    return this.#scroller;
  }

  #isTopInSight(): boolean {
    const { top } = getElementTopBottom(this.#getScroller());
    return this.#root.current!.getBoundingClientRect().top >= top;
  }

  #getVisibleRows(): Element[] {
    const { top, bottom } = getElementTopBottom(this.#getScroller());
    return Array.from(this.#root.current?.children ?? []).filter((row) => {
      if (row.classList.contains(PLACEHOLDER_STYLE_CLASS)) return false;
      const box = row.getBoundingClientRect();
      return box.bottom > top && box.top < bottom;
    });
  }
}
