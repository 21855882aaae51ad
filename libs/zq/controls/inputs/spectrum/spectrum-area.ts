import { clamp } from 'zqs/zqcore-base';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { getPressedKey } from 'zqs/zqpressedkey';
import { followPointer } from '../follow-pointer';
import type { HslColor } from './hsl-color';
import { KeySpeed } from './key-speed';

/** Saturation and lightness in percent. */
type Shade = Pick<HslColor, 's' | 'l'>;

interface AreaOptions {
  canPick(): boolean;
  /** @param isFinal the user has let go */
  pick(shade: Shade, event: Event, isFinal: boolean): void;
}

/** The shades of a hue: saturation grows to the right and lightness to the top. A thumb stands on the chosen one. */
export class SpectrumArea {
  readonly element = make('zq-colorspectrum-spectrum');
  readonly thumb = make('zq-colorspectrum-thumb');
  /** Tells those who don't see the area what its thumb does. */
  readonly description = make('zq-colorspectrum-thumb-description zq-helper-hidden-accessible');
  readonly #options: AreaOptions;
  readonly #speed = new KeySpeed();
  #shade: Shade = { s: 0, l: 0 };
  /** Whether a held key has moved the thumb. */
  #isMovedByKey = false;

  constructor(options: AreaOptions) {
    this.#options = options;
    this.element.tabIndex = -1;
    this.element.append(this.thumb);
    this.description.id = ElementUtils.getUniqueId();
    this.thumb.setAttribute('role', 'slider');
    this.thumb.setAttribute('aria-describedby', this.description.id);
    this.element.addEventListener('pointerdown', (event) => this.#handlePress(event));
    this.thumb.addEventListener('keydown', (event) => this.#handleKeyDown(event));
    this.thumb.addEventListener('keyup', (event) => this.#handleKeyUp(event));
    this.thumb.addEventListener('blur', (event) => this.#handleKeyUp(event));
  }

  show({ h, s, l }: HslColor): void {
    this.#shade = { s, l };
    this.element.style.backgroundColor = `hsl(${h}, 100%, 50%)`;
    this.thumb.style.left = `${s}%`;
    this.thumb.style.top = `${100 - l}%`;
  }

  /** Called when the thumb has come to rest, so that screen readers don't tell of each step. */
  describe(text: string): void {
    this.thumb.setAttribute('aria-valuenow', String(Math.round(this.#shade.s)));
    this.thumb.setAttribute('aria-valuetext', text);
  }

  /** The thumb keeps its distance to a pointer that takes it, and comes to one that presses elsewhere. */
  #handlePress(press: PointerEvent): void {
    if (!this.#options.canPick() || press.button !== 0 || !press.isPrimary) return;
    press.preventDefault();
    this.thumb.focus({ preventScroll: true });
    // The pointer shows where the user is.
    this.thumb.classList.remove('zq-focus-highlight');
    const before = this.#shade;
    const start = this.#getShade(press);
    const { s, l } = press.target === this.thumb ? before : start;
    const pick = (event: PointerEvent, isFinal: boolean) => {
      const shade = this.#getShade(event);
      this.#pick({ s: s + shade.s - start.s, l: l + shade.l - start.l }, event, isFinal);
    };
    pick(press, false);
    followPointer(press, {
      move: (event) => pick(event, false),
      end: (event) => pick(event, true),
      cancel: () => this.#pick(before, press, true),
    });
  }

  #getShade({ clientX, clientY }: PointerEvent): Shade {
    const { left, top, width, height } = this.element.getBoundingClientRect();
    return { s: (100 * (clientX - left)) / width, l: 100 - (100 * (clientY - top)) / height };
  }

  #pick({ s, l }: Shade, event: Event, isFinal: boolean): void {
    this.#options.pick({ s: clamp(s, 0, 100), l: clamp(l, 0, 100) }, event, isFinal);
  }

  #handleKeyDown(event: KeyboardEvent): void {
    if (!this.#options.canPick()) return;
    const pixels = this.#speed.press(event.timeStamp);
    const { clientWidth, clientHeight } = this.element;
    const [column, row] = [(100 * pixels) / clientWidth, (100 * pixels) / clientHeight];
    const { s, l } = this.#shade;
    const steps: Record<string, Shade> = {
      ArrowUp: { s, l: l + row },
      ArrowDown: { s, l: l - row },
      ArrowRight: { s: s + column, l },
      ArrowLeft: { s: s - column, l },
    };
    const jumps: Record<string, Shade> = {
      Home: { s: 0, l: 100 },
      End: { s: 100, l: 0 },
      PageUp: { s, l: 100 },
      PageDown: { s, l: 0 },
    };
    const key = getPressedKey(event);
    const shade = steps[key] ?? jumps[key];
    if (!shade) return;
    if (key in jumps) this.#speed.end();
    event.preventDefault();
    this.#isMovedByKey = true;
    this.#pick(shade, event, false);
  }

  #handleKeyUp(event: Event): void {
    this.#speed.end();
    if (this.#isMovedByKey && this.#options.canPick()) this.#pick(this.#shade, event, true);
    this.#isMovedByKey = false;
  }
}

function make(className: string): HTMLElement {
  const element = document.createElement('div');
  element.className = className;
  return element;
}
