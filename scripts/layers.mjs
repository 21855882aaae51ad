// Refuses imports that point down the table of folders in ARCHITECTURE.md, and relative ones between its rows.
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path/posix';
import { root } from './setup.mjs';

const toolkit = path.join(root, 'libs/zq');
/** The component pack stands among the toolkit's folders, though in a package of its own. */
const PACK = 'vdom-pack/';

/** The folders from the ground up, as the table names them. */
function readLayers() {
  const rows = readFileSync(path.join(root, 'ARCHITECTURE.md'), 'utf8').matchAll(/^\| (`[^|]+\/`) \|/gm);
  return Array.from(rows, ([, folders]) => folders.match(/[\w/-]+\//g));
}

const layers = readLayers();

/** The file of each module id of a package. */
function readExports(folder, prefix = '') {
  const { name, exports } = JSON.parse(readFileSync(path.join(folder, 'package.json'), 'utf8'));
  return Object.entries(exports).map(([id, file]) => [path.join(name, id), path.join(prefix, file)]);
}

const modules = new Map([...readExports(toolkit), ...readExports(path.join(root, PACK), PACK)]);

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
  const target = specifier.startsWith('.')
    ? path.join(path.dirname(file), specifier)
    : modules.get(specifier);
  if (!target || SHARED.some((folder) => target.startsWith(folder))) return;
  const targetLayer = findLayer(target);
  if (!targetLayer) return `stands in no folder of the table`;
  if (targetLayer.height > layer.height) return `${layer.folder} may not know ${targetLayer.folder}`;
  if (specifier.startsWith('.') && targetLayer.folder !== layer.folder) return 'goes by module id';
}

/** The source files below a folder, named as the table does. */
function listFiles(folder, prefix = '') {
  return readdirSync(folder, { recursive: true })
    .map((file) => file.replaceAll('\\', '/'))
    .map((file) => ({ name: path.join(prefix, file), file: path.join(folder, file) }))
    .filter(({ name }) => /\.tsx?$/.test(name) && findLayer(name) && !/(^|\/)(test|bench)\//.test(name));
}

const faults = [];
for (const { name, file } of [...listFiles(toolkit), ...listFiles(path.join(root, PACK), PACK)]) {
  const text = readFileSync(file, 'utf8');
  for (const [, specifier] of text.matchAll(/\b(?:from|import)\s*\(?\s*'([^']+)'/g)) {
    const fault = findFault(name, specifier);
    if (fault) faults.push(`${path.relative(root, file)} imports ${specifier}: ${fault}`);
  }
}

if (faults.length > 0) {
  console.error(`Imports against the table of folders in ARCHITECTURE.md:\n  ${faults.join('\n  ')}`);
  process.exit(1);
}
