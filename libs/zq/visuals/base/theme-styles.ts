import { ColorAttributeGroupHandler } from 'zqs/zqattributegrouphandler';
import { CollectionUtils, type PlainRecord } from 'zqs/zqcore-base';
import { LumoJsonPath } from './option-path';
import { type InheritedStyle, isStyleRecord, STYLE_KINDS } from './style-kinds';

/** Says which option takes a value of the theme. */
export interface StyleDefinition {
  /** The place in the options, such as "plotArea/color". */
  path: string;
  /** The name of a style property, or "TEXT", "BACKGROUND" or "ANIM_DUR". */
  property?: string;
}

/** By style class, or by several ones with blanks between them. */
export type StyleDefinitions = Record<string, StyleDefinition | StyleDefinition[]>;

/** The values of the theme's colour ramp come as a list. */
const COLOR_RAMP_CLASS = 'zq-lumo-color-ramp';

/** Fills in options from what the theme says of style classes, and reads each class only once. */
export class LumoStyleProcessor {
  readonly #cache = new Map<string, Map<string, unknown>>();

  /**
   * Writes the theme's values into the options. What the application has set stays; its style records are completed.
   * @param element the visualization, inside of which the classes are read
   */
  processStyles(element: Element, options: object, definitions: StyleDefinitions): void {
    const probes = new Map<string, Element>();
    for (const [styleClass, entries] of Object.entries(definitions)) {
      const probe = this._createStyleDivs(element, styleClass, [entries].flat());
      if (probe) probes.set(styleClass, probe);
    }
    if (probes.size > 0) this.#readProbes(element, probes, definitions);
    LumoStyleProcessor.populateOptions(options, definitions);
    for (const [styleClass, entries] of Object.entries(definitions)) {
      for (const definition of [entries].flat()) this.#writeOption(options, styleClass, definition);
    }
  }

  /** Lets a class be read anew. */
  clearCache(styleClass: string): void {
    this.#cache.delete(styleClass);
  }

  /** Makes the records that the definitions write into. */
  static populateOptions(options: object, definitions: StyleDefinitions): void {
    for (const { path, property } of Object.values(definitions).flat()) {
      const recordPath = isStyleRecord(property) ? path : path.slice(0, Math.max(path.lastIndexOf('/'), 0));
      if (!recordPath) continue;
      const names = recordPath.split('/');
      // One after the other, since null in place of a record counts as not given.
      for (const i of names.keys()) {
        new LumoJsonPath(options, names.slice(0, i + 1).join('/')).setValue({});
      }
    }
  }

  _hasUncachedProperty(styleClass: string, definitions: StyleDefinition[]): boolean {
    const values = this.#cache.get(styleClass);
    return definitions.some(({ property }) => property && !values?.has(property));
  }

  /** An element with the class, in the visualization; nothing where all is known. */
  _createStyleDivs(parent: Element, styleClass: string, definitions: StyleDefinition[]): Element | null {
    if (!this._hasUncachedProperty(styleClass, definitions)) return null;
    const probe =
      styleClass === COLOR_RAMP_CLASS
        ? ColorAttributeGroupHandler.__createAttrDiv()
        : document.createElement('div');
    if (styleClass !== COLOR_RAMP_CLASS) probe.className = styleClass;
    parent.append(probe);
    return probe;
  }

  static _resolveStyle(probe: Element, property: string, inherited: InheritedStyle): unknown {
    if (probe.childElementCount > 0) {
      return [...probe.children].map((part) => LumoStyleProcessor._resolveStyle(part, property, inherited));
    }
    const read = STYLE_KINDS.get(property);
    const value = read ? read(probe, inherited) : getComputedStyle(probe).getPropertyValue(property);
    return typeof value === 'string' && value.trim() === '' ? null : value;
  }

  /** Reads all probes in one go, since each change of the page between would have its styles worked out again. */
  #readProbes(element: Element, probes: Map<string, Element>, definitions: StyleDefinitions): void {
    const inherited = { ...pickInherited(getComputedStyle(element.parentElement ?? document.body)) };
    for (const [styleClass, probe] of probes) {
      const values = this.#cache.get(styleClass) ?? new Map<string, unknown>();
      this.#cache.set(styleClass, values);
      for (const { property } of [definitions[styleClass]].flat()) {
        if (!property || values.has(property)) continue;
        values.set(property, LumoStyleProcessor._resolveStyle(probe, property, inherited));
      }
    }
    for (const probe of probes.values()) probe.remove();
  }

  #writeOption(options: object, styleClass: string, { path, property }: StyleDefinition): void {
    const value = property && this.#cache.get(styleClass)?.get(property);
    if (value == null || value === '') return;
    const place = new LumoJsonPath(options, path);
    const current = place.getValue();
    if (!isStyleRecord(property)) place.setValue(value);
    else if (CollectionUtils.isPlainObject(current)) {
      place.setValue({ ...(value as PlainRecord), ...current }, true);
    }
  }
}

function pickInherited({ color, fontFamily, fontStyle, fontWeight }: InheritedStyle): InheritedStyle {
  return { color, fontFamily, fontStyle, fontWeight };
}
