/*
 * Describes a fill of repeated marks and builds the SVG pattern element that draws it. A fill
 * keeps the values given at construction, and `createElem` passes the fill itself with a new id to
 * the helper object below, which reads them back through the getters. The result is one square
 * tile, which SVG repeats across the shape. Each call builds another element, so `FillDefinitions`
 * keeps the first one for each drawing.
 */
import type { Matrix } from '../geometry/matrix';
import { createElement } from '../page/svg-elements';
import { ColorUtils } from '../style/colors';
import { DefinedFill, type Fill } from './fill';
import { createMarks, getTileSize } from './pattern-marks';
import { getUniqueId } from './unique-id';

/** Repeated marks over a background. */
export class PatternFill extends DefinedFill {
  static readonly SM_DIAG_UP_LT = 'smallDiagonalLeft';
  static readonly LG_DIAG_UP_LT = 'largeDiagonalLeft';
  static readonly SM_DIAG_UP_RT = 'smallDiagonalRight';
  static readonly LG_DIAG_UP_RT = 'largeDiagonalRight';
  static readonly SM_CROSSHATCH = 'smallCrosshatch';
  static readonly LG_CROSSHATCH = 'largeCrosshatch';
  static readonly SM_CHECK = 'smallChecker';
  static readonly LG_CHECK = 'largeChecker';
  static readonly SM_TRIANGLE_CHECK = 'smallTriangle';
  static readonly LG_TRIANGLE_CHECK = 'largeTriangle';
  static readonly SM_DIAMOND_CHECK = 'smallDiamond';
  static readonly LG_DIAMOND_CHECK = 'largeDiamond';

  private readonly backgroundColor: string;

  /**
   * @param pattern one of the constants, which are also the names that options have for them
   * @param backgroundColor Default: white.
   * @param matrix turns or moves the tiles
   */
  constructor(
    private readonly pattern: string,
    private readonly color: string,
    backgroundColor?: string | null,
    private readonly matrix?: Matrix | null,
  ) {
    super();
    // Colours are compared as text later, so a fill without a background equals one given
    // '#FFFFFF', but not one given '#ffffff'.
    this.backgroundColor = backgroundColor ?? '#FFFFFF';
  }

  getPattern(): string {
    return this.pattern;
  }

  getColor(): string {
    return this.color;
  }

  getBackgroundColor(): string {
    return this.backgroundColor;
  }

  getMatrix(): Matrix | null {
    return this.matrix ?? null;
  }

  /**
   * If the other fill has a matrix, that matrix decides; if it has none, the two match only when
   * this one has none either.
   */
  override equals(other?: Fill | null): boolean {
    return (
      other instanceof PatternFill &&
      other.pattern === this.pattern &&
      other.color === this.color &&
      other.backgroundColor === this.backgroundColor &&
      (other.matrix?.equals(this.matrix) ?? !this.matrix)
    );
  }

  override createElem(): SVGElement {
    return LumoSvgPatternFillUtils.createElem(this, getUniqueId('pat'));
  }
}

export const LumoSvgPatternFillUtils = {
  createElem(fill: PatternFill, id: string): SVGElement {
    const tile = createElement('pattern', id);
    const size = String(getTileSize(fill.getPattern()));
    for (const [name, value] of Object.entries({ x: '0', y: '0', width: size, height: size })) {
      tile.setAttribute(name, value);
    }
    // Makes the size count in the shape's own units; by default SVG would take it as a multiple of
    // the shape's box.
    tile.setAttribute('patternUnits', 'userSpaceOnUse');
    const matrix = fill.getMatrix();
    if (matrix) tile.setAttribute('patternTransform', matrix.toSvg());

    // The ground must come before the marks, since SVG paints later siblings on top.
    const ground = createElement('rect');
    ground.setAttribute('width', size);
    ground.setAttribute('height', size);
    const [back, front] = [fill.getBackgroundColor(), fill.getColor()].map(
      (color) => ColorUtils.fixColorForPlatform(color, null).color,
    );
    ground.setAttribute('fill', back);
    tile.append(ground, createMarks(fill.getPattern(), front));
    return tile;
  },
};
