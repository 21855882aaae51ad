/*
 * Draws one square for a group of nodes, tells what it stands for, and turns clicks and keys into
 * opening the list or moving the focus. The square is drawn once, in the constructor, from the
 * group and the data of the current drawing; labels, colours and sizes are worked out again from
 * that data when asked for. Opening goes through the chart by the group's id, while Escape and the
 * way up go to the cell that holds the group. A group can be without a cell, so its index is
 * tested for undefined before it is looked up.
 */
import { clamp } from 'zqs/zqcore-base';
import {
  AnimScaleTo,
  ColorUtils,
  LumoKeyboardEvent,
  OutputText,
  Point,
  Rect,
  Rectangle,
  ResourceUtils,
  SelectionEffectUtils,
  type Shape,
  type ShortDesc,
  Stroke,
} from 'zqs/zqlumo-toolkit';
import type { NBox } from './n-box';
import { LumoNBoxDataAnimationHandler as Handler } from './n-box-animation';
import {
  findCommonValue,
  getCategoryNodeId,
  getSelectionId,
  getSharedCategories,
  type NodeGroup,
} from './n-box-groups';
import { NBoxItem } from './n-box-item';
import { LumoNBoxKeyboardHandler } from './n-box-keyboard';
import { makeMarker } from './n-box-node-drawing';
import type { NBoxObject } from './n-box-object';
import type { NBoxGroupContext } from './n-box-options';
import { getCategoryNodeColor, getCategoryNodeIndicatorColor } from './n-box-styles';
import { drawCount } from './n-box-texts';

/** From and to which groups grow and shrink. A scale of 0 would have no way back. */
const SMALLEST_SCALE = 0.01;
/** The part of a square that shows the indicator colour, without and with a symbol on it. */
const INDICATOR_PART = 0.2;
const ICON_INDICATOR_PART = 0.35;
/** How large the number of nodes is beside its square, and the limits of that in pixels. */
const COUNT_PART = 0.4;
const COUNT_SIZES = [10, 24];

/** A square that stands for a group of nodes, and opens the list of them. */
export class LumoNBoxCategoryNode extends NBoxItem<NBoxGroupContext> {
  readonly nboxType = 'categoryNode';
  /** The symbol that all nodes of the group share. */
  indicatorIcon?: Shape;
  /**
   * Filled by the first call of getCategories and then kept, so a later change to the group's
   * members would not show here.
   */
  #categories?: readonly string[];

  /** @param side of the square, which has its middle at the origin */
  constructor(
    nbox: NBox,
    private readonly group: NodeGroup,
    private readonly side: number,
  ) {
    // The selection knows the group by this id, while openDrawer and the map of drawn groups use
    // the one from getCategoryNodeId.
    super(nbox, getSelectionId(group));
    this.setCursor(SelectionEffectUtils.getSelectingCursor());
    // Drawing reads the chart, the group and the side, so it has to follow the super call.
    this.#draw();
    this.setAriaRole('img');
    this.UpdateAccessibilityAttr();
  }

  getData(): NodeGroup {
    return this.group;
  }

  getSideLength(): number {
    return this.side;
  }

  /**
   * Makes a new rectangle at each call, which lets #draw shorten one copy and keep the other
   * whole. With the origin in the middle, scaling also grows and shrinks the square around its
   * centre.
   */
  override getBox(): Rectangle {
    const { side } = this;
    return new Rectangle(-side / 2, -side / 2, side, side);
  }

  /** Those that all nodes of the group have. */
  override getCategories(): readonly string[] {
    this.#categories ??= getSharedCategories(this.nbox.drawing.data.getMembers(this.group));
    return this.#categories;
  }

  // What there is to say

  getLabel(): string {
    // The group holds positions in the list of nodes, so this is right only while the drawing's
    // data is the data that the group was made from.
    return this.nbox.drawing.data.getGroupLabel(this.group);
  }

  override getShortDesc(): ShortDesc<NBoxGroupContext> {
    return this.getLabel();
  }

  override getDataContext(): NBoxGroupContext {
    const { data } = this.nbox.drawing;
    const { id, cell, nodeIndices } = this.group;
    // Compared with undefined because 0 is the index of the first cell. Without a cell, the
    // context has no row and column at all.
    const place = cell === undefined ? null : data.grid.cells[cell];
    return {
      id,
      color: getCategoryNodeColor(data, this.group),
      indicatorColor: getCategoryNodeIndicatorColor(data, this.group),
      size: nodeIndices.length,
      ...(place && { row: place.row, column: place.column }),
    };
  }

  override getDatatipColor(): string | null {
    return getCategoryNodeColor(this.nbox.drawing.data, this.group);
  }

  override describe(): string {
    return `${this.getLabel()}\n${this.#describeSize()}`;
  }

  override getAriaLabel(): string {
    const {
      labelAndValue = '',
      labelGroup = '',
      stateCollapsed = '',
    } = this.nbox.getOptions().translations ?? {};
    const description = ResourceUtils.format(labelAndValue, [labelGroup, this.getLabel()]);
    return this.generateLabel(description, stateCollapsed, this.#describeSize());
  }

  // The user's hands

  openDrawer(): void {
    this.nbox.openDrawer(getCategoryNodeId(this.group));
  }

  /** A click selects the group, if it can. */
  override handleClick(): boolean {
    // False leaves the click to the caller. Where the group can't be selected, one click opens the
    // list; otherwise that takes a double click.
    if (this.isSelectable()) return false;
    this.openDrawer();
    return true;
  }

  override handleDoubleClick(): void {
    if (this.isSelectable()) this.openDrawer();
  }

  override HandleKeyboardEvent(event: LumoKeyboardEvent): boolean {
    if (event.keyCode === LumoKeyboardEvent.ENTER) {
      this.openDrawer();
      return true;
    }
    const isOut = event.keyCode === LumoKeyboardEvent.ESCAPE;
    // The cell acts on Escape only while it is maximized, so in other cases, or without a cell,
    // the key counts as not handled.
    return isOut && (this.#findCell()?.HandleKeyboardEvent(event) ?? false);
  }

  override findNext(event: LumoKeyboardEvent): NBoxObject | null {
    if (event.keyCode === LumoKeyboardEvent.OPEN_BRACKET) return this;
    if (event.keyCode === LumoKeyboardEvent.CLOSE_BRACKET) return this.#findCell() ?? this;
    // Groups without a cell all have undefined here, which makes them siblings of each other.
    const siblings = [...this.nbox.drawing.categoryNodes.values()].filter(
      (node) => node.getData().cell === this.group.cell,
    );
    return LumoNBoxKeyboardHandler.getNextNavigableCategoryNode(this, event, siblings) ?? this;
  }

  override getKeyboardFocusDisplayable(): NBoxObject | null {
    const { drawer, categoryNodes } = this.nbox.drawing;
    // Looked up by id rather than returning this node, since a later drawing may have another node
    // for the same group. An open drawer takes the focus first.
    return drawer ?? categoryNodes.get(getCategoryNodeId(this.group)) ?? null;
  }

  // Animations

  override animateInsert(handler: Handler): void {
    // Has to be small before the animation starts, as the animation is given only the scale at its
    // end.
    this.setScale(SMALLEST_SCALE, SMALLEST_SCALE);
    this.#animateScale(handler, Handler.INSERT, 1);
    super.animateInsert(handler);
  }

  override animateDelete(handler: Handler): void {
    this.#animateScale(handler, Handler.DELETE, SMALLEST_SCALE);
    super.animateDelete(handler);
  }

  #animateScale(handler: Handler, phase: number, scale: number): void {
    const [end, duration] = [new Point(scale, scale), handler.getAnimationDuration()];
    handler.add(new AnimScaleTo(this.context, this, end, duration), handler.getPhase(phase));
  }

  #draw(): void {
    const { data } = this.nbox.drawing;
    const color = getCategoryNodeColor(data, this.group);
    const indicatorColor = getCategoryNodeIndicatorColor(data, this.group);
    // An indicator colour that is fully transparent counts as none, so no strip is kept free for
    // it.
    const isIndicated = indicatorColor !== null && ColorUtils.getAlpha(indicatorColor) > 0;
    const icon = findCommonValue(data.getMembers(this.group), 'indicatorIcon');
    const [whole, box] = [this.getBox(), this.getBox()];
    // With a side of 40, an icon takes round(40 * 0.35) = 14 and leaves a box 26 high; an
    // indicator colour alone takes 8 and leaves 32.
    if (isIndicated || icon) box.h -= Math.round(box.h * (icon ? ICON_INDICATOR_PART : INDICATOR_PART));
    // What the square leaves free of the ground at the bottom tells the colour of the indicator.
    if (isIndicated) this.#drawSquare(whole, indicatorColor);
    const {
      color: defaultColor,
      borderColor,
      indicatorIconDefaults,
    } = data.options.styleDefaults.nodeDefaults;
    // Lies over the indicator's square, so it must be added after it. An icon without an indicator
    // colour stands on the full square, though the count still keeps to the shorter box.
    const square = this.#drawSquare(isIndicated ? box : whole, color);
    if (color === defaultColor) {
      square.setStroke(new Stroke(borderColor, 1, 1));
      square.setStrokeAlignment('inner');
    }
    this.#drawCount(box, ColorUtils.getContrastingTextColor(color));
    if (!icon) return;
    const size = whole.h - box.h;
    // For a side of 40 the box runs from -20 to 6, so the icon gets a 14 by 14 place at x -7 and y
    // 6, centred in the strip.
    const place = new Rectangle(-size / 2, box.y + box.h, size, size);
    const ground = isIndicated ? indicatorColor : color;
    this.indicatorIcon = makeMarker(this.context, icon, indicatorIconDefaults, place, ground);
    this.addChild(this.indicatorIcon);
  }

  #drawSquare({ x, y, w, h }: Rectangle, color: string): Rect {
    const square = new Rect(this.context, x, y, w, h);
    square.setCornerRadius(this.nbox.getOptions().styleDefaults.nodeDefaults.borderRadius);
    square.setSolidFill(color);
    this.addChild(square);
    return square;
  }

  #drawCount(box: Rectangle, color: string): void {
    const [smallest, largest] = COUNT_SIZES;
    // A box 26 high gives 10.4 pixels, and one 80 high would give 32 but is held at 24.
    const size = clamp(box.h * COUNT_PART, smallest, largest);
    // Cloned because the style belongs to the options, where a changed font size would reach all
    // other users of it.
    const style = this.nbox.getOptions().styleDefaults.nodeDefaults.labelStyle.clone();
    style.setStyle('font-size', size).setStyle('font-weight', '600');
    const count = drawCount(this, this.#formatSize(), box, style, OutputText.H_ALIGN_CENTER, color);
    count?.setMouseEnabled(false);
  }

  #formatSize(): string {
    return this.nbox.formatCount(this.group.nodeIndices.length);
  }

  #describeSize(): string {
    const { labelAndValue = '', labelSize = '' } = this.nbox.getOptions().translations ?? {};
    return ResourceUtils.format(labelAndValue, [labelSize, this.#formatSize()]);
  }

  #findCell(): NBoxObject | null {
    const { cell } = this.group;
    return cell === undefined ? null : this.nbox.drawing.cells[cell];
  }
}
