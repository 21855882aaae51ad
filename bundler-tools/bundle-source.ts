import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { parseSync, runnerImport } from 'vite';
import { CollectionUtils } from 'zqs/zqcore-base';
import { getServingLocales } from 'zqs/zqloader';
import { writeKey, writeLiteral } from '../component-compiler/write-literal';
import { _getLocaleParts } from './locale-parts';

/** The source of a function as an expression. That of a method is only one inside a record. */
function writeFunction(value: Function): string {
  const source = String(value);
  const isExpression = parseSync('function.js', `(${source})`).errors.length === 0;
  return isExpression ? source : `Object.values({${source}})[0]`;
}

/** The source text of a bundle. Functions keep theirs, so they can only use what they are given. */
export function _stringifyWithFunctions(value: unknown): string {
  if (typeof value === 'function') return writeFunction(value);
  if (Array.isArray(value)) return `[${value.map(_stringifyWithFunctions).join(',')}]`;
  if (typeof value !== 'object' || value === null) return writeLiteral(value);
  const members = Object.entries(value).map(
    ([key, member]) => `${writeKey(key)}:${_stringifyWithFunctions(member)}`,
  );
  return `{${members.join(',')}}`;
}

async function readBundle(file: string, mayRead: (file: string) => boolean): Promise<object> {
  if (!mayRead(file)) throw new Error(`${file} stands outside of the folders that "server.fs.allow" names`);
  if (file.endsWith('.json')) return JSON.parse(readFileSync(file, 'utf8'));
  const { module } = await runnerImport<{ default: object }>(file, { configFile: false });
  return module.default;
}

/** A bundle's own file may list its locales, and hold its texts under "root" or leave them to the folder "root". */
function getOwnTexts(bundle: { root?: unknown }): unknown {
  // A text of that name is one like the others.
  return bundle.root === undefined || typeof bundle.root === 'string' ? bundle : bundle.root;
}

export interface BundleSource {
  text: string;
  files: string[];
}

/**
 * The module of a translation bundle for one locale. What the locale lacks comes from its language, then from the
 * bundle's own texts.
 * @param bundle the path of the bundle without an ending, such as "/app/nls/messages"; the texts of locales stand beside
 * it in folders of their own, such as "/app/nls/de/messages.json", and may do so in the folder "root"
 * @param mayRead whether a file is one that Vite may load
 */
export async function loadBundleSource(
  bundle: string,
  locale: string,
  mayRead: (file: string) => boolean,
): Promise<BundleSource> {
  const [folder, name] = [path.dirname(bundle), path.basename(bundle)];
  const locales = getServingLocales(_getLocaleParts(locale).join('-')).toReversed();
  const findFiles = (place: string) =>
    ['.json', '.ts', '.js'].map((ending) => path.join(folder, place, name + ending)).filter(existsSync);
  const ownFiles = findFiles('');
  const localeFiles = ['root', ...locales].flatMap(findFiles);
  const files = [...ownFiles, ...localeFiles];
  if (files.length === 0) throw new Error(`There is no translation bundle ${bundle}`);
  const readAll = (list: string[]) => Promise.all(list.map((file) => readBundle(file, mayRead)));
  const ownTexts = (await readAll(ownFiles)).map(getOwnTexts);
  const merged = CollectionUtils.mergeDeep({}, ...ownTexts, ...(await readAll(localeFiles)));
  return { text: `export default ${_stringifyWithFunctions(merged)};`, files };
}
