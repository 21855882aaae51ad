import zq, { registerLegacyNamespaceProp } from './zqcore-base';
import { Logger } from './zqlogger';

export interface ThemeRecord {
  /** The theme's behaviour family, "brevin" or "tamsel". */
  behavior: string;
  /** The toolkit release that the style sheet was built for. */
  torvikReleaseVersion: string;
}

const records = new Map<string, unknown>();
const variables = new Map<string, string>();
let versionVerified = false;

function readFontFamily(markerClass: string): string {
  const marker = document.createElement('meta');
  marker.className = markerClass;
  document.head.append(marker);
  try {
    return getComputedStyle(marker).fontFamily;
  } finally {
    marker.remove();
  }
}

/** Reads what the theme's style sheet tells the components. */
export class ThemeUtils {
  /**
   * The record that the style sheet attaches to a marker class. It stands in the class's font family, as a
   * quoted family name that holds JSON: `font-family: '{"behavior":"brevin"}'`.
   */
  static parseJSONFromFontFamily<T = Record<string, unknown>>(markerClass: string): T | null {
    if (records.has(markerClass)) return records.get(markerClass) as T;
    const family = readFontFamily(markerClass);
    if (!/^["']\{/.test(family)) return null;
    const record = JSON.parse(family.slice(1, -1).replace(/\\(.)/g, '$1'));
    records.set(markerClass, record);
    return record;
  }

  /** The values of style variables such as "--zq-space-4", each read from the page once. */
  static getCachedCSSVarValues(names: string[]): string[] {
    const unread = names.filter((name) => !variables.has(name));
    if (unread.length > 0) {
      const style = getComputedStyle(document.documentElement);
      for (const name of unread) variables.set(name, style.getPropertyValue(name).trim());
    }
    return names.map((name) => variables.get(name) as string);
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
      return ThemeUtils.parseJSONFromFontFamily<ThemeRecord>('zq-theme-json')?.torvikReleaseVersion ?? '';
    } catch {
      return '';
    }
  }
}

registerLegacyNamespaceProp('ThemeUtils', ThemeUtils);
