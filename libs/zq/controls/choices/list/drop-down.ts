/** The box below a field in which the field offers something. */
import $ from 'zqs/zqjquery';
import { getDismissal, PopupService, PositionUtils, placePopup } from 'zqs/zqpopupcore';
import { getFullScreenSize } from './full-screen-size';

/** While it is open, a drop-down has this id. "data-zq-containerid" tells whose it is. */
const OPEN_ID = 'zq-listbox-drop';
const ABOVE_CLASS = 'zq-listbox-drop-above';
/** Pixels between the field and its drop-down. */
const GAP = 4;
/** Pixels without which not even one choice would show. */
const LEAST_ROOM = 48;

export interface DropDownOwner {
  /** The control. What happens in it leaves the drop-down open. */
  readonly root: HTMLElement;
  /** The frame of the field. The drop-down stands at it, and is at least as wide. */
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
        refresh: () => {
          this.place();
          PopupService.getInstance().triggerOnDescendents(element, 'refresh');
        },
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
    // The field may need another line for what is chosen or typed, and what it offers may come later. Placing changes
    // sizes itself, which the browser doesn't allow while it tells of them.
    const observer = new ResizeObserver(() =>
      requestAnimationFrame(() => {
        if (!signal.aborted) this.place();
      }),
    );
    observer.observe(this.owner.frame);
    observer.observe(this.element);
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

  /**
   * Puts the drop-down below the field, or above it where that leaves it more room. When the field fills the window, as
   * with very many choices in it, the drop-down covers a part of it.
   */
  #placeAtField(): void {
    const { element, owner } = this;
    const field = owner.frame.getBoundingClientRect();
    const { offsetTop, height } = window.visualViewport ?? { offsetTop: 0, height: window.innerHeight };
    const above = field.top - offsetTop - GAP;
    const below = offsetTop + height - field.bottom - GAP;
    element.style.minWidth = `${field.width}px`;
    const isCovering = Math.max(above, below) < LEAST_ROOM;
    setRoom(element, isCovering ? height / 2 : Math.max(above, below));
    const isAbove = element.offsetHeight > below && above > below;
    if (!isAbove && !isCovering) setRoom(element, below);
    element.classList.toggle(ABOVE_CLASS, isAbove);
    placePopup(element, {
      my: isAbove ? 'start bottom' : 'start top',
      at: isAbove ? 'start top' : 'start bottom',
      offset: { x: 0, y: isAbove ? -GAP : GAP },
      of: owner.frame,
      collision: 'none',
      using: ({ left, top }, feedback) => {
        if (PositionUtils.isAligningPositionClipped(feedback)) {
          this.close();
          return;
        }
        const box = feedback.element;
        // What stands out makes the window of a phone wider, but not its page.
        const x = getOverhang(box.left - window.scrollX, box.width, document.documentElement.clientWidth);
        const y = isCovering ? getOverhang(box.top - window.scrollY - offsetTop, box.height, height) : 0;
        $(element).css({ left: left - x, top: top - y });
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

/** How far something would stand out of the window: below 0 at its start, above 0 at its end. */
function getOverhang(start: number, size: number, windowSize: number): number {
  return Math.min(start, Math.max(start + size - windowSize, 0));
}

function setRoom({ style }: HTMLElement, pixels: number): void {
  style.setProperty('--zq-listbox-room', `${Math.floor(pixels)}px`);
}
