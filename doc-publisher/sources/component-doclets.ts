import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path/posix';
import type { Doclet, SourcePlace } from '../../component-compiler/output/doclet';

/** Reads what the component compiler says of elements. There paths are whole, on pages they begin at a folder. */
export function parseDoclets(text: string, root: string): Doclet[] {
  const shorten = (place: SourcePlace) => ({ ...place, filename: path.relative(root, place.filename) });
  return JSON.parse(text, (key, value) => (key === 'meta' && value.filename ? shorten(value) : value));
}

/** The elements of an application, from the files that `compileComponents --apiDocDir` writes. */
export function readComponentDoclets(folder: string, root: string): Doclet[] {
  const files = readdirSync(folder).filter((file) => file.endsWith('.json'));
  return files.flatMap((file) => parseDoclets(readFileSync(path.join(folder, file), 'utf8'), root));
}
