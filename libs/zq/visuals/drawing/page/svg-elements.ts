export const SVG_NS = 'http://www.w3.org/2000/svg';

export function createElement<K extends keyof SVGElementTagNameMap>(
  type: K,
  id?: string | null,
): SVGElementTagNameMap[K];
export function createElement(type: string, id?: string | null): SVGElement;
export function createElement(type: string, id?: string | null): SVGElement {
  const element = document.createElementNS(SVG_NS, type) as SVGElement;
  if (id) element.setAttribute('id', id);
  return element;
}

/** A root for drawings that fills the element around it. */
export function createSvgDocument(id?: string | null): SVGSVGElement {
  const root = createElement('svg', id);
  root.setAttribute('width', '100%');
  root.setAttribute('height', '100%');
  return root;
}

/** Writes an attribute, or removes it when the value is what SVG takes without one. */
export function setAttrNullNS(
  element: Element,
  name: string,
  value: string | number,
  defaultValue?: string | number | null,
): void {
  if (defaultValue != null && String(value) === String(defaultValue)) element.removeAttribute(name);
  else element.setAttribute(name, String(value));
}

export function getAttrNullNS(element: Element, name: string): string | null {
  return element.getAttribute(name);
}

export function hasAttrNullNS(element: Element, name: string): boolean {
  return element.hasAttribute(name);
}

export function removeAttrNullNS(element: Element, name: string): void {
  element.removeAttribute(name);
}

export function appendChildElem(parent: Node, child: Node): void {
  parent.appendChild(child);
}

export function addClassName(element?: Element | null, className?: string | null): void {
  if (!element || !className) return;
  const names = element.getAttribute('class')?.split(' ') ?? [];
  if (!names.includes(className)) element.setAttribute('class', [...names, className].join(' '));
}

export function removeClassName(element?: Element | null, className?: string | null): void {
  if (!element || !className) return;
  const names = element.getAttribute('class')?.split(' ') ?? [];
  const index = names.indexOf(className);
  if (index >= 0) element.setAttribute('class', names.toSpliced(index, 1).join(' '));
}

/** The path to a definition, which holds the page's address where a base element would lead elsewhere. */
export function getUrlPathById(id: string): string {
  const hasBase = document.URL !== document.baseURI;
  return `${hasBase ? document.URL.split('#')[0] : ''}#${id}`;
}

/**
 * The reference to a definition for attributes such as "fill". It never holds the page's address, which a router may
 * change while the reference stays.
 */
export function getUrlById(id: string): string {
  return `url("#${CSS.escape(id)}")`;
}

/** @param url as `getUrlPathById` gives it */
export function setHref(element: Element, url: string): void {
  element.setAttribute('href', url.slice(url.indexOf('#')));
}
