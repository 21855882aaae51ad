import { Context } from 'zqs/zqcontext';
import { Logger } from 'zqs/zqlogger';
import { findTakenWays } from 'zqs/zqtouchgestures';
import { Translations } from 'zqs/zqtranslation';
import { PullPanel, type PullTexts } from './pull-panel';

export interface PullToRefreshOptions extends PullTexts {
  /** What is busy while the content is refreshed. Default: what was pulled. */
  refresher?: HTMLElement;
}

/** How much of the finger's way the list goes along, so that it feels held. */
const RESISTANCE = 0.5;
/** On what was pulled, for as long as it is refreshed. It takes no fingers then. */
const ACTION_CLASS = 'zq-pulltorefresh-action';

/** Refreshes a scrolled element when a finger pulls it down past its top. */
export class PullToRefresh {
  readonly #listening = new AbortController();
  readonly #outer = document.createElement('div');
  readonly #status = document.createElement('div');
  readonly #panel: PullPanel;
  /** Where the finger was put down, in pixels of the window. */
  #start?: { x: number; y: number };
  #isPulling = false;
  #isClosed = true;
  #endBusyState?: () => void;

  constructor(
    private readonly element: HTMLElement,
    private readonly refresh: () => Promise<unknown>,
    private readonly options: PullToRefreshOptions,
  ) {
    this.#panel = new PullPanel(options);
    this.#status.className = 'zq-helper-hidden-accessible';
    this.#status.setAttribute('aria-live', 'polite');
    const panel = document.createElement('div');
    panel.append(this.#createLink(), this.#status, this.#panel.element);
    this.#outer.className = 'zq-pulltorefresh-outer';
    this.#outer.append(panel);
    element.prepend(this.#outer);
    this.#listen();
  }

  destroy(): void {
    this.#listening.abort();
    this.#outer.remove();
    this.element.classList.remove(ACTION_CLASS);
    this.#resolveBusyState();
  }

  #listen(): void {
    const { signal } = this.#listening;
    const { element } = this;
    element.addEventListener('touchstart', (event) => this.#handleStart(event), { passive: true, signal });
    element.addEventListener('touchmove', (event) => this.#handleMove(event), { passive: false, signal });
    element.addEventListener('touchend', () => this.#release(this.#panel.isFull()), { signal });
    element.addEventListener('touchcancel', () => this.#release(false), { signal });
  }

  /** Does the same as a pull. */
  #createLink(): HTMLElement {
    const link = document.createElement('a');
    link.href = '#';
    link.className = 'zq-helper-hidden-accessible';
    link.textContent = getText('ariaRefreshLink');
    link.addEventListener('focus', () => {
      link.style.position = 'static';
    });
    link.addEventListener('blur', ({ relatedTarget }) => {
      // A screen reader takes the focus away for a moment when the link appears.
      if (relatedTarget) link.style.position = '';
    });
    link.addEventListener('click', (event) => {
      event.preventDefault();
      if (!this.#isClosed) return;
      this.#pull();
      this.#release(true);
    });
    return link;
  }

  #handleStart({ target, touches }: TouchEvent): void {
    const [{ clientX, clientY }] = touches;
    const isAtTop =
      this.element.scrollTop <= 0 && !findTakenWays(target as Element, this.element).has('down');
    const canPull = this.#isClosed && isAtTop && touches.length === 1;
    this.#start = canPull ? { x: clientX, y: clientY } : undefined;
  }

  #handleMove(event: TouchEvent): void {
    if (!this.#start) return;
    // The finger drags something in the list.
    if (event.defaultPrevented) {
      this.#release(false);
      return;
    }
    const [{ clientX, clientY }] = event.touches;
    const way = clientY - this.#start.y;
    if (!this.#isPulling) {
      // The finger scrolls the list, or moves something in it sideways.
      if (way < Math.abs(clientX - this.#start.x) || !event.cancelable) {
        this.#start = undefined;
        return;
      }
      this.#pull();
    }
    event.preventDefault();
    this.#panel.follow(Math.max(0, way * RESISTANCE));
  }

  #pull(): void {
    this.#isPulling = true;
    this.#isClosed = false;
    this.#panel.start();
  }

  async #release(refreshes: boolean): Promise<void> {
    this.#start = undefined;
    if (!this.#isPulling) return;
    this.#isPulling = false;
    if (refreshes) await this.#refresh();
    await this.#panel.close();
    this.#resolveBusyState();
    this.#isClosed = true;
  }

  async #refresh(): Promise<void> {
    const { refresher = this.element } = this.options;
    this.#endBusyState = Context.getContext(refresher)
      .getBusyContext()
      .addBusyState({ description: 'refreshing what was pulled' });
    this.#status.textContent = getText('ariaRefreshingLink');
    this.element.classList.add(ACTION_CLASS);
    this.#panel.showLoading();
    try {
      await this.refresh();
      this.#status.textContent = getText('ariaRefreshCompleteLink');
    } catch (error) {
      this.#status.textContent = '';
      Logger.error('What was pulled could not be refreshed: %o', error);
    }
    this.element.classList.remove(ACTION_CLASS);
  }

  #resolveBusyState(): void {
    this.#endBusyState?.();
    this.#endBusyState = undefined;
  }
}

/** Older bundles have the texts in another place. */
function getText(name: string): string {
  const key = `zq-pullToRefresh.${name}`;
  const text = Translations.getTranslatedString(key);
  return text === key ? Translations.getTranslatedString(`zq-zqRefresher.${name}`) : text;
}
