import { existsSync, readdirSync } from 'node:fs';
import path from 'node:path';
import { writeKey, writeLiteral } from '../component-compiler/write-literal.ts';
import type { ModuleFolder } from './vite-plugin.mjs';

export interface PageModules {
  viewModels: readonly ModuleFolder[];
  views: readonly ModuleFolder[];
}

/** What stands for view models where the options don't say. Files that only declare types are none. */
const SCRIPT = /(?<!\.d)\.[cm]?[jt]sx?$/;
const VIEW = /\.html$/;

/** The files of a folder by the name that pages ask for. */
function listFiles(
  { root, match, addExtension }: ModuleFolder,
  kind: RegExp,
): [name: string, file: string][] {
  const pattern = match === undefined ? kind : new RegExp(match);
  const getEnding = (file: string) => addExtension ?? (pattern === SCRIPT ? path.extname(file) : '');
  return readdirSync(root, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => path.join(entry.parentPath, entry.name))
    .filter((file) => pattern.test(`./${path.relative(root, file).replaceAll(path.sep, '/')}`))
    .filter((file) => file.endsWith(getEnding(file)))
    .map((file): [string, string] => {
      const name = path.relative(root, file).replaceAll(path.sep, '/');
      return [name.slice(0, name.length - getEnding(file).length), file];
    })
    .sort();
}

/** The files of the view models, which import the libraries that pages need. */
export function listViewModels({ viewModels }: PageModules): string[] {
  const folders = viewModels.filter(({ root }) => existsSync(root));
  return folders.flatMap((folder) => listFiles(folder, SCRIPT)).map(([, file]) => file);
}

function writeLoads(
  folders: readonly ModuleFolder[],
  kind: RegExp,
  writeLoad: (file: string) => string,
): string {
  const loads = folders
    .flatMap((folder) => listFiles(folder, kind))
    .map(([name, file]) => `${writeKey(name)}: () => ${writeLoad(file)},`);
  return `{\n${loads.join('\n')}\n}`;
}

/** A module that registers what the pages of an application load by name. Each becomes a file of its own. */
export function writeRegistrations({ viewModels, views }: PageModules): string {
  const writeText = (file: string) =>
    `import(${writeLiteral(`${file}?raw`)}).then((module) => module.default)`;
  return [
    "import { registerModules, registerTexts } from 'zqs/zqloader';",
    `registerModules(${writeLoads(viewModels, SCRIPT, (file) => `import(${writeLiteral(file)})`)});`,
    `registerTexts(${writeLoads(views, VIEW, writeText)});`,
  ].join('\n');
}
