import { DomUtils } from 'zqs/zqdomutils';
import type { LumoContext } from '../scene/rendering-context';
import {
  cssObjectToString,
  cssStringToObject,
  cssStringToObjectProperty,
  parseStyleString,
  toCssName,
  writeStyle,
} from './css-declarations';
import { setProperty } from './css-shorthands';
import { getDefaultFont } from './default-font';
import { resolveVariable } from './style-variables';

/** What a style can be made from: an inline style, a record with names of either spelling, or another style. */
export type StyleSource = string | object | null;

/** The sizes that words stand for, in pixels. */
const NAMED_FONT_SIZES = new Map([
  ['xx-small', 9],
  ['x-small', 10],
  ['small', 13],
  ['medium', 16],
  ['large', 18],
  ['x-large', 24],
  ['xx-large', 32],
]);

const TEXT_PROPERTIES = ['font-style', 'font-variant', 'font-weight', 'font-family', 'font-size'];
const BACKGROUND_PROPERTIES = ['background-color', 'border-color', 'border-width', 'border-radius'];

/** The style properties of a drawn thing, with the shorthands of boxes taken apart. */
export class CSSStyle {
  static readonly BACKGROUND = 'background';
  static readonly BACKGROUND_COLOR = 'background-color';
  static readonly BACKGROUND_IMAGE = 'background-image';
  static readonly BORDER_BOTTOM_COLOR = 'border-bottom-color';
  static readonly BORDER_BOTTOM_WIDTH = 'border-bottom-width';
  static readonly BORDER_COLOR = 'border-color';
  static readonly BORDER_LEFT_COLOR = 'border-left-color';
  static readonly BORDER_LEFT_WIDTH = 'border-left-width';
  static readonly BORDER_RADIUS = 'border-radius';
  static readonly BORDER_RIGHT_COLOR = 'border-right-color';
  static readonly BORDER_RIGHT_WIDTH = 'border-right-width';
  static readonly BORDER_STYLE = 'border-style';
  static readonly BORDER_TOP_COLOR = 'border-top-color';
  static readonly BORDER_TOP_WIDTH = 'border-top-width';
  static readonly BORDER_WIDTH = 'border-width';
  static readonly COLOR = 'color';
  static readonly MARGIN_BOTTOM = 'margin-bottom';
  static readonly MARGIN_LEFT = 'margin-left';
  static readonly MARGIN_RIGHT = 'margin-right';
  static readonly MARGIN_TOP = 'margin-top';
  static readonly PADDING_BOTTOM = 'padding-bottom';
  static readonly PADDING_LEFT = 'padding-left';
  static readonly PADDING_RIGHT = 'padding-right';
  static readonly PADDING_TOP = 'padding-top';
  static readonly WIDTH = 'width';

  static readonly NO_REPEAT = 'no-repeat';
  static readonly REPEAT = 'repeat';
  static readonly REPEAT_X = 'repeat-x';
  static readonly REPEAT_Y = 'repeat-y';

  /** The skin that the components' defaults are made for. */
  static readonly SKIN_BREVIN = 'brevin';

  #values = new Map<string, string>();
  #textKey?: string;

  constructor(style?: StyleSource) {
    this.parseInlineStyle(style);
  }

  /** The size of texts whose own can't be read. */
  static get DEFAULT_FONT_SIZE(): string {
    return getDefaultFont().size;
  }

  /** The number that a length starts with, which drawings take as pixels. */
  static toNumber(length?: string | number | null): number {
    return DomUtils.getCSSLengthAsFloat(length);
  }

  static getTimeMilliseconds(time?: string | number | null): number {
    return DomUtils.getCSSTimeUnitAsMillis(time);
  }

  /** One style of several, of which the later ones win. */
  static mergeStyles(styles: readonly (CSSStyle | null | undefined)[]): CSSStyle {
    const merged = new CSSStyle();
    for (const style of styles) merged.merge(style);
    return merged;
  }

  static cssStringToObjectProperty = cssStringToObjectProperty;
  static cssStringToObject = cssStringToObject;
  static cssObjectToString = cssObjectToString;

  /** The properties that a text's size depends on. */
  static getTextMeasurementProperties(): readonly string[] {
    return TEXT_PROPERTIES;
  }

  parseInlineStyle(style?: StyleSource): void {
    if (!style) return;
    if (style instanceof CSSStyle) {
      this.merge(style);
    } else if (typeof style === 'string') {
      parseStyleString(style, (name, value) => this.setStyle(name, value));
    } else {
      for (const [property, value] of Object.entries(style)) this.setStyle(toCssName(property), value);
    }
  }

  /** @param value nothing unsets the property */
  setStyle(name: string, value?: string | number | null): this {
    if (value == null) this.#store(name, null);
    else if (name === 'font-size') this.setFontSize(name, value);
    else setProperty(name, String(value), (part, partValue) => this.#store(part, partValue));
    return this;
  }

  getStyle(name: string): string | null {
    return this.#values.get(name) ?? null;
  }

  /** Sets a font size. What is none becomes the default one, if there is a context, that of its drawing. */
  setFontSize(name: string, value: string | number, context?: LumoContext): void {
    const size = typeof value === 'number' ? `${value}px` : resolveVariable(value.trim());
    const pixels = NAMED_FONT_SIZES.get(size);
    if (pixels) this.#store(name, `${pixels}px`);
    else if (!Number.isNaN(Number.parseFloat(size))) this.#store(name, size);
    else this.#store(name, context?.getDefaultFontSize() ?? CSSStyle.DEFAULT_FONT_SIZE);
  }

  getFontSize(): string | null {
    return this.getStyle('font-size');
  }

  getWidth(): string | null {
    return this.getStyle('width');
  }

  getHeight(): string | null {
    return this.getStyle('height');
  }

  getMaxWidth(): string | null {
    return this.getStyle('max-width');
  }

  /** @param side such as `PADDING_TOP` */
  getPadding(side: string): number {
    return CSSStyle.toNumber(this.getStyle(side) ?? this.getStyle('padding'));
  }

  /** The width of the border, or of its first side that has one. */
  getBorderWidth(): number {
    const names = ['border-width', 'border-top-width', 'border-right-width', 'border-bottom-width'];
    const name = names.find((candidate) => this.#values.has(candidate)) ?? 'border-left-width';
    return CSSStyle.toNumber(this.getStyle(name));
  }

  getBorderRadius(): number {
    return CSSStyle.toNumber(this.getStyle('border-radius'));
  }

  /** Lays another style over this one. */
  merge(style?: CSSStyle | null): this {
    // A padding for all sides must also unset those of single ones, which plain copying would leave.
    if (style) for (const [name, value] of style.#values) this.setStyle(name, value);
    return this;
  }

  /** Takes from another style what this one lacks. */
  mergeUnder(style?: CSSStyle | null): this {
    if (style) this.#values = style.clone().merge(this).#values;
    this.#textKey = undefined;
    return this;
  }

  clone(): CSSStyle {
    const copy = new CSSStyle();
    copy.#values = new Map(this.#values);
    return copy;
  }

  /** A key that styles share in which texts have the same size. */
  hashCodeForTextMeasurement(): string {
    this.#textKey ??= TEXT_PROPERTIES.map((name) => this.#values.get(name) ?? '').join('');
    return this.#textKey;
  }

  applyStylesToElement(element: HTMLElement | SVGElement): void {
    for (const [name, value] of this.#values) writeStyle(element, name, value);
  }

  /** Whether a text in this style stands on a ground of its own. */
  hasBackgroundStyles(): boolean {
    return BACKGROUND_PROPERTIES.some((name) => this.#values.has(name));
  }

  #store(name: string, value: string | null): void {
    if (value === null) this.#values.delete(name);
    else this.#values.set(name, value);
    this.#textKey = undefined;
  }
}
