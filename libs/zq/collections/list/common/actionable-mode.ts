import { DataCollectionUtils } from 'zqs/zqdatacollection-common';

const {
  disableAllFocusableElements,
  enableAllFocusableElements,
  getFocusableElementsInNode,
  handleActionablePrevTab,
  handleActionableTab,
} = DataCollectionUtils;

/**
 * Lets the keyboard work with the controls inside one item of a collection. Tab stays among them until the mode ends;
 * otherwise they are out of the tab order.
 */
export class ActionableMode {
  /** What the controls are in. Nothing while the mode is off. */
  #content?: Element;

  isOn(): boolean {
    return this.#content !== undefined;
  }

  /** @returns false for an item without controls */
  enter(content: Element): boolean {
    this.exit();
    // Some controls may have come since the item was rendered.
    disableAllFocusableElements(content);
    enableAllFocusableElements(content);
    const [first] = getFocusableElementsInNode(content);
    if (!first) return false;
    this.#content = content;
    const { activeElement } = document;
    if (activeElement === content || !content.contains(activeElement)) first.focus();
    return true;
  }

  /** Goes on at the same control when the item was made anew. */
  continueIn(content: Element): boolean {
    const place = this.#content
      ? getFocusableElementsInNode(this.#content).indexOf(document.activeElement as HTMLElement)
      : -1;
    if (!this.enter(content)) return false;
    getFocusableElementsInNode(content)[place]?.focus();
    return true;
  }

  exit(): void {
    if (this.#content) disableAllFocusableElements(this.#content);
    this.#content = undefined;
  }

  /** Moves the focus from one end of the controls to the other. False leaves it to the browser. */
  handleTab(event: KeyboardEvent): boolean {
    if (!this.#content) return false;
    return event.shiftKey
      ? handleActionablePrevTab(event, this.#content)
      : handleActionableTab(event, this.#content);
  }
}
