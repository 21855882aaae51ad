/** `zq-waterfall-layout`: cards of one width and many heights, in columns. */
import { Component, createRef } from 'preact';
import { fadeIn, slideIn } from 'zqs/zqanimation';
import { Context } from 'zqs/zqcontext';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { DomUtils } from 'zqs/zqdomutils';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { Translations } from 'zqs/zqtranslation';
import {
  CollectionReading,
  FailureNotice,
  type ItemPosition,
  type ReadRow,
  type RowReader,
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

const CARD_DELAY = '--zq-private-animation-global-card-entrance-delay-increment';
/** Milliseconds after which the last card has begun to come in. */
const LONGEST_DELAY = 1000;
/** Where more cards come later, none fades in: each fade makes the browser compute all styles. */
const MOST_FADING = 20;
const ENTERING_CLASS = 'zq-waterfalllayout-entering';

type Props = WaterfallLayoutProps & ObservedGlobalProps<'aria-label' | 'aria-labelledby'>;

/**
 * Preact renders the cards without places. After each update `componentDidUpdate` hands the
 * elements to `CardPlacer`, which measures them and writes their positions, while cards that have
 * gone pass to `LeavingLayer` to fade. `#reading` holds the rows and the scroller, and asks back
 * through the functions given to it.
 */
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
  #placer?: CardPlacer;
  readonly #reading = new CollectionReading(this, {
    root: this.#root,
    content: this.#row,
    // These functions look up `#placer` when they are called, because it doesn't exist before
    // `componentDidMount`.
    getRoomOptions: (scroller) => this.#getRoomOptions(scroller),
    showLate: (reader) => this.#showSkeletons(reader),
    findTopItem: (scroller) => this.#findTopCard(scroller),
    getItemTop: (card) => this.#getCardTop(card),
  });
  /** The latest cards that come in one after the other. */
  #entrance?: Promise<unknown>;
  /** Whether the present data have still to answer. */
  #isNew = true;

  override componentDidMount(): void {
    const row = this.#row.current!;
    this.#leaving = new LeavingLayer(this.#leavingElement.current!, this.#root.current!);
    this.#placer = new CardPlacer(
      row,
      this.#skeletons.current!,
      () => this.#reading.scroller,
      () => this.#reading.followPlaces(),
    );
    // This comes last, as the reading may ask for room and places, which need the placer.
    this.#reading.start(new CardFocus(row));
  }

  /**
   * Preact makes a new state object for each `setState`, so even the empty one in `#showSkeletons`
   * gets through here.
   */
  override shouldComponentUpdate(next: Props, nextState: object): boolean {
    return nextState !== this.state || this.#reading.needsRendering(next);
  }

  /**
   * Runs after `render` but before the DOM changes, while the old cards are still in their places.
   */
  override getSnapshotBeforeUpdate(): null {
    this.#reading.foresee();
    return null;
  }

  override componentDidUpdate(previous: Props): void {
    // With `#isNew` set, the rows that answer later count as first ones: they enter one by one and
    // settle the card width anew.
    if (this.#reading.followProps(previous)) {
      this.#isNew = true;
      return;
    }
    const placer = this.#placer!;
    // Must come before `#showRows`: `setCards` drops the heights of cards that have gone and
    // replaces the places this is worked out from.
    const sight = placer.getSight();
    const added = this.#showRows(placer);
    this.#reading.goToPlace();
    // Must come after whatever may scroll, as it shifts the gone cards by the difference. If the
    // top of the sight went from 400 to 250, a card at 600px moves to 450px and seems to stay
    // where it was.
    const gone = placer.takeGone(sight);
    if (gone.length > 0) this.#leaving?.leaveCards(gone, added.length > 0);
    this.#reading.fillRoom();
  }

  componentDidMove(): void {
    this.#reading.followMove();
  }

  override componentWillUnmount(): void {
    this.#reading.stop();
    this.#placer?.release();
    this.#leaving?.clear();
  }

  override render(props: Props) {
    const { reader } = this.#reading;
    // While this holds, the loading text is the only name. `aria-labelledby` is left out because
    // it would take precedence over `aria-label`.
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
            {this.#reading.getChunks().map((chunk) => (
              <Cards key={chunk.id} chunk={chunk} itemTemplate={props.itemTemplate} />
            ))}
          </div>
        </div>
        {!isLoading && this.#renderEnd()}
      </Root>
    );
  }

  #renderEnd() {
    const { reader } = this.#reading;
    if (reader?.hasFailed) return <FailureNotice tryAgain={() => this.#reading.tryAgain()} />;
    // Without a reader, that is without data, the message below shows too.
    if (reader && (reader.rows.length > 0 || reader.hasMore)) return null;
    return (
      <div role="status" class="zq-waterfalllayout-no-data">
        {Translations.getTranslatedString('zq-zqListView.msgNoData')}
      </div>
    );
  }

  // Placing

  /** Until then the user still sees the cards of the old data. */
  #showSkeletons(reader: RowReader): void {
    this.setState({}, () => {
      // By the time this runs, the data may have been replaced or have answered, and skeletons
      // would then lie among real cards.
      if (reader === this.#reading.reader && !reader.hasAnswer) this.#placer?.showFirstSkeletons();
    });
  }

  /** Gives the cards that are new. */
  #showRows(placer: CardPlacer): HTMLElement[] {
    const { reader } = this.#reading;
    // The skeletons stay until there is an answer.
    if (reader && !reader.hasAnswer && placer.isEmpty) return [];
    // Read before `setCards` and before `#isNew` is cleared, since both change the answer.
    const isFirst = this.#isNew || placer.isEmpty;
    this.#reading.followRows();
    const cards = [...this.#row.current!.querySelectorAll<HTMLElement>(`:scope > .${CARD_CLASS}`)];
    // Taken out before `setCards`, which may put skeletons for further rows below the columns and
    // would otherwise reuse these.
    if (isFirst) this.#leaveSkeletons(placer.takeSkeletons());
    // A scroller around the layout keeps its position, since it also moves other content.
    if (this.#isNew && this.#reading.scroller === this.#root.current) this.#root.current.scrollTop = 0;
    // After a failure no skeletons promise more cards below the columns.
    const added = placer.setCards(cards, Boolean(reader?.hasMore && !reader.hasFailed), isFirst);
    this.#reading.handleShown();
    // Without an answer the data stay new, even if this round has just removed the old cards.
    if (reader?.hasAnswer) this.#isNew = false;
    if (added.length === 0) return added;
    // `setCards` has placed the cards by now, so the sight holds those on screen, and the others
    // appear without an animation.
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
    // A later entrance may have begun meanwhile. The class then stays until that one ends.
    if (this.#entrance === entrance) classList.remove(ENTERING_CLASS);
  }

  async #leaveSkeletons(skeletons: HTMLElement[]): Promise<void> {
    if (skeletons.length === 0) return;
    const endBusyState = this.#reading.addBusyState('apply skeleton exit animations');
    await this.#leaving?.leaveSkeletons(skeletons);
    endBusyState();
  }

  /** Components inside the cards have their sizes only when they are ready. */
  async #adjust(placer: CardPlacer, cards: HTMLElement[], isFirst: boolean): Promise<void> {
    const endBusyState = this.#reading.addBusyState('adjusting item positions');
    await Context.getContext(this.#row.current!).getBusyContext().whenReady();
    // A card that left during the wait would measure 0, and `measure` would put it back among the
    // heights that `setCards` has cleared.
    const staying = cards.filter(({ isConnected }) => isConnected);
    // For first cards the width is open again, as the first card may want another one now that its
    // content is ready.
    if (staying.length > 0) placer.measure(staying, isFirst);
    endBusyState();
  }

  // Scrolling

  #getRoomOptions(scroller: HTMLElement) {
    const row = this.#row.current!;
    const placer = this.#placer!;
    return {
      // The next card goes to the shortest column.
      isOverflow: () => row.getBoundingClientRect().top + placer.shortestBottom > getBottom(scroller),
      // The empty part below the shortest column. With columns ending at 500 and 620 and more to
      // come, `#place` makes the row 720 high, and this gives 220.
      getPlaceholderHeight: () => placer.height - placer.shortestBottom,
    };
  }

  /** Pixels from the top of what scrolls to the cards. */
  #getTop(): number {
    return DataCollectionUtils.calculateOffsetTop(this.#reading.scroller, this.#row.current!);
  }

  #findTopCard({ scrollTop }: HTMLElement) {
    const places = this.#placer?.places ?? [];
    const top = this.#getTop();
    // Places and rows share their order, so one index serves both. If the cards begin at 50 and
    // `scrollTop` is 450, the line is at 400. Of cards at 16, 232 and 332 the last is found, and
    // its top is given as 382.
    const index = findTopCard(places, scrollTop - top);
    const row = this.#reading.rows[index] as ReadRow<string | number> | undefined;
    // Either may be missing, as there may be no cards yet or the rows may have changed since the
    // last placing.
    return places[index] && row && { item: { key: row.key }, top: top + places[index].top };
  }

  #getCardTop({ key }: ItemPosition): number | undefined {
    // An unknown key gives the index -1, which has no place, so the result is undefined.
    const place = this.#placer?.places[this.#reading.rows.findIndex((row) => row.key === key)];
    return place && this.#getTop() + place.top;
  }
}

/** Lets the first cards come in one after the other. */
async function enter(cards: HTMLElement[]): Promise<void> {
  // Returns at once, so `#enter` takes its class off again without any card having moved.
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
  const step = getTime(CARD_DELAY, '20ms');
  const animations = cards.flatMap((card, i) => {
    // With a step of 20 ms, card 10 waits 200 ms, and from card 50 on all wait 1000 ms and come in
    // together.
    const timing = { duration: '300ms', delay: `${Math.min(i * step, LONGEST_DELAY)}ms` };
    return [slideIn(card, { ...timing, offsetX: '0px', offsetY: '300px' }), fadeIn(card, timing)];
  });
  await Promise.all(animations);
}

function getBottom(scroller: HTMLElement): number {
  // The rectangle of the root element spans the whole document and moves as it scrolls, so the
  // window's height stands for the bottom there.
  return scroller === document.documentElement ? innerHeight : scroller.getBoundingClientRect().bottom;
}

function getTime(name: string, fallback: string): number {
  return DomUtils.getCSSTimeUnitAsMillis(ThemeUtils.getCachedCSSVarValues([name])[0] || fallback);
}
