import { KeyUtils } from 'zqs/zqcore-base';
import {
  Agent,
  type AnimatedItem,
  AnimFadeIn,
  AnimFadeOut,
  BackgroundOutputText,
  ColorUtils,
  type Container,
  CSSStyle,
  Displayable,
  type Fill,
  type LogicalObject,
  LumoKeyboardEvent,
  type LumoMouseEvent,
  OutputText,
  PatternFill,
  type Rectangle,
  type Shape,
  SolidFill,
  TextUtils,
  type TipContent,
} from 'zqs/zqlumo-toolkit';
import type { NodeState } from './node-outlines';
import type { LumoTreeAnimationHandler } from './tree-animation';
import {
  getNodeId,
  type TreeNodeDataContext,
  type TreeNodeOptions,
  type TreeNodeShortDescContext,
  toSize,
} from './tree-options';
import type { LumoTreeView } from './tree-view';
import { getAllNodes } from './tree-walks';

/** The height of texts that can just be read, in pixels. Measuring them takes longer than a look at it. */
const SMALLEST_TEXT = 9;

export type NodeLabel = OutputText | BackgroundOutputText;

/** A button on a node, with the end of its name for tests. */
export interface NodeButton {
  name: string;
  displayable: Displayable;
}

/** An entry of the tree, with all that can be done with what is drawn for it. */
export abstract class LumoTreeNode implements LogicalObject, AnimatedItem {
  readonly #id: unknown;
  readonly #size: number;
  #color: string;
  #parent: LumoTreeNode | null = null;
  #children: readonly LumoTreeNode[] = [];
  /** Where the keyboard was last below this node. */
  #lastVisitedChild: LumoTreeNode | null = null;
  #isSelected = false;
  #categories: readonly string[] | null = null;
  /** By state, the lines around the node that show it. */
  readonly #outlines = new Map<NodeState, Container>();

  /**
   * @param _options the record of the application, which stays as it is
   * @param _index of the record among its siblings, with those that are hidden
   */
  constructor(
    protected readonly _view: LumoTreeView,
    protected readonly _options: TreeNodeOptions,
    private readonly _index: number,
  ) {
    this.#id = getNodeId(_options);
    this.#size = toSize(_options.value);
    this.#color = _options.color || '#000000';
  }

  /** The first node of an id, each looked at before those below it. */
  static getNodeById<N extends LumoTreeNode>(root: N | null, id: unknown): N | null {
    return getAllNodes(root).find((node) => KeyUtils.equals(node.getId(), id)) ?? null;
  }

  /** Draws the node and those below it. */
  abstract render(container: Container): void;

  /** What the node is drawn as. Nothing for one that has no room. */
  abstract getDisplayable(): Displayable | null;

  /** The place, the form and the colour, as numbers between which animations can go. */
  abstract GetAnimParams(end?: readonly number[]): readonly number[];

  /** Draws the node at a place on its way. */
  abstract SetAnimParams(params: readonly number[]): void;

  /** On the stage. */
  abstract getKeyboardBoundingBox(): Rectangle;

  /** A shape of the form of the node, without paint. @param inset pixels between their edges */
  abstract CreateOutline(inset: number): Shape;

  /** The neighbour that an arrow key leads to. */
  protected abstract findNeighbour(event: LumoKeyboardEvent): LumoTreeNode | null;

  // What it stands for

  getView(): LumoTreeView {
    return this._view;
  }

  getOptions(): TreeNodeOptions {
    return this._options;
  }

  getId(): unknown {
    return this.#id;
  }

  getIndex(): number {
    return this._index;
  }

  getLabel(): string {
    return this._options.label ?? '';
  }

  getSize(): number {
    return this.#size;
  }

  /** On the way to another colour, the one between. */
  getColor(): string {
    return this.#color;
  }

  getFill(): Fill {
    const { pattern } = this._options;
    return pattern ? new PatternFill(pattern, this.#color) : new SolidFill(this.#color);
  }

  /** By these the node is hidden and highlighted. */
  getCategories(): readonly string[] {
    this.#categories ??= this._options.categories ?? this.#makeCategories();
    return this.#categories;
  }

  #makeCategories(): readonly string[] {
    if (this.isArtificialRoot() || this._view.hasDataProvider()) return [];
    const above = this.#parent ? this.#parent.getCategories() : this._view.getCategoriesAbove();
    return [...above, String(this.#id)];
  }

  /** Whether it only holds together several nodes on the top level. */
  isArtificialRoot(): boolean {
    return this._options.bArtificialRoot === true;
  }

  // Among the others

  getChildNodes(): readonly this[] {
    return this.#children as readonly this[];
  }

  setChildNodes(children: readonly LumoTreeNode[]): void {
    this.#children = children;
    for (const child of children) child.#parent = this;
  }

  hasChildren(): boolean {
    return this.#children.length > 0;
  }

  GetParent(): this | null {
    return this.#parent as this | null;
  }

  GetDepth(): number {
    return this.#parent ? this.#parent.GetDepth() + 1 : 0;
  }

  /** Those that many levels below the node, in their order. */
  GetNodesAtDepth(depth: number): readonly this[] {
    if (depth <= 0) return depth === 0 ? [this] : [];
    return this.getChildNodes().flatMap((child) => child.GetNodesAtDepth(depth - 1));
  }

  /** Whether those below it are drawn. */
  isDisclosed(): boolean {
    return true;
  }

  // Drilling and its button

  isDrillReplaceEnabled(): boolean {
    const { drilling } = this._options;
    const isOwn = drilling === 'on' || drilling === 'off';
    return !this.isArtificialRoot() && (isOwn ? drilling : this._view.getOptions().drilling) === 'on';
  }

  /** Whether a click there leads into the node, although others select it. */
  isLink(_target: Displayable | null): boolean {
    return false;
  }

  getButton(): NodeButton | null {
    return null;
  }

  /** Does what the button of the node does, if it has one. */
  pressButton(): void {}

  // Selection and highlighting

  isSelectable(): boolean {
    const isAllowed = this._options.selectable !== 'off' && !this.isArtificialRoot();
    return isAllowed && this._view.SelectionHandler !== null;
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  setSelected(isSelected: boolean): void {
    this.#isSelected = isSelected;
    this.#mark('selected', isSelected);
    this.UpdateAriaLabel();
  }

  showHoverEffect(): void {
    this.#mark('hovered', true);
  }

  hideHoverEffect(): void {
    this.#mark('hovered', false);
  }

  highlight(_isDimmed: boolean, alpha: number): void {
    this.getDisplayable()?.setAlpha(alpha);
  }

  // What there is to say

  getShortDescContext(): TreeNodeShortDescContext {
    // Null stands for the whole tree.
    if (this.isArtificialRoot()) return { id: null, label: '', value: this.#size, data: null };
    const { _itemData: itemData, _noTemplate: isRow, ...data } = this._options;
    const { value = null } = this._options;
    const context = { id: this.#id, label: this.getLabel(), value, data: isRow ? itemData : data };
    return itemData === undefined ? context : { ...context, itemData };
  }

  /** What functions of the application are told. */
  getDataContext(): TreeNodeDataContext {
    const { _widgetConstructor: component } = this._view.getOptions();
    return { ...this.getShortDescContext(), color: this.#color, component };
  }

  getShortDesc(): TreeNodeOptions['shortDesc'] {
    return this._options.shortDesc || this._options.tooltip;
  }

  getDatatip(): TipContent | true | null {
    if (this.isArtificialRoot()) return null;
    const renderer = this._view.getOptions().tooltip?.renderer;
    if (renderer) {
      const manager = this._view.getCtx().getTooltipManager();
      return manager.getCustomTooltip(renderer, this.getDataContext()) ?? null;
    }
    return Displayable.resolveShortDesc(this.getShortDesc(), () => this.getShortDescContext()) ?? null;
  }

  getDatatipColor(): string {
    return this.#color;
  }

  getAriaLabel(): string {
    const { translations = {} } = this._view.getOptions();
    const selection = this.#isSelected ? 'stateSelected' : 'stateUnselected';
    const states = [
      ...(this.isSelectable() ? [selection] : []),
      ...this.getStates(),
      ...(this.isDrillReplaceEnabled() ? ['stateDrillable'] : []),
    ];
    return Displayable.generateAriaLabel(
      this.getShortDesc() || this.getLabel(),
      states.map((state) => translations[state]),
      () => this.getShortDescContext(),
    );
  }

  /** Others get theirs when they become active. */
  UpdateAriaLabel(): void {
    if (Agent.deferAriaCreation()) return;
    this.getDisplayable()?.setAriaProperty('label', this.getAriaLabel());
  }

  /** The names of texts that tell of the states of its kind. */
  protected getStates(): string[] {
    return [];
  }

  // The label

  getMergedLabelTextStyle(): CSSStyle {
    const { labelStyle } = this._view.getOptions().nodeDefaults;
    const { labelStyle: own } = this._options;
    return own ? CSSStyle.mergeStyles([labelStyle, new CSSStyle(own)]) : labelStyle;
  }

  /** Whether a line of text is no higher than some pixels. Most nodes of a large tree have no room for any. */
  protected hasRoomForText(height: number): boolean {
    if (height < SMALLEST_TEXT) return false;
    return height >= TextUtils.getTextStringHeight(this._view.getCtx(), this.getMergedLabelTextStyle());
  }

  /**
   * Makes a label that can be read where the node is, unless a style says otherwise.
   * @param isBusy whether there is more behind the label than one colour
   */
  protected makeLabel(isBusy: boolean): NodeLabel {
    const context = this._view.getCtx();
    const style = this.getMergedLabelTextStyle();
    const ground = style.getStyle(CSSStyle.BACKGROUND_COLOR) ?? (isBusy ? '#FFFFFF' : null);
    let label: NodeLabel;
    if (ground) {
      const grounded = style.clone().setStyle(CSSStyle.BACKGROUND_COLOR, ground);
      label = new BackgroundOutputText(context, this.getLabel(), 0, 0, grounded);
    } else {
      label = new OutputText(context, this.getLabel());
      label.setCSSStyle(style);
      const isPlain = !style.getStyle(CSSStyle.COLOR) || Agent.isHighContrast();
      if (isPlain) label.setSolidFill(ColorUtils.getContrastingTextColor(this.#getSeenColor()));
    }
    label.setHorizAlignment('center');
    label.setVertAlignment('middle');
    label.setMouseEnabled(false);
    return label;
  }

  /** The ground shines through a colour that isn't opaque. */
  #getSeenColor(): string {
    return ColorUtils.getBrighter(this.#color, 1 - ColorUtils.getAlpha(this.#color));
  }

  // The keyboard

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): LumoTreeNode {
    if (!('keyCode' in event)) return this;
    this.MarkAsLastVisitedChild();
    const { OPEN_BRACKET, CLOSE_BRACKET } = LumoKeyboardEvent;
    let next: LumoTreeNode | null = null;
    if (event.keyCode === OPEN_BRACKET) next = this.findChild();
    else if (event.keyCode === CLOSE_BRACKET) next = this.#parent;
    else next = this.findNeighbour(event);
    return next?.getDisplayable() ? next : this;
  }

  MarkAsLastVisitedChild(): void {
    if (this.#parent) this.#parent.#lastVisitedChild = this;
  }

  getTargetElem(): Element | null {
    return this.getDisplayable()?.getElem() ?? null;
  }

  showKeyboardFocusEffect(): void {
    this.#mark('focused', true);
  }

  hideKeyboardFocusEffect(): void {
    this.#mark('focused', false);
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#outlines.has('focused');
  }

  /** Where the keyboard goes on the level below. */
  protected findChild(): LumoTreeNode | null {
    const children = this.#children.filter((child) => child.getDisplayable());
    return this.#lastVisitedChild ?? this._view.__getDefaultNavigable(children);
  }

  // Dragging

  getDragTransferable(): unknown[] {
    return this._view.getDragRowKeys(this);
  }

  getDragFeedback(): readonly Displayable[] {
    return this._view.getDragFeedback();
  }

  getDisplayables(): readonly Displayable[] {
    return [this.getDisplayable() ?? []].flat();
  }

  // Animations

  /** Whether the node or any below it is drawn. */
  protected isDrawn(): boolean {
    return this.isArtificialRoot() || this.getDisplayable() !== null;
  }

  /** All that comes and goes with the node, those below it included. */
  protected getBranch(): Displayable[] {
    return [...this.getDisplayables()];
  }

  animateInsert(handler: LumoTreeAnimationHandler): void {
    const branch = this.getBranch();
    if (branch.length === 0) return;
    handler.add(new AnimFadeIn(handler.getCtx(), branch, this._view.getSeconds()), handler.INSERT);
  }

  animateDelete(handler: LumoTreeAnimationHandler, deleteContainer: Container): void {
    const branch = this.getBranch();
    if (branch.length === 0) return;
    for (const displayable of branch) deleteContainer.addChild(displayable);
    handler.add(new AnimFadeOut(handler.getCtx(), branch, this._view.getSeconds()), handler.DELETE);
  }

  /** There may have been no room for the node before, or there is none now. */
  animateUpdate(handler: LumoTreeAnimationHandler, before: LumoTreeNode): void {
    if (!before.isDrawn()) {
      this.animateInsert(handler);
    } else if (!this.isDrawn()) {
      before.animateDelete(handler, handler.getDeleteContainer());
    } else {
      handler.move(this, before);
      handler.constructAnimation(before.getChildNodes(), this.getChildNodes());
    }
  }

  /** The numbers between which the node went don't tell all of a colour, such as its name. */
  endMove(): void {
    this.setColor(this._options.color || '#000000');
  }

  protected getColorParams(): number[] {
    const { getRed, getGreen, getBlue, getAlpha } = ColorUtils;
    return [getRed, getGreen, getBlue, getAlpha].map((read) => read(this.#color));
  }

  protected setColorParams([red, green, blue, alpha]: readonly number[]): void {
    this.setColor(ColorUtils.makeRGBA(Math.round(red), Math.round(green), Math.round(blue), alpha));
  }

  protected setColor(color: string): void {
    this.#color = color;
  }

  /** Lets the lines around the node follow it. */
  protected updateOutlines(): void {
    for (const state of this.#outlines.keys()) this.#mark(state, true);
  }

  #mark(state: NodeState, isOn: boolean): void {
    const previous = this.#outlines.get(state);
    previous?.removeFromParent();
    previous?.destroy();
    const outline = isOn && this.getDisplayable() ? this._view.drawOutline(this, state) : null;
    if (outline) this.#outlines.set(state, outline);
    else this.#outlines.delete(state);
  }
}
