import type { Rectangle } from '../geometry/rectangle';
import { createElement, getUrlById } from '../page/svg-elements';
import type { GradientFill } from './gradient-fill';

/** Lets what is drawn fade out: it shows as far as the gradient is light and opaque. */
export interface Mask {
  getId(): string | null;
  getGradient(): GradientFill;
  getBounds(): Rectangle;
}

/** The gradient lies inside, so that it goes with the mask. */
export function createMaskElem(mask: Mask, id: string): SVGElement {
  const element = createElement('mask', id);
  const gradient = mask.getGradient().createElem();
  const area = createElement('rect');
  const { x, y, w, h } = mask.getBounds();
  for (const [name, value] of Object.entries({ x, y, width: w, height: h })) {
    area.setAttribute(name, String(value));
  }
  area.setAttribute('fill', getUrlById(gradient.id));
  element.append(gradient, area);
  return element;
}
