import type { Rectangle } from '../geometry/rectangle';
import { createElement } from '../page/svg-elements';
import { getSvgDimensions } from '../scene/measuring';
import type { SvgNode } from '../scene/svg-node';
import { getUniqueId } from './unique-id';

/** A shadow that a displayable throws. */
export class Shadow {
  /**
   * @param dx pixels to the right, `dy` down
   * @param blur the deviation of the blur, which is half the blur radius of a style
   */
  constructor(
    readonly dx: number,
    readonly dy: number,
    readonly blur: number,
    readonly color: string,
  ) {}

  /** How many pixels beyond the displayable the shadow can be seen. */
  getReach(): number {
    return Math.max(Math.abs(this.dx), Math.abs(this.dy)) + 3 * this.blur;
  }
}

function setAttributes(element: SVGElement, attributes: Record<string, string | number>): void {
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
}

/** The attributes that make room for shadows around the bounds, which may still change. */
function getArea({ x, y, w, h }: Rectangle, reach: number): Record<string, string | number> {
  if ((w === 0) !== (h === 0)) {
    // Fractions of a straight line's bounds would be nothing.
    const sides = { x: x - reach, y: y - reach, width: w + 2 * reach, height: h + 2 * reach };
    return { filterUnits: 'userSpaceOnUse', ...sides };
  }
  const [across, down] = [w, h].map((side) => (side > 0 ? reach / side : 1));
  return { x: -across, y: -down, width: 1 + 2 * across, height: 1 + 2 * down };
}

export const LumoSvgFilterUtils = {
  /** The filter that draws the shadows of a displayable, or nothing for none. */
  createFilter(shadows: readonly Shadow[], displayable: SvgNode): SVGElement | null {
    if (shadows.length === 0) return null;
    const filter = createElement('filter', getUniqueId('shadow'));
    const reach = Math.max(...shadows.map((shadow) => shadow.getReach()));
    setAttributes(filter, getArea(getSvgDimensions(displayable.getOuterElem()), reach));

    const merge = createElement('feMerge');
    shadows.forEach(({ dx, dy, blur, color }, i) => {
      const drop = createElement('feDropShadow');
      setAttributes(drop, {
        in: 'SourceGraphic',
        result: `shadow${i}`,
        dx,
        dy,
        stdDeviation: blur,
        'flood-color': color,
      });
      const layer = createElement('feMergeNode');
      setAttributes(layer, { in: `shadow${i}` });
      filter.append(drop);
      merge.append(layer);
    });
    if (shadows.length > 1) filter.append(merge);
    return filter;
  },
};
