/** A small visualization of a page's own cards, which people go on using while new data has everything drawn anew. */
import { ActionableMode } from 'zqs/zqactionablemode';
import { __registerWidget, CustomElementBridge } from 'zqs/zqcomponentcore';
import { LumoBaseComponent } from 'zqs/zqlumo-base';
import { ItemContent, type ItemContext, type ItemRenderer } from 'zqs/zqlumo-itemcontent';
import { findNextInOrder, placeKeyboardFocus } from 'zqs/zqlumo-items';
import {
  Agent,
  BaseComponent,
  type ComponentCallback,
  Container,
  type Context,
  EventManager,
  KeyboardHandler,
  type LogicalObject,
  LumoKeyboardEvent,
  type LumoMouseEvent,
  Rect,
  Rectangle,
  RingKeeper,
  SelectionHandler,
} from 'zqs/zqlumo-toolkit';

const CARD = { width: 200, height: 144, gap: 16 };

interface Station {
  id: string;
  load: number;
}

interface CardOptions {
  stations?: Station[];
  renderer?: ItemRenderer;
}

interface CardState {
  hovered: boolean;
  selected: boolean;
}

/**
 * One station's card, which is both what is drawn and the object that selection, hovering and
 * keyboard focus deal with. It lives for a single drawing; the next one makes a new card, which
 * takes over the content of this one.
 */
class StationCard extends Container implements LogicalObject {
  readonly content = new ItemContent(this.context);
  #state: CardState = { hovered: false, selected: false };
  readonly #ring = new RingKeeper();

  constructor(
    private readonly cards: StationCards,
    readonly station: Station,
  ) {
    super(cards.getCtx(), 'g', station.id);
    // The ground gives the card its full size, even when no renderer fills it.
    const ground = new Rect(cards.getCtx(), 0, 0, CARD.width, CARD.height);
    ground.setInvisibleFill();
    this.addChild(ground);
    this.addChild(this.content);
    this.setAriaRole('img');
  }

  /** @param before the card of the same station in the last drawing */
  render(before?: StationCard): void {
    // The content made for the old card is kept and moved here, so what people are using in it can
    // outlast new data. This has to happen before #show, which would otherwise start from empty
    // content. The state is not taken over; the selection is set again later on.
    if (before) this.content.takeOver(before.content);
    this.#show(this.#state, this.#state);
  }

  getAriaLabel(): string {
    return `${this.station.id}, ${this.station.load} %`;
  }

  isSelectable(): boolean {
    return true;
  }

  isSelected(): boolean {
    return this.#state.selected;
  }

  setSelected(selected: boolean): void {
    this.#change({ selected });
  }

  showHoverEffect(): void {
    this.#change({ hovered: true });
  }

  hideHoverEffect(): void {
    this.#change({ hovered: false });
  }

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): StationCard | null {
    // Mouse events carry no key code, and then the card itself is the target. With arrow keys it
    // is also the answer when no other card follows, so focus is never lost at the ends.
    if (!('keyCode' in event)) return this;
    const { RIGHT_ARROW, DOWN_ARROW } = LumoKeyboardEvent;
    return findNextInOrder<StationCard>(this, event, this.cards.all, [RIGHT_ARROW, DOWN_ARROW]) ?? this;
  }

  getKeyboardBoundingBox(): Rectangle {
    return this.getDimensions(this.getCtx().getStage());
  }

  getTargetElem(): Element {
    return this.getElem();
  }

  showKeyboardFocusEffect(): void {
    this.#ring.show(this, new Rectangle(0, 0, CARD.width, CARD.height), 3);
  }

  hideKeyboardFocusEffect(): void {
    this.#ring.hide();
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#ring.isShown();
  }

  #change(change: Partial<CardState>): void {
    const previous = this.#state;
    // A new object replaces the old state instead of changing it, so the renderer can compare the
    // two.
    this.#state = { ...previous, ...change };
    this.#show(this.#state, previous);
  }

  #show(state: CardState, previousState: CardState): void {
    const { renderer } = this.cards.getOptions();
    const context: ItemContext = { ...this.station, state, previousState } as ItemContext;
    // Not every context has this function; without it the renderer gets the plain object. If there
    // is no renderer, nothing is shown on the ground.
    const fixed = this.getCtx().fixRendererContext?.(context) ?? context;
    if (renderer) this.content.show(renderer, fixed);
  }
}

/**
 * Lays out the cards in rows and redraws them all on each render. Content, selection and keyboard
 * focus are carried over from the old cards to the new, so a redraw doesn't interrupt people.
 */
class StationCards extends BaseComponent<CardOptions> {
  all: StationCard[] = [];
  #content = new Container(this.context);
  readonly #selection = new SelectionHandler(this.context, SelectionHandler.TYPE_MULTIPLE);

  constructor(context: Context, callback: ComponentCallback, callbackObj: unknown) {
    super(context, callback, callbackObj);
    this.EventManager = new EventManager(context, this.processEvent, this, this);
    this.EventManager.setKeyboardHandler(new KeyboardHandler(this.EventManager));
    const root = context.getContainer();
    // Focus goes back to the root element without scrolling, so the page doesn't jump.
    const focusItem = () => root.focus({ preventScroll: true });
    this.EventManager.setActionableMode(new ActionableMode({ root, focusItem, leave() {} }));
    this.EventManager.setSelectionHandler(this.#selection);
    this.EventManager.addListeners(this);
  }

  override render(options: CardOptions | null, width: number): void {
    // Null means to draw once more with the options from before.
    this.Options = options ?? this.Options;
    // Must be read before this.all is replaced below. Ids have to be unique, since the map keeps
    // one card for each.
    const before = new Map(this.all.map((card) => [card.station.id, card]));
    const last = this.#content;
    this.#content = new Container(this.context);
    this.addChild(this.#content);
    const step = { x: CARD.width + CARD.gap, y: CARD.height + CARD.gap };
    // With a width of 700 there is room for (700 - 16) / 216, so 3 columns. A width too small for
    // one card still gets a column, which also keeps the division by columns from failing.
    const columns = Math.max(Math.floor((width - CARD.gap) / step.x), 1);
    this.all = (this.Options.stations ?? []).map((station, i) => {
      const card = new StationCard(this, station);
      // The second card stands at 16 + 216 = 232. From right to left and with a width of 700, that
      // becomes 700 - 232 - 200 = 268.
      const x = CARD.gap + (i % columns) * step.x;
      const isRtl = Agent.isRightToLeft(this.context);
      card.setTranslate(isRtl ? width - x - CARD.width : x, CARD.gap + Math.floor(i / columns) * step.y);
      this.#content.addChild(card);
      card.render(before.get(station.id));
      this.EventManager?.associate(card, card);
      return card;
    });
    // The new cards start out unselected, so the ids still held by the handler are applied to
    // them. This and the focus need the full list, hence they come after the loop.
    const selected = this.#selection.getSelectedIds();
    this.#selection.processInitialSelections(selected, this.all);
    placeKeyboardFocus(this.EventManager, this.all);
    // The old cards go last, because the new ones have taken over their content by now. Destroying
    // them earlier would end content that is still in use.
    last.removeFromParent();
    last.destroy();
    this.UpdateAriaAttributes();
    this.RenderComplete();
  }
}

class GalleryStationCards extends LumoBaseComponent {
  override _CreateLumoComponent(context: Context, callback: ComponentCallback, callbackObj: unknown) {
    return new StationCards(context, callback, callbackObj);
  }

  override _GetComponentRendererOptions() {
    // Ties the template slot to the renderer option, so that StationCards sees a renderer
    // whichever of the two the page uses.
    return [{ path: 'renderer', slot: 'cardTemplate' }];
  }

  override _NeedsTrackableProperties(): boolean {
    return true;
  }

  /** Each card ends its content itself. */
  override _CleanOldContent(): void {}
}
// The part after the dot has to equal _WIDGET_NAME in the registration below, which is how the
// element finds its widget.
__registerWidget('zq.galleryStationCards', LumoBaseComponent, GalleryStationCards);

declare global {
  interface TorvikComponents {
    /** Cards that the page makes. Only the gallery has them. */
    'gallery-station-cards': {
      props: {
        /** What the cards tell of. */
        stations?: Station[];
        /** Makes a card. The template "cardTemplate" can do so too. */
        renderer?: (context: Station & { state: CardState }) => { insert: Element };
      };
    };
  }
}

// The property names must match those of CardOptions, as the cards read them from their options
// under these names.
CustomElementBridge.register('gallery-station-cards', {
  metadata: {
    properties: { stations: { type: 'Array<object>' }, renderer: { type: 'function' } },
    slots: { cardTemplate: { data: {} } },
    extension: { _WIDGET_NAME: 'galleryStationCards' },
  },
});
