/** `zq-stream-list`: an endless stream of rows, or of groups that open. */
import { Component, createRef } from 'preact';
import { fadeOut } from 'zqs/zqanimation';
import { Context } from 'zqs/zqcontext';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { DomUtils } from 'zqs/zqdomutils';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { findElementAt, findScroller } from 'zqs/zqscroller';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { Translations } from 'zqs/zqtranslation';
import {
  divideRows,
  FailureNotice,
  getItemKey,
  haveSameSource,
  needRendering,
  PlaceKeeper,
  type ReadRow,
  type RowChunk,
  RowReader,
  RowScroller,
} from 'zqs/zqvcollection';
import { customElement, type MovableComponent, type ObservedGlobalProps, Root } from 'zqs/zqvcomponent';
import { StreamFocus } from './stream-focus';
import { GROUP_CLASS, ITEM_CLASS, Items, MoreSkeletons, Skeletons } from './stream-items';
import { STREAM_LIST_METADATA, type StreamListProps, type StreamScrollPosition } from './stream-list-props';

export type { StreamGroup, StreamListProps, StreamScrollPosition } from './stream-list-props';

const FETCH_SIZE = 25;
const DELAY_NAME = '--zq-private-core-global-loading-indicator-delay-duration';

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
  #focus?: StreamFocus;
  #reader?: RowReader;
  #scroller?: RowScroller;
  #lateTimer?: ReturnType<typeof setTimeout>;
  #rows: readonly ReadRow[] = [];
  #chunks: RowChunk[] = [];
  /** A list that has come to a hidden place goes to its position when it shows. */
  readonly #handleResize = () => this.#goToPosition();
  /** What the user has asked for, until the page answers with its props. */
  #asked?: KeySet;
  /** Ends the busy state of skeletons that leave. */
  #endLeaving?: () => void;
  readonly #place = new PlaceKeeper<StreamScrollPosition>({
    names: { y: [['key', 'parentKey']] },
    getPosition: (scroller) => this.#getPosition(scroller),
    getScrollTop: (position, scroller) => this.#getScrollTop(position, scroller),
    report: (position) => this.props.onScrollPositionChanged?.(position),
    addBusyState: (description) => this.#addBusyState(description),
  });

  override componentDidMount(): void {
    this.#focus = new StreamFocus(this.#list.current!, (key) => this.#toggle(key));
    DomUtils.addResizeListener(this.#root.current!, this.#handleResize, 0, true);
    this.#place.want(this.props.scrollPosition);
    this.#connect();
  }

  /** What the list itself has told of its position needs no rendering. */
  override shouldComponentUpdate(next: Props, nextState: State): boolean {
    return nextState !== this.state || needRendering(this.props, next, this.#place.known);
  }

  override getSnapshotBeforeUpdate(): null {
    this.#focus?.foresee(this.#rows, this.#reader?.rows ?? []);
    return null;
  }

  override componentDidUpdate(previous: Props): void {
    const { expanded, scrollPosition } = this.props;
    this.#asked = undefined;
    const isSameSource = haveSameSource(this.props, previous);
    // Where the user was among other rows means nothing here.
    if (scrollPosition !== previous.scrollPosition || !isSameSource) this.#place.want(scrollPosition);
    if (!isSameSource) {
      this.#disconnect();
      this.#connect();
      return;
    }
    if (expanded !== previous.expanded) this.#reader?.setExpanded(expanded ?? new KeySetImpl());
    this.#rows = this.#reader?.rows ?? [];
    if (this.state.skeletonCount > 0) {
      if (this.#reader?.hasAnswer) this.#leaveSkeletons();
      else this.#fitSkeletons();
      return;
    }
    this.#focus?.follow(this.#rows);
    this.#goToPosition();
    this.#scroller?.check();
  }

  componentDidMove(): void {
    this.#place.wantBack();
    this.#goToPosition();
  }

  override componentWillUnmount(): void {
    DomUtils.removeResizeListener(this.#root.current!, this.#handleResize);
    this.#disconnect();
    this.#endLeaving?.();
  }

  override render(props: Props, { skeletonCount }: State) {
    const reader = this.#reader;
    const isTree = this.#isTree();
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
    const reader = this.#reader;
    this.#chunks = divideRows(reader?.rows ?? [], this.#chunks);
    const items = this.#chunks.map((chunk) => (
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

  #renderEnd(isTree: boolean) {
    if (this.#reader?.hasFailed) return <FailureNotice tryAgain={() => this.#tryAgain()} />;
    if (this.#reader?.hasMore) return <MoreSkeletons isTree={isTree} />;
    if (this.#chunks.length > 0) return null;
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

  // Reading

  #connect(): void {
    const { data, expanded, scrollPolicy, scrollPolicyOptions } = this.props;
    const root = this.#root.current!;
    const list = this.#list.current!;
    const element = findScroller(scrollPolicyOptions?.scroller, root) ?? root;
    this.#place.follow(element);
    if (!data) {
      this.setState({ skeletonCount: 0 });
      return;
    }
    const reader: RowReader = new RowReader(data, {
      expanded,
      fetchSize: scrollPolicy === 'loadAll' ? -1 : (scrollPolicyOptions?.fetchSize ?? FETCH_SIZE),
      maxCount: scrollPolicyOptions?.maxCount,
      change: () => this.setState({}),
      refuseExpanded: (keys) => this.props.onExpandedChanged?.(this.#getExpanded().delete(keys)),
      addBusyState: (description) => this.#addBusyState(description),
    });
    this.#reader = reader;
    const isOwn = element === root;
    this.#scroller = new RowScroller(element, reader, {
      contentElement: isOwn ? null : list,
      isOverflow: isOwn ? undefined : () => !isLastInSight(list, element),
      getPlaceholderHeight: () => getPlaceholderHeight(list),
    });
    if (isOwn) root.scrollTop = 0;
    const delay = DomUtils.getCSSTimeUnitAsMillis(
      ThemeUtils.getCachedCSSVarValues([DELAY_NAME])[0] || '250ms',
    );
    this.#lateTimer = setTimeout(() => !reader.hasAnswer && this.setState({ skeletonCount: 1 }), delay);
    // The reader has told of a failure.
    reader.read().catch(() => {});
  }

  #disconnect(): void {
    clearTimeout(this.#lateTimer);
    this.#place.stop();
    this.#scroller?.release();
    this.#reader?.release();
    this.#reader = undefined;
    this.#scroller = undefined;
    this.#chunks = [];
  }

  /** The skeletons go before the first rows come. */
  async #leaveSkeletons(): Promise<void> {
    if (this.#endLeaving) return;
    this.#endLeaving = this.#addBusyState('apply skeleton exit animations');
    const skeletons = this.#list.current?.querySelectorAll<HTMLElement>('.zq-stream-list-skeleton') ?? [];
    await Promise.all(Array.from(skeletons, (skeleton) => fadeOut(skeleton)));
    this.setState({ skeletonCount: 0 }, () => {
      this.#endLeaving?.();
      this.#endLeaving = undefined;
    });
  }

  #tryAgain(): void {
    // The button that has the focus is about to go.
    this.#focus?.takeFocusAtEnd();
    this.#scroller?.tryAgain();
  }

  /** As many as the list has room for. */
  #fitSkeletons(): void {
    const height = this.#list.current?.querySelector<HTMLElement>('.zq-stream-list-skeleton')?.offsetHeight;
    if (!height) return;
    const skeletonCount = Math.max(1, Math.floor(this.#root.current!.clientHeight / height));
    // They may give the list its height, which must not grow with them.
    if (this.state.skeletonCount === 1 && skeletonCount > 1) this.setState({ skeletonCount });
  }

  #addBusyState(description: string): () => void {
    const root = this.#root.current!;
    const text = `The component identified by "${root.id}": ${description}`;
    return Context.getContext(root).getBusyContext().addBusyState({ description: text });
  }

  // Groups

  #getExpanded(): KeySet {
    return this.#asked ?? this.props.expanded ?? new KeySetImpl();
  }

  #toggle(key: string | number): void {
    const isOpen = this.props.expanded?.has(key) ?? false;
    const asked = this.#getExpanded();
    // The page has still to answer.
    if (asked.has(key) !== isOpen) return;
    const expanded = isOpen ? asked.delete([key]) : asked.add([key]);
    this.#asked = expanded;
    this.props.onExpandedChanged?.(expanded);
    // A page that keeps the old keys answers, too.
    this.setState({});
  }

  // Scrolling

  #goToPosition(): void {
    if (this.#rows.length > 0) this.#place.go();
  }

  #getPosition(scroller: HTMLElement): StreamScrollPosition {
    const list = this.#list.current!;
    const { scrollTop: y } = scroller;
    const top = scroller === document.documentElement ? 0 : scroller.getBoundingClientRect().top;
    let item = findElementAt(list, top + scroller.clientTop - 1) as HTMLElement | null | undefined;
    while (item && !isItem(item)) item = item.previousElementSibling as HTMLElement | null;
    const row = item && this.#rows.find(({ key }) => key === getItemKey(item as HTMLElement));
    const place = item &&
      row && {
        key: row.key as string | number,
        parentKey: row.metadata.parentKey as string | number | null,
        offsetY: y - DataCollectionUtils.calculateOffsetTop(scroller, item),
      };
    return { y, ...place };
  }

  #getScrollTop(position: StreamScrollPosition, scroller: HTMLElement): number | undefined {
    const { key, parentKey, offsetY = 0, y } = position;
    if (key == null) return y;
    const row = this.#rows.find((each) => each.key === key);
    const isThere = row && (parentKey == null || row.metadata.parentKey === parentKey);
    const items = [...this.#list.current!.children] as HTMLElement[];
    const item = isThere ? items.find((each) => isItem(each) && getItemKey(each) === key) : undefined;
    return item && DataCollectionUtils.calculateOffsetTop(scroller, item) + offsetY;
  }
}

function isItem(element: Element): boolean {
  return element.matches(`.${ITEM_CLASS}, .${GROUP_CLASS}`);
}

function isLastInSight(list: HTMLElement, scroller: HTMLElement): boolean {
  const last = [...list.children].findLast(isItem);
  return !last || DataCollectionUtils.isElementIntersectingScrollerBounds(last, scroller);
}

function getPlaceholderHeight(list: HTMLElement): number {
  const placeholders = list.querySelectorAll<HTMLElement>(':scope > .zq-stream-list-load-more');
  return (placeholders[0]?.offsetHeight ?? 0) * placeholders.length;
}
