import { clamp } from 'zqs/zqcore-base';
import { getPressedKey } from 'zqs/zqpressedkey';
import { followPointer } from '../../follow-pointer';
import type { WheelModel } from './wheel-model';

/** What a wheel shows at once: its value, and two neighbours on each side. */
const OFFSETS = [-2, -1, 0, 1, 2];

/** Milliseconds in which a wheel goes most of its way: by itself, and when a finger has given it a push. */
const TURN_TIME = 70;
const PUSH_TIME = 220;
/** Milliseconds without a movement after which a finger has stopped before it lets go. */
const REST_TIME = 60;
/** Pixels that a finger may move while it taps. */
const TAP_TOLERANCE = 6;
/** Pixels of scrolling for one position. Touch pads scroll by a few at a time. */
const SCROLL_STEP = 50;

let wheels = 0;

/** Shows a wheel, lets it turn to its value, and follows the hand on it. */
export class Wheel {
  readonly element = document.createElement('div');
  readonly #strip = document.createElement('div');
  readonly #items = OFFSETS.map(() => document.createElement('div'));
  /** The position that shows, between two whole ones while the wheel turns. */
  #shown: number;
  #turnTime = TURN_TIME;
  #frame = 0;
  #isHeld = false;
  #scrolled = 0;
  #releasePointer?: () => void;

  /** @param isNumeric whether only digits can be typed */
  constructor(
    private readonly model: WheelModel,
    private readonly isNumeric: boolean,
    className: string,
  ) {
    const { element } = this;
    this.#shown = model.position;
    this.#strip.className = 'zq-timepicker-strip';
    this.#strip.setAttribute('aria-hidden', 'true');
    this.#strip.append(...this.#items);
    element.id = `_zqWheel${++wheels}`;
    element.className = `zq-timepicker-wheel ${className}`;
    element.tabIndex = 0;
    element.setAttribute('role', 'spinbutton');
    element.append(this.#strip);
    element.addEventListener('keydown', (event) => this.#handleKey(event));
    element.addEventListener('pointerdown', (press) => this.#handlePress(press));
    element.addEventListener('wheel', (event) => this.#handleScroll(event), { passive: false });
    element.addEventListener('blur', () => model.endTyping());
    model.onChange = () => this.#follow();
  }

  /** Shows where the wheel is at once, without turning it there. */
  jump(): void {
    this.#stop();
    this.#shown = this.model.position;
    this.#draw();
  }

  destroy(): void {
    this.#stop();
    this.#releasePointer?.();
    this.model.onChange = undefined;
  }

  // What it shows

  #follow(): void {
    const { text } = this.model;
    const isNumber = /^\d+$/.test(text);
    this.element.removeAttribute(isNumber ? 'aria-valuetext' : 'aria-valuenow');
    this.element.setAttribute(isNumber ? 'aria-valuenow' : 'aria-valuetext', text);
    this.#draw();
    if (!this.#isHeld && !this.#frame) this.#turn(performance.now());
  }

  /** Goes on frame by frame, ever more slowly, until the position is there. */
  #turn(lastTime: number): void {
    const rest = this.model.position - this.#shown;
    if (Math.abs(rest) < 0.01 || prefersNoMotion()) {
      this.jump();
      return;
    }
    this.#frame = requestAnimationFrame((time) => {
      const part = 1 - Math.exp(-Math.max(0, time - lastTime) / this.#turnTime);
      this.#shown += (this.model.position - this.#shown) * part;
      this.#draw();
      this.#turn(time);
    });
  }

  #stop(): void {
    cancelAnimationFrame(this.#frame);
    this.#frame = 0;
    this.#turnTime = TURN_TIME;
  }

  #draw(): void {
    const middle = Math.round(this.#shown);
    this.#items.forEach((item, index) => {
      const position = middle + OFFSETS[index];
      const text = this.model.getText(position) ?? '';
      if (item.textContent !== text) item.textContent = text;
      item.className = this.model.isDisabled(position) ? 'zq-disabled' : '';
    });
    this.#strip.style.translate = `0 ${((middle - this.#shown) * 100) / OFFSETS.length}%`;
  }

  // What turns it

  #handleKey(event: KeyboardEvent): void {
    const key = getPressedKey(event);
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    if (key === 'ArrowUp') this.model.turnTo(this.model.position + 1);
    else if (key === 'ArrowDown') this.model.turnTo(this.model.position - 1);
    else if (key === 'Backspace') this.model.eraseLast();
    else if (/^\d$/.test(key) || (!this.isNumeric && /^\p{L}$/u.test(key))) this.model.type(key);
    else return;
    event.preventDefault();
  }

  #handleScroll(event: WheelEvent): void {
    // The browser zooms then.
    if (event.ctrlKey) return;
    event.preventDefault();
    // Some mice tell lines or pages.
    this.#scrolled += event.deltaY * (event.deltaMode === WheelEvent.DOM_DELTA_PIXEL ? 1 : SCROLL_STEP);
    if (Math.abs(this.#scrolled) < SCROLL_STEP) return;
    this.model.turnTo(this.model.position + Math.sign(this.#scrolled));
    this.#scrolled = 0;
  }

  /** The wheel goes along with the pointer. A tap brings what was tapped into the middle. */
  #handlePress(press: PointerEvent): void {
    if (press.button !== 0 || this.#isHeld) return;
    this.element.focus();
    this.#stop();
    this.#isHeld = true;
    const itemHeight = this.#strip.offsetHeight / OFFSETS.length;
    const start = this.#shown;
    let last = press;
    /** Positions per millisecond. */
    let speed = 0;
    const getPosition = ({ clientY }: PointerEvent) => start + (press.clientY - clientY) / itemHeight;
    const release = () => {
      this.#isHeld = false;
      this.#follow();
    };
    this.#releasePointer = followPointer(press, {
      move: (event) => {
        const time = Math.max(1, event.timeStamp - last.timeStamp);
        speed = (speed + (getPosition(event) - getPosition(last)) / time) / 2;
        last = event;
        this.#shown = this.#resist(getPosition(event));
        this.model.turnTo(Math.round(this.#shown));
      },
      end: (event) => {
        const isTap = Math.abs(event.clientY - press.clientY) < TAP_TOLERANCE;
        if (isTap) this.#goToTapped(event, itemHeight);
        else if (event.timeStamp - last.timeStamp < REST_TIME) {
          this.#turnTime = PUSH_TIME;
          this.model.turnTo(Math.round(this.#shown + speed * PUSH_TIME));
        }
        release();
      },
      cancel: release,
    });
  }

  #goToTapped({ clientY }: PointerEvent, itemHeight: number): void {
    const { top, height } = this.element.getBoundingClientRect();
    const offset = Math.round((clientY - top - height / 2) / itemHeight);
    if (this.model.getText(this.model.position + offset) === undefined) return;
    this.model.turnTo(this.model.position + offset);
  }

  /** Beyond its ends a wheel follows the hand only a little. */
  #resist(position: number): number {
    const { isWrapped, size } = this.model;
    const end = clamp(position, 0, size - 1);
    return isWrapped ? position : end + (position - end) / 3;
  }
}

function prefersNoMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches;
}
