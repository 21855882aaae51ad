import type { DragController } from './drag-controller';
import { getMouseEventProps, type InputProperties, type PseudoDragEvent } from './event-dispatcher';

/** Milliseconds for which a finger must rest before it can drag. If it moves sooner, it scrolls. */
const REST_TIME = 200;
/** Milliseconds after which a resting finger opens the context menu of a component that has one. */
const MENU_TIME = 500;
const MENU_SELECTOR = '.zq-menu-context-menu-launcher';
/** Pixels by which a resting finger may move. */
const REST_DISTANCE = 5;
/** Milliseconds between the steps of a drag while the finger rests. */
const STEP_TIME = 20;

/** A finger on an element that can be dragged. */
interface Press {
  source: Element;
  touchId: number;
  /** In the time of events. */
  startTime: number;
  /** The latest input, at first that of the press itself. */
  input: InputProperties;
  isDragging: boolean;
  nextStep?: ReturnType<typeof setTimeout>;
  /** Ends what is listened to while the finger is down. */
  listening: AbortController;
}

/**
 * Lets a finger drag elements with `draggable="true"`. It must rest on them for a moment first, since a quick
 * move scrolls. Elements with `touch-action: none`, as drag handles should have, follow at once.
 */
export class TouchDriver {
  #press?: Press;

  constructor(
    private readonly controller: DragController,
    private readonly root: HTMLElement,
  ) {}

  install(): void {
    this.root.addEventListener('touchstart', this.#handleStart, { passive: true });
    // A browser can be kept from scrolling only if such a listener is there when the touch begins.
    this.root.addEventListener('touchmove', ignore, { passive: false });
  }

  remove(): void {
    this.root.removeEventListener('touchstart', this.#handleStart);
    this.root.removeEventListener('touchmove', ignore);
    this.#cancel();
  }

  #handleStart = (event: TouchEvent): void => {
    if (event.touches.length > 1) {
      if (!this.#press?.isDragging) this.#release();
      return;
    }
    this.#cancel();
    const target = event.target as Element;
    const source = target.closest('[draggable="true"]');
    // A finger that rests in a text field on it places the cursor.
    if (!source || (target.matches(':read-write') && !source.matches(':read-write'))) return;
    const [touch] = event.changedTouches;
    const listening = new AbortController();
    this.#press = {
      source,
      touchId: touch.identifier,
      startTime: event.timeStamp,
      input: getMouseEventProps(event, touch),
      isDragging: false,
      listening,
    };
    // All events of the finger go to the element that it touched, even when that has left the page meanwhile.
    const options = { passive: false, signal: listening.signal };
    target.addEventListener('touchmove', this.#handleMove as EventListener, options);
    target.addEventListener('touchend', this.#handleEnd as EventListener, options);
    target.addEventListener('touchcancel', this.#handleEnd as EventListener, options);
  };

  #handleMove = (event: TouchEvent): void => {
    const press = this.#press;
    const touch = findTouch(event, press);
    if (!press || !touch) return;
    const input = getMouseEventProps(event, touch);
    if (!press.isDragging && !this.#start(press, input, event)) return;
    event.preventDefault();
    press.input = input;
    this.#step(press);
  };

  /** Starts a drag when this move of the finger means one. Any other move ends the press. */
  #start(press: Press, input: InputProperties, { cancelable, timeStamp }: TouchEvent): boolean {
    const { source, startTime, input: start, listening } = press;
    const distance = Math.hypot(input.clientX - start.clientX, input.clientY - start.clientY);
    if (distance < REST_DISTANCE) return false;
    const restTime = timeStamp - startTime;
    const scrolls = !cancelable || (restTime < REST_TIME && getComputedStyle(source).touchAction !== 'none');
    const hasOpenedMenu = restTime >= MENU_TIME && source.closest(MENU_SELECTOR) !== null;
    if (scrolls || hasOpenedMenu || !this.controller.start(source, start)) {
      this.#release();
      return false;
    }
    press.isDragging = true;
    const options = { capture: true, signal: listening.signal };
    this.root.addEventListener('keydown', this.#handleKeyDown, options);
    this.root.addEventListener('dragstart', preventNativeDrag, options);
    return true;
  }

  /** Steps go on while the finger rests, so that the page can scroll under it. */
  #step(press: Press): void {
    clearTimeout(press.nextStep);
    if (this.controller._drag(press.input)) press.nextStep = setTimeout(() => this.#step(press), STEP_TIME);
    else this.#release();
  }

  #handleEnd = (event: TouchEvent): void => {
    const touch = findTouch(event, this.#press);
    if (!touch) return;
    if (this.#press?.isDragging) {
      event.preventDefault();
      this.controller._endDrag(getMouseEventProps(event, touch), event.type === 'touchcancel');
    }
    this.#release();
  };

  #handleKeyDown = (event: KeyboardEvent): void => {
    event.preventDefault();
    event.stopPropagation();
    if (event.key === 'Escape') this.#cancel();
  };

  #cancel(): void {
    if (this.#press?.isDragging) this.controller.cancel(this.#press.input);
    this.#release();
  }

  #release(): void {
    clearTimeout(this.#press?.nextStep);
    this.#press?.listening.abort();
    this.#press = undefined;
  }
}

function ignore(): void {}

function findTouch(event: TouchEvent, press: Press | undefined): Touch | undefined {
  return [...event.changedTouches].find((touch) => touch.identifier === press?.touchId);
}

/** A long press can start the browser's own drag as well. */
function preventNativeDrag(event: PseudoDragEvent): void {
  if (!event.__isPseudo) event.preventDefault();
}
