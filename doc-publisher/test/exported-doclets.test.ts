/*
 * Describes a small project in a temporary folder and checks that the folder leaves no trace in
 * names and types. The project has a capital and an umlaut in its path, and one module that hands
 * on a class and a whole namespace.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { SourceProgram } from '../../component-compiler/analysis/source-program';
import { ExportedDoclets } from '../sources/exported-doclets';

// Vitest lifts this above the imports, so SourceProgram already gets the substitute.
vi.mock(
  'typescript/sync',
  async () => (await import('../../component-compiler/test/without-capitals')).default,
);

it('describes the same wherever the project lies', () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'project-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const root = path.join(folder, 'Jörg').replaceAll(path.sep, '/');
  mkdirSync(root);
  const write = (file: string, text: string) => writeFileSync(path.join(root, file), text);
  write('tsconfig.json', '{}');
  write('Tank.ts', 'export class Tank { level = 5 }');
  write(
    'plant.ts',
    "import * as tanks from './Tank';\nexport { Tank } from './Tank';\nexport const all = tanks;",
  );
  const sources = new SourceProgram(`${root}/tsconfig.json`);
  onTestFinished(() => sources.close());
  const file = `${root}/plant.ts`;
  sources.load([file]);
  const doclets = new ExportedDoclets(sources, root).describe([{ id: 'plant', file }]);
  // The type of all names the module as Tank, relative to the root, not by its full path.
  expect(doclets.map(({ longname, type }) => [longname, type?.names])).toEqual([
    ['module:plant', undefined],
    ['plant.Tank', undefined],
    ['plant.Tank#level', ['number']],
    ['module:plant.all', ['typeof import("Tank")']],
  ]);
});
