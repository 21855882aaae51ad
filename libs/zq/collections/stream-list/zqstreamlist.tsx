/** `zq-stream-list`: an endless stream of rows, or of groups that open. */
import { Component, createRef } from 'preact';
import { fadeOut } from 'zqs/zqanimation';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { findElementAt } from 'zqs/zqscroller';
import { Translations } from 'zqs/zqtranslation';
import {
  CollectionReading,
  FailureNotice,
  getItemKey,
  type ItemPosition,
  type ReadRow,
} from 'zqs/zqvcollection';
import { customElement, type MovableComponent, type ObservedGlobalProps, Root } from 'zqs/zqvcomponent';
import { StreamFocus } from './stream-focus';
import { GROUP_CLASS, ITEM_CLASS, Items, MoreSkeletons, Skeletons } from './stream-items';
import { STREAM_LIST_METADATA, type StreamListProps } from './stream-list-props';

export type { StreamGroup, StreamListProps, StreamScrollPosition } from './stream-list-props';

type Props = StreamListProps & ObservedGlobalProps<'aria-label' | 'aria-labelledby'>;

interface State {
  /** Skeletons that stand for the first rows; 0 while nothing is late. */
  skeletonCount: number;
}

@customElement('zq-stream-list')
export class StreamList extends Component<Props, State> implements MovableComponent {
  static override defaultProps = {
    data: null,
    expanded: new KeySetImpl(),
    scrollPolicy: 'loadMoreOnScroll',
    scrollPolicyOptions: {},
    scrollPosition: {},
  } satisfies StreamListProps;
  static _metadata = STREAM_LIST_METADATA;

  override state: State = { skeletonCount: 0 };
  readonly #root = createRef<HTMLElement>();
  readonly #list = createRef<HTMLDivElement>();
  /**
   * Field initialisers run from top to bottom, so `#root` and `#list` have to stand above this
   * one, which reads both. The arrow functions run later, when the elements are there.
   */
  readonly #reading = new CollectionReading(this, {
    root: this.#root,
    content: this.#list,
    getRoomOptions: (scroller) => this.#getRoomOptions(scroller),
    // One skeleton is enough to begin with: once it is rendered, `#fitSkeletons` measures it and
    // raises the count.
    showLate: () => this.setState({ skeletonCount: 1 }),
    // Keys that are refused are taken out of what was asked for last, not just out of the props,
    // so that other toggles still waiting for an answer are kept.
    refuseExpanded: (keys) => this.props.onExpandedChanged?.(this.#getExpanded().delete(keys)),
    findTopItem: (scroller) => this.#findTopItem(scroller),
    getItemTop: (item, scroller) => this.#getItemTop(item, scroller),
  });
  readonly #resizeObserver = new ResizeObserver(() => this.#reading.followPlaces());
  /** What the user has asked for, until the page answers with its props. */
  #asked?: KeySet;
  /** Ends the busy state of skeletons that leave. */
  #endLeaving?: () => void;

  override componentDidMount(): void {
    this.#reading.start(new StreamFocus(this.#list.current!, (key) => this.#toggle(key)));
    this.#resizeObserver.observe(this.#root.current!);
  }

  /**
   * Every `setState` makes a new state object, even with nothing in it, so comparing identities
   * lets the empty one in `#toggle` through.
   */
  override shouldComponentUpdate(next: Props, nextState: State): boolean {
    return nextState !== this.state || this.#reading.needsRendering(next);
  }

  /**
   * Runs before the DOM changes, the last moment at which the old places can be measured.
   * `componentDidUpdate` reads no snapshot, hence null.
   */
  override getSnapshotBeforeUpdate(): null {
    this.#reading.foresee();
    return null;
  }

  override componentDidUpdate(previous: Props): void {
    const reading = this.#reading;
    // Any update counts as the page's answer. From here on the props alone say which groups are
    // open.
    this.#asked = undefined;
    // When this is true, the steps below are left out, since they deal with rows and skeletons of
    // a reading that goes on. Only a list that scrolls by itself goes back to the top; an outer
    // scroller stays where it is.
    if (reading.followProps(previous)) {
      const root = this.#root.current!;
      if (reading.scroller === root) root.scrollTop = 0;
      if (!reading.reader) this.setState({ skeletonCount: 0 });
      return;
    }
    reading.followRows();
    // Once there is an answer, the skeletons fade first, and the steps below wait for the update
    // that sets the count to 0. Without an answer, the skeletons are only fitted and the steps go
    // on.
    if (this.state.skeletonCount > 0) {
      if (reading.reader?.hasAnswer) {
        this.#leaveSkeletons();
        return;
      }
      this.#fitSkeletons();
    }
    reading.handleShown();
    reading.goToPlace();
    reading.fillRoom();
  }

  componentDidMove(): void {
    this.#reading.followMove();
  }

  override componentWillUnmount(): void {
    this.#resizeObserver.disconnect();
    this.#reading.stop();
    // An unmount in the middle of the fading must not leave the busy state open.
    this.#endLeaving?.();
  }

  override render(props: Props, { skeletonCount }: State) {
    const { reader } = this.#reading;
    const isTree = this.#isTree();
    // An answer alone doesn't end loading: with 6 skeletons still fading, the rows wait until the
    // count is 0. Without data nothing is loading, and the message for an empty list shows.
    const isLoading = Boolean(props.data) && !(reader?.hasAnswer && skeletonCount === 0);
    const names = isLoading
      ? { 'aria-label': Translations.getTranslatedString('zq-zqStreamList.msgFetchingData') }
      : { 'aria-label': props['aria-label'], 'aria-labelledby': props['aria-labelledby'] };
    return (
      <Root class="zq-stream-list" ref={this.#root}>
        <div
          {...names}
          ref={this.#list}
          role={isTree && !isLoading ? 'tree' : 'list'}
          data-zq-context=""
          class="zq-stream-list-items"
        >
          {isLoading ? <Skeletons count={skeletonCount} isTree={isTree} /> : this.#renderRows(isTree)}
        </div>
      </Root>
    );
  }

  #renderRows(isTree: boolean) {
    const { expanded = new KeySetImpl(), itemTemplate, groupTemplate } = this.props;
    const { reader } = this.#reading;
    const items = this.#reading
      .getChunks()
      .map((chunk) => (
        <Items
          key={chunk.id}
          chunk={chunk}
          isTree={isTree}
          expanded={expanded}
          lateKeys={reader?.lateKeys ?? new Set()}
          itemTemplate={itemTemplate}
          groupTemplate={groupTemplate}
        />
      ));
    // The items keep their place among the nodes, whatever follows them.
    return [items, this.#renderEnd(isTree)];
  }

  /**
   * The order of the cases matters: a failure hides the skeletons for further rows, even if there
   * are more to come. The message for no data is left for a reader without rows, or no reader at
   * all.
   */
  #renderEnd(isTree: boolean) {
    const { reader } = this.#reading;
    if (reader?.hasFailed) return <FailureNotice tryAgain={() => this.#reading.tryAgain()} />;
    if (reader?.hasMore) return <MoreSkeletons isTree={isTree} />;
    if (reader && reader.rows.length > 0) return null;
    return (
      <div role="status" class="zq-stream-list-no-data">
        {Translations.getTranslatedString('zq-zqListView.msgNoData')}
      </div>
    );
  }

  #isTree(): boolean {
    const { data } = this.props;
    return Boolean(data && 'getChildDataProvider' in data);
  }

  // Skeletons

  /** The skeletons go before the first rows come. */
  async #leaveSkeletons(): Promise<void> {
    // Updates that come during the fading lead here again and must not start a second one.
    if (this.#endLeaving) return;
    this.#endLeaving = this.#reading.addBusyState('apply skeleton exit animations');
    const skeletons = this.#list.current?.querySelectorAll<HTMLElement>('.zq-stream-list-skeleton') ?? [];
    await Promise.all(Array.from(skeletons, (skeleton) => fadeOut(skeleton)));
    // The callback runs after the state is applied, so the busy state lasts until the skeletons
    // are replaced. Clearing the field lets a later load fade its skeletons, too.
    this.setState({ skeletonCount: 0 }, () => {
      this.#endLeaving?.();
      this.#endLeaving = undefined;
    });
  }

  /** As many as the list has room for. */
  #fitSkeletons(): void {
    const height = this.#list.current?.querySelector<HTMLElement>('.zq-stream-list-skeleton')?.offsetHeight;
    if (!height) return;
    // With 500 pixels of room and skeletons of 80, this gives 6; with 50 pixels, the floor is 0
    // and one skeleton remains.
    const skeletonCount = Math.max(1, Math.floor(this.#root.current!.clientHeight / height));
    // They may give the list its height, which must not grow with them.
    if (this.state.skeletonCount === 1 && skeletonCount > 1) this.setState({ skeletonCount });
  }

  // Groups

  #getExpanded(): KeySet {
    return this.#asked ?? this.props.expanded ?? new KeySetImpl();
  }

  /**
   * Toggles add up until the page answers: opening "a" and then "b" reports both keys the second
   * time. A second press on "a" in that time finds `asked` and the props at odds and is dropped.
   */
  #toggle(key: string | number): void {
    const isOpen = this.props.expanded?.has(key) ?? false;
    const asked = this.#getExpanded();
    // The page has still to answer.
    if (asked.has(key) !== isOpen) return;
    const expanded = isOpen ? asked.delete([key]) : asked.add([key]);
    // Set before the page is called, so that a toggle made from its handler builds on this one.
    this.#asked = expanded;
    this.props.onExpandedChanged?.(expanded);
    // A page that keeps the old keys answers, too.
    this.setState({});
  }

  // Scrolling

  #getRoomOptions(scroller: HTMLElement) {
    // If the list scrolls by itself, no test of its own is given. With an outer scroller, the rows
    // overflow as soon as the last of them is out of sight.
    const list = this.#list.current!;
    return {
      isOverflow: scroller === this.#root.current ? undefined : () => !isLastInSight(list, scroller),
      getPlaceholderHeight: () => getPlaceholderHeight(list),
    };
  }

  #findTopItem(scroller: HTMLElement) {
    // The box of the document element moves up as the page scrolls, so the top of the viewport, 0,
    // is used in its place.
    const top = scroller === document.documentElement ? 0 : scroller.getBoundingClientRect().top;
    let element: Element | null | undefined = findElementAt(
      this.#list.current!,
      top + scroller.clientTop - 1,
    );
    // Skeletons and notices are no items; the search goes back from them to the item before.
    while (element && !isItem(element)) element = element.previousElementSibling;
    const item = element as HTMLElement | null | undefined;
    const row = item && this.#reading.rows.find((each) => each.key === getItemKey(item));
    if (!item || !row) return undefined;
    const { key, metadata } = row as ReadRow<string | number>;
    return {
      item: { key, parentKey: metadata.parentKey },
      top: DataCollectionUtils.calculateOffsetTop(scroller, item),
    };
  }

  /**
   * Gives undefined if the key has no row, if the row now belongs to another parent, or if its
   * element isn't rendered. Without a parent key, the key alone decides.
   */
  #getItemTop({ key, parentKey }: ItemPosition, scroller: HTMLElement): number | undefined {
    const row = this.#reading.rows.find((each) => each.key === key);
    const isThere = row && (parentKey == null || row.metadata.parentKey === parentKey);
    const items = [...this.#list.current!.children] as HTMLElement[];
    const item = isThere ? items.find((each) => isItem(each) && getItemKey(each) === key) : undefined;
    return item && DataCollectionUtils.calculateOffsetTop(scroller, item);
  }
}

function isItem(element: Element): boolean {
  return element.matches(`.${ITEM_CLASS}, .${GROUP_CLASS}`);
}

/**
 * A list without items counts as in sight, and so as not overflowing.
 */
function isLastInSight(list: HTMLElement, scroller: HTMLElement): boolean {
  const last = [...list.children].findLast(isItem);
  return !last || DataCollectionUtils.isElementIntersectingScrollerBounds(last, scroller);
}

/**
 * Takes the first placeholder's height for all of them: three with 40 pixels give 120, none gives
 * 0.
 */
function getPlaceholderHeight(list: HTMLElement): number {
  const placeholders = list.querySelectorAll<HTMLElement>(':scope > .zq-stream-list-load-more');
  return (placeholders[0]?.offsetHeight ?? 0) * placeholders.length;
}
