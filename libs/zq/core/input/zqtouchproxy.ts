/**
 * Lets code that knows only the mouse work on a touch screen: turns the touches of one finger on an element into
 * the mouse events of a press, a drag or a click.
 */
export class _TouchProxy {
  declare _element: HTMLElement;
  /** While a touch that started on the element is being translated. */
  #isHandling = false;
  #hasMoved = false;

  constructor(element: JQuery) {
    this._init(element);
  }

  _init(element: JQuery): void {
    this._element = element[0];
    this.#isHandling = false;
    this.#hasMoved = false;
    this._element.addEventListener('touchstart', this._touchStart, { passive: true });
    // Not passive, since it keeps the page from scrolling.
    this._element.addEventListener('touchmove', this._touchMove, { passive: false });
    this._element.addEventListener('touchend', this._touchEnd);
    this._element.addEventListener('touchcancel', this._touchEnd);
  }

  _destroy(): void {
    this._element.removeEventListener('touchstart', this._touchStart);
    this._element.removeEventListener('touchmove', this._touchMove);
    this._element.removeEventListener('touchend', this._touchEnd);
    this._element.removeEventListener('touchcancel', this._touchEnd);
  }

  _touchStart = (event: TouchEvent): void => {
    if (this.#isHandling || event.touches.length > 1) return;
    this.#isHandling = true;
    this.#hasMoved = false;
    this._touchHandler(event, 'mouseover');
    this._touchHandler(event, 'mousemove');
    this._touchHandler(event, 'mousedown');
  };

  _touchMove = (event: TouchEvent): void => {
    if (!this.#isHandling) return;
    this.#hasMoved = true;
    if (event.touches.length === 1) this._touchHandler(event, 'mousemove');
  };

  _touchEnd = (event: TouchEvent): void => {
    // However many other fingers are down: what was pressed must be released.
    if (!this.#isHandling) return;
    this._touchHandler(event, 'mouseup');
    this._touchHandler(event, 'mouseout');
    if (!this.#hasMoved && event.type === 'touchend') this._touchHandler(event, 'click');
    this.#isHandling = false;
  };

  _touchHandler(event: TouchEvent, mouseEventType: string): void {
    // Starts and ends keep their default action, so that press and hold can still open a context menu.
    if (event.type !== 'touchstart' && event.type !== 'touchend') event.preventDefault();
    const { screenX, screenY, clientX, clientY, target } = event.changedTouches[0];
    const mouseEvent = new MouseEvent(mouseEventType, {
      bubbles: true,
      cancelable: true,
      view: window,
      detail: 1,
      screenX,
      screenY,
      clientX,
      clientY,
    });
    target.dispatchEvent(mouseEvent);
  }
}
