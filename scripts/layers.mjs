// Refuses imports that point down the table of folders in ARCHITECTURE.md, and relative ones between its rows.
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { root } from './setup.mjs';

const toolkit = path.join(root, 'libs/zq');

/** The folders of the toolkit from the ground up, as the table names them. */
function readLayers() {
  const rows = readFileSync(path.join(root, 'ARCHITECTURE.md'), 'utf8').matchAll(/^\| (`[^|]+\/`) \|/gm);
  return Array.from(rows, ([, folders]) => folders.match(/[\w/-]+\//g));
}

const layers = readLayers();
const { exports } = JSON.parse(readFileSync(path.join(toolkit, 'package.json'), 'utf8'));

/** The row that a file belongs to, or nothing for files that every folder may read. */
function findLayer(file) {
  const fits = layers.flatMap((folders, height) =>
    folders.filter((folder) => file.startsWith(folder)).map((folder) => ({ folder, height })),
  );
  return fits.sort((a, b) => b.folder.length - a.folder.length)[0];
}

const SHARED = ['theme/', 'resources/'];

function findFault(file, specifier) {
  const layer = findLayer(file);
  const target = specifier.startsWith('zqs/')
    ? exports[`./${specifier.slice('zqs/'.length)}`]?.slice('./'.length)
    : specifier.startsWith('.') && path.join(path.dirname(file), specifier);
  if (!target || SHARED.some((folder) => target.startsWith(folder))) return;
  const targetLayer = findLayer(target);
  if (!targetLayer) return `stands in no folder of the table`;
  if (targetLayer.height > layer.height) return `${layer.folder} may not know ${targetLayer.folder}`;
  if (specifier.startsWith('.') && targetLayer.folder !== layer.folder) return 'goes by module id';
}

const faults = [];
for (const file of readdirSync(toolkit, { recursive: true })) {
  if (!/\.tsx?$/.test(file) || !findLayer(file) || /(^|\/)(test|bench)\//.test(file)) continue;
  const text = readFileSync(path.join(toolkit, file), 'utf8');
  for (const [, specifier] of text.matchAll(/\b(?:from|import)\s*\(?\s*'([^']+)'/g)) {
    const fault = findFault(file, specifier);
    if (fault) faults.push(`libs/zq/${file} imports ${specifier}: ${fault}`);
  }
}

if (faults.length > 0) {
  console.error(`Imports against the table of folders in ARCHITECTURE.md:\n  ${faults.join('\n  ')}`);
  process.exit(1);
}
