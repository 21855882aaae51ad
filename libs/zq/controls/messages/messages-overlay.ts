/*
 * Floats an element above the page through the popup service and keeps it placed among the others
 * that float. open() starts a key listener, whose controller also marks the overlay as open, and
 * hands the service callbacks that show, place and hide the element through its owner. close()
 * only asks the service; the clearing up follows when that calls afterClose.
 */
import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import { bringToFront, type PopupPosition, PopupService, wrapTab } from 'zqs/zqpopupcore';
import { joinStack, leaveStack, placeStack } from './messages-stack';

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
        // Shown first, since a hidden element has no size to be placed by.
        beforeOpen: () => {
          owner.show();
          joinStack(element, () => owner.getPosition());
          placeStack();
          DomUtils.addResizeListener(element, placeStack, 0, true);
        },
        beforeClose: () => owner.hide(),
        afterClose: () => this.#end(),
        close: () => this.close(),
        remove: () => this.close(),
        refresh: () => {
          this.refresh();
          PopupService.getInstance().triggerOnDescendents(element, 'refresh');
        },
      },
    });
    this.bringToFront();
  }

  /** What a dialog has to tell may not end up behind it. */
  bringToFront(): void {
    if (this.isOpen()) bringToFront(this.element);
  }

  close(): void {
    if (this.isOpen()) PopupService.getInstance().closeImplicitly({ popup: this.element });
  }

  refresh(): void {
    if (this.isOpen()) placeStack();
  }

  #end(): void {
    DomUtils.removeResizeListener(this.element, placeStack);
    // The others that float are placed anew without this one.
    leaveStack(this.element);
    this.#listening?.abort();
    this.#listening = undefined;
  }

  #keepTab(event: KeyboardEvent): void {
    if (event.defaultPrevented) return;
    // With nothing inside to go to, Tab is held back here instead of being wrapped.
    if (FocusUtils.getFirstTabStop(this.element)) wrapTab(event, this.element);
    else if (event.key === 'Tab') event.preventDefault();
  }
}
