import { type PopupPosition, placePopup } from 'zqs/zqpopupcore';

/** The places that float above the page, in the order in which they came, with what tells their positions. */
const stack = new Map<HTMLElement, () => PopupPosition>();

/** On messages that have no room in the window, which scrolls them then. */
const FULL_CLASS = 'zq-messages-full';

export function joinStack(element: HTMLElement, getPosition: () => PopupPosition): void {
  stack.set(element, getPosition);
}

export function leaveStack(element: HTMLElement): void {
  if (stack.delete(element)) placeStack();
}

/** Places all messages that float. Those that would cover earlier ones make room for them. */
export function placeStack(): void {
  const earlier: HTMLElement[] = [];
  for (const [element, getPosition] of stack) {
    element.classList.toggle(FULL_CLASS, element.scrollHeight > element.clientHeight);
    if (fitsIntoWindow(element)) placePopup(element, getPosition());
    for (const other of earlier) moveOff(element, other);
    earlier.push(element);
  }
}

/** What doesn't fit stays where it is, so that the page can scroll through it. */
function fitsIntoWindow({ offsetWidth, offsetHeight }: HTMLElement): boolean {
  const { clientWidth, clientHeight } = document.documentElement;
  return offsetWidth <= clientWidth && offsetHeight <= clientHeight;
}

/** Moves messages away from the edge of the window that others stand at, as far as these reach. */
function moveOff(element: HTMLElement, other: HTMLElement): void {
  const own = getMessagesBox(element);
  const taken = getMessagesBox(other);
  const isBeside = own.left >= taken.right || own.right <= taken.left;
  if (isBeside || own.top >= taken.bottom || own.bottom <= taken.top) return;
  const isAtTop = taken.top < window.innerHeight - taken.bottom;
  const box = element.getBoundingClientRect();
  // As far apart as they are from the side of the window. Above and below, a phone's clock may take more.
  const gap = own.left - box.left;
  const way = isAtTop ? taken.bottom + gap - own.top : taken.top - gap - own.bottom;
  // Without room beside the others, messages in front of them are better than messages out of sight.
  if (box.top + way < 0 || box.bottom + way > window.innerHeight) return;
  element.style.top = `${Number.parseFloat(element.style.top) + way}px`;
}

/** Without the distance to the edges of the window, which also parts one place from the next. */
function getMessagesBox(element: HTMLElement): DOMRect {
  return (element.firstElementChild ?? element).getBoundingClientRect();
}
