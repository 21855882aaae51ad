/** `zq-waterfall-layout`: cards of one width and many heights, in columns. */
import { Component, createRef } from 'preact';
import { fadeIn, slideIn } from 'zqs/zqanimation';
import { Context } from 'zqs/zqcontext';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { DomUtils } from 'zqs/zqdomutils';
import { findScroller } from 'zqs/zqscroller';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { Translations } from 'zqs/zqtranslation';
import {
  divideRows,
  FailureNotice,
  haveSameSource,
  needRendering,
  PlaceKeeper,
  type ReadRow,
  type RowChunk,
  RowReader,
  RowScroller,
} from 'zqs/zqvcollection';
import { customElement, type MovableComponent, type ObservedGlobalProps, Root } from 'zqs/zqvcomponent';
import { CardFocus } from './card-focus';
import { CardPlacer } from './card-placer';
import { CARD_CLASS, Cards } from './cards';
import { findTopCard } from './column-layout';
import { LeavingLayer } from './leaving-layer';
import {
  WATERFALL_METADATA,
  type WaterfallLayoutProps,
  type WaterfallScrollPosition,
} from './waterfall-props';

export type { WaterfallLayoutProps, WaterfallScrollPosition };

const FETCH_SIZE = 25;
const LATE_DELAY = '--zq-private-core-global-loading-indicator-delay-duration';
const CARD_DELAY = '--zq-private-animation-global-card-entrance-delay-increment';
/** Milliseconds after which the last card has begun to come in. */
const LONGEST_DELAY = 1000;
/** Where more cards come later, none fades in: each fade makes the browser compute all styles. */
const MOST_FADING = 20;
const ENTERING_CLASS = 'zq-waterfalllayout-entering';

type Props = WaterfallLayoutProps & ObservedGlobalProps<'aria-label' | 'aria-labelledby'>;

@customElement('zq-waterfall-layout')
export class WaterfallLayout extends Component<Props> implements MovableComponent {
  static override defaultProps = {
    data: null,
    scrollPolicy: 'loadMoreOnScroll',
    scrollPolicyOptions: {},
    scrollPosition: {},
  } satisfies WaterfallLayoutProps;
  static _metadata = WATERFALL_METADATA;

  readonly #root = createRef<HTMLElement>();
  readonly #row = createRef<HTMLDivElement>();
  readonly #skeletons = createRef<HTMLDivElement>();
  readonly #leavingElement = createRef<HTMLDivElement>();
  #leaving?: LeavingLayer;
  #focus?: CardFocus;
  #placer?: CardPlacer;
  #reader?: RowReader;
  #scroller?: RowScroller;
  #lateTimer?: ReturnType<typeof setTimeout>;
  #rows: readonly ReadRow[] = [];
  #chunks: RowChunk[] = [];
  readonly #place = new PlaceKeeper<WaterfallScrollPosition>({
    names: { y: [['key']] },
    getPosition: (scroller) => this.#getPosition(scroller),
    getScrollTop: (position) => this.#getScrollTop(position),
    report: (position) => this.props.onScrollPositionChanged?.(position),
    addBusyState: (description) => this.#addBusyState(description),
  });
  /** The latest cards that come in one after the other. */
  #entrance?: Promise<unknown>;
  /** Whether the present data have still to answer. */
  #isNew = true;

  override componentDidMount(): void {
    const row = this.#row.current!;
    this.#focus = new CardFocus(row);
    this.#leaving = new LeavingLayer(this.#leavingElement.current!, this.#root.current!);
    this.#placer = new CardPlacer(
      row,
      this.#skeletons.current!,
      () => this.#findScroller(),
      () => this.#handleNewPlaces(),
    );
    this.#place.want(this.props.scrollPosition);
    this.#connect();
  }

  /** What the layout itself has told of its position needs no rendering. */
  override shouldComponentUpdate(next: Props, nextState: object): boolean {
    return nextState !== this.state || needRendering(this.props, next, this.#place.known);
  }

  override getSnapshotBeforeUpdate(): null {
    this.#focus?.foresee(this.#rows, this.#reader?.rows ?? []);
    return null;
  }

  override componentDidUpdate(previous: Props): void {
    const { scrollPosition } = this.props;
    const isSameSource = haveSameSource(this.props, previous);
    // Where the user was among other rows means nothing here.
    if (scrollPosition !== previous.scrollPosition || !isSameSource) this.#place.want(scrollPosition);
    if (!isSameSource) {
      this.#disconnect();
      this.#connect();
      return;
    }
    const placer = this.#placer!;
    const sight = placer.getSight();
    const added = this.#showRows(placer);
    this.#goToPosition();
    const gone = placer.takeGone(sight);
    if (gone.length > 0) this.#leaving?.leaveCards(gone, added.length > 0);
    this.#scroller?.check();
  }

  componentDidMove(): void {
    this.#place.wantBack();
    this.#goToPosition();
  }

  override componentWillUnmount(): void {
    this.#disconnect();
    this.#placer?.release();
    this.#leaving?.clear();
  }

  override render(props: Props) {
    const reader = this.#reader;
    this.#chunks = divideRows(reader?.rows ?? [], this.#chunks);
    const isLoading = Boolean(props.data) && !reader?.hasAnswer;
    const names = isLoading
      ? { 'aria-label': Translations.getTranslatedString('zq-zqStreamList.msgFetchingData') }
      : { 'aria-label': props['aria-label'], 'aria-labelledby': props['aria-labelledby'] };
    return (
      <Root class="zq-waterfall-layout" ref={this.#root}>
        <div ref={this.#skeletons} aria-hidden="true" class="zq-waterfalllayout-skeletons" />
        {/* biome-ignore lint/a11y/useSemanticElements: no table has columns of cards */}
        <div {...names} role="grid" aria-busy={isLoading}>
          <div ref={this.#leavingElement} aria-hidden="true" inert class="zq-waterfalllayout-leaving" />
          {/* biome-ignore lint/a11y/useSemanticElements lint/a11y/useFocusableInteractive: nor such a row, and `CardFocus` gives it its tab stop */}
          <div ref={this.#row} role="row" data-zq-context="" class="zq-waterfalllayout-cards">
            {this.#chunks.map((chunk) => (
              <Cards key={chunk.id} chunk={chunk} itemTemplate={props.itemTemplate} />
            ))}
          </div>
        </div>
        {!isLoading && this.#renderEnd()}
      </Root>
    );
  }

  #renderEnd() {
    if (this.#reader?.hasFailed) return <FailureNotice tryAgain={() => this.#tryAgain()} />;
    if (this.#chunks.length > 0 || this.#reader?.hasMore) return null;
    return (
      <div role="status" class="zq-waterfalllayout-no-data">
        {Translations.getTranslatedString('zq-zqListView.msgNoData')}
      </div>
    );
  }

  // Reading

  #connect(): void {
    const { data, scrollPolicy, scrollPolicyOptions } = this.props;
    const row = this.#row.current!;
    const placer = this.#placer!;
    const scroller = this.#findScroller();
    this.#isNew = true;
    this.#place.follow(scroller);
    if (!data) {
      this.setState({});
      return;
    }
    const reader: RowReader = new RowReader(data, {
      fetchSize: scrollPolicy === 'loadAll' ? -1 : (scrollPolicyOptions?.fetchSize ?? FETCH_SIZE),
      maxCount: scrollPolicyOptions?.maxCount,
      change: () => this.setState({}),
      refuseExpanded() {},
      addBusyState: (description) => this.#addBusyState(description),
    });
    this.#reader = reader;
    this.#scroller = new RowScroller(scroller, reader, {
      contentElement: scroller === this.#root.current ? null : row,
      // The next card goes to the shortest column.
      isOverflow: () => row.getBoundingClientRect().top + placer.shortestBottom > getBottom(scroller),
      getPlaceholderHeight: () => placer.height - placer.shortestBottom,
    });
    // Until then the user still sees the cards of the old data.
    const showSkeletons = () =>
      this.setState({}, () => reader === this.#reader && !reader.hasAnswer && placer.showFirstSkeletons());
    this.#lateTimer = setTimeout(() => !reader.hasAnswer && showSkeletons(), getTime(LATE_DELAY, '250ms'));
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

  #tryAgain(): void {
    // The button that has the focus is about to go.
    this.#focus?.takeFocusAtEnd();
    this.#scroller?.tryAgain();
  }

  #findScroller(): HTMLElement {
    const root = this.#root.current!;
    return findScroller(this.props.scrollPolicyOptions?.scroller, root) ?? root;
  }

  #addBusyState(description: string): () => void {
    const root = this.#root.current!;
    const text = `The component identified by "${root.id}": ${description}`;
    return Context.getContext(root).getBusyContext().addBusyState({ description: text });
  }

  // Placing

  /** Gives the cards that are new. */
  #showRows(placer: CardPlacer): HTMLElement[] {
    const reader = this.#reader;
    // The skeletons stay until there is an answer.
    if (reader && !reader.hasAnswer && placer.isEmpty) return [];
    const isFirst = this.#isNew || placer.isEmpty;
    this.#rows = reader?.rows ?? [];
    const cards = [...this.#row.current!.querySelectorAll<HTMLElement>(`:scope > .${CARD_CLASS}`)];
    if (isFirst) this.#leaveSkeletons(placer.takeSkeletons());
    if (this.#isNew && this.#findScroller() === this.#root.current) this.#root.current.scrollTop = 0;
    const added = placer.setCards(cards, Boolean(reader?.hasMore && !reader.hasFailed), isFirst);
    this.#focus?.follow(this.#rows);
    if (reader?.hasAnswer) this.#isNew = false;
    if (added.length === 0) return added;
    if (isFirst) this.#enter(placer.getSight().cards);
    else if (added.length <= MOST_FADING) for (const card of added) fadeIn(card, { duration: '150ms' });
    this.#adjust(placer, added, isFirst);
    return added;
  }

  /** Meanwhile the cards make the layout neither longer nor wider. */
  async #enter(cards: HTMLElement[]): Promise<void> {
    const { classList } = this.#row.current!;
    const entrance = enter(cards);
    this.#entrance = entrance;
    classList.add(ENTERING_CLASS);
    await entrance;
    if (this.#entrance === entrance) classList.remove(ENTERING_CLASS);
  }

  async #leaveSkeletons(skeletons: HTMLElement[]): Promise<void> {
    if (skeletons.length === 0) return;
    const endBusyState = this.#addBusyState('apply skeleton exit animations');
    await this.#leaving?.leaveSkeletons(skeletons);
    endBusyState();
  }

  /** There may be room for more now. Rows that are still to be rendered will look for themselves. */
  #handleNewPlaces(): void {
    if (this.#root.current?.clientWidth === 0) this.#place.wantBack();
    else this.#goToPosition();
    if (this.#rows.length > 0 && this.#rows.length === this.#reader?.rows.length) this.#scroller?.check();
  }

  /** Components inside the cards have their sizes only when they are ready. */
  async #adjust(placer: CardPlacer, cards: HTMLElement[], isFirst: boolean): Promise<void> {
    const endBusyState = this.#addBusyState('adjusting item positions');
    await Context.getContext(this.#row.current!).getBusyContext().whenReady();
    const staying = cards.filter(({ isConnected }) => isConnected);
    if (staying.length > 0) placer.measure(staying, isFirst);
    endBusyState();
  }

  // Scrolling

  /** Pixels from the top of what scrolls to the cards. */
  #getTop(): number {
    return DataCollectionUtils.calculateOffsetTop(this.#findScroller(), this.#row.current!);
  }

  #getPosition({ scrollTop: y }: HTMLElement): WaterfallScrollPosition {
    const places = this.#placer?.places ?? [];
    const top = y - this.#getTop();
    const place = findTopCard(places, top);
    const card = places[place] && {
      key: this.#rows[place]?.key as string | number,
      offsetY: top - places[place].top,
    };
    return { y, ...card };
  }

  #goToPosition(): void {
    const isHidden = this.#root.current!.clientWidth === 0;
    if (this.#rows.length > 0 && !isHidden) this.#place.go();
  }

  #getScrollTop({ key, offsetY = 0, y }: WaterfallScrollPosition): number | undefined {
    if (key == null) return y;
    const place = this.#placer?.places[this.#rows.findIndex((row) => row.key === key)];
    return place && this.#getTop() + place.top + offsetY;
  }
}

/** Lets the first cards come in one after the other. */
async function enter(cards: HTMLElement[]): Promise<void> {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  const step = getTime(CARD_DELAY, '20ms');
  const animations = cards.flatMap((card, i) => {
    const timing = { duration: '300ms', delay: `${Math.min(i * step, LONGEST_DELAY)}ms` };
    return [slideIn(card, { ...timing, offsetX: '0px', offsetY: '300px' }), fadeIn(card, timing)];
  });
  await Promise.all(animations);
}

function getBottom(scroller: HTMLElement): number {
  return scroller === document.documentElement ? innerHeight : scroller.getBoundingClientRect().bottom;
}

function getTime(name: string, fallback: string): number {
  return DomUtils.getCSSTimeUnitAsMillis(ThemeUtils.getCachedCSSVarValues([name])[0] || fallback);
}
