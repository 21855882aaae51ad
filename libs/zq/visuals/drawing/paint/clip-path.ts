import { createElement } from '../page/svg-elements';
import { getUniqueId } from './unique-id';

interface Region {
  type: string;
  attributes: Record<string, string | number | undefined>;
}

/** Cuts what is drawn to one or more regions together. */
export class ClipPath {
  readonly #regions: Region[] = [];

  /**
   * @param id all clip paths of one id in a drawing show the regions of the first, so leave it out where an older one
   * may still be in use, such as by content that fades out
   */
  constructor(private readonly id = getUniqueId('clip')) {}

  getId(): string {
    return this.id;
  }

  addRect(x: number, y: number, width: number, height: number, rx?: number, ry?: number): void {
    this.#regions.push({ type: 'rect', attributes: { x, y, width, height, rx, ry } });
  }

  addCircle(cx: number, cy: number, r: number): void {
    this.#regions.push({ type: 'circle', attributes: { cx, cy, r } });
  }

  /** @param points x0, y0, x1, y1 and so on */
  addPolygon(points: readonly number[]): void {
    this.#regions.push({ type: 'polygon', attributes: { points: points.join(' ') } });
  }

  /** @param commands SVG path data */
  addPath(commands: string): void {
    this.#regions.push({ type: 'path', attributes: { d: commands } });
  }

  createElem(): SVGElement {
    const element = createElement('clipPath', this.id);
    for (const { type, attributes } of this.#regions) {
      const region = createElement(type);
      for (const [name, value] of Object.entries(attributes)) {
        if (value !== undefined) region.setAttribute(name, String(value));
      }
      element.append(region);
    }
    return element;
  }
}
