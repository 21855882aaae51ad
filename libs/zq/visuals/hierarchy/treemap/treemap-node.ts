/*
 * Lays out, draws and animates one node of a treemap as a rectangle, with the nodes below it
 * nested inside. The view calls setBounds from the top down, and what a node returns there is the
 * room that its children share, so layout must come before render. Render then turns the bounds
 * into a ground, a header or a label, and goes on to the children inside the group's container.
 * The bounds and the header height link these steps: drawing, outlines, keyboard boxes and
 * animation all derive their boxes from them.
 */
import {
  Container,
  type Displayable,
  KeyboardHandler,
  type LumoKeyboardEvent,
  Rect,
  Rectangle,
  type Shape,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import { LumoTreeNode, type NodeButton, type NodeLabel } from '../tree/tree-node';
import type { Treemap } from './treemap';
import { LumoTreemapHeader } from './treemap-header';
import type { TreemapLabelDisplay, TreemapNodeOptions } from './treemap-options';

/** Pixels between neighbours, and how many more there are beside a group. */
const GAP = 1;
/**
 * Both gaps come off a group: one that gets 100 pixels has bounds of 98 and is drawn 97 wide.
 */
const GROUP_GAP = 2;
/** How much higher and wider than its header a group is at least. What is in it matters more than how it is called. */
const LEAST_GROUP = { height: 2.5, width: 2.5 };
/** Pixels around a label. */
const PADDING = 3;
/** With fewer letters, a label that is cut short says nothing. */
const LEAST_LETTERS = 2;

/** A rectangle that animations move. */
export class NodeRect extends Rect {
  place(box: Rectangle): void {
    this._setBox(box);
  }
}

/** A node as a rectangle, with those below it inside. */
export class LumoTreemapNode extends LumoTreeNode {
  /**
   * With "declare" these two lines only narrow the types. Plain fields could be set up again after
   * the base constructor and lose what it stored.
   */
  declare protected readonly _view: Treemap;
  declare protected readonly _options: TreemapNodeOptions;
  /** All the room that the node has, with those below it. */
  #space = new Rectangle();
  /** Nothing for a node of which only those below it are drawn. */
  #bounds: Rectangle | null = null;
  /**
   * Zero means that there is no header. Only setBounds changes it, so it keeps its final value
   * while an animation moves the node.
   */
  #headerHeight = 0;
  /** The ground of a group, and all there is of any other node. */
  #rect: NodeRect | null = null;
  #group: Container | null = null;
  #header: LumoTreemapHeader | null = null;
  #label: NodeLabel | null = null;

  override getView(): Treemap {
    return this._view;
  }

  override getOptions(): TreemapNodeOptions {
    return this._options;
  }

  override getDisplayable(): Displayable | null {
    // A group that isn't shown still has a container, since its children need a parent, but it
    // counts as having no displayable of its own.
    return this.#bounds && (this.#group ?? this.#rect);
  }

  isHeaderInColor(): boolean {
    const { useNodeColor } = this._options.header ?? {};
    return (useNodeColor ?? this._view.getOptions().nodeDefaults.header.useNodeColor) === 'on';
  }

  getSpace(): Rectangle {
    return this.#space;
  }

  /** Takes a place, and gives what is left of it for the nodes below. */
  setBounds(space: Rectangle, isShown: boolean): Rectangle {
    // Kept without any gap taken off, because the view's zoom between two nodes measures from the
    // whole space.
    this.#space = space;
    this.#bounds = isShown ? space : null;
    this.#headerHeight = 0;
    // A node without children ignores the returned value in effect, as there is nothing to divide.
    // A hidden group passes on its whole space.
    if (!isShown || !this.hasChildren()) return space;
    const { x, y } = space;
    const [w, h] = [Math.max(space.w - GROUP_GAP, 0), Math.max(space.h - GROUP_GAP, 0)];
    this.#bounds = new Rectangle(x, y, w, h);
    if (this.#getLabelDisplay() !== 'header') return this.#bounds;
    const height = LumoTreemapHeader.getHeight(this);
    // With a header 20 pixels high, a group needs at least 50 by 50. Below that it gets no header,
    // and its children share all of its bounds.
    if (h < height * LEAST_GROUP.height || w < height * LEAST_GROUP.width) return this.#bounds;
    this.#headerHeight = height;
    return new Rectangle(x, y + height, w, h - height);
  }

  // The drawing

  override render(container: Container): void {
    const box = this.#getBox();
    // A hidden node has no bounds and must pass here, or its children would never be drawn. A
    // shown one without room ends here, together with all below it.
    if (this.#bounds && (box.w <= 0 || box.h <= 0)) return;
    if (this.hasChildren()) {
      this.#group = new Container(this._view.getCtx());
      container.addChild(this.#group);
      // The ground spans the whole box, so it has to go in before the children that lie on it.
      if (this.#headerHeight > 0) this.#drawHeader(this.#group, box);
      for (const child of this.getChildNodes()) child.render(this.#group);
    } else {
      this.#rect = this.#drawRect(container, box);
      this.#rect.setClassName(this._options.svgClassName);
      if (this._options.svgStyle) this.#rect.setStyle(this._options.svgStyle);
    }
    // Needs the header to exist already, since that decides which fill the ground gets.
    this.#paint();
    const displayable = this.getDisplayable();
    if (!displayable) return;
    this._view.getEventManager()?.associate(displayable, this);
    displayable.setAriaRole(this.hasChildren() ? 'group' : 'img');
    this.UpdateAriaLabel();
    if (!this._view.drawContent(this, box)) this.#drawLabel(box);
  }

  override CreateOutline(inset: number): Shape {
    const { x, y, w, h } = this.#getBox();
    // Keeps the outline from turning inside out: a box 6 wide with an inset of 5 uses 3, which
    // leaves a width of 0.
    const usedInset = Math.min(inset, w / 2, h / 2);
    const [width, height] = [w - 2 * usedInset, h - 2 * usedInset];
    return new Rect(this._view.getCtx(), x + usedInset, y + usedInset, width, height);
  }

  protected override isDrawn(): boolean {
    return this.#group !== null || this.#rect !== null;
  }

  protected override getBranch(): Displayable[] {
    // The empty array flattens away, so a node that isn't drawn gives an empty list.
    return [this.#group ?? this.#rect ?? []].flat();
  }

  /** The bounds without the gap to the next node. */
  #getBox(): Rectangle {
    const { x, y, w, h } = this.#bounds ?? new Rectangle();
    return new Rectangle(x, y, Math.max(w - GAP, 0), Math.max(h - GAP, 0));
  }

  #getHeaderBox(): Rectangle {
    const { x, y, w } = this.#getBox();
    return new Rectangle(x, y, w, this.#headerHeight);
  }

  #drawRect(container: Container, { x, y, w, h }: Rectangle): NodeRect {
    const rect = new NodeRect(this._view.getCtx(), x, y, w, h);
    container.addChild(rect);
    return rect;
  }

  #drawHeader(container: Container, box: Rectangle): void {
    this.#rect = this.#drawRect(container, box);
    this.#header = new LumoTreemapHeader(this, this.#getHeaderBox());
    container.addChild(this.#header);
  }

  #paint(): void {
    if (this.#header) this.#rect?.setSolidFill(this.#header.getGround());
    else this.#rect?.setFill(this.getFill());
  }

  // The label

  #getLabelDisplay(): TreemapLabelDisplay {
    // The node's own choice wins, then the view's default. Null counts as no choice in both.
    const display = this._options.labelDisplay ?? this._view.getOptions().nodeDefaults.labelDisplay;
    return display ?? (this.hasChildren() ? 'header' : 'node');
  }

  #drawLabel(box: Rectangle): void {
    const display = this.#getLabelDisplay();
    // A node without children has no header, so "header" puts its label in the middle. A group too
    // small for its header shows no label at all.
    const isInside = display === 'node' || (display === 'header' && !this.hasChildren());
    const room = { w: box.w - 2 * PADDING, h: box.h - 2 * PADDING };
    if (!isInside || !this.getLabel() || !this.hasRoomForText(Math.min(room.w, room.h))) return;
    const label = this.makeLabel(Boolean(this._options.pattern) || this.hasChildren());
    const container = this.#group ?? this.#rect;
    if (!container || !TextUtils.fitText(label, room.w, room.h, container, LEAST_LETTERS)) return;
    const { x, y } = box.getCenter();
    label.setTranslate(x, y);
    this.#label = label;
  }

  /** Between two places there may be no room for it. */
  #moveLabel(label: NodeLabel, box: Rectangle): void {
    const { x, y } = box.getCenter();
    label.setTranslate(x, y);
    const { w, h } = label.getDimensions();
    // Measured against the full box, without the padding that the first fitting took off.
    label.setVisible(w <= box.w && h <= box.h);
  }

  /** All of a label that isn't there to read. */
  getTooltip(): string | null {
    // A header's answer counts even when it is false. Without a header, a missing label is treated
    // like one cut short.
    const isCut = this.#header?.isCut() ?? (!this.#label || this.#label.isTruncated());
    return isCut ? this.getLabel() : null;
  }

  // Its states

  override setSelected(isSelected: boolean): void {
    super.setSelected(isSelected);
    this.#header?.update();
  }

  override showHoverEffect(): void {
    super.showHoverEffect();
    this.#header?.update(true);
  }

  override hideHoverEffect(): void {
    super.hideHoverEffect();
    this.#header?.update();
  }

  override highlight(_isDimmed: boolean, alpha: number): void {
    if (!this.hasChildren()) this.#rect?.setAlpha(alpha);
    // Those in a group may stand out from it.
    this.#label?.setAlpha(this.hasChildren() ? alpha : 1);
    this.#header?.dim(alpha);
  }

  protected override getStates(): string[] {
    return this.isIsolated() ? ['stateIsolated'] : [];
  }

  // Filling the view

  isIsolated(): boolean {
    return this._view.getIsolatedNode() === this;
  }

  isIsolateEnabled(): boolean {
    // Goes by the chosen display and not by the drawn header, so it also holds for a group too
    // small to show one.
    return this.hasChildren() && this.#getLabelDisplay() === 'header';
  }

  override getButton(): NodeButton | null {
    const displayable = this.#header?.getButton();
    return displayable ? { name: this.isIsolated() ? 'restore' : 'isolate', displayable } : null;
  }

  override pressButton(): void {
    // Asked first, so that a node that fills the view can be left whatever its label display is.
    if (this.isIsolated()) this._view.__restore();
    else if (this.isIsolateEnabled()) this._view.__isolate(this);
  }

  override isLink(target: Displayable | null): boolean {
    return this.isDrillReplaceEnabled() && this.#header?.isLabel(target) === true;
  }

  // The keyboard

  override getKeyboardBoundingBox(): Rectangle {
    return this.#headerHeight > 0 ? this.#getHeaderBox() : this.#getBox();
  }

  protected override findNeighbour(event: LumoKeyboardEvent): LumoTreemapNode | null {
    const root = this._view.GetShownRoot();
    // Depth counts from the shown root: a node at depth 3 under an isolated one at depth 1 looks
    // among those 2 levels down.
    const level = root?.GetNodesAtDepth(this.GetDepth() - root.GetDepth()) ?? [];
    return KeyboardHandler.getNextNavigable(
      this,
      event,
      level.filter((node) => node.getDisplayable()),
    );
  }

  // Animations

  override GetAnimParams(): readonly number[] {
    const { x, y, w, h } = this.#bounds ?? new Rectangle();
    // SetAnimParams takes the values apart in this same order, the four bounds first and the
    // colour after them.
    return [x, y, w, h, ...this.getColorParams()];
  }

  override SetAnimParams([x, y, w, h, ...color]: readonly number[]): void {
    this.#bounds = new Rectangle(x, y, w, h);
    const box = this.#getBox();
    this.#rect?.place(box);
    if (this.#label) this.#moveLabel(this.#label, box);
    this.#header?.place(this.#getHeaderBox());
    this.setColorParams(color);
    this.updateOutlines();
  }

  protected override setColor(color: string): void {
    if (color === this.getColor()) return;
    super.setColor(color);
    // The new colour is stored by now, but a group shows it only through a header that uses it, so
    // there is nothing to repaint.
    if (this.hasChildren() && !this.isHeaderInColor()) return;
    this.#paint();
    this.#header?.update();
  }
}
