/** Pages focus what they have just shown, before the part of the element that takes the focus is there. */

interface AwaitedFocus {
  element: Element;
  give(): void;
  /** What had the focus when the page asked. */
  activeElement: Element | null;
}

/** The latest, since only one element can have the focus. */
let awaited: AwaitedFocus | undefined;

/** @param give focuses the element once it is created */
export function awaitFocus(element: Element, give: () => void): void {
  awaited = { element, give, activeElement: document.activeElement };
}

/** Gives a new element the focus that it awaits, unless it has left or people have gone elsewhere. */
export function endAwaitedFocus(element: Element): void {
  if (awaited?.element !== element) return;
  const { give, activeElement } = awaited;
  awaited = undefined;
  if (element.isConnected && [activeElement, document.body].includes(document.activeElement)) give();
}

/** Whoever opens takes the focus inside. That isn't people going elsewhere, so what awaits it there still gets it. */
export function keepAwaitedFocus(opened: Element): void {
  if (awaited && opened.contains(awaited.element)) awaited.activeElement = document.activeElement;
}
