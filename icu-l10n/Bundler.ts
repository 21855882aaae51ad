import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { runnerImport } from 'vite';
import { getServingLocales } from 'zqs/zqloader';
import { writeLiteral } from '../component-compiler/write-literal';
import {
  type BundleFile,
  listTranslatedLocales,
  type MessageBundle,
  readBundleFiles,
} from './locale-folders';
import { FormatterConstants, type Hooks, wrapInModule, writeBundle } from './module-text';
import { type CompiledPattern, PatternCompiler } from './PatternCompiler';
import { type ModuleForm, transpile } from './plain-modules';

export { getBundle, isNlsDir } from './locale-folders';
export { wrapInModule } from './module-text';
export { transpile } from './plain-modules';

export interface BuildOptions {
  /** The folder of the root bundle and of the locales' folders. */
  rootDir: string;
  /** The name of the bundle's file in each of these folders, such as "app-strings.json". */
  bundleName: string;
  /** The locale of the root bundle. */
  locale: string;
  outDir: string;
  /** Writes each module in this plain form too. */
  module?: ModuleForm;
  /** Locales that get a module without having a folder. */
  additionalLocales?: string[];
  /** The path of a module that exports `Hooks`. */
  hooks?: string;
  /** Whether the modules export the bundle's type, `BundleType`. */
  exportType?: boolean;
}

/** Compiles the messages of a bundle. An error names the key. */
export function traverse(compiler: PatternCompiler, bundle: MessageBundle): Record<string, CompiledPattern> {
  const messages = Object.entries(bundle).filter(([key]) => !key.startsWith('@'));
  const compiled = messages.map(([key, pattern]) => {
    if (typeof pattern !== 'string') throw new Error(`"${key}" value must be a string`);
    try {
      return [key, compiler.compile(pattern)];
    } catch (error) {
      throw new Error(`"${key}": ${(error as Error).message}`, { cause: error });
    }
  });
  return Object.fromEntries(compiled);
}

/** The files whose messages a locale shows, nearest first. An override, which has no root file, isn't filled up. */
function findServingFiles(files: BundleFile[], locale: string): BundleFile[] {
  const own = files.filter(({ folder }) => folder === locale);
  const root = files.find(({ folder }) => folder === undefined);
  if (!root) return own;
  const near = getServingLocales(locale).flatMap((tag) => files.filter(({ folder }) => folder === tag));
  return [...new Set([...own, ...near, root])];
}

/** Compiles the messages of several files for one locale. Of those with the same key the first one counts. */
function compileFiles(files: BundleFile[], locale: string, keepFormatter: (creation: string) => string) {
  const messages: Record<string, CompiledPattern> = Object.create(null);
  for (const file of files) {
    const missing = Object.entries(file.messages).filter(([key]) => !(key in messages));
    const compiler = new PatternCompiler(locale, { textLocale: file.locale, keepFormatter });
    try {
      Object.assign(messages, traverse(compiler, Object.fromEntries(missing)));
    } catch (error) {
      throw new Error(`${file.path}: ${(error as Error).message}`, { cause: error });
    }
  }
  return messages;
}

/** Tells of parameters that the root's message lacks. Nobody gives them, so that people would read "undefined". */
function reportUnknownParameters(root: BundleFile, translations: readonly BundleFile[]): void {
  const compile = ({ locale, messages }: BundleFile) => traverse(new PatternCompiler(locale), messages);
  const known = new Map(Object.entries(compile(root)));
  for (const file of translations) {
    for (const [key, { paramTypes }] of Object.entries(compile(file))) {
      const given = known.get(key)?.paramTypes;
      const unknown = Object.keys(paramTypes).filter((name) => given && !Object.hasOwn(given, name));
      for (const name of unknown) {
        console.log(
          `${file.path}: "${key}" has the parameter "${name}", which the message of ${root.path} lacks`,
        );
      }
    }
  }
}

/** The platform's own error names no locale. */
function checkLocale(locale: string): void {
  try {
    new Intl.Locale(locale);
  } catch (error) {
    throw new Error(`"${locale}" is no locale; they are written like "de-AT"`, { cause: error });
  }
}

async function loadHooks(file?: string): Promise<Hooks> {
  if (!file) return {};
  const { module } = await runnerImport<Hooks>(path.resolve(file), { configFile: false });
  return module;
}

function writeModule(file: string, text: string): void {
  mkdirSync(path.dirname(file), { recursive: true });
  writeFileSync(file, text);
}

/** Writes the modules of one bundle: one for each locale, the root module and the list of locales. */
export async function build(options: BuildOptions): Promise<void> {
  const { rootDir, bundleName, locale: rootLocale, outDir, additionalLocales = [] } = options;
  const files = readBundleFiles(rootDir, bundleName, rootLocale);
  if (files.length === 0)
    throw new Error(`Neither ${rootDir} nor a locale's folder there holds ${bundleName}`);
  const { typeImport = {}, otherImports = '', convertor } = await loadHooks(options.hooks);
  const imports = [...Object.values(typeImport), otherImports].filter(Boolean).join('\n');

  const writeMessages = (locale: string, serving: BundleFile[]) => {
    const constants = new FormatterConstants();
    const messages = compileFiles(serving, locale, constants.keep);
    const bundle = writeBundle(messages, bundleName, convertor !== undefined);
    return wrapInModule(imports, bundle, options, convertor, String(constants));
  };

  const moduleName = `${bundleName.replace(/\.json$/, '')}.ts`;
  const root = files.find(({ folder }) => folder === undefined);
  const folders = files.flatMap(({ folder }) => folder ?? []);
  // The list of locales is one for all bundles of the folder.
  const others = root ? [...listTranslatedLocales(rootDir), ...additionalLocales] : [];
  const locales = [...new Set([...folders, ...others])].sort();
  for (const locale of [rootLocale, ...locales]) checkLocale(locale);
  const modules = new Map<string, string>();
  if (root) modules.set(path.join(outDir, moduleName), writeMessages(rootLocale, [root]));
  for (const locale of locales) {
    const text = writeMessages(locale, findServingFiles(files, locale));
    modules.set(path.join(outDir, locale, moduleName), text);
  }
  const list = path.join(outDir, 'supportedLocales.ts');
  // The list of the bundle that an override belongs to names more locales.
  if (root || !existsSync(list)) modules.set(list, `export default ${writeLiteral(locales)};\n`);

  if (root) reportUnknownParameters(root, files);
  // Only now, so that a slip in a message leaves the modules as they were.
  for (const [file, text] of modules) writeModule(file, text);
  if (options.module) transpile([...modules.keys()], options.module);
}
