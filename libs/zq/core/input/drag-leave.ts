/**
 * Has what a drag leaves hear where the drag goes on. Safari names nothing there, as if the drag had left the page, but has
 * told of the new place right before.
 */

/** Where the drag has come to, until the place before hears that it has left. */
let entered: { place: EventTarget | null; innermost: EventTarget } | undefined;

function enter(event: DragEvent): void {
  entered = { place: event.target, innermost: event.composedPath()[0] };
}

function leave(event: DragEvent): void {
  if (!event.isTrusted) return;
  const next = entered;
  entered = undefined;
  // A drag that leaves the page at its first element has come to no other.
  if (event.relatedTarget || !next || next.innermost === event.composedPath()[0]) return;
  Object.defineProperty(event, 'relatedTarget', { value: next.place });
}

document.addEventListener('dragenter', enter, { capture: true, passive: true });
document.addEventListener('dragleave', leave, { capture: true, passive: true });
