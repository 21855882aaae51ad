import { AnimationUtils } from 'zqs/zqanimation';
import { Context } from 'zqs/zqcontext';
import { DomUtils } from 'zqs/zqdomutils';
import {
  type AnyPosition,
  getDismissal,
  type PopupOptions,
  PopupService,
  PositionUtils,
  placePopup,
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
  /** The drawer was taken away, or the place in the page that it belongs to. */
  handleLoss(): void;
}

const { STATUS, getStatus } = ZOrderUtils;

/** Milliseconds in which changes of a drawer's size are gathered before it is placed anew. */
const RESIZE_DELAY = 50;

/** A drawer that floats above the page. What is wanted while it slides waits for the end of the slide. */
export class OverlayDrawer {
  /** What had the focus before the drawer took it. */
  #opener: HTMLElement | null = null;
  /** What had it in the drawer when that began to close. */
  #focusInside: HTMLElement | null = null;
  #takesFocus = false;
  #isClosingAtOnce = false;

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
    if (takesFocus || !this.#opener) this.#opener = document.activeElement as HTMLElement | null;
    PopupService.getInstance().open({
      ...this.owner.getOptions(),
      popup,
      launcher: this.#opener,
      layerLevel: PopupService.LAYER_LEVEL.TOP_LEVEL,
      customElement: true,
      events: {
        beforeOpen: () => {
          popup.style.display = '';
          this.#place(popup);
          return this.#slide(popup, 'slideIn');
        },
        afterOpen: () => this.#handleOpened(popup),
        beforeClose: () => {
          DomUtils.removeResizeListener(popup, this.refresh);
          const { activeElement } = document;
          this.#focusInside = popup.contains(activeElement) ? (activeElement as HTMLElement) : null;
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

  #handleOpened(popup: HTMLElement): void {
    DomUtils.addResizeListener(popup, this.refresh, RESIZE_DELAY, true);
    if (!isWanted(this.owner)) {
      this.update();
      return;
    }
    if (!this.#takesFocus) return;
    const [first = popup] = DrawerUtils.getFocusables(popup);
    const target = popup.querySelector<HTMLElement>('[autofocus]') ?? first;
    target.focus({ preventScroll: true });
  }

  #handleClosed(popup: HTMLElement): void {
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
    if (this.#focusInside && this.#opener) DrawerUtils.moveFocusToElementOrNearestAncestor(this.#opener);
    this.#opener = null;
  }

  #handleDismissal(popup: HTMLElement, event: Event): void {
    if (getStatus(popup) !== STATUS.OPEN) return;
    if (getDismissal(event, popup, this.#opener) !== 'stay') this.owner.handleDismissal?.();
  }

  #lose(): void {
    this.owner.handleLoss();
    this.closeAtOnce();
  }
}
