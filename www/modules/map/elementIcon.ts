import { DivIcon, type DivIconOptions } from 'leaflet';

export interface ElementIconOptions extends Pick<DivIconOptions, 'iconAnchor' | 'bgPos'> {
  /** What the icon shows. It has its own size. */
  element?: Element;
}

/** An icon of the map made of an element. */
export class ElementIcon extends DivIcon {
  constructor({ element, ...options }: ElementIconOptions) {
    super({ iconSize: undefined, className: undefined, ...options, html: (element as HTMLElement) ?? false });
  }
}
