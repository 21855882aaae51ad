import Hammer from 'hammerjs';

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
 * the directions that no gesture takes. An element has one of these at a time.
 *
 *     new TouchGestures(drawer, { swipe: 'left' }).on('swipeleft', () => close());
 */
export class TouchGestures {
  readonly #manager: HammerManager;
  readonly #element: HTMLElement;
  readonly #touchAction: string;

  constructor(element: HTMLElement, options: TouchGestureOptions) {
    this.#element = element;
    this.#touchAction = element.style.touchAction;
    this.#manager = new Hammer.Manager(element, {
      recognizers: getRecognizers(options),
      ...(options.scrolls && { touchAction: 'auto' }),
      ...(!options.anyPointer && FINGERS_ONLY),
    });
  }

  /** Calls back for each gesture of these types. The element must take their kind of gesture. */
  on(types: GestureType | GestureType[], listener: (gesture: Gesture) => void): this {
    const tell = (gesture: Gesture) => {
      // Browsers report it as an error when a cancellation comes too late.
      gesture.preventDefault = () => {
        if (gesture.srcEvent.cancelable) gesture.srcEvent.preventDefault();
      };
      listener(gesture);
    };
    this.#manager.on([types].flat().join(' '), tell as unknown as HammerListener);
    return this;
  }

  destroy(): void {
    this.#manager.destroy();
    this.#element.style.touchAction = this.#touchAction;
  }
}
