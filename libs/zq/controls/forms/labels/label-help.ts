import { DomUtils } from 'zqs/zqdomutils';
import type { PopupWidget } from 'zqs/zqpopup';
import { getPressedKey } from 'zqs/zqpressedkey';
import { addBusyState } from '../field/busy-state';
import type { HelpHints } from '../field/value-options';
import { makePopup } from '../messages/popup-instance';
import { QuietPress } from '../messages/quiet-press';
import { getHelpAddress, setHelpLink } from './help-source';

/** Milliseconds that the pointer has to get from the icon to the help, or back. */
const CLOSE_DELAY = 300;

/** The icon beside a label that shows a help text, and may lead to a page that says more. */
export class LabelHelp {
  readonly icon = document.createElement('a');
  readonly #listening = new AbortController();
  readonly #press?: QuietPress;
  #popup?: PopupWidget;
  #timer?: ReturnType<typeof setTimeout>;
  #endBusyState?: () => void;

  /**
   * @param root takes the help text in while it doesn't show
   * @param tooltip stands in for a missing text
   */
  constructor(
    private readonly root: HTMLElement,
    private readonly help: HelpHints,
    private readonly tooltip: string,
  ) {
    const { icon } = this;
    icon.className = 'zq-label-help-icon';
    // Inside, since the shape of an icon would cut off the focus ring.
    const shape = document.createElement('span');
    shape.className = 'zq-component-icon';
    icon.append(shape);
    icon.tabIndex = 0;
    icon.setAttribute('aria-label', help.definition || tooltip);
    const address = getHelpAddress(help.source);
    if (address) setHelpLink(icon, address);
    else icon.setAttribute('role', 'button');

    const open = () => this.#open();
    this.#listen(icon, ['focusin', 'mouseenter'], ({ timeStamp }) => {
      if (!DomUtils.recentTouchStart(timeStamp)) open();
    });
    this.#listen(icon, ['mouseleave'], () => this.#closeSoon());
    if (!address) {
      this.#listen(icon, ['click'], open);
      this.#listen(icon, ['keydown'], (event) => this.#handleKey(event as KeyboardEvent));
    }
    if (DomUtils.isTouchSupported()) this.#press = new QuietPress(icon, open);
  }

  destroy(): void {
    this.#stay();
    this.#press?.stop();
    this.#listening.abort();
    const popupRoot = this.#popup?.element;
    this.#popup?.destroy();
    popupRoot?.remove();
    this.icon.remove();
  }

  #listen(element: HTMLElement, types: string[], listener: (event: Event) => void): void {
    for (const type of types) element.addEventListener(type, listener, { signal: this.#listening.signal });
  }

  /** Without an address the browser doesn't take the icon for something to press. */
  #handleKey(event: KeyboardEvent): void {
    if (!['Enter', ' '].includes(getPressedKey(event))) return;
    event.preventDefault();
    this.#open();
  }

  #open(): void {
    this.#stay();
    this.#popup ??= this.#createPopup();
    if (!this.#popup.isOpen()) this.#popup.open(this.icon);
  }

  /** The text can be reached with the pointer, to be read in peace or copied. */
  #createPopup(): PopupWidget {
    const popupRoot = document.createElement('div');
    popupRoot.className = 'zq-label-help-popup';
    const content = document.createElement('div');
    content.className = 'zq-label-help-popup-container';
    content.textContent = this.help.definition || this.tooltip;
    popupRoot.append(content);
    this.root.append(popupRoot);
    this.#listen(popupRoot, ['mouseenter'], () => this.#stay());
    this.#listen(popupRoot, ['mouseleave'], () => this.#closeSoon());
    return makePopup(popupRoot, {
      initialFocus: 'none',
      tail: 'simple',
      position: { my: 'start bottom', at: 'end top', collision: 'flipfit' },
    });
  }

  #closeSoon(): void {
    this.#stay();
    this.#endBusyState = addBusyState(this.root, 'the help of a label', 'close');
    this.#timer = setTimeout(() => {
      this.#popup?.close();
      this.#stay();
    }, CLOSE_DELAY);
  }

  /** Calls off a close that hasn't come yet. */
  #stay(): void {
    clearTimeout(this.#timer);
    this.#endBusyState?.();
    this.#endBusyState = undefined;
  }
}
