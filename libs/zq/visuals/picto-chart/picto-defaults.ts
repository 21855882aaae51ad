/*
 * Supplies the option values that hold where an application sets none: animation, drilling, hover
 * and selection are off, and the grid is horizontal and filled from the top start corner. The
 * entries with a leading underscore feed the layout, the drawing and the tooltips.
 */
import { BaseComponentDefaults, type Context, CSSStyle } from 'zqs/zqlumo-toolkit';
import type { PictoChartOptions } from './picto-options';

/** How a picto chart looks and behaves where the application says nothing. */
export class LumoPictoChartDefaults extends BaseComponentDefaults<PictoChartOptions> {
  constructor(context: Context) {
    // One object serves as both _textStyle and _statusMessageStyle, so changing it here changes
    // both.
    const textStyle = new CSSStyle(BaseComponentDefaults.FONT_FAMILY_BREVIN_13);
    // The gap is a share of the smaller cell side: a cell of 32 by 32 pixels gets 0.25 * 32 = 8,
    // which leaves a shape of 24 by 24.
    const defaults = {
      animationOnDisplay: 'none',
      animationOnDataChange: 'none',
      animationDuration: 750,
      drilling: 'off',
      hiddenCategories: [],
      highlightedCategories: [],
      highlightMatch: 'all',
      hoverBehavior: 'none',
      hoverBehaviorDelay: 200,
      layout: 'horizontal',
      layoutOrigin: 'topStart',
      selection: [],
      selectionMode: 'none',
      _defaultColor: '#a6acb1',
      _noneShapeColor: 'rgba(255,255,255,0)',
      _defaultSize: 32,
      _defaultShape: 'rectangle',
      _gapRatio: 0.25,
      _textStyle: textStyle,
      _statusMessageStyle: textStyle,
      _tooltipLabelStyle: new CSSStyle(),
      _tooltipValueStyle: new CSSStyle(),
    };
    super({ [CSSStyle.SKIN_BREVIN]: defaults }, context);
  }
}
