import {
  Animator,
  type Container,
  type Fill,
  KeyboardHandler,
  LumoKeyboardEvent,
  Rectangle,
  SelectionEffectUtils,
  type Shape,
  type ShortDesc,
  SimpleScrollableContainer,
  SolidFill,
} from 'zqs/zqlumo-toolkit';
import type { NBox } from './n-box';
import { LumoNBoxDataAnimationHandler as Handler } from './n-box-animation';
import { NBoxItem } from './n-box-item';
import { getNodeWidth, type NodeLayout } from './n-box-layout';
import { getContent, type NBoxObject } from './n-box-object';
import type { NBoxNode, NBoxNodeContext } from './n-box-options';
import { getNodeContext } from './n-box-styles';

/** The parts of a node that have colours of their own. */
type NodePart = 'background' | 'indicator' | 'icon' | 'indicatorIcon';

/** A single node, in its cell or in the list of a group. */
export class LumoNBoxNode extends NBoxItem<NBoxNodeContext> {
  readonly nboxType = 'node';
  readonly parts = new Map<NodePart, Shape>();
  /** Whether there is more to read than what is drawn. */
  isShortened = false;
  readonly #data: NBoxNode;
  readonly #parentDrawer: NBoxObject | null;

  constructor(
    nbox: NBox,
    nodeIndex: number,
    private readonly layout: NodeLayout,
  ) {
    const { data, drawer } = nbox.drawing;
    super(nbox, data.getNodeId(nodeIndex));
    this.#data = data.nodes[nodeIndex];
    this.#parentDrawer = drawer;
    if (this.isSelectable()) this.setCursor(SelectionEffectUtils.getSelectingCursor());
  }

  getData(): NBoxNode {
    return this.#data;
  }

  override getBox(): Rectangle {
    return new Rectangle(0, 0, getNodeWidth(this.layout), this.layout.nodeHeight);
  }

  override getCategories(): readonly string[] {
    return this.#data.categories ?? [];
  }

  // What there is to say

  override getShortDesc(): ShortDesc<NBoxNodeContext> {
    return this.#data.shortDesc;
  }

  override getDataContext(): NBoxNodeContext {
    return getNodeContext(this.nbox.drawing.data, this.#data, this.getId());
  }

  override getDatatipColor(): string | null {
    return this.#data.color ?? null;
  }

  /** All of a label that is cut or left out. */
  getTooltip(): string | null {
    return this.isShortened ? this.#getLabels() : null;
  }

  override getAriaLabel(): string {
    return this.generateLabel(this.getShortDesc() || this.#getLabels());
  }

  // The user's hands

  override handleDoubleClick(): void {
    if (this.nbox.drawing.drawer) this.nbox.closeDrawer();
    else this.#findCell()?.handleDoubleClick();
  }

  /** Escape leads out of the list or the maximized cell, Enter into the cell. */
  override HandleKeyboardEvent({ keyCode }: LumoKeyboardEvent): boolean {
    const { data, drawer } = this.nbox.drawing;
    const isMaximized = data.grid.isCellMaximized(data.grid.getCellIndex(this.#data));
    const { ENTER, ESCAPE } = LumoKeyboardEvent;
    if (keyCode !== ENTER && keyCode !== ESCAPE) return false;
    if ((keyCode === ESCAPE) !== isMaximized && !(keyCode === ESCAPE && drawer)) return false;
    this.handleDoubleClick();
    return true;
  }

  override findNext(event: LumoKeyboardEvent): NBoxObject | null {
    if (event.keyCode === LumoKeyboardEvent.OPEN_BRACKET) return this;
    if (event.keyCode === LumoKeyboardEvent.CLOSE_BRACKET) return this._getParentContainer();
    // There, a list has drawn what is around.
    this.scrollIntoView();
    const siblings = getContent(this.getParent());
    return KeyboardHandler.getNextNavigable<NBoxObject>(this, event, siblings) ?? this;
  }

  /** The open list, or else the cell of the node. */
  _getParentContainer(): NBoxObject | null {
    return this.nbox.drawing.drawer ?? this.#findCell();
  }

  override getKeyboardFocusDisplayable(): NBoxObject | null {
    const { drawing } = this.nbox;
    const { cells, data } = drawing;
    const index = data.getNodeIndex(this.getId());
    if (index < 0) return null;
    const cell = cells[data.grid.getCellIndex(data.nodes[index])];
    return (
      drawing.findNode(index) ??
      // A node that is hidden has no place there.
      cells[data.cellIndexes[index]]?.getOverflow() ??
      this.#parentDrawer?.getKeyboardFocusDisplayable() ??
      cell?.getKeyboardFocusDisplayable() ??
      null
    );
  }

  /** Brings the node into the part of a list that can be seen. */
  scrollIntoView(): void {
    let container: Container | null = this.getParent();
    while (container && !(container instanceof SimpleScrollableContainer)) container = container.getParent();
    container?.scrollIntoView(this);
  }

  // Animations

  override animateUpdate(handler: Handler, old: LumoNBoxNode): void {
    super.animateUpdate(handler, old);
    for (const [name, part] of this.parts) this.#animateFill(handler, part, old.parts.get(name)?.getFill());
  }

  /** Lets a part change its colour, and not jump to it. */
  #animateFill(handler: Handler, part: Shape, from?: Fill | null): void {
    const fill = part.getFill();
    if (!from || !(fill instanceof SolidFill) || fill.equals(from)) return;
    handler.animate(part, Handler.UPDATE, (animator) => {
      animator.addProp(Animator.TYPE_FILL, part, part.getFill, part.setFill, fill);
    });
    part.setFill(from);
  }

  #findCell() {
    const { data, cells } = this.nbox.drawing;
    return cells[data.grid.getCellIndex(this.#data)] ?? null;
  }

  #getLabels(): string {
    return [this.#data.label, this.#data.secondaryLabel].filter(Boolean).join(', ');
  }
}
