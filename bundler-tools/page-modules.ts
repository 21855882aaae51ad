import { readdirSync } from 'node:fs';
import path from 'node:path';
import { writeKey, writeLiteral } from '../component-compiler/write-literal.ts';

/** Modules or views that pages ask for by name. */
export interface ModuleFolder {
  /** The folder that the names begin at. */
  root: string;
  /** The source of a regular expression for the paths of the files, which begin with "./". Default: all. */
  match?: string;
  /** What a file's name has more than the name that pages ask for, such as ".ts". */
  addExtension?: string;
}

export interface PageModules {
  viewModels: readonly ModuleFolder[];
  views: readonly ModuleFolder[];
}

/** The files of a folder by the name that pages ask for. */
function listFiles({ root, match = '.*', addExtension = '' }: ModuleFolder): [name: string, file: string][] {
  const pattern = new RegExp(match);
  return readdirSync(root, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => path.join(entry.parentPath, entry.name))
    .filter((file) => pattern.test(`./${path.relative(root, file).replaceAll(path.sep, '/')}`))
    .filter((file) => file.endsWith(addExtension))
    .map((file): [string, string] => {
      const name = path.relative(root, file).replaceAll(path.sep, '/');
      return [name.slice(0, name.length - addExtension.length), file];
    })
    .sort();
}

function writeLoads(folders: readonly ModuleFolder[], writeLoad: (file: string) => string): string {
  const loads = folders
    .flatMap(listFiles)
    .map(([name, file]) => `${writeKey(name)}: () => ${writeLoad(file)},`);
  return `{\n${loads.join('\n')}\n}`;
}

/** A module that registers what the pages of an application load by name. Each becomes a file of its own. */
export function writeRegistrations({ viewModels, views }: PageModules): string {
  const writeText = (file: string) =>
    `import(${writeLiteral(`${file}?raw`)}).then((module) => module.default)`;
  return [
    "import { registerModules, registerTexts } from 'zqs/zqloader';",
    `registerModules(${writeLoads(viewModels, (file) => `import(${writeLiteral(file)})`)});`,
    `registerTexts(${writeLoads(views, writeText)});`,
  ].join('\n');
}
