import { isItemHidden } from 'zqs/zqlumo-items';
import {
  Agent,
  BackgroundOutputText,
  type Container,
  CSSStyle,
  Dimension,
  Rect,
  type Rectangle,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import type { TagCloud } from './tag-cloud';
import { LumoTagCloudItem } from './tag-item';
import { getTagId, type TagCloudOptions, type TagItem } from './tag-options';
import { LumoTagCloudLayoutUtils, type PlacedTag, type TagShape } from './tag-placement';

/** Pixels around the tags, which their focus rings need. */
const MARGIN = 4;
/** In pixels. Tags are measured at this font size. */
const MEASURED_SIZE = 100;

/** Reads a style of a text in a drawing, where "fill" is another name of its colour. */
function readStyle(source?: object | null): CSSStyle {
  const style = new CSSStyle(source);
  const fill = style.getStyle('fill');
  return fill ? style.setStyle('fill', null).setStyle(CSSStyle.COLOR, fill) : style;
}

/** The look of a tag's text. Its own style goes before its colour, and that before the style of all. */
function getTextStyle(
  { color, svgStyle }: TagItem,
  { styleDefaults }: TagCloudOptions,
  fontSize: number,
): CSSStyle {
  return CSSStyle.mergeStyles([
    styleDefaults._style,
    readStyle(styleDefaults.svgStyle),
    readStyle(color ? { color } : null),
    readStyle(svgStyle),
  ]).setStyle('font-size', `${fontSize}px`);
}

function measure(cloud: TagCloud, item: TagItem): TagShape {
  const style = getTextStyle(item, cloud.getOptions(), MEASURED_SIZE);
  const { y, w, h } = TextUtils.getTextStringDimensions(cloud.getCtx(), item.label ?? '', style);
  const padding = BackgroundOutputText._PADDING * h;
  const toUnit = (size: number) => size / MEASURED_SIZE;
  return { item, w: toUnit(w + 2 * padding), h: toUnit(h), ascent: toUnit(-y), factor: 1 };
}

function drawTag(
  cloud: TagCloud,
  container: Container,
  { shape, x, y, fontSize }: PlacedTag,
): LumoTagCloudItem {
  const style = getTextStyle(shape.item, cloud.getOptions(), fontSize);
  const tag = new LumoTagCloudItem(cloud, shape.item, style, fontSize);
  // Some browsers find a label wider at this size than it was measured, so that most would be cut for nothing.
  if (shape.isTooLong) TextUtils.fitText(tag, shape.w * fontSize + 1, Number.POSITIVE_INFINITY, container);
  else container.addChild(tag);
  tag.setTranslate(x, y);
  return tag;
}

/** Draws a tag cloud into a container. */
export const LumoTagCloudRenderer = {
  render(cloud: TagCloud, container: Container, space: Rectangle): void {
    const background = new Rect(cloud.getCtx(), space.x, space.y, space.w, space.h);
    background.setInvisibleFill();
    container.addChild(background);
    cloud.renderLegend(space);
    LumoTagCloudRenderer._adjustAvailSpace(space);
    LumoTagCloudRenderer._renderItems(cloud, container, space);
    if (cloud.getObjects().length === 0) LumoTagCloudRenderer._renderEmptyText(cloud, container, space);
  },

  _adjustAvailSpace(space: Rectangle): void {
    const margin = Math.min(MARGIN, space.w / 2, space.h / 2);
    space.x += margin;
    space.y += margin;
    space.w -= 2 * margin;
    space.h -= 2 * margin;
  },

  _renderItems(cloud: TagCloud, container: Container, { x, y, w, h }: Rectangle): void {
    const options = cloud.getOptions();
    const isShown = (item: TagItem) => item.label && !isItemHidden(item, getTagId(item), options);
    const shapes =
      w > 0 && h > 0 ? (options.items ?? []).filter(isShown).map((item) => measure(cloud, item)) : [];
    const isRtl = Agent.isRightToLeft(cloud.getCtx());
    const placed = LumoTagCloudLayoutUtils.placeTags(shapes, new Dimension(w, h), options.layout);
    const tags = placed.map((tag) => {
      const left = isRtl ? w - tag.x : tag.x;
      return drawTag(cloud, container, { ...tag, x: x + left, y: y + tag.y });
    });
    cloud.registerItems(tags);
  },

  _renderEmptyText(cloud: TagCloud, container: Container, space: Rectangle): void {
    const { emptyText, translations, _statusMessageStyle: style } = cloud.getOptions();
    const manager = cloud.getEventManager();
    const message = emptyText || translations?.labelNoData || '';
    if (manager) cloud.renderEmptyText(container, message, space, manager, style);
  },
};
