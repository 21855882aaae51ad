import { FocusUtils } from 'zqs/zqfocusutils';
import { type PopupPosition, PopupService, placePopup, wrapTab } from 'zqs/zqpopupcore';

interface OverlayOwner {
  getPosition(): PopupPosition;
  show(): void;
  hide(): void;
}

/** Has messages float above the page, which goes on below them. */
export class MessagesOverlay {
  #listening?: AbortController;

  constructor(
    private readonly element: HTMLElement,
    private readonly owner: OverlayOwner,
  ) {}

  isOpen(): boolean {
    return this.#listening !== undefined;
  }

  open(): void {
    const { element, owner } = this;
    this.#listening = new AbortController();
    element.addEventListener('keydown', (event) => this.#keepTab(event), { signal: this.#listening.signal });
    PopupService.getInstance().open({
      popup: element,
      layerSelectors: 'zq-messages-layer',
      modality: PopupService.MODALITY.MODELESS,
      customElement: true,
      events: {
        beforeOpen: () => {
          owner.show();
          this.refresh();
        },
        beforeClose: () => owner.hide(),
        afterClose: () => this.#end(),
        close: () => this.close(),
        remove: () => this.close(),
        refresh: () => this.refresh(),
      },
    });
  }

  close(): void {
    if (this.isOpen()) PopupService.getInstance().closeImplicitly({ popup: this.element });
  }

  /** Messages that don't fit into the window stay where they are, so that the page can scroll through them. */
  refresh(): void {
    if (!this.isOpen()) return;
    const { width, height } = this.element.getBoundingClientRect();
    const { clientWidth, clientHeight } = document.documentElement;
    if (width < clientWidth && height < clientHeight) placePopup(this.element, this.owner.getPosition());
  }

  #end(): void {
    this.#listening?.abort();
    this.#listening = undefined;
  }

  #keepTab(event: KeyboardEvent): void {
    if (event.defaultPrevented) return;
    if (FocusUtils.getFirstTabStop(this.element)) wrapTab(event, this.element);
    else if (event.key === 'Tab') event.preventDefault();
  }
}
