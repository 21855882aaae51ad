/** How the parts of a timeline look. Lengths are pixels. */
import { BaseComponentDefaults, CSSStyle } from 'zqs/zqlumo-toolkit';
import type { LumoTimelineSeriesNode } from './items/series-node';
import type { TimelineOptions } from './timeline-options';

const COLORS = ['#0a6aa1', '#c8590f', '#00745a', '#7a5c00'];
/**
 * The default start padding of a bubble and the shortest duration event are both worked out from
 * these numbers, so a change here shifts texts and lengths as well as the stripe itself.
 */
const STRIPE = { start: 4, top: 4, bottom: 4, width: 4, radius: 2 };
const SMALLEST_BUBBLE = 8;

export interface Padding {
  top: number;
  bottom: number;
  start: number;
  end: number;
}

function getNumberFromString(text?: string | number | null): number {
  return CSSStyle.toNumber(text);
}

/**
 * The item's own inline style wins over the given one. It is merged into a clone, because the
 * given style may be the object in the options, which the items share. Without an own style that
 * shared object itself comes back, so a caller that changed it would change other items too.
 */
function makeTextStyle(style: CSSStyle | undefined, item: LumoTimelineSeriesNode): CSSStyle {
  const own = item.getStyle();
  const given = style ?? new CSSStyle(BaseComponentDefaults.FONT_FAMILY_BREVIN_12);
  if (!own) return given;
  const merged = given.clone();
  merged.parseInlineStyle(own);
  return merged;
}

export const LumoTimelineStyleUtils = {
  getNumberFromString,
  /** Between bubbles, and between them and what is at the axis. */
  getBubbleSpacing: () => 8,
  /** How far behind the start of its bar the line of a bubble stands. */
  getDurationFeelerOffset: () => 6,
  /** Of the button that turns a page, which lies over what is beside the page. */
  getNavButtonBackgroundWidth: () => 40,
  getOverviewSize: () => 56,
  getThumbnailSize: () => 32,
  /** Longer texts are cut, and stand in the tip. */
  getLongestText: () => 240,

  getColorStripeMarginStart: () => STRIPE.start,
  getColorStripeMarginTop: () => STRIPE.top,
  getColorStripeMarginBottom: () => STRIPE.bottom,
  getColorStripeWidth: () => STRIPE.width,
  getColorStripeBorderRadius: () => STRIPE.radius,

  getColorsArray({ styleDefaults }: TimelineOptions): string[] {
    const colors = styleDefaults?.series?.colors;
    // An empty list counts as none, so there is at least one colour to pick from.
    return colors?.length ? colors : COLORS;
  },

  /** In seconds. */
  getAnimationDuration({ styleDefaults }: TimelineOptions): number {
    // The default of 250ms comes out as 0.25.
    return CSSStyle.getTimeMilliseconds(styleDefaults?.animationDuration ?? '250ms') / 1000;
  },

  getReferenceObjectColor({ styleDefaults }: TimelineOptions): string {
    return styleDefaults?.referenceObject?.color ?? '#c22f21';
  },

  getEmptyTextStyle({ _emptyTextStyle }: TimelineOptions): CSSStyle | null {
    return _emptyTextStyle ?? null;
  },

  getBubbleRadius({ styleDefaults }: TimelineOptions): number {
    return getNumberFromString(styleDefaults?.item?._borderRadius ?? 4);
  },

  getItemTitleStyle(item: LumoTimelineSeriesNode): CSSStyle {
    return makeTextStyle(item.getTimeline().getOptions().styleDefaults?.item?.titleStyle, item);
  },

  getItemDescriptionStyle(item: LumoTimelineSeriesNode): CSSStyle {
    return makeTextStyle(item.getTimeline().getOptions().styleDefaults?.item?.descriptionStyle, item);
  },

  /** The application's content needs none. */
  getBubblePadding(item: LumoTimelineSeriesNode): Padding {
    const { itemBubbleContentRenderer, styleDefaults } = item.getTimeline().getOptions();
    if (itemBubbleContentRenderer) return { top: 0, bottom: 0, start: 0, end: 0 };
    const style = styleDefaults?.item ?? {};
    const all = getNumberFromString(style.padding ?? 8);
    if (!item.hasColorStripe()) return { top: all, bottom: all, start: all, end: all };
    // The fallback is for null and undefined alone, so a padding of '0' stays 0.
    const read = (value: string | undefined, byDefault: number) => getNumberFromString(value ?? byDefault);
    // With the default padding of 8 the start becomes 8 + 4 + 4 = 16. The stripe covers pixels 4
    // to 8, so the text keeps its usual 8 pixels from the stripe.
    return {
      top: read(style._withStripePaddingTop, all),
      bottom: read(style._withStripePaddingBottom, all),
      start: read(style._withStripePaddingStart, all + STRIPE.start + STRIPE.width),
      end: read(style._withStripePaddingEnd, all),
    };
  },

  getItemFillColor(item: LumoTimelineSeriesNode): string {
    const own = new CSSStyle(item.getStyle()).getStyle(CSSStyle.BACKGROUND_COLOR);
    const { styleDefaults } = item.getTimeline().getOptions();
    // The nearest source wins: the inline style, then the background of the item, then the
    // defaults of the timeline, then white.
    return own ?? item.getBackground() ?? styleDefaults?.item?.backgroundColor ?? '#ffffff';
  },

  getItemStrokeColor(item: LumoTimelineSeriesNode): string {
    const own = new CSSStyle(item.getStyle()).getStyle(CSSStyle.BORDER_COLOR);
    return own ?? item.getTimeline().getOptions().styleDefaults?.item?.borderColor ?? '#c3ccd4';
  },

  getMinDurationEvent(item: LumoTimelineSeriesNode): number {
    // With a stripe this is 2 * 4 + 4 = 12, which is the stripe with its margin on both sides.
    // Without one it is 8.
    return item.hasColorStripe() ? 2 * STRIPE.start + STRIPE.width : SMALLEST_BUBBLE;
  },
};
