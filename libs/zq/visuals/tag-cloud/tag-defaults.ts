/*
 * Supplies the options a tag cloud falls back on, filed under the skin they belong to, and tells
 * the base class where the animation duration is found.
 */
import { BaseComponentDefaults, type Context, CSSStyle } from 'zqs/zqlumo-toolkit';
import type { TagCloudOptions } from './tag-options';

/** How a tag cloud looks and behaves where the application says nothing. */
export class LumoTagCloudDefaults extends BaseComponentDefaults<TagCloudOptions> {
  constructor(context: Context) {
    const style = new CSSStyle(BaseComponentDefaults.FONT_FAMILY_BREVIN);
    // The same style object serves the status message and the tags' defaults.
    const defaults = {
      animationOnDataChange: 'none',
      animationOnDisplay: 'none',
      emptyText: null,
      hiddenCategories: [],
      hideAndShowBehavior: 'none',
      highlightedCategories: [],
      highlightMatch: 'all',
      hoverBehavior: 'none',
      layout: 'rectangular',
      selectionMode: 'none',
      touchResponse: 'auto',
      _statusMessageStyle: style,
      styleDefaults: { animationDuration: 500, hoverBehaviorDelay: 200, _style: style },
    };
    super({ [CSSStyle.SKIN_BREVIN]: defaults }, context);
  }

  /**
   * The duration lies within `styleDefaults`, and is returned unconverted; `TagCloud` turns it
   * into milliseconds itself.
   */
  override getAnimationDuration({ styleDefaults }: TagCloudOptions): unknown {
    return styleDefaults.animationDuration;
  }
}
