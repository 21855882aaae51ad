import type { Rectangle } from '../geometry/rectangle';
import type { Fill } from '../paint/fill';
import { SolidFill } from '../paint/solid-fill';
import { Stroke } from '../paint/stroke';
import type { Displayable } from '../scene/displayable';
import { addMargin } from '../scene/measuring';
import type { LumoContext } from '../scene/rendering-context';
import { ColorUtils } from '../style/colors';
import { SelectableShape } from './selection-effect';

function getAlpha(fill: Fill): number {
  return fill instanceof SolidFill ? fill.getAlpha() : 1;
}

/** A drawn figure. It may have children, which are drawn over it. */
export abstract class Shape extends SelectableShape {
  /** What the hollow form has replaced. */
  declare private solidForm: { fill: Fill | null; stroke: Stroke | null } | null;

  override Init(context: LumoContext, type?: string, id?: unknown): void {
    super.Init(context, type, id, true);
    this.solidForm = null;
    this.setFill(null);
  }

  override isHollow(): boolean {
    return this.solidForm !== null;
  }

  /**
   * Turns the shape into an outline, and back the next time.
   * @param color of the outline; without it, that of the shape's fill
   */
  setHollow(color?: string | null, strokeWidth?: number): void {
    const { solidForm } = this;
    if (solidForm) {
      this.solidForm = null;
      this.setFill(solidForm.fill);
      this.setPlainStroke(solidForm.stroke);
      return;
    }
    const fill = this.getFill();
    this.solidForm = { fill, stroke: this.getPlainStroke() };
    this.setInvisibleFill();
    const outline = color
      ? new Stroke(ColorUtils.getRGB(color), ColorUtils.getAlpha(color), strokeWidth)
      : fill && new Stroke(fill.getColor(), getAlpha(fill), strokeWidth);
    if (outline) this.setPlainStroke(outline);
  }

  /** The box that the geometry gives without a look at the page; nothing for kinds that can't tell. */
  getDimensionsSelf(_target?: Displayable | null): Rectangle | null {
    return null;
  }

  /** The box without the stroke. */
  override getDimensions(target?: Displayable | null): Rectangle {
    const { InnerShape } = this;
    const copies = InnerShape && this.contains(InnerShape) ? 1 : 0;
    const own = this.getNumChildren() === copies ? this.getDimensionsSelf(target) : null;
    return own ?? super.getDimensions(target);
  }

  /** As if the stroke touched every side of the box. */
  override GetElemDimensionsWithStroke(): Rectangle {
    return addMargin(this.getDimensions(), (this.getStroke()?.getWidth() ?? 0) / 2);
  }

  /** The box around the shape and its children, all with their strokes. */
  override getDimensionsWithStroke(): Rectangle {
    return this.GetElemDimensionsWithStroke().getUnion(super.getDimensionsWithStroke());
  }
}
