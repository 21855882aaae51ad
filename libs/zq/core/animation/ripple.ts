/*
 * Appends a round marker to an element, lets it grow from nothing to full size, and then takes it
 * away with a second effect. The marker is found again by its class among the direct children, so
 * no other state is kept, and a new ripple removes the old marker before it adds its own.
 */
import { Logger } from '../base/zqlogger';
import { mergeOptions, type RippleOptions } from './effect-options';
import { runEffect } from './effect-runner';
import { fadeOut, slideOut, zoomOut } from './effects';
import { collapse } from './resize-effects';

const RIPPLER_CLASS = 'zq-animation-rippler';

/**
 * A name that is not in here removes the rippler at once, without an effect.
 */
const REMOVE_EFFECTS = new Map([
  ['fadeOut', fadeOut],
  ['collapse', collapse],
  ['zoomOut', zoomOut],
  ['slideOut', slideOut],
]);

/** Spreads a circle over the element, and takes it away again. */
export async function ripple(element: HTMLElement, options?: RippleOptions): Promise<void> {
  const merged = mergeOptions('ripple', options);
  findRippler(element)?.remove();
  const rippler = document.createElement('div');
  rippler.className = RIPPLER_CLASS;
  element.append(rippler);
  // Must come after the append, since a detached element has an offsetWidth of 0.
  placeRippler(rippler, element, merged);

  const effect = {
    start: { transform: 'scale(0) translateZ(0)' },
    end: { transform: 'scale(1) translateZ(0)' },
    animated: ['transform'],
  };
  await runEffect(rippler, effect, merged);
  // A newer ripple may have taken its place.
  if (rippler.parentElement === element) await _removeRipple(element, merged);
}

export async function _removeRipple(element: HTMLElement, options?: RippleOptions): Promise<void> {
  const rippler = findRippler(element);
  if (!rippler) {
    Logger.warn('No rippler so returning');
    return;
  }
  const removeEffect = REMOVE_EFFECTS.get(options?.removeEffect ?? 'fadeOut');
  await removeEffect?.(rippler, options);
  // Holds on to its own rippler, so a newer one that was added during the effect stays.
  rippler.remove();
}

function findRippler(element: HTMLElement): HTMLElement | null {
  return element.querySelector<HTMLElement>(`:scope > .${RIPPLER_CLASS}`);
}

function placeRippler(rippler: HTMLElement, element: HTMLElement, options: RippleOptions): void {
  const { offsetWidth: width, offsetHeight: height } = element;
  // A percentage refers to the shorter side: '50%' in an element of 200 by 100 pixels gives 50.
  // Without a usable diameter the rippler keeps its present width.
  const diameter = Math.floor(toPixels(options.diameter, Math.min(width, height)) ?? rippler.offsetWidth);
  rippler.style.width = rippler.style.height = `${diameter}px`;

  const getStart = (centre: string | undefined, size: number, position: number) => {
    // With that diameter of 50, a centre at '50%' of the width of 200 gives 100 - 25, so 75px from
    // the left.
    const pixels = toPixels(centre ?? '50%', size);
    return pixels === undefined ? '' : `${Math.floor(pixels - diameter / 2 + position)}px`;
  };
  // In an element that is not positioned, the rippler is placed relative to the same ancestor as the element.
  const isStatic = getComputedStyle(element).position === 'static';
  rippler.style.left = getStart(options.offsetX, width, isStatic ? element.offsetLeft : 0);
  rippler.style.top = getStart(options.offsetY, height, isStatic ? element.offsetTop : 0);
  if (options.color) rippler.style.backgroundColor = options.color;
}

/** @param whole what a percentage is a part of, in pixels */
function toPixels(length: string | undefined, whole: number): number | undefined {
  // Reads the leading whole number only, so '12.5%' counts as 12 percent.
  const value = Number.parseInt(length ?? '', 10);
  if (Number.isNaN(value)) return undefined;
  return length?.trim().endsWith('%') ? (whole * value) / 100 : value;
}
