interface PointerSteps {
  move?(event: PointerEvent): void;
  /** The user lets go. */
  end(event: PointerEvent): void;
  /** The press became something else, such as scrolling. */
  cancel(): void;
}

/**
 * Follows a pointer from its press on, wherever it goes.
 * @returns stops following it
 */
export function followPointer(press: PointerEvent, { move, end, cancel }: PointerSteps): () => void {
  const listening = new AbortController();
  const listen = (type: 'pointermove' | 'pointerup' | 'pointercancel', step: (event: PointerEvent) => void) =>
    document.addEventListener(
      type,
      (event) => {
        if (event.pointerId !== press.pointerId) return;
        if (type !== 'pointermove') listening.abort();
        step(event);
      },
      { signal: listening.signal },
    );
  if (move) listen('pointermove', move);
  listen('pointerup', end);
  listen('pointercancel', cancel);
  return () => listening.abort();
}
