import { AnimationUtils } from 'zqs/zqanimation';
import { Context } from 'zqs/zqcontext';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import {
  type AnyPosition,
  focusInside,
  getDrawerDismissal,
  isUserInside,
  type PopupOptions,
  PopupService,
  PositionUtils,
  placePopup,
  tellEntryInside,
  ZOrderUtils,
} from 'zqs/zqpopupcore';
import { type DrawerOwner, isWanted } from './drawer-owner';
import { DrawerUtils } from './drawer-utils';
import { clipAtEdge } from './slide-clip';

interface OverlayDrawerOwner extends DrawerOwner {
  getPosition(): AnyPosition;
  getOptions(): Pick<PopupOptions, 'modality' | 'layerSelectors'>;
  /** What the drawer comes into from outside. Default: the window. */
  getArea?(): Element;
  /** Gives the drawer the size that follows from what it covers. */
  resize?(): void;
  /** The user goes on elsewhere. */
  handleDismissal?(): void;
  /** Raises the event by which the page may keep the drawer open. The promise is rejected if it does. */
  askToClose(): unknown;
  /** Tells the page that the drawer is open no more. */
  reportClosed(): void;
}

/** All that the drawer holds, as one element. */
const LABELLED_CONTENT = '[aria-label]:only-child:is(:scope > *, :scope > .zq-drawer-full-height > *)';
const HEADINGS = 'h1, h2, h3, h4, h5, h6, [role="heading"]';
const { STATUS, getStatus } = ZOrderUtils;

/** Milliseconds in which changes of a drawer's size are gathered before it is placed anew. */
const RESIZE_DELAY = 50;

/** A drawer that floats above the page. What is wanted while it slides waits for the end of the slide. */
export class OverlayDrawer {
  /** What had the focus in the drawer when that was about to leave its place or its layer. */
  #focusInside: HTMLElement | null = null;
  #takesFocus = false;
  #isClosingAtOnce = false;
  /** The id of what names the drawer, if it is in there. */
  #namedBy?: string;
  /** The user's wish to close is being decided. */
  #isAsking = false;

  constructor(private readonly owner: OverlayDrawerOwner) {}

  /**
   * Opens or closes the drawer, as its owner wants it.
   * @param takesFocus whether the focus goes into it when it opens
   */
  update(takesFocus = true): void {
    const popup = this.owner.getElement();
    const opens = isWanted(this.owner);
    if (!ZOrderUtils.isPopupOpen(popup)) {
      if (!opens) this.owner.handleClosed();
      else if (popup.isConnected) this.#open(popup, takesFocus);
    } else if (!opens && getStatus(popup) === STATUS.OPEN) {
      PopupService.getInstance().close({ popup });
    }
  }

  /** Closes the drawer for the user, if the page lets it. */
  async requestClose(): Promise<void> {
    // The page may close the drawer in answer to the entry.
    tellEntryInside(this.owner.getElement());
    if (this.#isAsking || !this.owner.isOpened()) return;
    this.#isAsking = true;
    try {
      await this.owner.askToClose();
      this.owner.reportClosed();
    } catch {
      // A listener wants the drawer to stay.
    } finally {
      this.#isAsking = false;
    }
  }

  /** For a drawer that leaves the page. */
  closeAtOnce(): void {
    this.#isClosingAtOnce = true;
    PopupService.getInstance().closeImplicitly({ popup: this.owner.getElement() });
    this.#isClosingAtOnce = false;
  }

  /** What the drawer stands at may have moved. A drawer that slides can't be measured, and is placed when it is there. */
  readonly refresh = () => {
    const popup = this.owner.getElement();
    if (getStatus(popup) !== STATUS.OPEN) return;
    this.#place(popup);
    PopupService.getInstance().triggerOnDescendents(popup, PopupService.EVENT.POPUP_REFRESH);
  };

  /** An open drawer follows another modality at once. */
  applyOptions(): void {
    PopupService.getInstance().changeOptions({ popup: this.owner.getElement(), ...this.owner.getOptions() });
  }

  #open(popup: HTMLElement, takesFocus: boolean): void {
    this.#takesFocus = takesFocus;
    this.owner.opener ??= document.activeElement as HTMLElement | null;
    this.#rememberFocus(popup);
    PopupService.getInstance().open({
      ...this.owner.getOptions(),
      popup,
      launcher: this.owner.opener,
      layerLevel: PopupService.LAYER_LEVEL.TOP_LEVEL,
      customElement: true,
      events: {
        beforeOpen: () => {
          popup.style.display = '';
          this.#place(popup);
          this.#focusInside?.focus({ preventScroll: true });
          return this.#slide(popup, 'slideIn');
        },
        afterOpen: () => this.#handleOpened(popup),
        beforeClose: () => {
          DomUtils.removeResizeListener(popup, this.refresh);
          this.#rememberFocus(popup);
          return this.#isClosingAtOnce ? undefined : this.#slide(popup, 'slideOut');
        },
        afterClose: () => this.#handleClosed(popup),
        refresh: this.refresh,
        autoDismiss: (event) => this.#handleDismissal(popup, event),
        close: () => this.#lose(),
        remove: () => this.#lose(),
      },
    });
  }

  #rememberFocus(popup: HTMLElement): void {
    const { activeElement } = document;
    this.#focusInside = popup.contains(activeElement) ? (activeElement as HTMLElement) : null;
  }

  #place(popup: HTMLElement): void {
    this.owner.resize?.();
    const position = this.owner.getPosition();
    placePopup(popup, PositionUtils.normalizeHorizontalAlignment(position, DrawerUtils.isRTL()));
  }

  async #slide(popup: HTMLElement, action: 'slideIn' | 'slideOut'): Promise<void> {
    const endBusyState = Context.getContext(popup)
      .getBusyContext()
      .addBusyState({ description: 'Animation in progress' });
    const { edge } = this.owner;
    const layer = popup.parentElement as HTMLElement;
    const area = this.owner.getArea?.();
    if (area) clipAtEdge(layer, area, edge);
    DrawerUtils.disableBodyOverflow(this);
    await AnimationUtils[action](popup, DrawerUtils.getAnimationOptions(action, edge));
    DrawerUtils.enableBodyOverflow(this);
    layer.style.clipPath = '';
    endBusyState();
  }

  /** Screen readers tell the drawer by what it holds, unless the page has named it. */
  #name(popup: HTMLElement): void {
    if (popup.matches('[aria-label], [aria-labelledby]')) return;
    const namer = popup.querySelector(LABELLED_CONTENT) ?? popup.querySelector(HEADINGS);
    if (!namer) return;
    namer.id = ElementUtils.getUniqueId(namer.id);
    popup.setAttribute('aria-labelledby', namer.id);
    this.#namedBy = namer.id;
  }

  /** What it holds may be something else the next time. */
  #takeNameAway(popup: HTMLElement): void {
    if (this.#namedBy && popup.getAttribute('aria-labelledby') === this.#namedBy) {
      popup.removeAttribute('aria-labelledby');
    }
    this.#namedBy = undefined;
  }

  #handleOpened(popup: HTMLElement): void {
    this.#name(popup);
    DomUtils.addResizeListener(popup, this.refresh, RESIZE_DELAY, true);
    if (!isWanted(this.owner)) {
      this.update();
      return;
    }
    if (!this.#takesFocus || isUserInside(popup)) return;
    const [first = popup] = DrawerUtils.getFocusables(popup);
    const target = popup.querySelector<HTMLElement>('[autofocus]') ?? first;
    focusInside(popup, [target, first], { preventScroll: true });
  }

  #handleClosed(popup: HTMLElement): void {
    this.#takeNameAway(popup);
    popup.style.left = '';
    popup.style.top = '';
    const isComingBack = this.owner.isOpened() && !this.#isClosingAtOnce;
    this.#moveFocusBack(isComingBack);
    if (isComingBack && isWanted(this.owner)) this.update();
    else this.owner.handleClosed();
  }

  /** A drawer that comes back in another way keeps the focus. */
  #moveFocusBack(isComingBack: boolean): void {
    if (isComingBack) {
      this.#focusInside?.focus({ preventScroll: true });
      return;
    }
    const { opener } = this.owner;
    if (this.#focusInside && opener) DrawerUtils.moveFocusToElementOrNearestAncestor(opener);
    this.owner.opener = null;
  }

  #handleDismissal(popup: HTMLElement, event: Event): void {
    if (getStatus(popup) !== STATUS.OPEN) return;
    if (getDrawerDismissal(event, popup, this.owner.opener) !== 'stay') this.owner.handleDismissal?.();
  }

  /** The drawer was taken away, or the place in the page that it belongs to. */
  #lose(): void {
    this.owner.reportClosed();
    this.closeAtOnce();
  }
}
