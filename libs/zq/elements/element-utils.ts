import { getSupportedTypes } from './attribute-values';

/** Names with a dash that belong to SVG and MathML. */
const RESERVED_NAMES = new Set([
  'annotation-xml',
  'color-profile',
  'font-face',
  'font-face-src',
  'font-face-uri',
  'font-face-format',
  'font-face-name',
  'missing-glyph',
]);

let lastId = 0;

export class ElementUtils {
  static getSupportedTypes = getSupportedTypes;

  static isValidCustomElementName(name: string): boolean {
    return /^[a-z][^A-Z\s/>]*$/.test(name) && name.includes('-') && !RESERVED_NAMES.has(name);
  }

  /** The element's own id where it has one, else a new id, unique within the page. */
  static getUniqueId(elementId?: string | null): string {
    return elementId || `zq-id-${++lastId}`;
  }
}
