import type { PopupAnimation, PopupWidget } from 'zqs/zqpopup';
import { ZOrderUtils } from 'zqs/zqpopupcore';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { addBusyState } from '../field/busy-state';
import type { EditableValueWidget } from '../field/editable-value';
import { claimPopup, getContentNode, releasePopup } from './note-window-pool';

const EVENT_NAMESPACE = '.notewindow';

function getAnimation(): PopupAnimation {
  const theme = ThemeUtils.parseJSONFromFontFamily<{ animation?: PopupAnimation }>(
    'zq-messaging-popup-option-defaults',
  );
  return { ...theme?.animation, actionPrefix: 'notewindow' };
}

/**
 * The window beside a field with what the field has to tell. It is asked for a content, or for none, at any time, and
 * gets there step by step. Whatever was wanted in between doesn't show.
 */
export class NoteWindow {
  #wanted: readonly Node[] = [];
  #shown: readonly Node[] = [];
  #popup?: PopupWidget;
  #isAtWork = false;
  /** Goes on when the popup has opened or closed. */
  #next?: () => void;

  constructor(private readonly field: EditableValueWidget) {}

  show(content: readonly Node[]): void {
    this.#wanted = content;
    if (!this.#isAtWork) this.#follow();
  }

  async #follow(): Promise<void> {
    this.#isAtWork = true;
    try {
      // Messages are cleared before a check and come back after it.
      await Promise.resolve();
      while (this.#wanted !== this.#shown && this.#wanted.length + this.#shown.length > 0) {
        this.#shown = this.#wanted;
        const hasContent = this.#shown.length > 0;
        if (!this.#popup && hasContent) await this.#perform('open', this.#open());
        else if (this.#popup && hasContent) this.#replaceContent(this.#popup);
        else if (this.#popup) await this.#perform('close', this.#popup);
      }
    } finally {
      this.#isAtWork = false;
    }
  }

  /** Has the popup filled from now on, so that nothing that closes before it opens can empty it. */
  #open(): PopupWidget {
    const popup = claimPopup();
    const { field } = this;
    const anchor = field._GetMessagingPositionElement();
    // A set of choices is often much narrower than its element, whose end then is far from everything.
    const isWholeField = anchor.classList.contains('zq-form-control');
    this.#popup = popup;
    getContentNode(popup).replaceChildren(...this.#shown);
    popup.option({
      position: {
        my: 'start bottom',
        at: isWholeField ? 'start top' : 'end top',
        collision: 'flipcenter',
        of: anchor,
      },
      animation: field._IsCustomElement() ? getAnimation() : null,
      open: () => this.#next?.(),
      close: () => this.#release(popup),
    });
    for (const type of ['animateStart', 'animateEnd']) this.#passOn(popup, type);
    return popup;
  }

  /** Waits for the popup to open or close, unless a listener of the page keeps it from that. */
  async #perform(action: 'open' | 'close', popup: PopupWidget): Promise<void> {
    const { OPENING, CLOSING } = ZOrderUtils.STATUS;
    const endBusyState = addBusyState(this.field._getRootElement(), 'note window', action);
    try {
      const whenOver = new Promise<void>((resolve) => {
        this.#next = resolve;
      });
      if (action === 'open') popup.open(this.#getLauncher());
      else popup.close();
      const status = ZOrderUtils.getStatus(popup.element);
      if (status === OPENING || status === CLOSING) await whenOver;
    } finally {
      endBusyState();
    }
  }

  /** The note describes it, so it must be what the user is at. */
  #getLauncher(): HTMLElement | JQuery {
    const { field } = this;
    return field.options.readOnly ? field.GetFocusElement() : field._GetMessagingLauncherElement();
  }

  #replaceContent(popup: PopupWidget): void {
    getContentNode(popup).replaceChildren(...this.#shown);
    popup.refresh();
  }

  /** The page hears of the animation from the field: it knows nothing of the popup. */
  #passOn(popup: PopupWidget, type: string): void {
    popup.element.on(`zq${type.toLowerCase()}${EVENT_NAMESPACE}`, (event, detail) => {
      event.stopPropagation();
      if (!this.field._trigger(type, event, detail)) event.preventDefault();
    });
  }

  /** The popup may close by itself too, such as with Escape or when the field is gone. */
  #release(popup: PopupWidget): void {
    popup.element.off(EVENT_NAMESPACE);
    releasePopup(popup);
    this.#popup = undefined;
    if (!this.#isAtWork) this.#wanted = this.#shown = [];
    this.#next?.();
  }
}
