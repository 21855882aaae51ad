/*
 * Runs ensureChromium() in a Node process whose environment leads to an empty file in the place of
 * a browser, and expects it to end without an error code.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { expect, it, onTestFinished } from 'vitest';

it('finds an installed browser for the tests that is not on the search path', () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'programs-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const edge = path.join(folder, 'Microsoft/Edge/Application/msedge.exe');
  mkdirSync(path.dirname(edge), { recursive: true });
  writeFileSync(edge, '');
  const script = "import('./scripts/setup.mjs').then(({ ensureChromium }) => ensureChromium());";
  // PATH names only the top of the temporary folder. The file lies three folders deeper, so a
  // search along PATH misses it.
  const env = { ...process.env, CHROMIUM_PATH: '', PATH: folder, 'PROGRAMFILES(X86)': folder };
  // Without one it ends with 1.
  expect(() => execFileSync(process.execPath, ['--eval', script], { env })).not.toThrow();
});
