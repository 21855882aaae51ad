/**
 * Gives other browsers the `moveBefore` of Chromium: what moves by it keeps the focus, the caret and what is being typed.
 * Safari has none, and that of Firefox takes the focus from text areas and the caret from editable content.
 */
import { isFocusLossTold } from './focus-loss';

type Move = (this: Element, node: Node, next: Node | null) => void;

/** What loses the focus just now and gets it back, of which the page hears nothing. */
let moving: EventTarget | undefined;

/** What stood in a field that was moved before it told of it. The browser no longer takes that for a change. */
let untold: { field: EventTarget; value: string } | undefined;

function follow(event: Event): void {
  const { type } = event;
  const [target] = event.composedPath() as HTMLInputElement[];
  if (target === moving) {
    event.stopImmediatePropagation();
    if (type === 'change') untold = { field: target, value: target.value };
  } else if (target === untold?.field && (type === 'change' || type === 'blur')) {
    const { value } = untold;
    untold = undefined;
    // What the page has written there since is no entry.
    if (type === 'blur' && target.value === value)
      target.dispatchEvent(new Event('change', { bubbles: true }));
  }
}

function keepFocus(move: Move): Move {
  return function (node, next) {
    const focused = (node.getRootNode() as Document).activeElement as HTMLElement | null;
    if (!focused || focused === document.body || !node.contains(focused)) {
      move.call(this, node, next);
      return;
    }
    const { scrollLeft, scrollTop } = focused;
    const focusVisible = focused.matches(':focus-visible');
    const selection = focused.isContentEditable ? getSelection() : null;
    const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = selection ?? {};
    moving = focused;
    try {
      // By this the browser tells whether there is something untold.
      focused.blur();
      move.call(this, node, next);
      // This also lays out the page. Otherwise Safari would scroll to the caret all the same.
      Object.assign(focused, { scrollLeft, scrollTop });
      focused.focus({ preventScroll: true, focusVisible });
    } finally {
      moving = undefined;
    }
    if (anchorNode && focusNode)
      selection?.setBaseAndExtent(anchorNode, anchorOffset, focusNode, focusOffset);
    queueMicrotask(() => showFocus(focused));
  };
}

/** Chromium brings a focus that has moved into sight when it lays out the page next, unless it is hidden then. */
function showFocus(focused: Element): void {
  const isShown = focused === document.activeElement && focused.checkVisibility({ visibilityProperty: true });
  if (isShown) focused.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}

const { prototype } = Element;
if (!isFocusLossTold || !('moveBefore' in prototype)) {
  for (const type of ['change', 'blur', 'focusout', 'focus', 'focusin']) addEventListener(type, follow, true);
  prototype.moveBefore = keepFocus(prototype.moveBefore ?? prototype.insertBefore);
}
