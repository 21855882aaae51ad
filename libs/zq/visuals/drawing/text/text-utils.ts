import type { Rectangle } from '../geometry/rectangle';
import type { LumoContext } from '../scene/rendering-context';
import type { CSSStyle } from '../style/css-style';
import { fitText } from './text-fitting';
import {
  forgetFont,
  getMaxTextDimensions,
  getMaxTextStringWidth,
  getOptimalFontSize,
  getTextStringDimensions,
  getTextStringHeight,
  getTextStringWidth,
} from './text-measuring';

const V_ALIGN_AUTO = 'auto';
const V_ALIGN_BOTTOM = 'bottom';
const V_ALIGN_CENTRAL = 'central';
const V_ALIGN_MIDDLE = 'middle';
const V_ALIGN_TOP = 'top';

/** Where a text stands by its y coordinate; "auto" puts the baseline there. */
export type VerticalAlignment =
  | typeof V_ALIGN_AUTO
  | typeof V_ALIGN_BOTTOM
  | typeof V_ALIGN_CENTRAL
  | typeof V_ALIGN_MIDDLE
  | typeof V_ALIGN_TOP;

interface AlignedText {
  getCtx(): LumoContext;
  getCSSStyle(): CSSStyle | null;
  getVertAlignment(): VerticalAlignment;
}

/** How far below its y a text must have its baseline to be aligned there. */
function getBaselineTranslation(text: AlignedText): number {
  const alignment = text.getVertAlignment();
  if (alignment === V_ALIGN_AUTO) return 0;
  const { y, h }: Rectangle = getTextStringDimensions(text.getCtx(), '', text.getCSSStyle());
  switch (alignment) {
    case V_ALIGN_TOP:
      return -y;
    case V_ALIGN_MIDDLE:
      return -y - h / 2;
    case V_ALIGN_CENTRAL:
      return -y / 2;
    default:
      return -y - h;
  }
}

/** Tells how large texts come out, and makes them fit. */
export const TextUtils = {
  /** Pixels kept free on each side of what stands in place of missing data. */
  EMPTY_TEXT_BUFFER: 2,
  V_ALIGN_AUTO,
  V_ALIGN_BOTTOM,
  V_ALIGN_CENTRAL,
  V_ALIGN_MIDDLE,
  V_ALIGN_TOP,
  fitText,
  forgetFont,
  getBaselineTranslation,
  getMaxTextDimensions,
  getMaxTextStringWidth,
  getOptimalFontSize,
  getTextStringDimensions,
  getTextStringHeight,
  getTextStringWidth,
} as const;
