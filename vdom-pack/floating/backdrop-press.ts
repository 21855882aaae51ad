import type { RefObject } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';

export interface ModalSettings {
  isOpen: boolean;
  /** The user has pressed and let go next to the content. */
  onBackdropClick?(): void;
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
    const press: { start?: EventTarget | null; end?: EventTarget | null } = {};
    const listening = new AbortController();
    const { signal } = listening;
    document.addEventListener('mousedown', ({ target }) => (press.start = target), { signal, capture: true });
    document.addEventListener('mouseup', ({ target }) => (press.end = target), { signal, capture: true });
    container.addEventListener(
      'click',
      (event) => {
        if (event.target !== container) return;
        event.stopPropagation();
        if (press.start === container && press.end === container) latest.current?.();
      },
      { signal },
    );
    return () => listening.abort();
  }, [isOpen]);
  return { modalRef };
}
