import { getUrlById } from '../page/svg-elements';
import { DefinedFill, type Fill } from '../paint/fill';
import { SolidFill } from '../paint/solid-fill';
import { Stroke } from '../paint/stroke';
import { ColorUtils } from '../style/colors';
import { ClippedNode } from './clipping';

/** A node with a fill and a stroke. */
export abstract class PaintedNode extends ClippedNode {
  declare private fill: Fill | null;
  declare private stroke: Stroke | null;

  override Init(...args: Parameters<ClippedNode['Init']>): void {
    super.Init(...args);
    this.fill = null;
    this.stroke = null;
  }

  getFill(): Fill | null {
    return this.fill;
  }

  /** Without a fill the inside stays empty and takes no pointer events. */
  setFill(fill?: Fill | null): void {
    const previous = this.fill;
    if (fill && fill === previous) return;
    this.fill = fill ?? null;
    if (fill instanceof DefinedFill) {
      this.writeFill(getUrlById(this.context.getFillDefinitions().hold(fill)));
    } else if (fill instanceof SolidFill) {
      const { color, alpha } = ColorUtils.fixColorForPlatform(fill.getColor(), fill.getAlpha());
      // Data may lack a colour. Without the attribute the shape would have that of texts.
      if (color) this.writeFill(color, alpha);
    } else {
      this.writeFill('none');
    }
    if (previous instanceof DefinedFill) this.context.getFillDefinitions().release(previous);
    if (fill) this.UpdateSelectionEffect();
  }

  setSolidFill(color: string, alpha?: number | null): void {
    this.setFill(new SolidFill(color, alpha));
  }

  setInvisibleFill(): void {
    this.setFill(SolidFill.invisibleFill());
  }

  getStroke(): Stroke | null {
    return this.stroke;
  }

  setStroke(stroke?: Stroke | null): void {
    if (stroke === this.stroke) return;
    this.stroke = stroke ?? null;
    const dashes = stroke?.getDashProps();
    const paint = stroke && ColorUtils.fixColorForPlatform(stroke.getColor(), stroke.getAlpha());
    this.SetSvgProperty('stroke', paint?.color)
      .SetSvgProperty('stroke-opacity', paint?.alpha, 1)
      .SetSvgProperty('stroke-width', stroke?.getWidth(), 1)
      .SetSvgProperty('stroke-dasharray', dashes?.dashArray)
      .SetSvgProperty('stroke-dashoffset', dashes?.dashOffset, 0)
      .SetSvgProperty('vector-effect', stroke?.isFixedWidth() ? 'non-scaling-stroke' : null);
  }

  setSolidStroke(color: string, alpha?: number | null, width?: number | null): void {
    this.setStroke(new Stroke(color, alpha, width));
  }

  /** Called after the fill has changed; shapes let the copy that shows their selection follow. */
  UpdateSelectionEffect(): void {}

  /** For what won't be drawn again. */
  _releaseFill(): void {
    if (this.fill instanceof DefinedFill) this.context.getFillDefinitions().release(this.fill);
    this.fill = null;
  }

  private writeFill(color: string, alpha = 1): void {
    this.SetSvgProperty('fill', color).SetSvgProperty('fill-opacity', alpha, 1);
  }
}
