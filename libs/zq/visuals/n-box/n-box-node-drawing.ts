/*
 * Measures what nodes need and draws them with the layout that was chosen from those measures.
 * Each node is a row of sections in the direction of reading: indicator, icon, labels. The
 * background is added first and the rest lies on it, in a clipped container where round corners
 * call for one. Every shape but the labels is also registered by name in the node's parts, and the
 * node is told whether its text is shown in full.
 */
import { DomUtils } from 'zqs/zqdomutils';
import {
  Agent,
  ClipPath,
  ColorUtils,
  Container,
  type Context,
  type CSSStyle,
  ImageMarker,
  OutputText,
  Rect,
  Rectangle,
  type Shape,
  SimpleMarker,
  Stroke,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import type { NBoxData } from './n-box-data';
import { getNodeWidth, type NodeContent, type NodeLayout } from './n-box-layout';
import type { LumoNBoxNode } from './n-box-node';
import type { NBoxMarker, NBoxNode } from './n-box-options';
import { getNodeColor, getNodeIndicatorColor, getNodeTextColor, hasIndicator } from './n-box-styles';
import { drawLabel, getLineHeight } from './n-box-texts';

/** Pixels before and behind a label. */
const LABEL_PADDING = 8;
/** Above and below the lines of a label together. */
const LINE_PADDING = 12;
/**
 * Counts both when measuring and when drawing, so that two lines fit exactly into the height
 * reserved for them.
 */
const LINE_GAP = 2;
/** A single long label must not take the room of all others. */
const LONGEST_LABEL = 240;
/** Nobody would see corners that are less round. */
const MIN_CORNER_RADIUS = 1;
/** The part of its section that a symbol fills. A picture fills all. */
const ICON_PART = 0.6;

/** Draws the nodes of one render, which all have the same measures. */
export class LumoNBoxNodeRenderer {
  /** Shared by all of them. */
  #clipPath?: ClipPath | null;

  constructor(
    private readonly context: Context,
    private readonly data: NBoxData,
    private readonly layout: NodeLayout,
  ) {}

  render(node: LumoNBoxNode): void {
    const { layout, data } = this;
    const record = node.getData();
    const content = this.#makeContent(node, record);
    const ground = this.#makeSection(0, getNodeWidth(layout));
    ground.setSolidFill(getNodeColor(data, record));
    ground.setCornerRadius(data.options.styleDefaults.nodeDefaults.borderRadius);
    // White nodes must stand out from a white ground.
    if (!record.color) {
      ground.setStroke(new Stroke(data.options.styleDefaults.nodeDefaults.borderColor, 1, 1));
      // Keeps the border within the node's measures, so that it takes nothing from the gap between
      // nodes.
      ground.setStrokeAlignment('inner');
    }
    this.#addPart(node, content, 'background', ground);
    this.#drawIndicator(node, content, record);
    this.#drawIcon(node, content, record);
    this.#drawLabels(node, content, record);
    node.setAriaRole('img');
    node.UpdateAccessibilityAttr();
  }

  /** What has round corners must not be drawn over by what lies on it. */
  #makeContent(node: LumoNBoxNode, record: NBoxNode): Container {
    // Without an indicator or a picture, the parts go straight into the node and no container is
    // made.
    if (!hasIndicator(this.data, record) && !record.icon?.source) return node;
    const container = new Container(this.context);
    this._clip(container);
    node.addChild(container);
    return container;
  }

  _clip(container: Container): void {
    // Undefined means not made yet, null means that the corners need no clipping. The path is
    // therefore worked out once at most, however many nodes are drawn.
    if (this.#clipPath === undefined) this.#clipPath = this.#makeClipPath();
    if (this.#clipPath) container.setClipPath(this.#clipPath);
  }

  #makeClipPath(): ClipPath | null {
    const radius = Number.parseFloat(String(this.data.options.styleDefaults.nodeDefaults.borderRadius));
    // Written as a negation so that a radius that can't be parsed, which gives NaN, also ends
    // here. A radius of "4px" is read as 4.
    if (!(radius >= MIN_CORNER_RADIUS)) return null;
    const clipPath = new ClipPath();
    clipPath.addRect(0, 0, getNodeWidth(this.layout), this.layout.nodeHeight, radius, radius);
    return clipPath;
  }

  #drawIndicator(node: LumoNBoxNode, content: Container, record: NBoxNode): void {
    const { indicatorSectionWidth: width, nodeHeight } = this.layout;
    // The width is the same for all nodes of the layout, and 0 if none of them has an indicator or
    // an indicator icon.
    if (width === 0) return;
    const color = getNodeIndicatorColor(this.data, record);
    const isIndicated = hasIndicator(this.data, record);
    if (isIndicated) {
      const section = this.#makeSection(0, width);
      section.setSolidFill(color);
      this.#addPart(node, content, 'indicator', section);
    }
    if (!record.indicatorIcon) return;
    const { indicatorIconDefaults } = this.data.options.styleDefaults.nodeDefaults;
    // An icon without its own or a default color takes one that contrasts with what lies behind
    // it: the indicator if there is one, else the node.
    const ground = isIndicated ? color : getNodeColor(this.data, record);
    const box = new Rectangle(this.#toLeft(0, width), 0, width, nodeHeight);
    const marker = makeMarker(this.context, record.indicatorIcon, indicatorIconDefaults, box, ground);
    this.#addPart(node, content, 'indicatorIcon', marker);
  }

  #drawIcon(node: LumoNBoxNode, content: Container, record: NBoxNode): void {
    const { indicatorSectionWidth, iconSectionWidth: width, nodeHeight } = this.layout;
    // A node without an icon leaves its section empty instead of moving the labels, so that labels
    // line up across nodes.
    if (!record.icon || width === 0) return;
    const { iconDefaults } = this.data.options.styleDefaults.nodeDefaults;
    const box = new Rectangle(this.#toLeft(indicatorSectionWidth, width), 0, width, nodeHeight);
    const ground = getNodeColor(this.data, record);
    this.#addPart(node, content, 'icon', makeMarker(this.context, record.icon, iconDefaults, box, ground));
  }

  #drawLabels(node: LumoNBoxNode, content: Container, record: NBoxNode): void {
    const { indicatorSectionWidth, iconSectionWidth, labelSectionWidth, nodeHeight } = this.layout;
    const { labelStyle, secondaryLabelStyle } = this.data.options.styleDefaults.nodeDefaults;
    const all = [
      { text: record.label, style: labelStyle },
      { text: record.secondaryLabel, style: secondaryLabelStyle },
    ];
    // Missing texts drop out, so a node with only one of the two has that line alone in the
    // middle.
    const lines = all
      .filter(({ text }) => text)
      .map((line) => ({ ...line, height: getLineHeight(content, line.style, 0) }));
    // Begins at minus one gap, since every line adds a gap behind it: lines of 16 and 14 give -2 +
    // 18 + 16 = 32. It reads the lines anew on each call, so it also holds after one has been
    // removed.
    const getHeight = () => lines.reduce((sum, { height }) => sum + height + LINE_GAP, -LINE_GAP);
    // Holds for the return below: text without any room for labels counts as shortened, while a
    // node without text doesn't.
    node.isShortened = lines.length > 0;
    const width = labelSectionWidth - 2 * LABEL_PADDING;
    if (width <= 0 || lines.length === 0) return;
    // The layout may have chosen the height for the first line alone. With lines of 16 and 14,
    // that height is 28, less than the 32 both need, so the second one goes.
    const isCut = getHeight() > nodeHeight;
    if (isCut) lines.pop();
    else if (lines.length > 1) lines[0].style = emphasize(labelStyle);
    const left = this.#toLeft(indicatorSectionWidth + iconSectionWidth + LABEL_PADDING, width);
    const alignment = Agent.isRightToLeft(this.context) ? OutputText.H_ALIGN_RIGHT : OutputText.H_ALIGN_LEFT;
    // Centers the lines that are left: a single one of 16 in a height of 28 begins at 6.
    let top = (nodeHeight - getHeight()) / 2;
    const labels = lines.map(({ text, style, height }) => {
      const label = drawLabel(
        content,
        text,
        new Rectangle(left, top, width, height),
        style,
        alignment,
        getNodeTextColor(this.data, record, style),
      );
      top += height + LINE_GAP;
      label?.setMouseEnabled(false);
      return label;
    });
    // Replaces the value from above, now that the labels exist. A removed line, a label that
    // wasn't made and a truncated one all count.
    node.isShortened = isCut || labels.some((label) => !label || label.isTruncated());
  }

  #makeSection(start: number, width: number): Rect {
    return new Rect(this.context, this.#toLeft(start, width), 0, width, this.layout.nodeHeight);
  }

  /** Sections follow each other in the direction of reading. */
  #toLeft(start: number, width: number): number {
    // Mirrors the section within the node from right to left: in a node of 120, a section of 40
    // that starts at 8 has its left edge at 120 - 8 - 40 = 72.
    return Agent.isRightToLeft(this.context) ? getNodeWidth(this.layout) - start - width : start;
  }

  #addPart(
    node: LumoNBoxNode,
    content: Container,
    name: Parameters<LumoNBoxNode['parts']['set']>[0],
    shape: Shape,
  ): void {
    // Later shapes lie over earlier ones, so the order of the calls in render decides what covers
    // what.
    content.addChild(shape);
    node.parts.set(name, shape);
  }
}

/** Lets a label stand out from the line below it. */
function emphasize(style: CSSStyle): CSSStyle {
  // The style comes from the options that all nodes share, so the weight is set on a copy.
  return style.clone().setStyle('font-weight', '600');
}

/** The symbol or the picture of a node, in the middle of a box. @param ground what it stands out from */
export function makeMarker(
  context: Context,
  { shape, color, source }: NBoxMarker,
  defaults: NBoxMarker,
  { x, y, w, h }: Rectangle,
  ground: string,
): Shape {
  const [cx, cy] = [x + w / 2, y + h / 2];
  const address = DomUtils.toMediaAddress(source);
  // A picture takes precedence over a symbol; shape and color then have no effect.
  if (address) {
    const picture = new ImageMarker(context, cx, cy, w, h, '0', address);
    // Covers the whole box without distortion and cuts off evenly what reaches beyond it.
    picture.setPreserveAspectRatio('xMidYMid slice');
    return picture;
  }
  // The shorter side decides, so a symbol in a box of 16 by 28 measures 9.6 both ways.
  const size = Math.min(w, h) * ICON_PART;
  const marker = new SimpleMarker(context, shape || defaults.shape, cx, cy, size, size);
  marker.setSolidFill(color || defaults.color || ColorUtils.getContrastingTextColor(ground));
  return marker;
}

/** How much room the nodes need, were there enough of it. */
export function measureNodes(container: Container, data: NBoxData, nodes: readonly NBoxNode[]): NodeContent {
  const { labelStyle, secondaryLabelStyle } = data.options.styleDefaults.nodeDefaults;
  const getWidth = (name: 'label' | 'secondaryLabel', style: typeof labelStyle) => {
    const texts = nodes.map((node) => node[name]);
    return TextUtils.getMaxTextStringWidth(container.getCtx(), texts, style);
  };
  // Measured before the first lines, because a single second line anywhere means that first lines
  // may be drawn bold, which needs more width.
  const second = getWidth('secondaryLabel', secondaryLabelStyle);
  const first = getWidth('label', second > 0 ? emphasize(labelStyle) : labelStyle);
  const firstHeight = first > 0 ? getLineHeight(container, labelStyle, 0) : 0;
  const secondHeight = second > 0 ? getLineHeight(container, secondaryLabelStyle, 0) : 0;
  // The limit applies before the padding, so a label section asks for 256 pixels at most.
  const width = Math.min(Math.max(first, second), LONGEST_LABEL);
  // With both kinds of label there are two heights, the taller one first, since the layout tries
  // them in this order: lines of 16 and 14 give 44 and 28. Without any text the width of 0 keeps
  // the layout from using the heights.
  return {
    hasIcons: nodes.some(({ icon }) => icon),
    hasIndicators: nodes.some((node) => hasIndicator(data, node)),
    hasIndicatorIcons: nodes.some(({ indicatorIcon }) => indicatorIcon),
    labelWidth: width > 0 ? Math.ceil(width) + 2 * LABEL_PADDING : 0,
    labelHeights:
      firstHeight > 0 && secondHeight > 0
        ? [firstHeight + LINE_GAP + secondHeight + LINE_PADDING, firstHeight + LINE_PADDING]
        : [firstHeight + secondHeight + LINE_PADDING],
  };
}
