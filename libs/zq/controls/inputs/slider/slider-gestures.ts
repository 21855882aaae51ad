/** How thumbs are moved. */
import { DomUtils } from 'zqs/zqdomutils';
import { getPressedKey } from 'zqs/zqpressedkey';
import { followPointer } from '../follow-pointer';
import type { SliderParts } from './slider-parts';
import type { SliderScale } from './slider-scale';

export interface MovableSlider {
  readonly parts: SliderParts;
  readonly isVertical: boolean;
  /** The page may change it while the user moves a thumb. */
  getScale(): SliderScale;
  /** The thumb that a press on the bar moves to a number. */
  findThumb(value: number): number;
  /** Gives a thumb into the user's hand. */
  hold(index: number): void;
  /** Shows the held thumb at a number. */
  move(value: number, event: Event): void;
  /** Makes what shows the value. */
  enter(event: Event): void;
  /** Does the same, and takes the thumb out of the user's hand. */
  release(event: Event): void;
  /** Puts the thumb back. */
  cancel(): void;
}

function isReversed({ isVertical }: MovableSlider): boolean {
  return !isVertical && DomUtils.getReadingDirection() === 'rtl';
}

/** How far along the bar a place is, from the start of the scale. */
function getFraction(slider: MovableSlider, x: number, y: number): number {
  const { left, top, width, height } = slider.parts.bar.getBoundingClientRect();
  if (slider.isVertical) return height === 0 ? 1 : 1 - (y - top) / height;
  const fraction = width === 0 ? 1 : (x - left) / width;
  return isReversed(slider) ? 1 - fraction : fraction;
}

/**
 * A thumb follows the pointer at the distance at which it was taken. A press on the bar brings the nearest thumb there;
 * that of a finger does so only once it is no scrolling.
 * @returns stops following the pointer
 */
export function handlePress(slider: MovableSlider, press: PointerEvent): () => void {
  const { parts } = slider;
  const pressed = parts.thumbs.findIndex((thumb) => thumb.contains(press.target as Node));
  const isOnBar = pressed < 0;
  const getValue = ({ clientX, clientY }: PointerEvent) =>
    slider.getScale().fromFraction(getFraction(slider, clientX, clientY) + distance);
  const distance = isOnBar ? 0 : getDistance(slider, parts.thumbs[pressed], press);

  let isHeld = false;
  const hold = () => {
    slider.hold(isOnBar ? slider.findThumb(getValue(press)) : pressed);
    isHeld = true;
  };
  const move = (event: PointerEvent) => {
    if (!isHeld) hold();
    slider.move(getValue(event), event);
  };
  if (!isOnBar) hold();
  else if (press.pointerType !== 'touch') {
    move(press);
    slider.enter(press);
  }
  return followPointer(press, {
    move,
    end: (event) => {
      if (!isHeld) move(event);
      slider.release(event);
    },
    cancel: () => slider.cancel(),
  });
}

function getDistance(slider: MovableSlider, thumb: HTMLElement, { clientX, clientY }: PointerEvent): number {
  const { left, top, width, height } = thumb.getBoundingClientRect();
  return getFraction(slider, left + width / 2, top + height / 2) - getFraction(slider, clientX, clientY);
}

const KEYS = ['ArrowUp', 'ArrowDown', 'ArrowRight', 'ArrowLeft', 'PageUp', 'PageDown', 'Home', 'End'];

export function isMovingKey(event: KeyboardEvent): boolean {
  return KEYS.includes(getPressedKey(event));
}

/** The number to which a key moves a thumb. The page keys go a tenth of the bar. */
export function getKeyTarget(slider: MovableSlider, value: number, event: KeyboardEvent): number {
  const scale = slider.getScale();
  const { min, max, step } = scale;
  const forward = isReversed(slider) ? -step : step;
  const page = Math.max(step, (max - min) / 10);
  const targets: Record<string, number> = {
    ArrowUp: value + step,
    ArrowDown: value - step,
    ArrowRight: value + forward,
    ArrowLeft: value - forward,
    PageUp: value + page,
    PageDown: value - page,
    Home: min,
    End: max,
  };
  return scale.align(targets[getPressedKey(event)]);
}
