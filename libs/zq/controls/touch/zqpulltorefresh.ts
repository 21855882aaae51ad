/** Lets a finger pull a scrolled element down past its top to refresh it. */
import { Context } from 'zqs/zqcontext';
import { Logger } from 'zqs/zqlogger';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { Translations } from 'zqs/zqtranslation';
import 'zqs/zqprogress-circle';

export interface PullToRefreshOptions {
  /** Tells what the pull does. */
  primaryText?: string;
  /** Says more, such as when the content was last refreshed. */
  secondaryText?: string;
}

/** Pixels that the panel must be pulled down for a refresh. */
const THRESHOLD = 64;
/** How much of the finger's way the panel takes, so that it feels held. */
const RESISTANCE = 0.5;

class PullToRefresh {
  readonly #listening = new AbortController();
  readonly #outer = document.createElement('div');
  readonly #panel = document.createElement('div');
  readonly #status = document.createElement('div');
  #startY?: number;
  #height = 0;
  #endBusyState?: () => void;

  constructor(
    private readonly element: HTMLElement,
    private readonly refresh: () => Promise<unknown>,
    private readonly options: PullToRefreshOptions,
  ) {
    this.#outer.className = 'zq-pulltorefresh-outer';
    this.#panel.className = 'zq-pulltorefresh-panel';
    this.#panel.setAttribute('aria-hidden', 'true');
    this.#status.className = 'zq-helper-hidden-accessible';
    this.#status.setAttribute('aria-live', 'polite');
    this.#outer.append(this.#makeLink(), this.#status, this.#panel);
    element.prepend(this.#outer);
    const { signal } = this.#listening;
    element.addEventListener('touchstart', (event) => this.#handleStart(event), { passive: true, signal });
    element.addEventListener('touchmove', (event) => this.#handleMove(event), { passive: false, signal });
    element.addEventListener('touchend', () => this.#release(), { signal });
    element.addEventListener('touchcancel', () => this.#close(), { signal });
  }

  destroy(): void {
    this.#listening.abort();
    this.#outer.remove();
    this.element.classList.remove('zq-pulltorefresh-action');
    this.#endBusyState?.();
  }

  /** The same for those who don't pull. */
  #makeLink(): HTMLElement {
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
      if (this.#endBusyState) return;
      this.#fill();
      this.#run();
    });
    return link;
  }

  #handleStart({ touches }: TouchEvent): void {
    const isFree = this.element.scrollTop <= 0 && touches.length === 1 && !this.#endBusyState;
    this.#startY = isFree ? touches[0].clientY : undefined;
  }

  #handleMove(event: TouchEvent): void {
    if (this.#startY === undefined) return;
    const way = event.touches[0].clientY - this.#startY;
    if (way <= 0 && this.#height === 0) {
      this.#startY = undefined;
      return;
    }
    event.preventDefault();
    if (this.#height === 0) this.#fill();
    this.#setHeight(Math.max(1, way * RESISTANCE));
  }

  #release(): void {
    if (this.#startY === undefined || this.#height === 0) return;
    this.#startY = undefined;
    if (this.#height >= THRESHOLD) this.#run();
    else this.#close();
  }

  async #run(): Promise<void> {
    const endBusyState = Context.getContext(this.element)
      .getBusyContext()
      .addBusyState({ description: 'refreshing what was pulled' });
    this.#endBusyState = () => {
      this.#endBusyState = undefined;
      endBusyState();
    };
    this.#status.textContent = getText('ariaRefreshingLink');
    this.element.classList.add('zq-pulltorefresh-action');
    this.#setHeight(THRESHOLD);
    this.#showProgress(-1);
    try {
      await this.refresh();
      this.#status.textContent = getText('ariaRefreshCompleteLink');
    } catch (error) {
      this.#status.textContent = '';
      Logger.error('What was pulled could not be refreshed: %o', error);
    } finally {
      this.element.classList.remove('zq-pulltorefresh-action');
      this.#close();
      this.#endBusyState?.();
    }
  }

  #close(): void {
    this.#startY = undefined;
    this.#setHeight(0);
    this.#panel.replaceChildren();
  }

  #setHeight(height: number): void {
    this.#height = height;
    this.#panel.style.height = `${height}px`;
    if (!this.#endBusyState) this.#showProgress(Math.min(100, (height / THRESHOLD) * 100));
  }

  #fill(): void {
    const { primaryText, secondaryText } = this.options;
    const texts = primaryText ? [primaryText, secondaryText] : [];
    const nodes = texts.filter(Boolean).map((text, i) => {
      const node = document.createElement('div');
      node.className = `zq-pulltorefresh-${i === 0 ? 'primary' : 'secondary'}-text`;
      node.textContent = text!;
      return node;
    });
    this.#panel.replaceChildren(makeIcon(), ...nodes);
  }

  /** @param value in percent; negative while nobody knows */
  #showProgress(value: number): void {
    const circle = this.#panel.querySelector('zq-progress-circle');
    if (circle) circle.value = value;
  }
}

function makeIcon(): HTMLElement {
  const theme = ThemeUtils.parseJSONFromFontFamily('zq-refresher-option-defaults');
  const hasCircle = theme?.loadingIcon === 'progresscircle';
  const icon = document.createElement(hasCircle ? 'zq-progress-circle' : 'div');
  icon.className = hasCircle ? 'zq-pulltorefresh-icon' : 'zq-component-icon zq-pulltorefresh-icon';
  if (hasCircle) icon.setAttribute('data-zq-binding-provider', 'none');
  return icon;
}

/** Older bundles have the texts in another place. */
function getText(name: string): string {
  const key = `zq-pullToRefresh.${name}`;
  const text = Translations.getTranslatedString(key);
  return text === key ? Translations.getTranslatedString(`zq-zqRefresher.${name}`) : text;
}

const pulls = new WeakMap<HTMLElement, PullToRefresh>();

export const PullToRefreshUtils = {
  /**
   * @param element what scrolls
   * @param refresh the pull ends when its promise does
   */
  setupPullToRefresh(
    element: HTMLElement,
    refresh: () => Promise<unknown>,
    options: PullToRefreshOptions = {},
  ): void {
    PullToRefreshUtils.tearDownPullToRefresh(element);
    pulls.set(element, new PullToRefresh(element, refresh, options));
  },

  tearDownPullToRefresh(element: HTMLElement): void {
    pulls.get(element)?.destroy();
    pulls.delete(element);
  },
};
