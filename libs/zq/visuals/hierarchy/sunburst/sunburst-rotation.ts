import { type Displayable, SvgDocumentUtils } from 'zqs/zqlumo-toolkit';
import { followDrags } from 'zqs/zqpointerdrag';

/** What can be turned around a point. */
interface Turnable {
  /** Whether the rings are turned by what is there. */
  isHandle(displayable: Displayable | null): boolean;
  /** On the page. */
  getCenterOnPage(): { x: number; y: number };
  __rotate(change: number): void;
  __endRotation(): void;
}

/** Lets people turn rings by what lies around them, with the mouse or a finger, until the signal ends it. */
export function followRotation(container: HTMLElement, rings: Turnable, signal: AbortSignal): void {
  let last = 0;
  const getAngle = ({ pageX, pageY }: PointerEvent) => {
    const { x, y } = rings.getCenterOnPage();
    return Math.atan2(pageY - y, pageX - x);
  };
  const steps = {
    canStart: (event: PointerEvent) => rings.isHandle(SvgDocumentUtils.elementFromTouch(event)),
    start(event: PointerEvent) {
      last = getAngle(event);
      container.classList.add('zq-sunburst-rotating');
    },
    move(_x: number, _y: number, event: PointerEvent) {
      const angle = getAngle(event);
      rings.__rotate(angle - last);
      last = angle;
    },
    end() {
      container.classList.remove('zq-sunburst-rotating');
      rings.__endRotation();
    },
  };
  followDrags(container, steps, signal);
}
