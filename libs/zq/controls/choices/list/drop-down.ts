/** The box below a field in which the field offers something. */
import $ from 'zqs/zqjquery';
import { getDismissal, PopupService, PositionUtils, placePopup } from 'zqs/zqpopupcore';
import { getFullScreenSize } from './full-screen-size';

/** While it is open, a drop-down has this id. "data-zq-containerid" tells whose it is. */
const OPEN_ID = 'zq-listbox-drop';
const ABOVE_CLASS = 'zq-listbox-drop-above';
/** Pixels between the field and its drop-down. */
const GAP = 4;

export interface DropDownOwner {
  /** The control. What happens in it leaves the drop-down open. */
  readonly root: HTMLElement;
  /** The frame of the field. The drop-down stands at it, and is as wide. */
  readonly frame: HTMLElement;
  /** Whether the drop-down covers the whole window, as on phones. */
  readonly isFullScreen?: boolean;
  /** Called whenever the drop-down has closed, also when nobody asked for it. */
  handleClose(): void;
}

export class DropDown {
  #isOpen = false;
  #following?: AbortController;

  constructor(
    readonly element: HTMLElement,
    private readonly owner: DropDownOwner,
  ) {}

  get isOpen(): boolean {
    return this.#isOpen;
  }

  open(): void {
    if (this.#isOpen) return;
    const { element, owner } = this;
    this.#isOpen = true;
    element.id = OPEN_ID;
    element.setAttribute('data-zq-containerid', owner.root.id);
    const close = () => this.close();
    PopupService.getInstance().open({
      popup: element,
      launcher: owner.frame,
      layerSelectors: 'zq-listbox-drop-layer',
      modality: owner.isFullScreen ? 'modal' : 'modeless',
      customElement: true,
      events: {
        beforeOpen: () => this.place(),
        afterClose: () => this.#finishClose(),
        close,
        remove: close,
        refresh: () => this.place(),
        autoDismiss: (event) => {
          if (getDismissal(event, element, owner.root) !== 'stay') this.close();
        },
      },
    });
    this.#follow();
  }

  #follow(): void {
    this.#following = new AbortController();
    const { signal } = this.#following;
    // The keyboard of a phone covers a part of the page without changing the window.
    window.visualViewport?.addEventListener('resize', () => this.place(), { signal });
    // The field may need another line for what is chosen or typed.
    const observer = new ResizeObserver(() => this.place());
    observer.observe(this.owner.frame);
    signal.addEventListener('abort', () => observer.disconnect());
  }

  close(): void {
    if (this.#isOpen) PopupService.getInstance().closeImplicitly({ popup: this.element });
  }

  place(): void {
    if (this.owner.isFullScreen) this.#cover();
    else this.#placeAtField();
  }

  #cover(): void {
    const { element } = this;
    $(element).css({ ...getFullScreenSize() });
    placePopup(element, { my: 'start top', at: 'start top', of: window, collision: 'none' });
  }

  /** Puts the drop-down below the field, or above it where that leaves it more room. */
  #placeAtField(): void {
    const { element, owner } = this;
    const field = owner.frame.getBoundingClientRect();
    const { offsetTop, height } = window.visualViewport ?? { offsetTop: 0, height: window.innerHeight };
    const above = field.top - offsetTop - GAP;
    const below = offsetTop + height - field.bottom - GAP;
    element.style.width = `${field.width}px`;
    setRoom(element, Math.max(above, below));
    const isAbove = element.offsetHeight > below && above > below;
    if (!isAbove) setRoom(element, below);
    element.classList.toggle(ABOVE_CLASS, isAbove);
    placePopup(element, {
      my: isAbove ? 'start bottom' : 'start top',
      at: isAbove ? 'start top' : 'start bottom',
      offset: { x: 0, y: isAbove ? -GAP : GAP },
      of: owner.frame,
      collision: 'none',
      using: ({ left, top }, feedback) => {
        if (PositionUtils.isAligningPositionClipped(feedback)) this.close();
        else $(element).css({ left, top });
      },
    });
  }

  #finishClose(): void {
    this.#isOpen = false;
    this.#following?.abort();
    this.element.removeAttribute('id');
    this.element.removeAttribute('data-zq-containerid');
    this.owner.handleClose();
  }
}

function setRoom({ style }: HTMLElement, pixels: number): void {
  style.setProperty('--zq-listbox-room', `${Math.floor(pixels)}px`);
}
