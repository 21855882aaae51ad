import type { TimeComponent } from 'zqs/zqlumo-timecomponent';

/** Remembers what was in view before a drag, which may have moved it. */
export class DragRecord {
  #before: { start: number; end: number; y: number } | null = null;

  /** @param getY how far the content is scrolled across time, where it can be */
  constructor(
    private readonly component: TimeComponent,
    private readonly getY: () => number = () => 0,
  ) {}

  /** From now on new data doesn't take the view out of the user's hand. */
  remember(): void {
    const { component } = this;
    const [start, end] = [component.getViewportStartTime(), component.getViewportEndTime()];
    this.#before = { start, end, y: this.getY() };
    component.holdViewport(true);
  }

  /** Brings back exactly what was in view. */
  restore(): void {
    const { component } = this;
    const before = this.#before;
    this.#forget();
    if (!before) return;
    const shift = this.getY() - before.y;
    if (shift !== 0) component.panBy(0, shift);
    component.setViewportStartTime(before.start);
    component.setViewportEndTime(before.end);
    component.applyTimeZoomCanvasPosition();
  }

  /** Keeps what is in view now, and tells the host of it. */
  keep(): void {
    const { component } = this;
    const before = this.#before;
    this.#forget();
    if (!before) return;
    const isSame =
      before.start === component.getViewportStartTime() && before.end === component.getViewportEndTime();
    if (!isSame) component.dispatchEvent(component.createViewportChangeEvent());
  }

  #forget(): void {
    this.#before = null;
    this.component.holdViewport(false);
  }
}
