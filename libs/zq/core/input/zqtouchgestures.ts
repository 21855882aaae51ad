import Hammer from 'hammerjs';
import { findTakenWays, type Way } from './finger-ways';

export { findTakenWays };

export type GestureDirection = 'left' | 'right' | 'up' | 'down' | 'horizontal' | 'vertical' | 'all';

/** The gestures that an element takes. Press and hold is a piece of its own, `zqs/zqpressandhold`. */
export interface TouchGestureOptions {
  swipe?: GestureDirection;
  pan?: GestureDirection;
  tap?: boolean;
  /** Whether a mouse or a pen makes these gestures too; text can't be selected with them then. Default: false. */
  anyPointer?: boolean;
  /** Whether fingers scroll the element and the page also in the directions of the gestures. Default: false. */
  scrolls?: boolean;
}

export type GestureType =
  | 'tap'
  | `swipe${'left' | 'right' | 'up' | 'down'}`
  | `pan${'start' | 'move' | 'end' | 'cancel' | 'left' | 'right' | 'up' | 'down'}`;

export interface Gesture {
  type: GestureType;
  /** Pixels since the gesture started. */
  deltaX: number;
  deltaY: number;
  /** Where the finger is, in pixels of the window. */
  center: { x: number; y: number };
  pointerType: 'touch' | 'mouse' | 'pen';
  /** The event that completed the gesture: a touch event, with `anyPointer` a pointer event. */
  srcEvent: TouchEvent | PointerEvent;
  /** Cancels `srcEvent`. */
  preventDefault(): void;
}

const DIRECTIONS: Record<GestureDirection, number> = {
  left: Hammer.DIRECTION_LEFT,
  right: Hammer.DIRECTION_RIGHT,
  up: Hammer.DIRECTION_UP,
  down: Hammer.DIRECTION_DOWN,
  horizontal: Hammer.DIRECTION_HORIZONTAL,
  vertical: Hammer.DIRECTION_VERTICAL,
  all: Hammer.DIRECTION_ALL,
};

/** Without the styles that keep a mouse from selecting text. */
const FINGERS_ONLY = { inputClass: Hammer.TouchInput, cssProps: {} as CssProps };

function getRecognizers({ swipe, pan, tap }: TouchGestureOptions): RecognizerTuple[] {
  const recognizers: RecognizerTuple[] = [];
  if (swipe) recognizers.push([Hammer.Swipe, { direction: DIRECTIONS[swipe] }]);
  // A fast pan is a swipe as well.
  if (pan) recognizers.push([Hammer.Pan, { direction: DIRECTIONS[pan] }, swipe ? ['swipe'] : []]);
  if (tap) recognizers.push([Hammer.Tap]);
  return recognizers;
}

/**
 * Recognizes swipes, pans and taps on an element, until it is destroyed. The browser keeps scrolling the page in
 * the directions that no gesture takes. What a finger drags or scrolls inside the element is no gesture of it. An
 * element has one of these at a time.
 *
 *     new TouchGestures(drawer, { swipe: 'left' }).on('swipeleft', () => close());
 */
export class TouchGestures {
  readonly #manager: HammerManager;
  readonly #element: HTMLElement;
  readonly #touchAction: string;
  readonly #listening = new AbortController();
  /** The ways in which the finger moves something inside the element. */
  #takenWays = new Set<Way>();
  /** Whether it does. Known from its first gesture on, so that a pan has both its start and its end, or neither. */
  #isTaken?: boolean;

  constructor(element: HTMLElement, gestures: TouchGestureOptions) {
    this.#element = element;
    this.#touchAction = element.style.touchAction;
    const options = { capture: true, passive: true, signal: this.#listening.signal };
    element.addEventListener('touchstart', (event) => this.#handleStart(event), options);
    this.#manager = new Hammer.Manager(element, {
      recognizers: getRecognizers(gestures),
      ...(gestures.scrolls && { touchAction: 'auto' }),
      ...(!gestures.anyPointer && FINGERS_ONLY),
    });
  }

  /** Calls back for each gesture of these types. The element must take their kind of gesture. */
  on(types: GestureType | GestureType[], listener: (gesture: Gesture) => void): this {
    const tell = (gesture: Gesture) => {
      if (gesture.type !== 'tap' && this.#isForContent(gesture)) return;
      // Browsers report it as an error when a cancellation comes too late.
      gesture.preventDefault = () => {
        if (gesture.srcEvent.cancelable) gesture.srcEvent.preventDefault();
      };
      listener(gesture);
    };
    this.#manager.on([types].flat().join(' '), tell as unknown as HammerListener);
    return this;
  }

  /** What is scrolled to its end meanwhile has still taken the finger. */
  #handleStart({ target, touches }: TouchEvent): void {
    if (touches.length > 1) return;
    this.#takenWays = findTakenWays(target as Element, this.#element);
    this.#isTaken = undefined;
  }

  #isForContent({ deltaX, deltaY }: Gesture): boolean {
    const isSideways = Math.abs(deltaX) > Math.abs(deltaY);
    const [step, back, forth]: [number, Way, Way] = isSideways
      ? [deltaX, 'left', 'right']
      : [deltaY, 'up', 'down'];
    this.#isTaken ??= this.#takenWays.has(step < 0 ? back : forth);
    return this.#isTaken;
  }

  destroy(): void {
    this.#listening.abort();
    this.#manager.destroy();
    this.#element.style.touchAction = this.#touchAction;
  }
}
