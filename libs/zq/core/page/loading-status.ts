import { getCSSTimeUnitAsMillis } from '../dom/style-values';
import { ThemeUtils } from './zqthemeutils';

const DELAY = '--zq-private-core-global-loading-indicator-delay-duration';

/** Milliseconds that a wait must last before it shows. */
export function getShowLoadingDelay(): number {
  return getCSSTimeUnitAsMillis(ThemeUtils.getCachedCSSVarValues([DELAY])[0] || '250ms');
}

/** A sign that turns while data are on their way. */
export function makeLoadingIcon(className: string): HTMLElement {
  const icon = document.createElement('div');
  icon.className = `zq-icon zq-component-icon zq-loading-icon ${className}`;
  return icon;
}

/** Tells that data are late: with an icon, or with skeletons in their place. */
export class LoadingStatus {
  /**
   * The component puts it into what its data stand in. It is always there, and empty while nothing is late: screen
   * readers only speak what changes in it.
   */
  readonly element = document.createElement('div');
  readonly #icon: HTMLElement;
  #timer?: ReturnType<typeof setTimeout>;

  /** @param className the component's own class, beside those that all share */
  constructor(className = '', iconClassName = '') {
    this.element.className = `zq-loading-status ${className}`;
    this.element.setAttribute('role', 'status');
    this.#icon = makeLoadingIcon(iconClassName);
  }

  /**
   * Goes on waiting when it does so already: data are late since the first of several fetches.
   * @param delay milliseconds in which data may still come without anybody noticing
   * @param showSkeletons absent where an icon does
   */
  show(label: string, delay: number, showSkeletons?: () => void): void {
    this.#timer ??= setTimeout(() => {
      const text = document.createElement('span');
      text.className = 'zq-helper-hidden-accessible';
      text.textContent = label;
      this.element.setAttribute('aria-label', label);
      this.element.replaceChildren(text, ...(showSkeletons ? [] : [this.#icon]));
      showSkeletons?.();
    }, delay);
  }

  hide(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.element.replaceChildren();
    this.element.removeAttribute('aria-label');
  }
}
