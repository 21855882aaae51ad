import {
  Agent,
  ColorUtils,
  Container,
  CSSStyle,
  type Displayable,
  IconButton,
  OutputText,
  type Rectangle,
  Stroke,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import { type LumoTreemapNode, NodeRect } from './treemap-node';

/** In pixels. */
const PADDING = { x: 5, y: 4 };
const ICON_SIZE = 14;
const BUTTON_WIDTH = ICON_SIZE + 2 * PADDING.x;
/** Without as much room, the label is worth more than the button. */
const LEAST_WIDTH_WITH_BUTTON = 72;
/** How much of the border's own colour is left on a header in the colour of its node. */
const BORDER_SHARE = 0.5;
/** In a tree of so many levels, the labels of the upper ones are bold. */
const MANY_LEVELS = 3;

/** Later styles win. */
function getLabelStyle(node: LumoTreemapNode): CSSStyle {
  const view = node.getView();
  const { header } = view.getOptions().nodeDefaults;
  const isBold = node.GetDepth() <= 1 && view.__getMaxDepth() >= MANY_LEVELS;
  const isContrasting = node.isHeaderInColor() && !node.isSelected();
  return CSSStyle.mergeStyles([
    isBold ? new CSSStyle('font-weight: bold;') : null,
    header._labelStyle,
    node.isDrillReplaceEnabled() ? header._drillableLabelStyle : null,
    node.isSelected() ? header._selectedLabelStyle : null,
    header.labelStyle,
    new CSSStyle(node.getOptions().header?.labelStyle),
    isContrasting ? new CSSStyle({ color: ColorUtils.getContrastingTextColor(node.getColor()) }) : null,
  ]);
}

/** The label of a group, on a band above all that is in it. */
export class LumoTreemapHeader extends Container {
  readonly #band: NodeRect;
  readonly #label: OutputText;
  readonly #button: IconButton | null;

  constructor(
    private readonly node: LumoTreemapNode,
    box: Rectangle,
  ) {
    super(node.getView().getCtx());
    this.#band = new NodeRect(this.context, 0, 0, 0, 0);
    this.#band.setStrokeAlignment('inner');
    this.addChild(this.#band);
    this.#label = new OutputText(this.context, node.getLabel());
    this.#label.alignMiddle();
    if (Agent.isRightToLeft(this.context)) this.#label.alignRight();
    this.#button = box.w >= LEAST_WIDTH_WITH_BUTTON ? this.#createButton() : null;
    this.addChild(this.#button);
    this.place(box);
    this.update();
    const room = box.w - 2 * PADDING.x - (this.#button ? BUTTON_WIDTH : 0);
    TextUtils.fitText(this.#label, room, box.h, this);
  }

  /** In pixels. */
  static getHeight(node: LumoTreemapNode): number {
    const height = TextUtils.getTextStringHeight(node.getView().getCtx(), getLabelStyle(node));
    return Math.round(height) + 2 * PADDING.y;
  }

  getButton(): IconButton | null {
    return this.#button;
  }

  /** The colour between those in the group, which may have that of the group. */
  getGround(): string {
    return this.node.isHeaderInColor() ? this.#getBorderColor() : this.#getColors().backgroundColor;
  }

  /** Moves all that is in the header to where the group is on its way. */
  place(box: Rectangle): void {
    this.#band.place(box);
    const [left, right] = [box.x + PADDING.x, box.x + box.w - PADDING.x];
    const isRtl = Agent.isRightToLeft(this.context);
    const middle = box.y + box.h / 2;
    this.#label.setX(isRtl ? right : left).setY(middle);
    this.#button?.setTranslate(isRtl ? left : right - ICON_SIZE, middle - ICON_SIZE / 2);
  }

  isLabel(displayable: Displayable | null): boolean {
    return displayable === this.#label;
  }

  isCut(): boolean {
    return this.#label.isTruncated() || this.#label.getParent() === null;
  }

  /** Shows whether the group is selected and whether the pointer is there. */
  update(isHovered = false): void {
    const { backgroundColor, hoverBackgroundColor, selectedBackgroundColor } = this.#getColors();
    const color = this.node.isHeaderInColor() ? this.node.getColor() : null;
    const plain = color ?? (isHovered ? hoverBackgroundColor : backgroundColor);
    this.#band.setSolidFill(this.node.isSelected() ? selectedBackgroundColor : plain);
    this.#band.setStroke(new Stroke(this.#getBorderColor()));
    const style = getLabelStyle(this.node);
    this.#label.setCSSStyle(style);
    this.#button?.setStyle({ color: style.getStyle(CSSStyle.COLOR) });
  }

  /** Headers that are all alike are there for every group in them. */
  dim(alpha: number): void {
    this.#label.setAlpha(alpha);
    if (this.node.isHeaderInColor()) this.#band.setAlpha(alpha);
  }

  #getBorderColor(): string {
    const { borderColor } = this.#getColors();
    if (!this.node.isHeaderInColor()) return borderColor;
    return ColorUtils.interpolateColor(borderColor, this.node.getColor(), 1 - BORDER_SHARE);
  }

  #getColors() {
    return this.node.getView().getOptions().nodeDefaults.header;
  }

  #createButton(): IconButton {
    const { node } = this;
    const view = node.getView();
    const { translations = {} } = view.getOptions();
    const icon = { style: view.getIcon(node.isIsolated() ? 'restore' : 'isolate'), size: ICON_SIZE };
    const button = new IconButton(this.context, 'borderless', icon, null, null, node.pressButton, node);
    button.setTooltip(translations[node.isIsolated() ? 'tooltipRestore' : 'tooltipIsolate']);
    return button;
  }
}
