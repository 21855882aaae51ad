import { existsSync, readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

/** The messages of one file: patterns by key. Keys that begin with "@" hold notes for translators. */
export type MessageBundle = Record<string, unknown>;

/** One file of a bundle. The one in the root folder has no folder. */
export interface BundleFile {
  folder?: string;
  /** The locale whose language its messages are in. */
  locale: string;
  path: string;
  messages: MessageBundle;
}

/** Whether an entry of the root folder is named as a locale's folder, such as "de", "EN" or "zh-Hant". */
export function isNlsDir(name: string): boolean {
  return /^([a-zA-Z]{2,3}|[a-z]{2,3}-.+)$/.test(name) && !/\.\w+$/.test(name);
}

/** A misnamed folder, such as "de_AT". Its translations are read, too, so that the build refuses the name. */
const MISNAMED = /^[a-z]{2,3}(_([A-Z][a-z]{3}|[A-Z]{2}|\d{3}))+$/;

/** The parsed bundle, or nothing where there is no such file. */
export function getBundle(file: string): MessageBundle | undefined {
  if (!existsSync(file)) return undefined;
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch (error) {
    throw new Error(`${file}: ${(error as Error).message}`, { cause: error });
  }
}

function readFile(rootDir: string, bundleName: string, locale: string, folder?: string): BundleFile[] {
  const file = path.join(rootDir, folder ?? '', bundleName);
  const messages = getBundle(file);
  return messages ? [{ folder, locale, path: file, messages }] : [];
}

/** All files of a bundle: the root file first where there is one, then those of the locales by name. */
export function readBundleFiles(rootDir: string, bundleName: string, rootLocale: string): BundleFile[] {
  const names = readdirSync(rootDir).sort();
  const folders = names.filter((name) => isNlsDir(name) || MISNAMED.test(name));
  return [
    ...readFile(rootDir, bundleName, rootLocale),
    ...folders.flatMap((folder) => readFile(rootDir, bundleName, folder, folder)),
  ];
}

/** The locales whose folders hold a translation of any bundle with a root file. */
export function listTranslatedLocales(rootDir: string): string[] {
  const names = readdirSync(rootDir);
  const bundles = names.filter((name) => name.endsWith('.json'));
  return names.filter(
    (folder) => isNlsDir(folder) && bundles.some((name) => existsSync(path.join(rootDir, folder, name))),
  );
}
