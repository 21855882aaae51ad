import {
  type Context,
  ImageMarker,
  type Rectangle,
  SelectionEffectUtils,
  SimpleMarker,
  Stroke,
} from 'zqs/zqlumo-toolkit';
import type { PictoChartOptions } from './picto-options';

/**
 * The width of the outer ring around a shape in pixels, where the gap between shapes is wide enough for it. The shape
 * covers its inner half, and the other ring half of the rest.
 */
const RING_WIDTH = 6;

type Rings = [inner: Stroke, outer: Stroke];

/** How the shapes of an item show their state. */
export interface MarkerRings {
  hover: Rings;
  selected: Rings;
}

export function makeRings(options: PictoChartOptions, color: string, gap: number): MarkerRings {
  const { _innerColor = '#ffffff', _outerColor = '#5a5a5a' } = options;
  const width = Math.min(RING_WIDTH, gap);
  const inner = new Stroke(_innerColor, 1, width / 2, true);
  const hoverColor = SelectionEffectUtils.getHoverBorderColor(color);
  return {
    hover: [inner, new Stroke(hoverColor, 1, width, true)],
    selected: [inner, new Stroke(_outerColor, 1, width, true)],
  };
}

/** A shape of an item. */
export class LumoPictoChartShapeMarker extends SimpleMarker {
  constructor(
    context: Context,
    shape: string,
    color: string,
    { x, y, w, h }: Rectangle,
    { hover, selected }: MarkerRings,
  ) {
    super(context, shape, x + w / 2, y + h / 2, w, h);
    this.setSolidFill(color);
    this.setDataColor(color, true);
    this.setHoverStroke(...hover)
      .setSelectedStroke(...selected)
      .setSelectedHoverStroke(...hover);
  }
}

/** A picture of an item. It has no outline to follow, so a border shows its state. */
export class LumoPictoChartImageMarker extends ImageMarker {
  constructor(
    context: Context,
    source: string,
    { x, y, w, h }: Rectangle,
    private readonly rings: MarkerRings,
  ) {
    super(context, x + w / 2, y + h / 2, w, h, null, source);
  }

  override setSelected(isSelected: boolean): void {
    super.setSelected(isSelected);
    this.#showState();
  }

  override showHoverEffect(): void {
    super.showHoverEffect();
    this.#showState();
  }

  override hideHoverEffect(): void {
    super.hideHoverEffect();
    this.#showState();
  }

  #showState(): void {
    const { hover, selected } = this.rings;
    const [, ring] = this.isHoverEffectShown() ? hover : selected;
    const isMarked = this.isSelected() || this.isHoverEffectShown();
    this.setStroke(isMarked ? new Stroke(ring.getColor(), 1, ring.getWidth() / 3) : null);
  }
}
