/*
 * Starts a Vite server with the plug-in and edits a file that holds only a type, to see the
 * component's metadata follow each edit.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { createServer } from 'vite';
import { expect, it, onTestFinished } from 'vitest';
import { compileComponents } from '../vite-plugin';

it('has the element know a type again that was half typed for a moment', async () => {
  const folder = mkdtempSync(path.join(import.meta.dirname, '../../node_modules/.served-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const write = (file: string, text: string) => writeFileSync(path.join(folder, file), text);
  write('size.ts', 'export type Size = number;');
  write(
    'lamp.ts',
    `import { customElement } from 'zqs/zqvcomponent';
     import type { Size } from './size';
     customElement('plant-lamp')(({ size }: { size?: Size }) => size);`,
  );
  const server = await createServer({
    root: folder,
    configFile: false,
    logLevel: 'silent',
    plugins: [compileComponents()],
    server: { middlewareMode: true, ws: false },
    optimizeDeps: { noDiscovery: true },
  });
  // These hooks run in reverse order, so the server closes before its folder is removed.
  onTestFinished(() => server.close());
  const load = async () => (await server.transformRequest('/lamp.ts'))?.code;
  // In the middle step size.ts no longer exports Size and the property falls back to "any". The
  // last step passes only if the change of size.ts still reaches lamp.ts.
  for (const [text, type] of [
    ['export type Size = number;', '"number"'],
    ['export type Si', '"any"'],
    ['export type Size = number;', '"number"'],
  ]) {
    write('size.ts', text);
    // Reported by hand, so that the test doesn't depend on the file system's own events.
    server.watcher.emit('change', path.join(folder, 'size.ts'));
    // The change is handled asynchronously, so the first loads may still give the old metadata.
    await expect.poll(load, { timeout: 50_000 }).toMatch(new RegExp(`"size": ?\\{\\s*"type": ?${type}`));
  }
});
