/*
 * Opens, places, slides and closes a drawer through the popup service, as its owner wants it. The
 * owner holds the wish, and `update` compares it with the state of the popup. The service then
 * calls back: the drawer is placed and slides in, takes the focus once it is open, slides out
 * before it closes, and may give the focus back afterwards. The steps after opening and after
 * closing read the wish again, which catches up with a change made during a slide.
 */
import { AnimationUtils } from 'zqs/zqanimation';
import { Context } from 'zqs/zqcontext';
import {
  type AnyPosition,
  type PopupOptions,
  PopupService,
  PositionUtils,
  placePopup,
  ZOrderUtils,
} from 'zqs/zqpopupcore';
import { type DrawerEdge, DrawerUtils } from './zqdrawerutils';

interface DrawerOwner {
  readonly edge: DrawerEdge;
  getElement(): HTMLElement;
  /** Whether the drawer is to be open. */
  isWanted(): boolean;
  getPosition(): AnyPosition;
  getOptions(): Pick<PopupOptions, 'modality' | 'layerSelectors'>;
  /** Gives the drawer the size that follows from what it belongs to. */
  resize?(): void;
  handleDismissal?(event: Event): void;
  /** The place of the drawer has left the page. */
  handleLoss(): void;
  handleClosed(): void;
}

const { STATUS, getStatus } = ZOrderUtils;

/** A drawer above the page. What is wanted while it slides waits for the end of the slide. */
export class FloatingDrawer {
  #opener: Element | null = null;
  #hadFocus = false;
  #resizeObserver?: ResizeObserver;

  constructor(private readonly owner: DrawerOwner) {}

  isOpen(): boolean {
    return ZOrderUtils.isPopupOpen(this.owner.getElement());
  }

  /** Opens or closes the drawer, as its owner wants it. */
  update(): void {
    const popup = this.owner.getElement();
    const isClosed = !this.isOpen();
    // Closing asks for the status OPEN, not just for an open popup. If the wish ends during the
    // slide in, nothing happens here, and `#handleOpened` calls `update` again.
    if (this.owner.isWanted() && isClosed) this.#open(popup);
    else if (!this.owner.isWanted() && getStatus(popup) === STATUS.OPEN) {
      PopupService.getInstance().close({ popup });
    }
  }

  closeAtOnce(): void {
    if (this.isOpen()) PopupService.getInstance().closeImplicitly({ popup: this.owner.getElement() });
  }

  refresh(): void {
    const popup = this.owner.getElement();
    if (!this.isOpen()) return;
    this.#place(popup);
    PopupService.getInstance().triggerOnDescendents(popup, PopupService.EVENT.POPUP_REFRESH);
  }

  #open(popup: HTMLElement): void {
    // Read before the drawer opens, because `#handleOpened` moves the focus into it.
    this.#opener = document.activeElement;
    PopupService.getInstance().open({
      ...this.owner.getOptions(),
      popup,
      launcher: (this.#opener as HTMLElement) ?? undefined,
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
          this.#resizeObserver?.disconnect();
          // Read before the slide out, while the focus is still where the user had it.
          // `#handleClosed` gives the focus back only if it was in the drawer.
          this.#hadFocus = popup.contains(document.activeElement);
          return this.#slide(popup, 'slideOut');
        },
        afterClose: () => this.#handleClosed(popup),
        refresh: () => this.refresh(),
        autoDismiss: (event) => this.owner.handleDismissal?.(event),
        close: () => this.#lose(),
        remove: () => this.#lose(),
      },
    });
  }

  #place(popup: HTMLElement): void {
    this.owner.resize?.();
    const position = PositionUtils.normalizeHorizontalAlignment(
      this.owner.getPosition(),
      DrawerUtils.isRTL(),
    );
    placePopup(popup, position);
  }

  /** The body of the page must not get scroll bars while a drawer comes from outside. */
  async #slide(popup: HTMLElement, action: 'slideIn' | 'slideOut'): Promise<void> {
    const endBusyState = Context.getContext(popup)
      .getBusyContext()
      .addBusyState({ description: 'Animation in progress' });
    document.body.classList.add('zq-drawer-sliding');
    try {
      await AnimationUtils[action](popup, DrawerUtils.getAnimationOptions(action, this.owner.edge) as object);
    } finally {
      // Runs even if the animation fails, so that neither the class nor the busy state stays
      // behind.
      document.body.classList.remove('zq-drawer-sliding');
      endBusyState();
    }
  }

  #handleOpened(popup: HTMLElement): void {
    if (!this.owner.isWanted()) {
      this.update();
      return;
    }
    DrawerUtils.getFocusTarget(popup).focus({ preventScroll: true });
    // An observer also reports soon after it starts, so the drawer is placed once more after
    // opening, not only when its size changes.
    this.#resizeObserver = new ResizeObserver(() => this.refresh());
    this.#resizeObserver.observe(popup);
  }

  #handleClosed(popup: HTMLElement): void {
    popup.removeAttribute('style');
    if (this.#hadFocus) DrawerUtils.moveFocusToElementOrNearestAncestor(this.#opener);
    this.#opener = null;
    if (this.owner.isWanted() && popup.isConnected) this.update();
    else this.owner.handleClosed();
  }

  #lose(): void {
    // The owner hears of the loss first, so that it can end its wish: `#handleClosed` opens a
    // drawer again that is still wanted and still in the page.
    this.owner.handleLoss();
    this.closeAtOnce();
  }
}
