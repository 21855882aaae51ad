import { _ALIGN_MNEMONIC_DATA } from './place-popup';
import type { PositionFeedback } from './position';
import { coerceToStringForm, coerceToTorvik, normalizeHorizontalAlignment } from './position-forms';

/** Stands in the animation effects of themes for the side of the popup that is at its target. */
const ORIGIN_PLACE = '#myPosition';

/** The effects with the side from which the popup grows, as it was placed last. */
function addTransformOriginAnimationEffectsOption<T>(popup: HTMLElement, effects: T): T {
  const text = typeof effects === 'string' ? effects : JSON.stringify(effects);
  if (!text?.includes(ORIGIN_PLACE)) return effects;
  const [horizontal, vertical] = (_ALIGN_MNEMONIC_DATA.get(popup) ?? 'center-middle').split('-');
  const origin = `${horizontal} ${vertical === 'middle' ? 'center' : vertical}`;
  const placed = text.replaceAll(ORIGIN_PLACE, origin);
  return (typeof effects === 'string' ? placed : JSON.parse(placed)) as T;
}

/** Whether the target that a popup is placed at has been scrolled out of sight inside some element. */
function isAligningPositionClipped({ target }: PositionFeedback): boolean {
  const [element] = target.element;
  if (!(element instanceof Element)) return false;
  const box = element.getBoundingClientRect();
  for (
    let parent = element.parentElement;
    parent && parent !== document.body;
    parent = parent.parentElement
  ) {
    if (getComputedStyle(parent).overflow === 'visible') continue;
    const area = parent.getBoundingClientRect();
    const isInside =
      box.top < area.bottom && box.bottom > area.top && box.left < area.right && box.right > area.left;
    if (!isInside) return true;
  }
  return false;
}

/**
 * Whether the target has been scrolled out of sight, also with the whole page. The lower edge of the window says nothing:
 * it moves up when a phone shows its keyboard.
 */
function isTargetOutOfSight(feedback: PositionFeedback): boolean {
  const { top, height } = feedback.target;
  return top + height < window.scrollY || isAligningPositionClipped(feedback);
}

/** Positions of what floats: their two forms, and what follows from them. `placePopup` applies them. */
export const PositionUtils = {
  addTransformOriginAnimationEffectsOption,
  coerceToStringForm,
  coerceToTorvik,
  isAligningPositionClipped,
  isTargetOutOfSight,
  normalizeHorizontalAlignment,
};
