import { readFileSync } from 'node:fs';
import path from 'node:path/posix';

/** A module that applications can import. */
export interface PublicModule {
  id: string;
  file: string;
}

/** The modules that a package names in its exports, without those that only declare types. */
export function listModules(packageFolder: string): PublicModule[] {
  const file = path.join(packageFolder, 'package.json');
  const { name, exports = {} } = JSON.parse(readFileSync(file, 'utf8')) as {
    name: string;
    exports?: Record<string, string>;
  };
  return Object.entries(exports)
    .filter(([, target]) => /(?<!\.d)\.tsx?$/.test(target))
    .map(([id, target]) => ({ id: path.posix.join(name, id), file: path.join(packageFolder, target) }));
}

const RELATIVE_IMPORT = /\b(?:from|import)\s*\(?\s*'(\.[^']*)'/g;

function resolveImport(from: string, target: string): string[] {
  const base = path.join(path.dirname(from), target);
  return /\.\w+$/.test(target) ? [base] : [`${base}.ts`, `${base}.tsx`];
}

function readImports(file: string): string[] {
  try {
    const imports = [...readFileSync(file, 'utf8').matchAll(RELATIVE_IMPORT)];
    return imports.flatMap(([, target]) => resolveImport(file, target));
  } catch {
    return [];
  }
}

/** The module that brings each file: the file itself where it has an id, else the nearest that imports it. */
export function findOwners(modules: readonly PublicModule[]): Map<string, string> {
  const owners = new Map<string, string>();
  for (const { id, file } of modules) if (!owners.has(file)) owners.set(file, id);
  let files = [...owners.keys()];
  while (files.length > 0) {
    const next: string[] = [];
    for (const file of files) {
      for (const target of readImports(file)) {
        if (owners.has(target)) continue;
        owners.set(target, owners.get(file) as string);
        next.push(target);
      }
    }
    files = next;
  }
  return owners;
}
