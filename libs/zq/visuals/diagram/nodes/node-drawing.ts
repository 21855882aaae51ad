import { DomUtils } from 'zqs/zqdomutils';
import {
  Agent,
  Circle,
  type Container,
  type Context,
  CSSStyle,
  IconButton,
  type IconStyle,
  ImageMarker,
  Rect,
  Rectangle,
  type Shape,
  SimpleMarker,
  Stroke,
  type StyleSource,
} from 'zqs/zqlumo-toolkit';
import type { DiagramIcon, DiagramNodeDefaults, DiagramNodeRecord } from '../diagram-options';
import type { Padding } from '../layout/geometry';
import type { DiagramLabel } from './diagram-label';
import type { LabelPlace } from './label-place';

type Data = DiagramNodeRecord & DiagramNodeDefaults;

/** Pixels around what stands on the ground of a node, and between that. */
const GAP = 8;
/** Pixels between an icon and the label below it. */
const LABEL_GAP = 4;
/** The part of a button that takes the pointer, in pixels. */
const BUTTON_SIZE = 28;
/** Of the disc that people see, in pixels. */
const DISC_RADIUS = 8;

/** A ground with a border. Both count as its own, so that they come back when nothing marks the node any more. */
function createGround(context: Context, style: CSSStyle, width = 0, height = 0): Rect {
  const ground = new Rect(context, 0, 0, width, height);
  const [color, borderColor] = [style.getStyle('background-color'), style.getStyle('border-color')];
  if (color) ground.setSolidFill(color);
  else ground.setInvisibleFill();
  if (borderColor) ground.setStroke(new Stroke(borderColor, 1, style.getBorderWidth() || 1));
  return ground.setCornerRadius(style.getBorderRadius());
}

/** What is drawn of a node without the application's help. */
export interface NodeParts {
  background: Rect | null;
  icon: SimpleMarker | ImageMarker | null;
  /** Around all of it, without the label below. */
  box: Rectangle;
  /** Where the label stands if no layout says so. */
  labelPlace: LabelPlace;
}

function isEmptyStyle(style?: StyleSource): boolean {
  return !style || (!(style instanceof CSSStyle) && Object.keys(style).length === 0);
}

function createIcon(context: Context, icon: DiagramIcon, cx: number, cy: number) {
  const { width, height, color, borderColor, borderWidth, borderRadius, opacity, svgStyle } = icon;
  const [w, h] = [width ?? 0, height ?? 0];
  const source = DomUtils.toMediaAddress(icon.source);
  const shape = source
    ? new ImageMarker(context, cx, cy, w, h, borderRadius, source)
    : new SimpleMarker(context, icon.shape, cx, cy, w, h, borderRadius);
  if (!source && color) shape.setSolidFill(color, opacity);
  if (borderColor) shape.setStroke(new Stroke(borderColor, 1, borderWidth));
  if (svgStyle) shape.setStyle(svgStyle);
  if (icon.svgClassName) shape.setClassName(icon.svgClassName);
  return shape;
}

function createBackground(context: Context, data: Data, width: number, height: number): Rect {
  const background = createGround(context, new CSSStyle(data.backgroundStyle), width, height);
  if (data.backgroundSvgStyle) background.setStyle(data.backgroundSvgStyle);
  return background;
}

/**
 * Draws the ground and the icon of a node: side by side with the label on a ground, or above it. The icon that nodes have
 * without a word of the page isn't drawn on a ground.
 */
export function drawNode(owner: Container, data: Data, label: DiagramLabel | null): NodeParts {
  const context = owner.getCtx();
  const hasGround = !isEmptyStyle(data.backgroundStyle) || !isEmptyStyle(data.backgroundSvgStyle);
  const [iconWidth, iconHeight] = [data.icon.width ?? 0, data.icon.height ?? 0];
  if (!hasGround) {
    const icon = createIcon(context, data.icon, iconWidth / 2, iconHeight / 2);
    owner.addChildAt(icon, 0);
    const position = { x: iconWidth / 2, y: iconHeight + LABEL_GAP };
    const box = new Rectangle(0, 0, iconWidth, iconHeight);
    return { background: null, icon, box, labelPlace: { position, halign: 'center', valign: 'top' } };
  }
  const hasOwnIcon = data._hasOwnIcon === true;
  const iconSpace = hasOwnIcon ? iconWidth : 0;
  const { w: labelWidth = 0, h: labelHeight = 0 } = label?.getBounds() ?? {};
  const gap = iconSpace > 0 && labelWidth > 0 ? GAP : 0;
  const inside = iconSpace + gap + labelWidth;
  const size = new CSSStyle(data.backgroundStyle ?? data.backgroundSvgStyle);
  const width = CSSStyle.toNumber(size.getWidth()) || inside + 2 * GAP;
  const height =
    CSSStyle.toNumber(size.getHeight()) || Math.max(hasOwnIcon ? iconHeight : 0, labelHeight) + 2 * GAP;
  const background = createBackground(context, data, width, height);
  owner.addChildAt(background, 0);
  const start = (width - inside) / 2;
  const isRtl = Agent.isRightToLeft(context);
  const iconX = isRtl ? width - start - iconSpace / 2 : start + iconSpace / 2;
  const icon = hasOwnIcon ? createIcon(context, data.icon, iconX, height / 2) : null;
  if (icon) owner.addChildAt(icon, 1);
  const labelX = start + (isRtl ? 0 : iconSpace + gap) + labelWidth / 2;
  const labelPlace = { position: { x: labelX, y: height / 2 }, halign: 'center', valign: 'middle' };
  return { background, icon, box: new Rectangle(0, 0, width, height), labelPlace };
}

/** The style of an open container: what the node says of it over what the theme does. */
export function getContainerStyle({ containerStyle, containerSvgStyle, _containerStyle }: Data): CSSStyle {
  return new CSSStyle(_containerStyle).merge(new CSSStyle(containerSvgStyle ?? containerStyle));
}

export function readPadding(style: CSSStyle): Padding {
  const [top, right, bottom, left] = ['top', 'right', 'bottom', 'left'].map((side) =>
    style.getPadding(`padding-${side}`),
  );
  return { top, right, bottom, left };
}

/** Draws the ground of an open container. */
export function drawContainer(owner: Container, data: Data): Rect {
  const ground = createGround(owner.getCtx(), getContainerStyle(data));
  if (data.containerSvgStyle) ground.setStyle(data.containerSvgStyle);
  owner.addChildAt(ground, 0);
  return ground;
}

/**
 * Strokes that show that a node is hovered or selected, as thick at every zoom.
 * @param isThin for themes that want less of them
 */
export function _addHoverSelectionDefaultStrokes(shape: Shape, data: Data, isThin: boolean): void {
  const { hoverInnerColor: inner, hoverOuterColor, selectionColor, icon } = data;
  const stroke = (color: string, width: number) => new Stroke(color, 1, width, true);
  if (isThin) {
    shape.setHoverStroke(stroke(inner, 1), stroke(icon?.color || hoverOuterColor, 3));
    shape.setSelectedStroke(stroke(inner, 1), stroke(selectionColor, 3));
    return;
  }
  shape.setHoverStroke(stroke(inner, 4), stroke(hoverOuterColor, 8));
  shape.setSelectedStroke(stroke(inner, 2), stroke(selectionColor, 6));
  shape.setSelectedHoverStroke(stroke(inner, 4), stroke(selectionColor, 8));
}

/**
 * The button that opens and closes a container.
 * @param size of its icon, in pixels
 */
export function createDisclosureButton(
  owner: Container,
  size: number,
  style: IconStyle,
  tooltip: string,
  onPress: () => void,
): IconButton {
  const context = owner.getCtx();
  const corner = (size - BUTTON_SIZE) / 2;
  const ground = new Rect(context, corner, corner, BUTTON_SIZE, BUTTON_SIZE).setCornerRadius(BUTTON_SIZE / 2);
  ground.setInvisibleFill();
  const button = new IconButton(context, 'borderless', { style, size }, ground, null, onPress);
  const disc = new Circle(context, size / 2, size / 2, DISC_RADIUS);
  disc.setClassName('zq-diagram-disclosure');
  disc.setMouseEnabled(false);
  button.addChildAt(disc, 2);
  button.setTooltip(tooltip);
  owner.addChild(button);
  return button;
}
