import {
  type AnimatedItem,
  Animator,
  AnimFadeOut,
  AnimMoveTo,
  Displayable,
  Point,
  Rect,
  type ShortDesc,
  Stroke,
  type TipContent,
  type TipDataContext,
  type TipRenderer,
} from 'zqs/zqlumo-toolkit';
import { getPlaceIn, LumoNBoxDataAnimationHandler as Handler } from './n-box-animation';
import { NBoxObject } from './n-box-object';

/** A node or a group of them: what can be selected, dragged and singled out. */
export abstract class NBoxItem<C extends TipDataContext> extends NBoxObject implements AnimatedItem {
  /** Around the ring of a selected item. */
  protected override readonly ringDistance = 3;
  #isSelected = false;
  /** Lies behind the item. Most never need one. */
  #ring: Rect | null = null;

  /** What functions of the application are told. */
  abstract getDataContext(): C;
  abstract getShortDesc(): ShortDesc<C>;
  abstract getCategories(): readonly string[];
  /** Of the border of the tip. */
  abstract getDatatipColor(): string | null;

  // Selection

  isSelectable(): boolean {
    return this.nbox.SelectionHandler !== null;
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  setSelected(isSelected: boolean): void {
    this.#isSelected = isSelected;
    if (isSelected || this.#ring) this.#getRing().setSelected(isSelected);
    this.UpdateAccessibilityAttr();
  }

  showHoverEffect(): void {
    this.#getRing().showHoverEffect();
  }

  hideHoverEffect(): void {
    this.#ring?.hideHoverEffect();
  }

  // Dragging

  getDragTransferable(): unknown[] {
    return this.nbox.getDragRowKeys(this);
  }

  getDragFeedback(): readonly Displayable[] {
    return this.nbox.getDragFeedback();
  }

  // What there is to say

  getDatatip(): TipContent | true | null {
    const renderer = this.nbox.getOptions().tooltip?.renderer as TipRenderer<C> | null | undefined;
    if (!renderer) return this.describe();
    return this.context.getTooltipManager().getCustomTooltip(renderer, this.getDataContext()) ?? null;
  }

  /** The tip where the application makes none. */
  describe(): string | null {
    return Displayable.resolveShortDesc(this.getShortDesc(), () => this.getDataContext()) ?? null;
  }

  /** A description with all that can be said of the item's state. */
  protected generateLabel(description: ShortDesc<C>, ...states: string[]): string {
    const { stateSelected = '', stateUnselected = '' } = this.nbox.getOptions().translations ?? {};
    const selection = this.isSelectable() ? [this.#isSelected ? stateSelected : stateUnselected] : [];
    return Displayable.generateAriaLabel(description, [...selection, ...states], () => this.getDataContext());
  }

  // Animations

  /** Moves from where the item was. */
  animateUpdate(handler: Handler, old: NBoxItem<C>): void {
    const parent = this.getParent();
    if (!parent) return;
    const place = new Point(this.getTranslateX(), this.getTranslateY());
    const { x, y } = getPlaceIn(parent, old);
    if (x === place.x && y === place.y) return;
    this.setTranslate(x, y);
    handler.add(new AnimMoveTo(this.context, this, place, handler.getAnimationDuration()), Handler.UPDATE);
  }

  animateInsert(handler: Handler): void {
    const phase = handler.getPhase(Handler.INSERT);
    // Others may be highlighted, so the item comes only as far as it will be seen.
    const alpha = this.getAlpha();
    handler.animate(this, phase, (animator) => {
      animator.addProp(Animator.TYPE_NUMBER, this, this.getAlpha, this.setAlpha, alpha);
    });
    this.setAlpha(0);
  }

  animateDelete(handler: Handler): void {
    const fadeOut = new AnimFadeOut(this.context, this, handler.getAnimationDuration());
    handler.add(fadeOut, handler.getPhase(Handler.DELETE));
    handler.keepInPlace(this);
  }

  #getRing(): Rect {
    if (this.#ring) return this.#ring;
    const { x, y, w, h } = this.getBox();
    const { borderRadius, hoverColor, selectionColor } = this.nbox.getOptions().styleDefaults.nodeDefaults;
    const ring = new Rect(this.context, x, y, w, h).setCornerRadius(borderRadius);
    const makeStroke = (color: string, width: number) => new Stroke(color, 1, width);
    ring.setHoverStroke(makeStroke(hoverColor, 2), makeStroke(selectionColor, 4));
    ring.setSelectedStroke(makeStroke(selectionColor, 4));
    ring.setSelectedHoverStroke(makeStroke(hoverColor, 2), makeStroke(selectionColor, 6));
    ring.setMouseEnabled(false);
    this.addChildAt(ring, 0);
    this.#ring = ring;
    return ring;
  }
}
