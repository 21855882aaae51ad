import { createElement, setAttrNullNS } from '../page/svg-elements';
import type { Container } from './container';
import { Obj } from './obj';
import type { LumoContext } from './rendering-context';

export type SvgValue = string | number | null | undefined;

/** An element of a drawing, with the values last written to it, which are read without touching the page. */
export abstract class SvgNode extends Obj<[context: LumoContext, type?: string, id?: unknown]> {
  declare protected context: LumoContext;
  declare protected element: SVGElement;
  declare protected id: unknown;
  declare private properties: Record<string, SvgValue>;
  declare private parent: Container | null;

  override Init(context: LumoContext, type = 'g', _id?: unknown): void {
    this.context = context;
    this.element = createElement(type);
    this.properties = {};
    this.parent = null;
  }

  getCtx(): LumoContext {
    return this.context;
  }

  getElem(): SVGElement {
    return this.element;
  }

  getId(): unknown {
    return this.id;
  }

  /** The id of an element that belongs to this one. Ids that are lists or records have no place on the page. */
  _makeElementId(suffix = ''): string | null {
    const { id } = this;
    return typeof id === 'string' || typeof id === 'number' ? `${id}${suffix}` : null;
  }

  /** The element that stands in the parent's. */
  getOuterElem(): SVGElement {
    return this._getBodyElem();
  }

  /** The element that holds all that is drawn, and with it what applies to all of it. */
  _getBodyElem(): SVGElement {
    return this.element;
  }

  getParent(): Container | null {
    return this.parent;
  }

  setParent(parent: Container | null): void {
    this.parent = parent;
  }

  GetProperty(name: string): SvgValue {
    return this.properties[name];
  }

  SetProperty(name: string, value: SvgValue): void {
    this.properties[name] = value;
  }

  /**
   * Writes an attribute if its value has changed.
   * @param defaultValue what SVG takes without the attribute, which is then left out, as it is without a value
   */
  SetSvgProperty(name: string, value: SvgValue, defaultValue?: SvgValue): this {
    const next = value ?? undefined;
    if (next !== this.properties[name]) {
      this.properties[name] = next;
      this._writeAttribute(this.element, name, next, defaultValue);
    }
    return this;
  }

  _writeAttribute(element: Element, name: string, value: SvgValue, defaultValue?: SvgValue): void {
    if (value == null) element.removeAttribute(name);
    else setAttrNullNS(element, name, value, defaultValue);
  }
}
