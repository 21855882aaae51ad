import {
  KeyboardHandler,
  LumoKeyboardEvent,
  Rect,
  Rectangle,
  ResourceUtils,
  SelectionEffectUtils,
} from 'zqs/zqlumo-toolkit';
import type { NBox } from './n-box';
import type { LumoNBoxCell } from './n-box-cell';
import { NBoxObject } from './n-box-object';
import { drawCount, drawLabel } from './n-box-texts';

/** The part of its height that the text takes, and its largest size in pixels. */
const TEXT_PART = 0.75;
const LARGEST_TEXT = 13;

/** Stands for the nodes of a cell that have no room there, and leads to them. */
export class LumoNBoxOverflow extends NBoxObject {
  readonly nboxType = 'overflow';

  /**
   * @param count of the nodes
   * @param first the place of the first one in the list
   */
  constructor(
    nbox: NBox,
    readonly cell: LumoNBoxCell,
    private readonly count: number,
    private readonly first: number,
    private readonly box: Rectangle,
  ) {
    super(nbox, `${cell.getId()}:overflow`);
    const ground = new Rect(this.context, 0, 0, box.w, box.h);
    ground.setInvisibleFill();
    this.addChild(ground);
    this.setTranslate(box.x, box.y);
    this.setCursor(SelectionEffectUtils.getSelectingCursor());
    this.#drawCount();
    this.setAriaRole('button');
    this.UpdateAccessibilityAttr();
  }

  override getBox(): Rectangle {
    return new Rectangle(0, 0, this.box.w, this.box.h);
  }

  override getAriaLabel(): string {
    const { labelMore = '{0}' } = this.nbox.getOptions().translations ?? {};
    return ResourceUtils.format(labelMore, [this.nbox.formatCount(this.count)]);
  }

  getTooltip(): string {
    return this.getAriaLabel();
  }

  override handleClick(): boolean {
    this.cell.handleDoubleClick();
    return true;
  }

  override HandleKeyboardEvent(event: LumoKeyboardEvent): boolean {
    return this.cell.HandleKeyboardEvent(event);
  }

  override findNext(event: LumoKeyboardEvent): NBoxObject | null {
    if (event.keyCode === LumoKeyboardEvent.OPEN_BRACKET) return this;
    if (event.keyCode === LumoKeyboardEvent.CLOSE_BRACKET) return this.cell;
    return KeyboardHandler.getNextNavigable<NBoxObject>(this, event, this.cell.getContent()) ?? this;
  }

  /** The first of the nodes, once there is room for it. */
  override getKeyboardFocusDisplayable(): NBoxObject | null {
    const { nodes, cells } = this.nbox.drawing;
    const cell = cells[this.cell.cellIndex];
    return cell?.getOverflow() ?? nodes.get(this.first) ?? cell?.getKeyboardFocusDisplayable() ?? null;
  }

  #drawCount(): void {
    const { labelStyle } = this.nbox.getOptions().styleDefaults.nodeDefaults;
    const size = Math.min(this.box.h * TEXT_PART, LARGEST_TEXT);
    const style = labelStyle.clone().setStyle('font-size', size);
    const box = this.getBox();
    const count = drawCount(this, `+${this.nbox.formatCount(this.count)}`, box, style);
    (count ?? drawLabel(this, '…', box, style))?.setMouseEnabled(false);
  }
}
