/*
 * Draws a panel for one group: a background, a scrollable list of its nodes, and a header with
 * label, count and close button. The background comes first because the list takes its width from
 * it. Escape and the button both end in closeDrawer of the n-box, which owns the state. The id
 * shared with the group's node on the grid ties the two together: focus falls back to that node,
 * and the opening and closing animations run from and to its square.
 */
import {
  Agent,
  type AnimatedItem,
  Animator,
  Displayable,
  IconButton,
  LumoKeyboardEvent,
  Matrix,
  OutputText,
  Rect,
  Rectangle,
  ResourceUtils,
  ToolkitUtils,
} from 'zqs/zqlumo-toolkit';
import type { NBox } from './n-box';
import { getPlaceIn, LumoNBoxDataAnimationHandler as Handler } from './n-box-animation';
import { getCategoryNodeId, isGroupSelected, type NodeGroup } from './n-box-groups';
import { NodeList } from './n-box-node-list';
import { getContent, NBoxHolder, type NBoxObject } from './n-box-object';
import { applyStyleToRect } from './n-box-styles';
import { drawLabel } from './n-box-texts';

/**
 * The header height is also the side of the close button's touch area. With an icon of 20 it
 * leaves a margin of (44 - 20) / 2 = 12, equal to PADDING, so icon and list keep the same distance
 * from the edge.
 */
const HEADER_HEIGHT = 44;
const PADDING = 12;
const ICON_SIZE = 20;

/** Lists the nodes of a group above the grid. */
export class LumoNBoxDrawer extends NBoxHolder implements AnimatedItem {
  readonly nboxType = 'drawer';
  readonly #ground: Rect;
  readonly #childContainer: NodeList;
  readonly #closeButton: IconButton;

  constructor(
    nbox: NBox,
    private readonly group: NodeGroup,
    { x, y, w, h }: Rectangle,
  ) {
    super(nbox, getCategoryNodeId(group));
    this.setTranslate(x, y);
    // Starts at 0, 0 because the translation above already holds x and y. It must exist before
    // getListWidth is called, which measures it through getBox.
    this.#ground = new Rect(this.context, 0, 0, w, h);
    this.#ground.setClassName('zq-nbox-drawer');
    applyStyleToRect(this.#ground, nbox.getOptions().styleDefaults._drawerStyle);
    this.addChild(this.#ground);
    // A height of 300 leaves 300 - 44 - 12 = 244 for the list; one of 40 gives 0 instead of a
    // negative size.
    const listHeight = Math.max(h - HEADER_HEIGHT - PADDING, 0);
    const area = new Rectangle(PADDING, HEADER_HEIGHT, this.getListWidth(), listHeight);
    this.#childContainer = new NodeList(this.context, area);
    this.addChild(this.#childContainer);
    this.#closeButton = this.#drawHeader(w);
    this.setRole();
  }

  getData(): NodeGroup {
    return this.group;
  }

  /** In pixels, without the margins of the list. */
  getListWidth(): number {
    return Math.max(this.getBox().w - 2 * PADDING, 0);
  }

  getChildContainer(): NodeList {
    return this.#childContainer;
  }

  getCloseButton(): IconButton {
    return this.#closeButton;
  }

  override getGround(): Rect {
    return this.#ground;
  }

  override getBox(): Rectangle {
    return this.#ground.getDimensionsSelf();
  }

  // What there is to say

  override getAriaLabel(): string {
    const { data } = this.nbox.drawing;
    const { selection, translations } = this.nbox.getOptions();
    const {
      labelAndValue = '',
      labelGroup = '',
      labelSize = '',
      stateSelected = '',
      stateUnselected = '',
      stateExpanded = '',
    } = translations ?? {};
    // True only if every node is selected: with two of three, the group is read out as unselected.
    const isSelected = isGroupSelected(this.group, selection, (index) => data.getNodeId(index));
    const selectionState = isSelected ? stateSelected : stateUnselected;
    const description = ResourceUtils.format(labelAndValue, [labelGroup, data.getGroupLabel(this.group)]);
    return Displayable.generateAriaLabel(description, [
      this.nbox.SelectionHandler ? selectionState : '',
      stateExpanded,
      ResourceUtils.format(labelAndValue, [labelSize, this.nbox.formatCount(this.group.nodeIndices.length)]),
    ]);
  }

  // The user's hands

  /** A click beside the nodes leaves them selected. */
  isUnrelatedToSelection(): boolean {
    return true;
  }

  /**
   * The event manager consumes the key when this returns true, so keys that do nothing here must
   * return false.
   */
  override HandleKeyboardEvent({ keyCode }: LumoKeyboardEvent): boolean {
    if (keyCode !== LumoKeyboardEvent.ESCAPE) return false;
    this.nbox.closeDrawer();
    return true;
  }

  /**
   * The opening bracket leads to the first item of the list, the closing one out to the maximized
   * cell. Where there is no such target, focus stays on the drawer.
   */
  override findNext({ keyCode }: LumoKeyboardEvent): NBoxObject | null {
    if (keyCode === LumoKeyboardEvent.OPEN_BRACKET) {
      return getContent(this.#childContainer)[0] ?? this;
    }
    const { cells, data } = this.nbox.drawing;
    const cellIndex = data.grid.getMaximizedCellIndex();
    return keyCode === LumoKeyboardEvent.CLOSE_BRACKET && cellIndex !== null ? cells[cellIndex] : this;
  }

  /**
   * Asks the current drawing, since a render may have replaced this drawer or closed it.
   */
  override getKeyboardFocusDisplayable(): NBoxObject | null {
    const { drawer, categoryNodes } = this.nbox.drawing;
    return drawer ?? categoryNodes.get(getCategoryNodeId(this.group)) ?? null;
  }

  // Animations

  /** Grows out of the square of the group. */
  animateInsert(handler: Handler): void {
    // Read before the start values are set below; afterwards they would give the start as the end,
    // and nothing would move.
    const [end, alpha] = [this.getMatrix(), this.getAlpha()];
    const start = this.#getGroupMatrix(handler);
    this.#animate(handler, end, alpha);
    if (start) this.setMatrix(start);
    this.setAlpha(0);
  }

  /** Shrinks back to it. */
  animateDelete(handler: Handler): void {
    handler.keepInPlace(this);
    // Without a matrix the drawer only fades out where it is.
    this.#animate(handler, this.#getGroupMatrix(handler), 0);
  }

  /**
   * A drawer that stays open takes its new state without any motion.
   */
  animateUpdate(): void {}

  #animate(handler: Handler, matrix: Matrix | null, alpha: number): void {
    handler.animate(this, Handler.UPDATE, (animator) => {
      animator.addProp(Animator.TYPE_NUMBER, this, this.getAlpha, this.setAlpha, alpha);
      if (matrix) animator.addProp(Animator.TYPE_MATRIX, this, this.getMatrix, this.setMatrix, matrix);
    });
  }

  /** What brings the drawer to where its group is drawn now. Nothing for one without a place or a size. */
  #getGroupMatrix(handler: Handler): Matrix | null {
    const group = handler.getNewNBox().categoryNodes.get(getCategoryNodeId(this.group));
    const [parent, { w, h }] = [this.getParent(), this.getBox()];
    // A width or height of 0 would make the scale below infinite or NaN.
    if (!group || !parent || w === 0 || h === 0) return null;
    const [side, { x, y }] = [group.getSideLength(), getPlaceIn(parent, group)];
    // The place is the centre of the square, hence the half sides. A drawer of 400 by 200 and a
    // square of 40 around 100, 60 give scales of 0.1 and 0.2 and a corner at 80, 40. Scaling comes
    // first, so that it does not shrink the shift.
    return new Matrix().scale(side / w, side / h).translate(x - side / 2, y - side / 2);
  }

  #drawHeader(width: number): IconButton {
    const { data } = this.nbox.drawing;
    const { translations, styleDefaults, _resources } = this.nbox.getOptions();
    const isRtl = Agent.isRightToLeft(this.context);
    const size = this.nbox.formatCount(this.group.nodeIndices.length);
    const text = `${data.getGroupLabel(this.group)} (${size})`;
    // Keeps the label off the button, which sits on the left in right-to-left text. At a width of
    // 400 the label otherwise runs from 12 to 356, just where the button's touch area begins.
    const room = new Rectangle(
      isRtl ? HEADER_HEIGHT : PADDING,
      0,
      width - HEADER_HEIGHT - PADDING,
      HEADER_HEIGHT,
    );
    const alignment = isRtl ? OutputText.H_ALIGN_RIGHT : OutputText.H_ALIGN_LEFT;
    drawLabel(this, text, room, styleDefaults._drawerLabelStyle, alignment)?.setMouseEnabled(false);

    const icon = { style: ToolkitUtils.getIconStyle(this.context, _resources?.close ?? ''), size: ICON_SIZE };
    const margin = (HEADER_HEIGHT - ICON_SIZE) / 2;
    // As large as a finger.
    const ground = new Rect(this.context, -margin, -margin, HEADER_HEIGHT, HEADER_HEIGHT);
    ground.setInvisibleFill();
    const button = new IconButton(this.context, 'borderless', icon, ground, null, () =>
      this.nbox.closeDrawer(),
    );
    button.setTooltip(translations?.labelClose);
    button.setTranslate(isRtl ? margin : width - margin - ICON_SIZE, margin);
    this.addChild(button);
    return button;
  }
}

/** The room of the list: that below the header of its maximized cell, or else the whole grid. */
export function getDrawerBounds({ x, y, w, h }: Rectangle, gap: number, headerSize = 0): Rectangle {
  // For 400 by 300, a gap of 6 and a header of 30, the result is 388 by 258, moved by 6 and 36.
  // Sizes stop at 0 when the gaps exceed the room.
  const width = Math.max(w - 2 * gap, 0);
  return new Rectangle(x + gap, y + gap + headerSize, width, Math.max(h - headerSize - 2 * gap, 0));
}
