import { Stroke } from '../paint/stroke';
import { Container } from '../scene/container';
import type { SvgValue } from '../scene/svg-node';
import { SelectionEffectUtils } from './selection-effect-utils';
import type { Shape } from './shape';

type MaybeStroke = Stroke | null | undefined;

/** What the theme gives to shapes without borders of their own. */
const DEFAULT_BORDER_CLASSES = ['zq-lumo-default-border-width', 'zq-lumo-default-border-color'];

type StyleEntries = [name: string, value: string][];

/** Takes the properties of the stroke out of an inline style, and gives them. */
function takeStroke(style: CSSStyleDeclaration): StyleEntries {
  const names = [...style].filter((name) => name.startsWith('stroke'));
  return names.map((name) => [name, style.removeProperty(name)]);
}

function getWidth(stroke: MaybeStroke): number {
  return stroke?.getWidth() ?? 0;
}

/**
 * A shape that shows whether it is selected or hovered, by two nested rings: its own stroke is the outer one, and a
 * copy of it in front, with the same fill, has the inner one.
 */
export abstract class SelectableShape extends Container {
  declare private selectable: boolean;
  declare protected IsSelected: boolean;
  declare protected IsShowingHoverEffect: boolean;
  /** Draws the inner ring. It is a child only while there are rings. */
  declare protected InnerShape?: Shape | null;
  /** On a copy, the shape that it was made from. */
  declare private outerShape?: SelectableShape;
  declare protected HoverInnerStroke: MaybeStroke;
  declare protected HoverOuterStroke: MaybeStroke;
  declare protected SelectedInnerStroke: MaybeStroke;
  declare protected SelectedOuterStroke: MaybeStroke;
  declare protected SelectedHoverInnerStroke: MaybeStroke;
  declare protected SelectedHoverOuterStroke: MaybeStroke;
  /** The stroke that the shape has without rings. Recorded each time that they appear. */
  declare protected OriginalStroke: MaybeStroke;
  declare private feedbackClassName?: string | null;
  /** What the shape's inline style says of the stroke. It steps back while there are rings, over which it would win. */
  declare private inlineStroke?: StyleEntries;

  override Init(...args: Parameters<Container['Init']>): void {
    super.Init(...args);
    this.selectable = false;
    this.IsSelected = false;
    this.IsShowingHoverEffect = false;
  }

  /** A shape of the same kind and geometry, without paint. */
  abstract copyShape(): Shape;

  /** Whether the shape is only an outline now. */
  abstract isHollow(): boolean;

  isSelectable(): boolean {
    return this.selectable;
  }

  setSelectable(selectable: boolean): void {
    this.selectable = selectable;
    this.setCursor(selectable ? SelectionEffectUtils.getSelectingCursor() : null);
  }

  isSelected(): boolean {
    return this.IsSelected;
  }

  isHoverEffectShown(): boolean {
    return this.IsShowingHoverEffect;
  }

  setHoverStroke(innerStroke?: MaybeStroke, outerStroke?: MaybeStroke): this {
    this.HoverInnerStroke = innerStroke;
    this.HoverOuterStroke = outerStroke;
    return this;
  }

  setSelectedStroke(innerStroke?: MaybeStroke, outerStroke?: MaybeStroke): this {
    this.SelectedInnerStroke = innerStroke;
    this.SelectedOuterStroke = outerStroke;
    return this;
  }

  setSelectedHoverStroke(innerStroke?: MaybeStroke, outerStroke?: MaybeStroke): this {
    this.SelectedHoverInnerStroke = innerStroke;
    this.SelectedHoverOuterStroke = outerStroke;
    return this;
  }

  override setStyle(style?: string | object | null): this {
    super.setStyle(style);
    this.inlineStroke = undefined;
    if (this._getShownCopy() && !this.feedbackClassName) this.drawRings();
    return this;
  }

  /**
   * Leaves the look to the theme: instead of rings, the shape and the copy get the classes "zq-hover" and "zq-selected".
   * @param className the class by which the theme knows the shape
   */
  setFeedbackClassName(className?: string | null): void {
    this.feedbackClassName = className;
  }

  setSelected(selected: boolean): void {
    if (selected === this.IsSelected) return;
    this.recordStroke();
    this.IsSelected = selected;
    if (selected) this.UpdateSelectionEffect();
    this.showFeedback('zq-selected', selected);
  }

  showHoverEffect(): void {
    if (this.IsShowingHoverEffect) return;
    this.recordStroke();
    this.IsShowingHoverEffect = true;
    this.UpdateSelectionEffect();
    this.showFeedback('zq-hover', true);
  }

  hideHoverEffect(): void {
    if (!this.IsShowingHoverEffect) return;
    this.IsShowingHoverEffect = false;
    this.showFeedback('zq-hover', false);
  }

  /** Makes the copy anew while there are rings, so that it has the shape's present fill and geometry. */
  override UpdateSelectionEffect(): void {
    if (!this.IsSelected && !this.IsShowingHoverEffect) return;
    const previous = this.InnerShape;
    const copy = this.copyShape();
    (copy as SelectableShape).outerShape = this;
    copy.setFill(this.getFill());
    copy.setStroke(previous ? previous.getStroke() : this.getStroke());
    copy.setStyle(this.getStyle()).setClassName(this.getClassName());
    if (this.feedbackClassName) {
      for (const name of [...DEFAULT_BORDER_CLASSES, this.feedbackClassName]) copy.removeClassName(name);
      copy.addClassName(`${this.feedbackClassName}-inner-shape`);
    }
    copy.setMouseEnabled(false);
    copy.setCursor(SelectionEffectUtils.getSelectingCursor());
    this.AddChildAt(copy, 0);
    this.InnerShape = copy;
    if (previous) this.discard(previous);
  }

  /** The copy while it is drawn. Whatever changes the geometry of the shape changes it too. */
  _getShownCopy(): Shape | null {
    const copy = this.InnerShape;
    return copy && this.contains(copy) ? copy : null;
  }

  /** As `SetSvgProperty`, for an attribute that the copy shares. */
  _setGeometry(name: string, value: SvgValue, defaultValue?: SvgValue): this {
    this._getShownCopy()?.SetSvgProperty(name, value, defaultValue);
    return this.SetSvgProperty(name, value, defaultValue);
  }

  /** The shape's stroke without rings. */
  protected getPlainStroke(): Stroke | null {
    return this._getShownCopy() ? (this.OriginalStroke ?? null) : this.getStroke();
  }

  protected setPlainStroke(stroke: Stroke | null): void {
    this.OriginalStroke = stroke;
    if (this._getShownCopy() && !this.feedbackClassName) this.drawRings();
    else this.setStroke(stroke);
  }

  /** Derives the strokes for both states at once where none were given. */
  CreateSelectedHoverStrokes(): void {
    this.SelectedHoverInnerStroke ??= this.HoverInnerStroke;
    if (this.SelectedHoverOuterStroke || !this.SelectedOuterStroke) return;
    const growth = getWidth(this.HoverInnerStroke) - getWidth(this.SelectedInnerStroke);
    this.SelectedHoverOuterStroke = new Stroke(
      this.SelectedOuterStroke.getColor(),
      this.SelectedOuterStroke.getAlpha(),
      this.SelectedOuterStroke.getWidth() + growth,
    );
  }

  /** The stroke that the copy has now. */
  GetHoverSelectionInnerStroke(): MaybeStroke {
    if (!this.InnerShape) return null;
    return this.choose(this.SelectedHoverInnerStroke, this.SelectedInnerStroke, this.HoverInnerStroke);
  }

  /** On a copy, the stroke that the shape around it has now. */
  GetHoverSelectionOuterStroke(): MaybeStroke {
    const outer = this.outerShape;
    return outer?.choose(outer.SelectedHoverOuterStroke, outer.SelectedOuterStroke, outer.HoverOuterStroke);
  }

  private choose<T>(selectedHover: T, selected: T, hover: T): T | null {
    if (this.IsSelected) return this.IsShowingHoverEffect ? selectedHover : selected;
    return this.IsShowingHoverEffect ? hover : null;
  }

  private recordStroke(): void {
    if (!this.IsSelected && !this.IsShowingHoverEffect) this.OriginalStroke = this.getStroke();
  }

  private showFeedback(className: string, shown: boolean): void {
    const copy = this.InnerShape;
    if (this.feedbackClassName) {
      for (const shape of [this, copy]) {
        if (shown) shape?.addClassName(className);
        else shape?.removeClassName(className);
      }
    }
    if (!this.IsSelected && !this.IsShowingHoverEffect) {
      if (copy) this.discard(copy);
      this.setStroke(this.OriginalStroke);
      this.returnInlineStroke();
    } else if (!this.feedbackClassName) {
      this.drawRings();
    }
  }

  private drawRings(): void {
    if (this.IsSelected && this.IsShowingHoverEffect) this.CreateSelectedHoverStrokes();
    const { InnerShape: copy } = this;
    if (copy) takeStroke(copy.element.style);
    copy?.setStroke(this.GetHoverSelectionInnerStroke());
    const ring = this.choose(this.SelectedHoverOuterStroke, this.SelectedOuterStroke, this.HoverOuterStroke);
    // Without a ring, there would be nothing to see of a shape that is only an outline.
    const isOutline = !ring && this.isHollow();
    this.setStroke(isOutline ? this.OriginalStroke : ring);
    if (isOutline) {
      this.returnInlineStroke();
      return;
    }
    const inlineStroke = takeStroke(this.element.style);
    if (inlineStroke.length > 0) this.inlineStroke = inlineStroke;
  }

  private returnInlineStroke(): void {
    for (const [name, value] of this.inlineStroke ?? []) this.element.style.setProperty(name, value);
    this.inlineStroke = undefined;
  }

  private discard(copy: Shape): void {
    this.removeChild(copy);
    copy.destroy();
  }
}
