import { LumoMath } from '../geometry/lumo-math';
import { ArrayUtils } from '../options/array-utils';
import { createElement } from '../page/svg-elements';
import { ColorUtils } from '../style/colors';
import { DefinedFill, type Fill } from './fill';
import { getUniqueId } from './unique-id';

type Numbers = readonly number[];

/** Offsets that spread the colours evenly from 0 to 1. */
function spreadEvenly(count: number): number[] {
  const steps = Math.max(count - 1, 1);
  return Array.from({ length: steps + 1 }, (_, i) => i / steps);
}

/** Colours that run into each other. */
export abstract class GradientFill extends DefinedFill {
  private readonly alphas: Numbers;
  private readonly stops: Numbers;

  /**
   * @param alphas one for each colour; without them all are opaque
   * @param stops where each colour stands, from 0 to 1; without them they are spread evenly
   * @param bounds x, y, width and height of the box that the gradient runs through; without it, that of the shape
   */
  constructor(
    private readonly colors: readonly string[] = [],
    alphas?: Numbers | null,
    stops?: Numbers | null,
    private readonly bounds?: Numbers | null,
  ) {
    super();
    this.alphas = alphas ?? colors.map(() => 1);
    this.stops = stops ?? spreadEvenly(colors.length);
  }

  getColor(): string {
    return this.colors[0] ?? 'none';
  }

  getColors(): readonly string[] {
    return this.colors;
  }

  getAlphas(): Numbers {
    return this.alphas;
  }

  getStops(): Numbers {
    return this.stops;
  }

  getBounds(): Numbers | null {
    return this.bounds ?? null;
  }

  override equals(other?: Fill | null): boolean {
    return (
      other instanceof GradientFill &&
      ArrayUtils.equals(other.colors, this.colors) &&
      ArrayUtils.equals(other.stops, this.stops) &&
      ArrayUtils.equals(other.alphas, this.alphas) &&
      ArrayUtils.equals(other.bounds, this.bounds)
    );
  }
}

export class LinearGradientFill extends GradientFill {
  /** @param angle degrees from the way to the right, against the clock: 90 runs up, 270 down */
  constructor(
    private readonly angle: number,
    ...rest: ConstructorParameters<typeof GradientFill>
  ) {
    super(...rest);
  }

  getAngle(): number {
    return this.angle;
  }

  override equals(other?: Fill | null): boolean {
    return other instanceof LinearGradientFill && other.angle === this.angle && super.equals(other);
  }

  override createElem(): SVGElement {
    return LumoSvgGradientUtils.createElem(this, getUniqueId('Gr'));
  }
}

/** Places the line along which the colours run. It goes through the middle, and reaches the corners of the box. */
function placeLine(element: SVGElement, angle: number, [x, y, w, h]: Numbers): void {
  const radians = LumoMath.degreesToRads(angle);
  const [cos, sin] = [Math.cos(radians), -Math.sin(radians)];
  const half = (Math.abs(w * cos) + Math.abs(h * sin)) / 2;
  const [dx, dy] = [cos * half, sin * half];
  const [cx, cy] = [x + w / 2, y + h / 2];
  const ends = { x1: cx - dx, y1: cy - dy, x2: cx + dx, y2: cy + dy };
  for (const [name, value] of Object.entries(ends)) {
    element.setAttribute(name, String(Math.round(value * 10_000) / 10_000));
  }
}

export const LumoSvgGradientUtils = {
  createElem(gradient: LinearGradientFill, id: string): SVGElement {
    const element = createElement('linearGradient', id);
    const bounds = gradient.getBounds();
    if (bounds) element.setAttribute('gradientUnits', 'userSpaceOnUse');
    placeLine(element, gradient.getAngle(), bounds ?? [0, 0, 1, 1]);
    gradient.getColors().forEach((text, i) => {
      const { color, alpha } = ColorUtils.fixColorForPlatform(text, gradient.getAlphas()[i]);
      const stop = createElement('stop');
      stop.setAttribute('offset', String(gradient.getStops()[i]));
      stop.setAttribute('stop-color', color);
      if (alpha !== 1) stop.setAttribute('stop-opacity', String(alpha));
      element.append(stop);
    });
    return element;
  },
};
