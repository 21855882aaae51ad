import zq, { registerLegacyNamespaceProp } from '../base/zqcore-base';
import { Logger } from '../base/zqlogger';

export interface ThemeRecord {
  /**
   * How components behave where themes differ: "brevin", as this project's theme, or "tamsel". There a click on something
   * selected leaves it selected, drawings have thinner borders, and dialogs on phones are sheets.
   */
  behavior: string;
  /** The toolkit release that the style sheet was built for. */
  torvikReleaseVersion: string;
}

/** The records as JSON, by their marker class. */
const records = new Map<string, string>();
const variables = new Map<string, string>();
let versionVerified = false;

/** The JSON in the font family of a marker class; "null" when there is none. */
function readRecord(markerClass: string): string {
  const marker = document.createElement('meta');
  marker.className = markerClass;
  document.head.append(marker);
  const { fontFamily } = getComputedStyle(marker);
  marker.remove();
  return /^["']\{/.test(fontFamily) ? fontFamily.slice(1, -1).replace(/\\(.)/g, '$1') : 'null';
}

function readVariable(name: string): string {
  const value = getComputedStyle(document.documentElement).getPropertyValue(name).trim();
  if (value || hasAllStyles()) variables.set(name, value);
  return value;
}

/** Until the page has loaded, its style sheet may still come. */
function hasAllStyles(): boolean {
  return document.readyState === 'complete';
}

/** Reads what the theme's style sheet tells the components. */
export class ThemeUtils {
  /**
   * The record that the style sheet attaches to a marker class, which the caller may change. It stands in the class's
   * font family, as a quoted family name that holds JSON: `font-family: '{"behavior":"brevin"}'`.
   */
  static parseJSONFromFontFamily<T = Record<string, unknown>>(markerClass: string): T | null {
    let record = records.get(markerClass);
    if (record === undefined) {
      record = readRecord(markerClass);
      if (record !== 'null' || hasAllStyles()) records.set(markerClass, record);
    }
    return JSON.parse(record);
  }

  /** The theme's behaviour. An empty text where the page has no theme. */
  static getBehavior(): string {
    return ThemeUtils.parseJSONFromFontFamily<ThemeRecord>('zq-theme-json')?.behavior ?? '';
  }

  /** The values of style variables such as "--zq-space-4", each read from the page once. */
  static getCachedCSSVarValues(names: string[]): string[] {
    return names.map((name) => variables.get(name) ?? readVariable(name));
  }

  /** Once per page, reports a style sheet that was built for another release of the toolkit. */
  static verifyThemeVersion(): void {
    if (versionVerified) return;
    versionVerified = true;
    if (!globalThis.window) return;

    const [major, minor, patch] = zq.version.split('.');
    const [themeMajor, themeMinor, themePatch] = ThemeUtils._getThemeRelease().replace(/^v/, '').split('.');
    const message =
      `Your CSS file is incompatible with this version of Torvik (${zq.version}).\n` +
      "  Please see the Migration section of the Developer's Guide for how to update it.\n      ";
    if (major !== themeMajor || minor !== themeMinor) Logger.error(message);
    else if (patch !== themePatch) Logger.warn(message);
  }

  static _getThemeRelease(): string {
    try {
      const theme = ThemeUtils.parseJSONFromFontFamily<ThemeRecord>('zq-theme-json');
      return String(theme?.torvikReleaseVersion ?? '');
    } catch {
      return '';
    }
  }
}

registerLegacyNamespaceProp('ThemeUtils', ThemeUtils);
