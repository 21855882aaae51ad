import { Assert } from '../base/assert';
import { registerLegacyNamespaceProp } from '../base/zqcore-base';
import { Config } from './zqconfig';
import type { Bundle } from './zqloader';

/** Named values, or positional ones for patterns with "{0}". */
export type TextParameters = Record<string, unknown> | readonly unknown[];

/** The toolkit's texts in the current locale. */
export class Translations {
  /** The text under a dotted key with its parameters filled in; the key itself when there is none. */
  static getTranslatedString(key: string, parameters?: TextParameters): string {
    const text = Translations._getResourceString(key);
    return typeof text === 'string' ? Translations.applyParameters(text, parameters) : key;
  }

  /** Replaces each "{name}" by the parameter of that name. Places without a parameter stay as they are. */
  static applyParameters(pattern: string, parameters?: TextParameters | null): string {
    if (!parameters) return pattern;
    const values = parameters as Record<string, unknown>;
    // One pass with a function: what a value holds is never read as a place or a replacement pattern.
    return pattern.replace(/\{([^{}]+)\}/g, (place, name: string) =>
      Object.hasOwn(values, name) && values[name] != null ? String(values[name]) : place,
    );
  }

  /** A copy of a component's section, which the caller may change. */
  static getComponentTranslations(section: string): Record<string, unknown> {
    return { ...(Translations._getBundle()[section] as Bundle | undefined) };
  }

  static _getResourceString(key?: string): unknown {
    const bundle = Translations._getBundle();
    Assert.assertObject(bundle);
    let value: unknown = bundle;
    for (const part of key ? key.split('.') : []) {
      value = Object.hasOwn(Object(value), part) ? (value as Bundle)[part] : null;
    }
    return value ?? null;
  }

  static _getBundle(): Bundle {
    return Config._getTranslationBundle();
  }
}

registerLegacyNamespaceProp('Translations', Translations);
