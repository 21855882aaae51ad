/*
 * Builds the options a legend starts from and passes them to the base class under the
 * `CSSStyle.SKIN_BREVIN` key, with a wider gap around symbols on touch devices.
 */
import { Agent, BaseComponentDefaults, type Context, CSSStyle } from 'zqs/zqlumo-toolkit';
import type { LegendOptions } from './legend-options';

/** How a legend looks and behaves where the application says nothing. */
export class LumoLegendDefaults extends BaseComponentDefaults<LegendOptions> {
  constructor(context: Context) {
    // The section title style appends its weight to this string, so it must end as a finished
    // declaration.
    const font = BaseComponentDefaults.FONT_FAMILY_BREVIN;
    // With "off" and "none" here, a legend neither hides nor highlights categories until the
    // application asks for it.
    const defaults = {
      orientation: 'vertical',
      halign: 'start',
      textStyle: new CSSStyle(font),
      _sectionTitleStyle: new CSSStyle(`${font} font-weight: 600;`),
      symbolWidth: 12,
      symbolHeight: 12,
      layout: {
        titleGapHeight: 8,
        symbolGapWidth: 8,
        // Fingers need more room than pointers.
        symbolGapHeight: Agent.isTouchDevice() ? 24 : 10,
        rowGap: 2,
        columnGap: 20,
        sectionGapHeight: 14,
        sectionIndent: 22,
      },
      _dropColor: 'rgba(10, 80, 107, 0.15)',
      hideAndShowBehavior: 'off',
      hoverBehavior: 'none',
      hoverBehaviorDelay: 200,
      hiddenCategories: [],
      highlightedCategories: null,
    };
    super({ [CSSStyle.SKIN_BREVIN]: defaults }, context);
  }
}
