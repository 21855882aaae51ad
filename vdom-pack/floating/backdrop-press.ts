import type { RefObject } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { DomUtils } from 'zqs/zqdomutils';
import { services } from 'zqs/zqservices';

export interface ModalSettings {
  isOpen: boolean;
  /** The user has pressed and let go next to the content. */
  onBackdropClick?(): void;
}

/** Whether something is open above an element that was opened from inside it, such as a list of choices. */
function hasPopup(element: Element): boolean {
  const layers = services.popups?.findOpenPopups() ?? [];
  return layers.some(
    ([{ firstElementChild: popup }]) => popup && DomUtils.isLogicalAncestorOrSelf(element, popup),
  );
}

/** Tells of clicks on the element that gets `modalRef`, but not of those on what is in it. */
export function useModal({ isOpen, onBackdropClick }: ModalSettings): {
  modalRef: RefObject<HTMLDivElement>;
} {
  const modalRef = useRef<HTMLDivElement>(null);
  const latest = useRef(onBackdropClick);
  latest.current = onBackdropClick;
  useLayoutEffect(() => {
    const container = modalRef.current;
    if (!isOpen || !container) return;
    /** What the last press went down on and was let go on: who selects text may end up on the backdrop. */
    const press: { start?: EventTarget | null; end?: EventTarget | null; isUsed?: boolean } = {};
    const listening = new AbortController();
    const { signal } = listening;
    // A press that closes a menu or a list of the content is used up by that. It hasn't closed yet.
    const notePopup = () => {
      press.isUsed = hasPopup(container);
    };
    window.addEventListener('pointerdown', notePopup, { signal, capture: true });
    const noteStart = (event: MouseEvent) => {
      press.start = event.target;
      // The user goes on in the content, unless this closes it.
      if (event.target === container) event.preventDefault();
    };
    document.addEventListener('mousedown', noteStart, { signal, capture: true });
    document.addEventListener('mouseup', ({ target }) => (press.end = target), { signal, capture: true });
    container.addEventListener(
      'click',
      (event) => {
        if (event.target !== container) return;
        event.stopPropagation();
        if (press.start === container && press.end === container && !press.isUsed) latest.current?.();
      },
      { signal },
    );
    return () => listening.abort();
  }, [isOpen]);
  return { modalRef };
}
