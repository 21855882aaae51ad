import { Stroke } from '../paint/stroke';
import { ColorUtils } from '../style/colors';

/** How things look that can be selected. */
export const SelectionEffectUtils = {
  getSelectingCursor: (): string => 'pointer',

  /** The colour of the outer ring around a hovered item. */
  getHoverBorderColor: (dataColor: string): string => ColorUtils.adjustHSL(dataColor, 0, 0.15, -0.15),

  /** The outline of a hovered or focused item that has no rings. */
  createSelectingStroke: (color: string): Stroke =>
    new Stroke(SelectionEffectUtils.getHoverBorderColor(color), 1, 2, true),
};
