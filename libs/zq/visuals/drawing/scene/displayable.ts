import type { Rectangle } from '../geometry/rectangle';
import { addClassName, removeClassName } from '../page/svg-elements';
import { toCssName, writeStyle } from '../style/css-declarations';
import type { CSSStyle } from '../style/css-style';
import { transferAttributes } from './clipping';
import { setOwner } from './element-owner';
import { ListeningNode } from './listeners';
import { getSvgDimensions } from './measuring';
import type { SvgValue } from './svg-node';

/** A short description from an application: a text, or a function that makes it from what it is told of the item. */
export type ShortDesc<C> = string | null | undefined | ((context: C) => string);

/** An attribute that a kind of shape offers as a property. */
export interface PropertyDetails {
  /** What follows "get" and "set". Default: the attribute's name. */
  name?: string;
  /** What SVG takes without the attribute. */
  defaultValue?: SvgValue;
}

/** Opacities below it would be written with an exponent, which some renderers take for 1. */
const LOWEST_ALPHA = 0.00001;

/** Anything that can be drawn: one element of the drawing, which other classes give a shape, children or a text. */
export class Displayable extends ListeningNode {
  /** Whether elements get the ids of their displayables. Several drawings on one page may use the same ids. */
  static SET_ID_ON_DOM = false;

  declare private visible: boolean;
  declare private alpha: number;
  declare private cursor: string | null;
  declare private cssStyle: CSSStyle | null;
  declare protected destroyed: boolean;

  override Init(...args: Parameters<ListeningNode['Init']>): void {
    super.Init(...args);
    setOwner(this.element, this);
    this.visible = true;
    this.alpha = 1;
    this.cursor = null;
    this.cssStyle = null;
    this.destroyed = false;
    this.setId(args[2]);
  }

  /** Only containers have children. */
  getNumChildren(): number {
    return 0;
  }

  removeFromParent(): void {
    this.getParent()?.removeChild(this);
  }

  /** @param force writes the id to the page in any case */
  setId(id: unknown, force = false): void {
    const next = id === '' ? undefined : (id ?? undefined);
    if (next === this.id && !force) return;
    this.id = next;
    if (force || Displayable.SET_ID_ON_DOM) this._writeAttribute(this.element, 'id', this._makeElementId());
  }

  getVisible(): boolean {
    return this.visible;
  }

  setVisible(visible: boolean): void {
    if (visible === this.visible) return;
    this.visible = visible;
    // An element that says it is visible would show inside a hidden one.
    this._writeAttribute(this._getBodyElem(), 'visibility', visible ? null : 'hidden');
  }

  getAlpha(): number {
    return this.alpha;
  }

  /** @param alpha from 0, transparent, to 1, opaque */
  setAlpha(alpha: number): void {
    const next = alpha < LOWEST_ALPHA ? 0 : alpha;
    if (next === this.alpha) return;
    this.alpha = next;
    this._writeAttribute(this._getBodyElem(), 'opacity', next, 1);
  }

  getCursor(): string | null {
    return this.cursor;
  }

  /** @param cursor a cursor of styles, such as "move" */
  setCursor(cursor?: string | null): void {
    this.cursor = cursor || null;
    this._writeAttribute(this._getBodyElem(), 'cursor', this.cursor);
  }

  /** Whether this and all inside it take pointer events. */
  setMouseEnabled(enabled: boolean): void {
    this._writeAttribute(this._getBodyElem(), 'pointer-events', enabled ? null : 'none');
  }

  /** Whether edges stand on whole pixels of the screen, which suits straight lines. */
  setPixelHinting(enabled: boolean): void {
    this._writeAttribute(this.element, 'shape-rendering', enabled ? 'crispEdges' : null);
  }

  getClassName(): string | null {
    return this.element.getAttribute('class');
  }

  setClassName(names?: string | null): this {
    this._writeAttribute(this.element, 'class', names || null);
    return this;
  }

  addClassName(name: string): void {
    addClassName(this.element, name);
  }

  removeClassName(name: string): void {
    removeClassName(this.element, name);
  }

  getStyle(): string | null {
    return this.element.getAttribute('style');
  }

  /** @param style an inline style, or a record of style properties */
  setStyle(style?: string | object | null): this {
    if (typeof style === 'string') {
      this.element.style.cssText = style;
      return this;
    }
    this.element.removeAttribute('style');
    for (const [name, value] of Object.entries(style ?? {})) {
      writeStyle(this.element, toCssName(name), value);
    }
    return this;
  }

  getCSSStyle(): CSSStyle | null {
    return this.cssStyle;
  }

  /** Only keeps the style; those that can show it do so. */
  setCSSStyle(style?: CSSStyle | null): void {
    this.cssStyle = style ?? null;
  }

  /** The box around all that is drawn, in the coordinates inside this transform or in those of a target. */
  getDimensions(target?: Displayable | null): Rectangle {
    return this.ConvertCoordSpaceRect(this.GetSvgDimensions(), target);
  }

  GetSvgDimensions(): Rectangle {
    return getSvgDimensions(this._getBodyElem());
  }

  /** The box around what this draws itself, with its stroke. */
  GetElemDimensionsWithStroke(): Rectangle {
    return this.getDimensions();
  }

  GetDimensionsWithStroke(target?: Displayable | null): Rectangle {
    return this.ConvertCoordSpaceRect(this.GetElemDimensionsWithStroke(), target);
  }

  /** Lets go of all that others keep for this displayable. Call it for what won't be drawn again. */
  destroy(): void {
    if (this.destroyed) return;
    this.destroyed = true;
    this._release();
  }

  /** Called once in a displayable's life. */
  _release(): void {
    this.removeAllDrawEffects();
    this.setClipPath(null);
    this.setMask(null);
    this._releaseFill();
    this._releaseKeys();
  }

  static TransferAttributes(from: Element, to: Element, names: readonly string[]): void {
    transferAttributes(from, to, names);
  }

  /** Gives a kind of shape a getter and a setter for each attribute. */
  static defineProps(shapeClass: typeof Displayable, properties: Record<string, PropertyDetails>): void {
    for (const [attribute, { name = attribute, defaultValue }] of Object.entries(properties)) {
      const ending = name[0].toUpperCase() + name.slice(1);
      Object.assign(shapeClass.prototype, {
        [`get${ending}`](this: Displayable) {
          return this.GetProperty(attribute);
        },
        [`set${ending}`](this: Displayable, value: SvgValue) {
          return this.SetSvgProperty(attribute, value, defaultValue);
        },
      });
    }
  }

  /** @param getContext what a function is told of the item */
  static resolveShortDesc<C>(shortDesc: ShortDesc<C>, getContext: () => C): string | null | undefined {
    return typeof shortDesc === 'function' ? shortDesc(getContext()) : shortDesc;
  }

  /**
   * What a screen reader says of an item: its description, then its states.
   * @param states in the user's language, such as "selected"
   */
  static generateAriaLabel<C>(
    shortDesc: ShortDesc<C>,
    states?: readonly string[] | null,
    getContext?: () => C,
  ): string {
    const description = Displayable.resolveShortDesc(shortDesc, getContext as () => C);
    return [description, ...(states ?? [])].filter(Boolean).join(', ');
  }
}
