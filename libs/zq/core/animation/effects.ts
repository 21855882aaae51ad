/*
 * Turns the options of an effect into start and end styles, and leaves it to runEffect to set the
 * transition, wait and restore. The exported functions merge their options under their own names
 * first; an In and its Out then share a helper and differ in the states that they pass to it.
 * Transforms list the same functions at start and end, so that the browser can blend them one by
 * one.
 */
import { Logger } from '../base/zqlogger';
import { DomUtils } from '../dom/zqdomutils';
import {
  type EffectOptions,
  type FadeOptions,
  type FlipOptions,
  mergeOptions,
  type SlideOptions,
  type TransitionOptions,
  type ZoomOptions,
} from './effect-options';
import { runEffect } from './effect-runner';

export function fadeIn(element: HTMLElement, options?: FadeOptions): Promise<void> {
  return fade(element, mergeOptions('fadeIn', options), 0, 1);
}

export function fadeOut(element: HTMLElement, options?: FadeOptions): Promise<void> {
  return fade(element, mergeOptions('fadeOut', options), 1, 0);
}

function fade(element: HTMLElement, options: FadeOptions, start: number, end: number): Promise<void> {
  // A missing or empty opacity gives way to the default, while the text '0' is truthy and stays.
  const effect = {
    start: { opacity: String(options.startOpacity || start) },
    end: { opacity: String(options.endOpacity || end) },
    animated: ['opacity'],
  };
  return runEffect(element, effect, options);
}

export function zoomIn(element: HTMLElement, options?: ZoomOptions): Promise<void> {
  return zoom(element, mergeOptions('zoomIn', options), 0, 1);
}

export function zoomOut(element: HTMLElement, options?: ZoomOptions): Promise<void> {
  return zoom(element, mergeOptions('zoomOut', options), 1, 0);
}

function zoom(element: HTMLElement, options: ZoomOptions, start: number, end: number): Promise<void> {
  const { axis = 'both', transformOrigin = 'center' } = options;
  const scale = axis === 'both' ? 'scale' : axis === 'x' ? 'scaleX' : 'scaleY';
  // The origin is not among the animated properties, so the element gets its own back even when
  // the effect persists.
  const effect = {
    start: { 'transform-origin': transformOrigin, transform: `${scale}(${start}) translateZ(0)` },
    end: { transform: `${scale}(${end}) translateZ(0)` },
    animated: ['transform'],
  };
  return runEffect(element, effect, options);
}

type Side = 'left' | 'right' | 'top' | 'bottom';

/** Where an element stands when it has moved away to a side by its own size. */
const OFFSETS: Record<Side, string> = {
  left: '-100%, 0',
  right: '100%, 0',
  top: '0, -100%',
  bottom: '0, 100%',
};
const OPPOSITES: Record<Side, Side> = { left: 'right', right: 'left', top: 'bottom', bottom: 'top' };

export function slideIn(element: HTMLElement, options?: SlideOptions): Promise<void> {
  // The direction is where the element moves to, so it comes from the opposite side: 'left' starts
  // at '100%, 0'.
  const merged = mergeOptions('slideIn', options);
  return slide(element, merged, getOffset(merged, OPPOSITES[getSide(merged)]), '0, 0');
}

export function slideOut(element: HTMLElement, options?: SlideOptions): Promise<void> {
  const merged = mergeOptions('slideOut', options);
  return slide(element, merged, '0, 0', getOffset(merged, getSide(merged)));
}

function getSide({ direction = 'start' }: SlideOptions): Side {
  if (direction !== 'start' && direction !== 'end') return direction;
  const isRightToLeft = DomUtils.getReadingDirection() === 'rtl';
  // 'start' is left and 'end' is right; in right-to-left reading they swap, as 'start' then
  // compares true with true.
  return (direction === 'start') === isRightToLeft ? 'right' : 'left';
}

function getOffset({ offsetX, offsetY }: SlideOptions, side: Side): string {
  // One offset is enough to replace the default, and the other axis then stays at 0: an offsetX of
  // '50px' gives '50px, 0'.
  return offsetX || offsetY ? `${offsetX || 0}, ${offsetY || 0}` : OFFSETS[side];
}

function slide(element: HTMLElement, options: EffectOptions, start: string, end: string): Promise<void> {
  const effect = {
    start: { transform: `translate(${start}) translateZ(0)` },
    end: { transform: `translate(${end}) translateZ(0)` },
    animated: ['transform'],
  };
  return runEffect(element, effect, options);
}

/** Half a turn in each unit of angles. */
const HALF_TURNS = new Map([
  ['deg', 180],
  ['grad', 200],
  ['rad', Math.PI],
  ['turn', 0.5],
]);

export function flipIn(element: HTMLElement, options?: FlipOptions): Promise<void> {
  return flip(element, mergeOptions('flipIn', options), '180deg', '0deg');
}

export function flipOut(element: HTMLElement, options?: FlipOptions): Promise<void> {
  return flip(element, mergeOptions('flipOut', options), '0deg', '180deg');
}

async function flip(element: HTMLElement, options: FlipOptions, start: string, end: string): Promise<void> {
  const { startAngle = start, endAngle = end, faces } = options;
  if (faces !== 'children') return turn(element, options, startAngle, endAngle);

  const [front, back] = element.children as HTMLCollectionOf<HTMLElement>;
  const backStart = getBackFaceAngle(startAngle);
  const backEnd = getBackFaceAngle(endAngle);
  // Both faces turn at once. A missing child is skipped, and when an angle has an unknown unit,
  // the front turns alone.
  await Promise.all([
    front && turn(front, options, startAngle, endAngle),
    back && backStart && backEnd && turn(back, options, backStart, backEnd),
  ]);
}

function turn(element: HTMLElement, options: FlipOptions, start: string, end: string): Promise<void> {
  const rotate = options.axis === 'x' ? 'rotateX' : 'rotateY';
  // A face that is turned away must stay invisible after a persistent flip too, hence the lasting
  // property. The perspective comes first, since it gives depth only to the functions behind it.
  const effect = {
    start: { 'backface-visibility': 'hidden', transform: `perspective(125rem) ${rotate}(${start})` },
    end: { transform: `perspective(125rem) ${rotate}(${end})` },
    animated: ['transform'],
    lasting: ['backface-visibility'],
  };
  return runEffect(element, effect, options);
}

/** The back of a card is half a turn behind its front. */
function getBackFaceAngle(angle: string): string | undefined {
  // Splits '180deg' into '180' and 'deg', which makes '0deg' for the back, and '0deg' makes
  // '-180deg'. So in a default flipIn the back turns from 0 to -180 degrees while the front turns
  // from 180 to 0.
  const [, value, unit] = /^\s*([-+]?[\d.]*)(.*?)\s*$/.exec(angle) as RegExpExecArray;
  const halfTurn = HALF_TURNS.get(unit);
  if (halfTurn === undefined) {
    Logger.error(`Unknown angle unit in flip animation: ${unit}`);
    return undefined;
  }
  return `${Number(value) - halfTurn}${unit}`;
}

/** Lets the style changes that the caller makes right after this run smoothly. */
export function addTransition(element: HTMLElement, options?: TransitionOptions): Promise<void> {
  const merged = mergeOptions('addTransition', options);
  // runEffect sets the transition before it first waits, so it is in place when this call returns.
  // With 'all', no transitionend event has a matching property name, and the timer ends the
  // effect.
  return runEffect(element, { start: {}, end: {}, animated: merged.transitionProperties ?? ['all'] }, merged);
}
