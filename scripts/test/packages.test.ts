/*
 * Checks the tools and libraries from the side of those who import them. The first two tests start
 * Node processes, one to import the tools by name and one to run the TypeScript compiler on a
 * configuration. The last uses the compiler's API within the test, with a program for each file
 * that names elements.
 */
import { execFile } from 'node:child_process';
import { readFileSync } from 'node:fs';
import path from 'node:path';
import { promisify } from 'node:util';
import { API } from 'typescript/sync';
import { expect, it, onTestFinished } from 'vitest';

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
  // JSON turns the pairs of EXPORTS into an array literal inside the script. It prints a line for
  // each pair, then the name of the plugin that compileComponents() makes. An export that is
  // missing gives "undefined" instead of "function".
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
  const compiler = 'node_modules/typescript/bin/tsc';
  // The compiler writes faults to its standard output and ends with an error code, which rejects
  // the promise. Keeping the output lets a failing test show the messages.
  const check = run(process.execPath, [compiler, ...options, 'bundler-tools/bundler.config.ts']).catch(
    ({ stdout }) => ({ stdout }),
  );
  expect((await check).stdout).toBe('');
});

it('brings the types of the elements that a module names, also where a page imports that module alone', () => {
  const api = new API({ cwd: process.cwd() });
  onTestFinished(() => api.close());
  const { fileNames, options } = api.parseConfigFile(path.resolve('tsconfig.json'));
  // The quoted name has to be on the same line as the call, as in closest('zq-menu'). With the "m"
  // flag a tag also counts when its line ends right after the name.
  const namesElements = /(querySelector|closest|createElement|TagNameMap).*'zq-|<zq-[a-z-]+( |\/|>|$)/m;
  // Whatever else a page imports only adds types. So each file has to do with those that it imports itself.
  const files = fileNames.filter(
    (file) =>
      /\/(libs|vdom-pack)\/(?!.*\/(test|bench)\/)/.test(file) &&
      namesElements.test(readFileSync(file, 'utf8')),
  );
  // Each program has a single root file, so types that another file brings in can't hide a missing
  // import.
  const { operation } = api.createSnapshot({
    createPrograms: files.map((file) => ({ rootFiles: [file], compilerOptions: options })),
  });
  const faults = operation.createdPrograms.flatMap((program, index) =>
    program.getSemanticDiagnostics(files[index]).map(({ fileName, text }) => `${fileName}: ${text}`),
  );
  // With no files there would be no faults either, and the test would pass without checking
  // anything.
  expect(files).not.toEqual([]);
  expect(faults).toEqual([]);
});
