import { DomUtils } from 'zqs/zqdomutils';
import { followPointer } from './follow-pointer';

/** Pixels that a mouse or finger may move in a click. */
const TOLERANCE = 8;

interface PushedSwitch {
  canTurn(): boolean;
  /** Called when the user lets go of a thumb that is on the other side now. */
  turn(event: PointerEvent): void;
}

/** Lets the thumb of a switch be pushed to the other side, by mouse or finger. Clicks are left to the browser. */
export function followPushes(input: HTMLInputElement, { canTurn, turn }: PushedSwitch): void {
  let isPushed = false;
  let timer: ReturnType<typeof setTimeout>;

  input.addEventListener('pointerdown', (press) => {
    // A busy page may not have got to it since the last push.
    clearTimeout(timer);
    isPushed = false;
    if (!canTurn() || press.button !== 0) return;
    const wasOn = input.checked;
    followPointer(press, {
      move: ({ clientX }) => {
        const way = clientX - press.clientX;
        isPushed ||= Math.abs(way) > TOLERANCE;
        if (isPushed) input.checked = way > 0 === (DomUtils.getReadingDirection() === 'ltr');
      },
      end: (event) => {
        if (isPushed && input.checked !== wasOn) turn(event);
        // A mouse clicks all the same, right after this.
        timer = setTimeout(() => {
          isPushed = false;
        });
      },
      cancel: () => {
        if (isPushed) input.checked = wasOn;
        isPushed = false;
      },
    });
  });

  input.addEventListener('click', (event) => {
    if (isPushed) event.preventDefault();
  });
}
