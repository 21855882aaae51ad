/*
 * Turns the wedge of one node into a path, a label and a button, and keeps them in step with it.
 * The view's layout hands in the wedge before rendering, and each node then draws itself and
 * passes the same container on to its children. Animations replace the wedge step by step and move
 * the shapes that exist instead of drawing new ones. The arrow keys and the outlines work from the
 * wedge too, while a node without a path counts as not drawn.
 */
import type { TreeDataProvider } from 'zqs/zqdataprovider';
import {
  Circle,
  type Container,
  type Displayable,
  IconButton,
  LumoKeyboardEvent,
  Path,
  PathUtils,
  Point,
  Rectangle,
  type Shape,
  Stroke,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import { LumoTreeNode, type NodeButton, type NodeLabel } from '../tree/tree-node';
import type { Sunburst } from './sunburst';
import { BUTTON_ROOM, hasButtonRoom, placeBeside, placeInside } from './sunburst-button';
import { type LabelPlace, placeAlongRadius, placeHorizontally } from './sunburst-label';
import { containsAngle, FULL_CIRCLE, normalizeAngle, type RingNode, type Wedge } from './sunburst-layout';
import type { SunburstLabelDisplay, SunburstNodeOptions } from './sunburst-options';

/** The middle of all rings. */
const CENTER = new Point(0, 0);

/** In radians. Nobody sees what is thinner. */
const MIN_ANGLE_EXTENT = 0.0006;
/** Of many nodes, those that are thinner are drawn only as often as they can be told apart, in pixels of the arc. */
const MIN_ARC_LENGTH = 1.5;
/**
 * Compared with the view's count of nodes, not with that of siblings, so even a few thin children
 * are thinned out in a large tree.
 */
const LARGE_DATASET_THRESHOLD = 1000;

/** How thick roots are beside the rings around them. One that only holds others together leaves a hole. */
const CENTER_ARTIFICIAL_ROOT_RADIUS = 0.25;
/**
 * With a single ring of thickness 1 around it, such a root takes 0.5 of 1.5 parts, a third of the
 * total radius. An artificial one takes 0.25 of 1.25, a fifth.
 */
const CENTER_NODE_RADIUS = 0.5;

const ICON_SIZE = 16;
/** With fewer letters, a label that is cut short says nothing. */
const LEAST_LETTERS = 2;

/** The direction of each arrow key, in radians. */
const ARROWS = new Map<number, number>([
  [LumoKeyboardEvent.RIGHT_ARROW, 0],
  [LumoKeyboardEvent.DOWN_ARROW, Math.PI / 2],
  [LumoKeyboardEvent.LEFT_ARROW, Math.PI],
  [LumoKeyboardEvent.UP_ARROW, -Math.PI / 2],
]);

/** A node as a part of a ring around the one that it belongs to. */
export class LumoSunburstNode extends LumoTreeNode implements RingNode {
  /**
   * With `declare` this narrows the type alone. A real field here could overwrite what the base
   * constructor has stored.
   */
  declare protected readonly _view: Sunburst;
  declare protected readonly _options: SunburstNodeOptions;
  /**
   * Replaced as a whole and not changed in place, because setWedge keeps the very object that it
   * is given.
   */
  #wedge: Wedge = { innerRadius: 0, outerRadius: 0, startAngle: 0, angleExtent: 0 };
  /**
   * Stays null for an artificial root and for nodes that renderChildren leaves out, which is how
   * the keyboard knows to pass over them.
   */
  #path: Path | null = null;
  #label: NodeLabel | null = null;
  #button: IconButton | null = null;
  /** Whether the button has no room in the node. Then it is above all nodes, but only while this one is pointed at. */
  #isButtonAbove = false;

  override getView(): Sunburst {
    return this._view;
  }

  override getDisplayable(): Displayable | null {
    return this.#path;
  }

  override isDisclosed(): boolean {
    // Without a key set the comparison is `undefined !== false`, so nodes are open unless a set
    // exists and lacks them.
    return this.isArtificialRoot() || this._view.getOptions().expanded?.has(this.getId()) !== false;
  }

  /** Whether there are nodes below it, be they drawn or not. */
  hasMore(): boolean {
    const data = this._view.getOptions().data as Partial<TreeDataProvider> | null | undefined;
    return Boolean(this._options.nodes?.length || data?.getChildDataProvider?.(this.getId()));
  }

  isExpandCollapseEnabled(): boolean {
    const { showDisclosure } = this._options;
    const isOwn = showDisclosure === 'on' || showDisclosure === 'off';
    const display = isOwn ? showDisclosure : this._view.getOptions().nodeDefaults.showDisclosure;
    if (display !== 'on' || this.isArtificialRoot()) return false;
    // An open node needs child nodes to close over. A closed one is judged by its data instead,
    // and in the last ring opening it would show nothing more.
    return this.isDisclosed() ? this.hasChildren() : this.hasMore() && !this.#isInLastRing();
  }

  /** Whether nothing below the node is drawn, be it open or not. */
  #isInLastRing(): boolean {
    // An artificial root doesn't count as a level. With `displayLevels` 2, a node at depth 1 is in
    // the last ring under a real root (1 + 1), but not under an artificial one (1 + 0).
    const level = this.GetDepth() + (this._view.getRootNode()?.isArtificialRoot() ? 0 : 1);
    return level >= this._view.getOptions().displayLevels;
  }

  // The place

  __getRadius(): number {
    // A missing radius has to become NaN, since Number(null) is 0 and would pass the next test as
    // a ring without thickness.
    const radius = Number(this._options.radius ?? Number.NaN);
    if (Number.isFinite(radius) && radius >= 0) return radius;
    if (this.GetParent()) return 1;
    return this.isArtificialRoot() ? CENTER_ARTIFICIAL_ROOT_RADIUS : CENTER_NODE_RADIUS;
  }

  setWedge(wedge: Wedge): void {
    this.#wedge = wedge;
  }

  /** @param angle in radians */
  turn(angle: number): void {
    // The view calls this before it makes a new tree, to move the turn of the whole container into
    // the wedges. The sum may exceed a full turn, which GetAnimParams evens out.
    this.#wedge = { ...this.#wedge, startAngle: this.#wedge.startAngle + angle };
  }

  getWedge(): Wedge {
    return this.#wedge;
  }

  #getMiddle(): number {
    return this.#wedge.startAngle + this.#wedge.angleExtent / 2;
  }

  // The drawing

  override render(container: Container): void {
    if (this.isArtificialRoot()) this._view.drawContent(this);
    else this.#draw(container);
    this.renderChildren(container);
  }

  /** Draws those that people can tell apart. */
  renderChildren(container: Container): void {
    const isLarge = this._view.__getNodeCount() >= LARGE_DATASET_THRESHOLD;
    // Below any position, so that a thin first child is still drawn. It starts anew for each
    // parent.
    let end = Number.NEGATIVE_INFINITY;
    // Sorted siblings don't stand in the order of the data.
    const children = this.getChildNodes().toSorted((a, b) => a.#wedge.startAngle - b.#wedge.startAngle);
    for (const child of children) {
      const { outerRadius, startAngle, angleExtent } = child.#wedge;
      const next = (startAngle + angleExtent) * outerRadius;
      const isThin = isLarge && angleExtent * outerRadius < MIN_ARC_LENGTH;
      // Example: in a large tree, children of 0.003 radians at radius 200 have arcs of 0.6 pixels.
      // After one is drawn, the next two end 0.6 and 1.2 pixels further and are left out, and the
      // third, at 1.8, is drawn. Leaving out a child leaves out its whole branch.
      if (angleExtent < MIN_ANGLE_EXTENT || (isThin && next - end < MIN_ARC_LENGTH)) continue;
      end = next;
      child.render(container);
    }
  }

  override CreateOutline(inset: number): Shape {
    const { innerRadius, outerRadius, startAngle, angleExtent } = this.#wedge;
    const isFull = angleExtent >= FULL_CIRCLE;
    // The limit for both radii: an inset of more than half the ring makes them meet here instead
    // of crossing. A full disc has no inner edge and keeps 0.
    const middle = (innerRadius + outerRadius) / 2;
    const inner = innerRadius > 0 || !isFull ? Math.min(innerRadius + inset, middle) : 0;
    const outer = Math.max(outerRadius - inset, middle);
    // The inset as an angle at the middle radius: 2 pixels at radius 100 are 0.02 radians on each
    // side. The lower limit of 1 avoids a division by zero, and half the extent keeps the rest
    // from going negative.
    const side = isFull ? 0 : Math.min(inset / Math.max(middle, 1), angleExtent / 2);
    const wedge = { innerRadius: inner, outerRadius: outer, startAngle: startAngle + side };
    return new Path(this._view.getCtx(), getCommands({ ...wedge, angleExtent: angleExtent - 2 * side }));
  }

  protected override getBranch(): Displayable[] {
    return [...this.getDisplayables(), ...this.getChildNodes().flatMap((child) => child.getBranch())];
  }

  #draw(container: Container): void {
    const { borderColor, borderWidth } = this._view.getOptions().nodeDefaults;
    const { className, svgClassName, style, svgStyle } = this._options;
    const ownStyle = style ?? svgStyle;
    this.#path = new Path(this._view.getCtx(), getCommands(this.#wedge));
    this.#path.setFill(this.getFill());
    if (borderWidth > 0) this.#path.setStroke(new Stroke(borderColor, 1, borderWidth));
    this.#path.setClassName(className ?? svgClassName);
    if (ownStyle) this.#path.setStyle(ownStyle);
    container.addChild(this.#path);
    this._view.getEventManager()?.associate(this.#path, this);
    this.#path.setAriaRole('img');
    this.UpdateAriaLabel();
    // The button must come before the label, because #findLabelPlace leaves room for it only if it
    // exists by then.
    if (this.isExpandCollapseEnabled() && hasButtonRoom(this.#wedge)) this.#drawButton(this.#path);
    if (!this._view.drawContent(this)) this.#drawLabel(this.#path);
  }

  // The label

  #drawLabel(container: Container): void {
    if (!this.getLabel() || this.#getLabelDisplay() === 'off') return;
    const { innerRadius, outerRadius, angleExtent } = this.#wedge;
    // Asked before the label is made, with the arc at the outer edge, where it is longest.
    if (!this.hasRoomForText(Math.min(outerRadius - innerRadius, outerRadius * angleExtent))) return;
    const label = this.makeLabel(Boolean(this._options.pattern));
    const place = this.#findLabelPlace(label);
    // Places are as high as the label.
    const height = Number.POSITIVE_INFINITY;
    // A label that is turned down here leaves #label null, and then getTooltip gives the text
    // instead.
    if (!place || !TextUtils.fitText(label, place.room, height, container, LEAST_LETTERS)) return;
    this.#label = label;
    this.#moveLabel(label);
  }

  #getLabelDisplay(): SunburstLabelDisplay {
    return this._options.labelDisplay ?? this._view.getOptions().nodeDefaults.labelDisplay;
  }

  #findLabelPlace(label: NodeLabel): LabelPlace | null {
    const { labelHalign } = this._view.getOptions().nodeDefaults;
    const buttonRoom = this.#button && !this.#isButtonAbove ? BUTTON_ROOM : 0;
    // A button inside stands at the outer edge, so a ring from 100 to 160 offers the label 100 to
    // 136. One above the nodes takes nothing away.
    const wedge = { ...this.#wedge, outerRadius: this.#wedge.outerRadius - buttonRoom };
    const isHorizontal = this.#getLabelDisplay() === 'horizontal' || wedge.angleExtent >= FULL_CIRCLE;
    if (isHorizontal) return placeHorizontally(wedge, label.getDimensions());
    return placeAlongRadius(wedge, label.getDimensions(), this._options.labelHalign ?? labelHalign);
  }

  /** Between two places there may be no room for it. */
  #moveLabel(label: NodeLabel): void {
    const place = this.#findLabelPlace(label);
    // The text isn't fitted again, only shown or hidden. With the pixel of tolerance, a label 50
    // wide is visible in a room of 49 and hidden in one of 48.
    label.setVisible(place !== null && place.room + 1 >= label.getDimensions().w);
    if (place) label.setMatrix(place.matrix);
  }

  /** All of a label that isn't there to read. */
  getTooltip(): string | null {
    return !this.#label || this.#label.isTruncated() ? this.getLabel() : null;
  }

  // Opening and closing

  override showHoverEffect(): void {
    super.showHoverEffect();
    // Made when the node is first pointed at. Later visits find #button set and just show it
    // again.
    if (!this.#button) this.#drawButtonAbove();
    if (this.#isButtonAbove) this.#button?.setVisible(true);
  }

  override hideHoverEffect(): void {
    super.hideHoverEffect();
    if (this.#isButtonAbove) this.#button?.setVisible(false);
  }

  #drawButtonAbove(): void {
    const nodes = this.#path?.getParent();
    // The place is checked beforehand, because #moveButton would otherwise fall back to one inside
    // the node.
    if (!nodes || !this.isExpandCollapseEnabled() || !placeBeside(this.#wedge, this.hasChildren())) return;
    // Has to be set before #drawButton, which places the button by this flag.
    this.#isButtonAbove = true;
    this._view.getEventManager()?.associate(this.#drawButton(nodes), this);
  }

  #drawButton(container: Container): IconButton {
    const name = this.isDisclosed() ? 'collapse' : 'expand';
    const icon = { style: this._view.getIcon(name), size: ICON_SIZE };
    const context = this._view.getCtx();
    const background = new Circle(context, ICON_SIZE / 2, ICON_SIZE / 2, ICON_SIZE / 2 + 2);
    this.#button = new IconButton(context, 'outlined', icon, background, null, this.pressButton, this);
    const { translations = {} } = this._view.getOptions();
    this.#button.setTooltip(translations[this.isDisclosed() ? 'tooltipCollapse' : 'tooltipExpand']);
    this.#moveButton(this.#button);
    container.addChild(this.#button);
    return this.#button;
  }

  #moveButton(button: IconButton): void {
    // During an animation the wedge may pass through sizes that have no place beside the middle.
    // Then the button stands inside for that step.
    const beside = this.#isButtonAbove ? placeBeside(this.#wedge, this.hasChildren()) : null;
    const { radius, angle } = beside ?? placeInside(this.#wedge);
    const [x, y] = [radius * Math.cos(angle), radius * Math.sin(angle)];
    button.setTranslate(x - ICON_SIZE / 2, y - ICON_SIZE / 2);
  }

  override getButton(): NodeButton | null {
    return this.#button && { name: 'disclosure', displayable: this.#button };
  }

  override pressButton(): void {
    // Nothing changes in the node itself: the view sends an event with the next key set, and
    // isDisclosed goes on reading the options.
    if (this.isExpandCollapseEnabled()) this._view.expandCollapseNode(this.getId());
  }

  protected override getStates(): string[] {
    if (!this.isExpandCollapseEnabled()) return [];
    return [this.isDisclosed() ? 'stateExpanded' : 'stateCollapsed'];
  }

  // The keyboard

  override getKeyboardBoundingBox(): Rectangle {
    return this.#path?.getDimensions(this._view.getCtx().getStage()) ?? new Rectangle();
  }

  /** In the middle of the node, which may lie beside that of the box around it. */
  getKeyboardTooltipLocation(): Point {
    const { innerRadius, outerRadius } = this.#wedge;
    const radius = innerRadius > 0 ? (innerRadius + outerRadius) / 2 : 0;
    const middle = new Point(radius * Math.cos(this.#getMiddle()), radius * Math.sin(this.#getMiddle()));
    return this.#path?.localToStage(middle) ?? middle;
  }

  /** An arrow leads to another ring or along the same one, whichever is more in its direction. */
  protected override findNeighbour({ keyCode }: LumoKeyboardEvent): LumoTreeNode | null {
    const direction = ARROWS.get(keyCode);
    if (direction === undefined) return this;
    const findChildAt = (angle: number) =>
      this.getChildNodes().find((child) => child.getDisplayable() && containsAngle(child.#wedge, angle));
    // A full circle has no sides to go along, so each arrow picks the drawn child that lies in its
    // direction.
    if (this.#wedge.angleExtent >= FULL_CIRCLE) return findChildAt(direction) ?? null;
    // Measured from the way outwards. For a node on the right (middle 0), the right arrow gives 0
    // and leads to a child, left gives half a turn and leads to the parent, down gives a positive
    // quarter and leads to the next node clockwise, and up to the one before.
    const turn = normalizeAngle(direction - this.#getMiddle());
    if (Math.abs(turn) < Math.PI / 4) return findChildAt(this.#getMiddle()) ?? this.findChild();
    if (Math.abs(turn) > (3 * Math.PI) / 4) return this.GetParent();
    // Takes in the nodes of all parents at this depth, so that the arrows cross from one family to
    // the next. The filter also makes a copy that may be sorted.
    const ring = (this._view.getRootNode()?.GetNodesAtDepth(this.GetDepth()) ?? [])
      .filter((node) => node.getDisplayable())
      .sort((a, b) => a.#wedge.startAngle - b.#wedge.startAngle);
    // Wraps at both ends: in a ring of five, index 4 goes on to 0, and index 0 goes back to -1,
    // which `at` reads as the last.
    return ring.at((ring.indexOf(this) + (turn > 0 ? 1 : -1)) % ring.length) ?? null;
  }

  // Animations

  /** @param end where the node goes, by the shorter way round */
  override GetAnimParams(end?: readonly number[]): readonly number[] {
    const { innerRadius, outerRadius, startAngle, angleExtent } = this.#wedge;
    // Example: from 3.0 to -3.0 the difference of 6.0 becomes about -0.28, so the node sets out
    // from -3.28 and doesn't travel almost a whole turn.
    const start = end ? end[2] + normalizeAngle(startAngle - end[2]) : startAngle;
    // SetAnimParams and the view's opening animation take these apart by position, so the order
    // must stay the same in all three, with the color last.
    return [innerRadius, outerRadius, start, angleExtent, ...this.getColorParams()];
  }

  override SetAnimParams([
    innerRadius,
    outerRadius,
    startAngle,
    angleExtent,
    ...color
  ]: readonly number[]): void {
    // Comes first, since the label, the button and the outlines are all placed from the new wedge.
    this.#wedge = { innerRadius, outerRadius, startAngle, angleExtent };
    this.#path?.setCmds(getCommands(this.#wedge));
    if (this.#label) this.#moveLabel(this.#label);
    if (this.#button) this.#moveButton(this.#button);
    this.setColorParams(color);
    this.updateOutlines();
  }

  protected override setColor(color: string): void {
    // Spares a new fill at each step of an animation in which the color stays the same.
    if (color === this.getColor()) return;
    super.setColor(color);
    this.#path?.setFill(this.getFill());
  }
}

function getCommands({ startAngle, angleExtent, innerRadius, outerRadius }: Wedge): string {
  // The middle is the origin because the view moves the container of the rings to the center of
  // its space.
  return PathUtils.createCircularPathCmd(CENTER, startAngle, angleExtent, innerRadius, outerRadius);
}
