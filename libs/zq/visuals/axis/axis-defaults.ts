/*
 * Holds the option values that an axis starts from, under the key of a skin, and names the options
 * that are exempt from cloning.
 */
import { BaseComponentDefaults, type Context, CSSStyle, type NoCloneMap } from 'zqs/zqlumo-toolkit';
import type { AxisOptions } from './axis-options';

/** How an axis looks where its owner says nothing. */
export class LumoAxisDefaults extends BaseComponentDefaults<AxisOptions> {
  constructor(context?: Context) {
    const defaults = {
      position: 'bottom',
      baselineScaling: 'zero',
      titleStyle: new CSSStyle(`${BaseComponentDefaults.FONT_FAMILY_BREVIN_13} font-weight: 600;`),
      tickLabel: {
        rendered: 'on',
        rotation: 'auto',
        style: new CSSStyle(BaseComponentDefaults.FONT_FAMILY_BREVIN_12),
      },
      axisLine: { rendered: 'on' },
      majorTick: { rendered: 'auto' },
      minorTick: { rendered: 'auto' },
    };
    super({ [CSSStyle.SKIN_BREVIN]: defaults }, context);
  }

  /**
   * The content is shared with the owner, and a converter is the owner's own object. A tickLabel
   * entry of the base class would be replaced whole, not merged.
   */
  override getNoCloneObject(): NoCloneMap {
    return { ...super.getNoCloneObject(), _content: true, tickLabel: { converter: true } };
  }
}
