/*
 * Builds a small source tree in a temporary folder, runs a copy of scripts/layers.mjs there in a
 * Node process of its own, and compares the complaints on its error stream with the expected ones.
 */
import { execFile } from 'node:child_process';
import { copyFileSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { promisify } from 'node:util';
import { expect, it, onTestFinished } from 'vitest';

it('refuses imports that point down the table of folders, and relative ones between its rows', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'layers-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // The rows of the table give the order: core/, vdom-pack/, widget/. A folder may import from
  // rows above its own, so vdom-pack/list.ts may have zqs/zqdom, which lies in core/, but not
  // zqs/zqmenu from widget/. The import in core/test/ and the relative one within core/dom/ are
  // there to draw no complaint.
  const files = {
    'ARCHITECTURE.md': '| `core/` | the ground |\n| `vdom-pack/` | the pack |\n| `widget/` | widgets |\n',
    'libs/zq/package.json':
      '{ "name": "zqs", "exports": { "./zqdom": "./core/dom/dom.ts", "./zqmenu": "./widget/menu.ts" } }',
    'libs/zq/core/dom/dom.ts': "import 'zqs/zqmenu';\nimport './nodes';",
    'libs/zq/core/test/dom.test.ts': "import 'zqs/zqmenu';",
    'libs/zq/widget/menu.ts': "import 'zqs/zqdom';\nimport '../core/dom/nodes';",
    'vdom-pack/package.json': '{ "name": "pack", "exports": { "./list": "./list.ts" } }',
    'vdom-pack/list.ts': "import 'zqs/zqdom';\nimport 'zqs/zqmenu';",
  };
  for (const [name, text] of Object.entries(files)) {
    mkdirSync(path.dirname(path.join(folder, name)), { recursive: true });
    writeFileSync(path.join(folder, name), text);
  }
  mkdirSync(path.join(folder, 'scripts'));
  for (const name of ['layers.mjs', 'setup.mjs'])
    copyFileSync(path.resolve('scripts', name), path.join(folder, 'scripts', name));
  // The process starts in the working directory of the tests, so only the path of the script leads
  // to the temporary tree.
  const check = promisify(execFile)(process.execPath, [path.join(folder, 'scripts/layers.mjs')]);
  const { stderr } = await check.catch((error) => error);
  // The first line is dropped and the order of the others doesn't matter.
  expect(stderr.trim().split('\n').slice(1).sort()).toEqual([
    '  libs/zq/core/dom/dom.ts imports zqs/zqmenu: core/ may not know widget/',
    '  libs/zq/widget/menu.ts imports ../core/dom/nodes: goes by module id',
    '  vdom-pack/list.ts imports zqs/zqmenu: vdom-pack/ may not know widget/',
  ]);
});
