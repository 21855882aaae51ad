import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { expect, it } from 'vitest';

const run = promisify(execFile);

/** What the tools export, by the names under which applications import them. */
const EXPORTS = {
  'bundler-tools/vite-plugin': 'BundlerRequireFixupPlugin',
  'component-compiler': 'compile',
  'component-compiler/vite-plugin': 'compileComponents',
  'doc-publisher/publish': 'publish',
  'icu-l10n/Bundler': 'build',
  'icu-l10n/PatternCompiler': 'PatternCompiler',
};

it('lets Node import the tools by name', async () => {
  const script = `
    for (const [id, name] of ${JSON.stringify(Object.entries(EXPORTS))}) console.log(typeof (await import(id))[name]);
    const { compileComponents } = await import('component-compiler/vite-plugin');
    console.log((await compileComponents()).name);`;
  const { stdout } = await run(process.execPath, ['--input-type=module', '--eval', script]);
  const types = Object.keys(EXPORTS).map(() => 'function');
  expect(stdout.trim().split('\n')).toEqual([...types, 'compile-components']);
});

it('shows applications whose types are checked with their configuration of Vite no faults of its own', async () => {
  const options = [
    '--ignoreConfig',
    '--noEmit',
    '--skipLibCheck',
    '--strict',
    '--module',
    'esnext',
    '--types',
    'node',
  ];
  const check = run('npx', ['tsc', ...options, 'bundler-tools/bundler.config.ts']).catch(({ stdout }) => ({
    stdout,
  }));
  expect((await check).stdout).toBe('');
});
