import { LOADING_ICON_CLASS } from '../style-classes';

/** Tells that the items of a list are late: with skeletons in their place, or with an icon. */
export class LoadingStatus {
  readonly element = document.createElement('div');
  #timer?: ReturnType<typeof setTimeout>;

  constructor(className: string) {
    this.element.className = className;
    this.element.setAttribute('role', 'status');
    this.element.hidden = true;
    const icon = document.createElement('div');
    icon.className = LOADING_ICON_CLASS;
    this.element.append(icon);
  }

  /**
   * @param delay milliseconds in which items may still come without anybody noticing
   * @param showSkeletons absent where an icon does
   */
  show(label: string, delay: number, showSkeletons?: () => void): void {
    this.hide();
    this.#timer = setTimeout(() => {
      this.element.setAttribute('aria-label', label);
      this.element.classList.toggle('zq-helper-hidden-accessible', Boolean(showSkeletons));
      this.element.hidden = false;
      showSkeletons?.();
    }, delay);
  }

  hide(): void {
    clearTimeout(this.#timer);
    this.element.hidden = true;
    this.element.removeAttribute('aria-label');
  }
}
