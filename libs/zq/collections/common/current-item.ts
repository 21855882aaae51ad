/**
 * The item of a collection that the keyboard is at. Tab stops at the collection as a whole, and at this item while the
 * collection has the focus.
 */
export class CurrentItem<K = unknown> {
  key?: K;
  element: HTMLElement | null = null;

  /**
   * @param root takes the focus for the collection
   * @param getFocusElement gives the element that takes it for an item
   */
  constructor(
    private readonly root: HTMLElement,
    private readonly getFocusElement: (item: HTMLElement) => HTMLElement,
  ) {
    this.giveTabStopBack();
  }

  moveTo(element: HTMLElement | null, key?: K): void {
    const hasTabStop = this.root.tabIndex < 0;
    this.giveTabStopBack();
    this.element = element;
    this.key = element ? key : undefined;
    if (hasTabStop) this.takeTabStop();
  }

  takeTabStop(): void {
    if (!this.element) return;
    // A press on another item still gives the focus to the collection, which so doesn't lose it in between.
    this.root.tabIndex = -1;
    this.getFocusElement(this.element).tabIndex = 0;
  }

  giveTabStopBack(): void {
    this.root.tabIndex = 0;
    const element = this.element && this.getFocusElement(this.element);
    element?.removeAttribute('tabindex');
    // Links and controls are in the tab order by themselves.
    if (element && element.tabIndex >= 0) element.tabIndex = -1;
    // Safari takes the focus from others only with the next frame, and whoever looks before that finds it there.
    else element?.blur();
  }

  focus(): void {
    if (!this.element) return;
    this.takeTabStop();
    this.getFocusElement(this.element).focus({ preventScroll: true });
  }
}
