/** A sign that turns while rows are on their way. */
export function makeLoadingIcon(className: string): HTMLElement {
  const icon = document.createElement('div');
  icon.className = `zq-icon zq-component-icon zq-loading-icon ${className}`;
  return icon;
}

/** Tells that the rows of a collection are late: with skeletons in their place, or with an icon. */
export class LoadingStatus {
  /** The collection puts it into what its rows stand in. */
  readonly element = document.createElement('div');
  #timer?: ReturnType<typeof setTimeout>;

  /** @param className the collection's own class, beside those that all share */
  constructor(className: string, iconClassName: string) {
    this.element.className = `zq-loading-status ${className}`;
    this.element.setAttribute('role', 'status');
    this.element.hidden = true;
    this.element.append(makeLoadingIcon(iconClassName));
  }

  /**
   * Goes on waiting when it does so already: rows are late since the first of several fetches.
   * @param delay milliseconds in which rows may still come without anybody noticing
   * @param showSkeletons absent where an icon does
   */
  show(label: string, delay: number, showSkeletons?: () => void): void {
    this.#timer ??= setTimeout(() => {
      this.element.setAttribute('aria-label', label);
      this.element.classList.toggle('zq-helper-hidden-accessible', Boolean(showSkeletons));
      this.element.hidden = false;
      showSkeletons?.();
    }, delay);
  }

  hide(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.element.hidden = true;
    this.element.removeAttribute('aria-label');
  }
}
