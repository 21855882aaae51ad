import {
  type AnimatedItem,
  Animator,
  AnimFadeIn,
  AnimFadeOut,
  Container,
  type CSSStyle,
  Dimension,
  Displayable,
  LumoKeyboardEvent,
  type OutputText,
  Rect,
  Rectangle,
  ResourceUtils,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import type { NBox } from './n-box';
import { LumoNBoxDataAnimationHandler as Handler } from './n-box-animation';
import { drawCellHeader } from './n-box-cell-header';
import { LumoNBoxKeyboardHandler } from './n-box-keyboard';
import { CELL_PADDING } from './n-box-layout';
import { NodeList } from './n-box-node-list';
import { getContent, NBoxHolder, type NBoxObject } from './n-box-object';
import type { NBoxCellItem } from './n-box-options';
import {
  _createShadow,
  applyStyleToRect,
  getCellClassName,
  getCellStyle,
  getCellStyleObject,
} from './n-box-styles';
import { drawLabel } from './n-box-texts';

/** The meeting of a row and a column. */
export class LumoNBoxCell extends NBoxHolder implements AnimatedItem {
  readonly nboxType = 'cell';
  readonly #ground: Rect;
  /** What the cell covers when no animation changes its size. */
  #box = new Rectangle();
  #headerSize = 0;
  /** Whether there is more to read of the label than what is drawn. */
  #isShortened = false;
  /** The label and the count above what the cell holds. */
  #header: Container | null = null;
  /** The count in place of nodes. */
  #bodyLabel: OutputText | null = null;
  #childContainer: Container | null = null;

  /** @param place the positions of the cell's row and column */
  constructor(
    nbox: NBox,
    readonly cellIndex: number,
    place: readonly [row: number, column: number],
  ) {
    super(nbox, `c:${place}`);
    this.#ground = new Rect(this.context, 0, 0, 0, 0);
    this.addChild(this.#ground);
  }

  render(container: Container, { x, y, w, h }: Rectangle, headerSize: number): void {
    const { data } = this.nbox.drawing;
    container.addChild(this);
    this.setTranslate(x, y);
    this.#box = new Rectangle(0, 0, w, h);
    this.#headerSize = headerSize;
    const [ground, style] = [this.#ground.setWidth(w).setHeight(h), getCellStyle(data, this.cellIndex)];
    applyStyleToRect(ground, style);
    ground.setStyle(getCellStyleObject(data, this.cellIndex));
    const ownClass = getCellClassName(data, this.cellIndex);
    ground.setClassName(ownClass ? `zq-nbox-cell ${ownClass}` : 'zq-nbox-cell');
    const shadow = _createShadow(style.getStyle('box-shadow'));
    if (shadow) ground.addDrawEffect(shadow);
    this.#drawHeader();
    this.setRole();
  }

  getData(): NBoxCellItem {
    return this.nbox.drawing.data.grid.cells[this.cellIndex];
  }

  override getGround(): Rect {
    return this.#ground;
  }

  override getBox(): Rectangle {
    return this.#box.clone();
  }

  /** The room below the header. */
  getChildArea(): Rectangle {
    const { w, h } = this.getBox();
    const top = this.#headerSize || CELL_PADDING;
    return new Rectangle(
      CELL_PADDING,
      top,
      Math.max(w - 2 * CELL_PADDING, 0),
      Math.max(h - top - CELL_PADDING, 0),
    );
  }

  /** Holds the nodes, or the groups of them; nothing in a cell that shows none. */
  getChildContainer(): Container | null {
    return this.#childContainer;
  }

  /** Makes the room for nodes or groups. */
  addChildContainer(): Container {
    const { x, y } = this.getChildArea();
    const container = new Container(this.context);
    container.setTranslate(x, y);
    return this.#addContent(container);
  }

  /** Makes the room for all nodes, also if there are more than fit. */
  addChildList(): NodeList {
    return this.#addContent(new NodeList(this.context, this.getChildArea()));
  }

  /** What the keyboard finds inside, in its order. */
  getContent(): NBoxObject[] {
    return getContent(this.#childContainer);
  }

  /** What stands for the nodes that have no room; nothing where all have. */
  getOverflow(): NBoxObject | null {
    return this.getContent().find(({ nboxType }) => nboxType === 'overflow') ?? null;
  }

  // Counts

  getNodeCount(): number {
    return this.nbox.drawing.data.getCounts().total[this.cellIndex];
  }

  getHighlightedNodeCount(): number {
    return this.nbox.drawing.data.getCounts().highlighted?.[this.cellIndex] ?? 0;
  }

  /** What the application says, or else the number of nodes. */
  getCountLabel(): string {
    const { countLabel, highlightedCategories } = this.nbox.getOptions();
    const { row, column, countLabel: ownLabel } = this.getData();
    const [nodeCount, highlightedNodeCount] = [this.getNodeCount(), this.getHighlightedNodeCount()];
    if (countLabel) {
      const totalNodeCount = this.nbox.drawing.data.nodes.length;
      const label = countLabel({ row, column, nodeCount, highlightedNodeCount, totalNodeCount });
      // Plain scripts also give the number itself.
      return typeof label === 'number' ? String(label) : (label ?? '');
    }
    if (ownLabel) return ownLabel;
    const count = this.nbox.formatCount(nodeCount);
    return highlightedCategories?.length ? `${this.nbox.formatCount(highlightedNodeCount)}/${count}` : count;
  }

  /** Writes the count above what the cell holds anew. */
  updateCounts(): void {
    this.#drawHeader();
  }

  /** In pixels, at which the count fills the cell. */
  getOptimalCountSize(style: CSSStyle): number {
    const { w, h } = this.getChildArea();
    const label = this.getCountLabel();
    return Number.parseInt(TextUtils.getOptimalFontSize(this.context, label, style, new Dimension(w, h)), 10);
  }

  drawBodyCount(style: CSSStyle): void {
    this.#bodyLabel?.removeFromParent();
    this.#bodyLabel?.destroy();
    this.#bodyLabel = drawLabel(this, this.getCountLabel(), this.getChildArea(), style);
  }

  // Dropping

  /** Shows that something can be dropped here. */
  renderDropSiteFeedback(): Rect {
    const { x, y, w, h } = this.getBox();
    const feedback = new Rect(this.context, x, y, w, h);
    feedback.setPixelHinting(true);
    feedback.setClassName('zq-nbox-cell');
    feedback.setMouseEnabled(false);
    applyStyleToRect(feedback, this.nbox.getOptions().styleDefaults.cellDefaults.dropTargetStyle);
    this.addChildAt(feedback, this.getChildIndex(this.#ground) + 1);
    return feedback;
  }

  // What there is to say

  getLabel(): string | null {
    return this.getData().label ?? null;
  }

  /** All of a label that is cut or left out. */
  getTooltip(): string | null {
    return this.#isShortened ? this.getLabel() : null;
  }

  getBackground(): string | null {
    return this.#ground.getFill()?.getColor() ?? null;
  }

  override getAriaLabel(): string {
    const { grid, options } = this.nbox.drawing.data;
    const {
      stateMaximized = '',
      stateMinimized = '',
      labelSize = '',
      labelAndValue = '',
    } = options.translations ?? {};
    const [row, column] = grid.getPlace(this.cellIndex);
    const names = [this.getLabel(), grid.rows[row].label, grid.columns[column].label];
    return Displayable.generateAriaLabel(this.getData().shortDesc || names.filter(Boolean).join(', '), [
      grid.isCellMaximized(this.cellIndex) ? stateMaximized : '',
      grid.isCellMinimized(this.cellIndex) ? stateMinimized : '',
      ResourceUtils.format(labelAndValue, [labelSize, this.nbox.formatCount(this.getNodeCount())]),
    ]);
  }

  // The user's hands

  override handleDoubleClick(): void {
    this.nbox.toggleCell(this.cellIndex);
  }

  override HandleKeyboardEvent({ keyCode }: LumoKeyboardEvent): boolean {
    const isMaximized = this.nbox.drawing.data.grid.isCellMaximized(this.cellIndex);
    if (keyCode !== (isMaximized ? LumoKeyboardEvent.ESCAPE : LumoKeyboardEvent.ENTER)) return false;
    this.handleDoubleClick();
    return true;
  }

  override findNext(event: LumoKeyboardEvent): NBoxObject | null {
    const { drawing } = this.nbox;
    if (event.keyCode !== LumoKeyboardEvent.OPEN_BRACKET) {
      return LumoNBoxKeyboardHandler.getNextNavigableCell(this, event, drawing.cells, this.nbox);
    }
    const isCovered = drawing.drawer && drawing.data.grid.isCellMaximized(this.cellIndex);
    return isCovered ? drawing.drawer : (this.getContent()[0] ?? this);
  }

  override getKeyboardFocusDisplayable(): NBoxObject | null {
    const { cells, data } = this.nbox.drawing;
    return data.groups.has(null) ? null : (cells[this.cellIndex] ?? null);
  }

  // Animations

  /** Grows or shrinks from what the cell was before. */
  animateUpdate(handler: Handler, old: LumoNBoxCell): void {
    const [to, from] = [this, old].map((cell) => {
      const { w, h } = cell.getBox();
      return [cell.getTranslateX(), cell.getTranslateY(), w, h];
    });
    if (to.every((value, i) => value === from[i])) return;
    let current = from;
    const place = ([x, y, w, h]: readonly number[]) => {
      current = [x, y, w, h];
      this.setTranslate(x, y);
      this.#ground.setWidth(w).setHeight(h);
    };
    handler.animate(this, Handler.UPDATE, (animator) => {
      animator.addProp(Animator.TYPE_NUMBER_ARRAY, this, () => current, place, to);
    });
    place(from);
    handler.add(new AnimFadeIn(this.context, this.#header, handler.getAnimationDuration()), Handler.UPDATE);
  }

  animateInsert(handler: Handler): void {
    handler.add(new AnimFadeIn(this.context, this, handler.getAnimationDuration()), Handler.UPDATE);
  }

  /** What the cell held has left by now. */
  animateDelete(handler: Handler): void {
    this.getParent()?.addChild(this.#childContainer);
    handler.add(new AnimFadeOut(this.context, this, handler.getAnimationDuration()), Handler.UPDATE);
    handler.keepInPlace(this, 0);
  }

  #addContent<C extends Container>(container: C): C {
    this.addChild(container);
    this.#childContainer = container;
    return container;
  }

  #drawHeader(): void {
    this.#header?.removeFromParent();
    this.#header?.destroy();
    this.#header = new Container(this.context);
    this.#header.setMouseEnabled(false);
    this.addChildAt(this.#header, this.getChildIndex(this.#ground) + 1);
    const label = drawCellHeader(this.#header, this, this.nbox.drawing.data, this.#headerSize);
    this.#isShortened = !label || label.isTruncated();
  }
}
