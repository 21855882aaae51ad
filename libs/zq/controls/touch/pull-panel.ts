import { ThemeUtils } from 'zqs/zqthemeutils';
import 'zqs/zqprogress-circle';
import { moveSmoothly } from './transition-end';

export interface PullTexts {
  /** Tells what the pull does. */
  primaryText?: string;
  /** Says more, such as when the content was last refreshed. It needs a primary text. */
  secondaryText?: string;
}

type IconState = 'initial' | 'full' | 'loading';

/** Pixels that the panel opens before letting go refreshes. A thumb must get there, however much the panel holds. */
const FULL_PULL = 64;
const ICON = 'zq-pulltorefresh-icon';

/**
 * Opens above a list that is pulled. It shows how far the pull has come, unless the page has put content of its own
 * there, which can follow the pull by the event "zqPull".
 */
export class PullPanel {
  readonly element = document.createElement('div');
  /** Pixels that the whole content takes. */
  #fullHeight = 0;
  /** Pixels of it that show. */
  #height = 0;

  constructor(private readonly texts: PullTexts) {
    this.element.className = 'zq-pulltorefresh-content';
    this.element.style.height = '0';
  }

  /** Whether the list was pulled far enough. */
  isFull(): boolean {
    return this.#height >= FULL_PULL;
  }

  /** Gets ready to open. */
  start(): void {
    const { style } = this.element;
    // A page that listens may put in content of its own yet.
    this.#announce(0);
    if (!this.element.hasChildNodes()) this.#createDefaultContent();
    style.height = 'auto';
    this.#fullHeight = this.element.offsetHeight;
    this.#open(0);
  }

  /** Opens as far as the list was pulled, in pixels. */
  follow(distance: number): void {
    this.#open(distance);
    this.#announce(distance);
  }

  #open(distance: number): void {
    this.#height = distance;
    this.element.style.height = `${distance}px`;
    this.#showIcon(this.isFull() ? 'full' : 'initial');
  }

  #announce(distance: number): void {
    this.element.dispatchEvent(new CustomEvent('zqPull', { bubbles: true, detail: { distance } }));
  }

  showLoading(): Promise<void> {
    this.#showIcon('loading');
    return this.#settle(this.#fullHeight);
  }

  async close(): Promise<void> {
    await this.#settle(0);
    // The next pull begins with new content. That of the page stays.
    if (this.element.querySelector(`.${ICON}`)) this.element.replaceChildren();
  }

  #settle(height: number): Promise<void> {
    this.#height = height;
    return moveSmoothly(this.element, ['zq-pulltorefresh-transition'], () => {
      this.element.style.height = `${height}px`;
    });
  }

  #createDefaultContent(): void {
    const { primaryText, secondaryText } = this.texts;
    const theme = ThemeUtils.parseJSONFromFontFamily('zq-refresher-option-defaults');
    const icon = theme?.loadingIcon === 'progresscircle' ? createCircle() : document.createElement('div');
    const container = document.createElement('div');
    container.className = 'zq-pulltorefresh-icon-container';
    container.append(icon);
    this.element.setAttribute('aria-hidden', 'true');
    this.element.append(container);
    if (!primaryText) return;
    this.element.append(createText('primary', primaryText));
    if (secondaryText) this.element.append(createText('secondary', secondaryText));
  }

  #showIcon(state: IconState): void {
    this.element.classList.toggle('zq-pulltorefresh-full', state !== 'initial');
    const icon = this.element.querySelector('.zq-pulltorefresh-icon-container > *');
    if (icon?.localName !== 'zq-progress-circle') {
      if (icon) icon.className = `zq-icon zq-component-icon ${ICON} ${ICON}-${state}`;
      return;
    }
    const share = Math.min(1, this.#height / FULL_PULL);
    // Nobody knows how long loading takes.
    icon.setAttribute('value', String(state === 'loading' ? -1 : Math.round(share * 100)));
  }
}

function createCircle(): HTMLElement {
  const circle = document.createElement('zq-progress-circle');
  circle.className = ICON;
  circle.setAttribute('value', '0');
  circle.setAttribute('size', 'sm');
  circle.setAttribute('data-zq-binding-provider', 'none');
  return circle;
}

function createText(kind: 'primary' | 'secondary', text: string): HTMLElement {
  const element = document.createElement('div');
  element.className = `zq-pulltorefresh-${kind}-text`;
  element.textContent = text;
  return element;
}
