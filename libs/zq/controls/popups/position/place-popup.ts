import { AgentUtils } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import './collision-rules';
import { type ElementOrCollection, toElement } from '../popup-options';
import type { AnyPosition, Place, PositionFeedback, StringPosition } from './position';
import { coerceToStringForm, coerceToTorvik, normalizeHorizontalAlignment } from './position-forms';
import { findTarget } from './position-target';

/** By popup, which of its sides was last at its target, such as "left-top". */
export const _ALIGN_MNEMONIC_DATA = new WeakMap<HTMLElement, string>();

/**
 * Places whatever floats at its target. The position may be in either form, and name sides by the reading direction.
 * Answers false, and leaves the popup where it is, when the page has no such target.
 */
export function placePopup(popup: ElementOrCollection, position: AnyPosition): boolean {
  const { of, using, ...alignment } = position;
  const target = findTarget(of);
  if (!target) return false;
  const element = toElement(popup);
  const isRtl = DomUtils.getReadingDirection() === 'rtl';
  const words = normalizeHorizontalAlignment(coerceToStringForm(coerceToTorvik(alignment)), isRtl);
  $(element).position({
    ...words,
    at: target === window ? correctWindowHeight(words) : words.at,
    of: target,
    using: (measured: Place, feedback: PositionFeedback) => {
      _ALIGN_MNEMONIC_DATA.set(element, `${feedback.horizontal}-${feedback.vertical}`);
      const { x, y } = getAnimatedShift(element);
      const place = { left: measured.left + x, top: measured.top + y };
      if (using) using(place, feedback);
      else moveTo(element, place);
    },
  } as unknown as JQueryUI.JQueryPositionOptions);
  return true;
}

export function moveTo({ style }: HTMLElement, { left, top }: Place): void {
  style.left = `${left}px`;
  style.top = `${top}px`;
}

/**
 * How far, in pixels, a transform shows the element from where it stands. The position utility measures what shows, so
 * a popup that is just sliding in would stay that far off.
 */
function getAnimatedShift(element: HTMLElement): { x: number; y: number } {
  const { transform, transformOrigin, translate } = getComputedStyle(element);
  const [originX, originY] = toNumbers(transformOrigin);
  const corner = new DOMMatrix(transform).transformPoint({ x: -originX, y: -originY });
  const [x = 0, y = 0] = translate === 'none' ? [] : toNumbers(translate);
  return { x: corner.x + originX + x, y: corner.y + originY + y };
}

function toNumbers(lengths: string): number[] {
  return lengths.split(' ').map(Number.parseFloat);
}

/**
 * The page of a phone may be taller than its layout says, while the browser's bars are out of sight. The position
 * utility knows the window by its layout.
 */
function correctWindowHeight({ at = '' }: StringPosition): string {
  const { ANDROID, IOS } = AgentUtils.OS;
  const { os } = AgentUtils.getAgentInfo();
  if (os !== ANDROID && os !== IOS) return at;
  const hidden = window.innerHeight - document.documentElement.clientHeight;
  const share = /bottom/.test(at) ? 1 : /center$/.test(at) ? 0.5 : 0;
  const pixels = Math.round(hidden * share);
  return `${at}${pixels < 0 ? '' : '+'}${pixels}`;
}
