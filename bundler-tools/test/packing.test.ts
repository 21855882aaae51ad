/*
 * Runs the bundler's plug-in and its helpers against small applications that each test writes to
 * disk. Some tests build such an application for Node and import the result, so they check what
 * the packed code does rather than how it reads. Others ask a development server for modules,
 * where the order of requests matters because the plug-in remembers which bundles have been
 * imported. The rest call the helpers directly and compare text. Folders and servers are given up
 * when the test that made them finishes.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { build, createServer, normalizePath, type ViteDevServer } from 'vite';
import { expect, it, onTestFinished } from 'vitest';
import { _stringifyWithFunctions } from '../bundle-source';
import { _getLocaleParts } from '../locale-parts';
import { fixMarks } from '../marks';
import { BundlerRequireFixupPlugin } from '../vite-plugin';
import type { PackingOptions } from '../vite-plugin.mjs';

/**
 * Keys are paths relative to the new folder, whose random ending keeps tests apart.
 */
function makeFolder(files: Record<string, string>): string {
  // In the project, so that the application finds the toolkit.
  const folder = mkdtempSync(path.resolve(import.meta.dirname, '../../node_modules/.packed-'));
  // Registered before anything is written, so that the folder also goes when writing a file fails.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  for (const [name, text] of Object.entries(files)) {
    // Names such as "nls/root/texts.js" need their parent folders first; with `recursive`, one
    // that exists already is no error.
    mkdirSync(path.dirname(path.join(folder, name)), { recursive: true });
    writeFileSync(path.join(folder, name), text);
  }
  return folder;
}

/** Packs an application of these files, which pages are among, and gives what its `main.js` exports. */
async function pack(files: Record<string, string>, options: PackingOptions = {}) {
  const folder = makeFolder(files);
  // The given options come after `root` and can replace it. `noExternal` has the toolkit packed
  // too, instead of leaving its imports to Node.
  await build({
    root: folder,
    configFile: false,
    logLevel: 'error',
    plugins: [BundlerRequireFixupPlugin({ root: path.join(folder, 'pages'), ...options })],
    build: { ssr: 'main.js', outDir: 'packed' },
    ssr: { noExternal: ['zqs'] },
  });
  // Each call has a folder of its own, so Node can't answer with a module that it cached for an
  // earlier build.
  return import(/* @vite-ignore */ path.join(folder, 'packed/main.js'));
}

// Texts merge from "root" to the locale, here found in the folder "nb": "Hei" replaces "Hello",
// while "bye" stays as "root" has it.
it('loads by name what is packed, and says what cannot work', async () => {
  const { later, switchTheme, texts } = await pack(
    {
      'main.js': `
        import texts from 'zqL10n!./nls/texts';
        export { texts };
        export const later = __getRequirePromise('./later.js');
        export function switchTheme(name) {
          return /* zqBundlerError: "Themes can't be \\"switched\\"." */ load(name).then(show);
        }`,
      'later.js': 'export default "later";',
      'nls/texts.json': '{ "root": true, "no": true }',
      'nls/root/texts.js':
        'export default { hello: "Hello", bye: "Bye", greet(name) { return this.hello + name; } };',
      'nls/nb/texts.json': '{ "hello": "Hei", "root": "Rot" }',
    },
    { locale: 'no' },
  );
  expect(await later).toBe('later');
  // Neither `load` nor `show` exists, so this message can come only from the error that replaces
  // the whole chained call.
  expect(() => switchTheme('dark')).toThrow('Themes can\'t be "switched".');
  // `greet` reads `this.hello` from the merged record, hence "Hei". The text named "root" must
  // survive as an ordinary text.
  expect([texts.greet(' Ada'), texts.bye, texts.root]).toEqual(['Hei Ada', 'Bye', 'Rot']);
});

// The pattern is tested against paths such as "./home/home.js" and allows exactly one folder,
// which leaves out "./home/test/home.js". It also fits "./home/home.html", but `addExtension`
// drops that from the view models and cuts ".js" off the names.
it('registers the pages that the options name', async () => {
  const { loadModule } = await pack(
    {
      'main.js': `import 'virtual:page-modules'; export { loadModule } from 'zqs/zqloader';`,
      'pages/home/home.js': 'export default class Home {}',
      'pages/home/home.html': '<h1>Home</h1>',
      'pages/home/test/home.js': 'throw new Error("Not for pages");',
    },
    { viewModel: { match: '^./[^/]+/[^/]+$', addExtension: '.js' }, view: { match: '\\.html$' } },
  );
  expect((await loadModule('home/home')).default.name).toBe('Home');
  expect(await loadModule('text!home/home.html')).toBe('<h1>Home</h1>');
  await expect(loadModule('home/test/home')).rejects.toThrow('No module is registered');
});

it('registers all scripts and views below the folder where the options say no more', async () => {
  const { loadModule, elements } = await pack(
    {
      'main.js': `
        import 'virtual:page-modules';
        import elements from 'zqL10n!zqtranslations/nls/localeElements';
        export { elements };
        export { loadModule } from 'zqs/zqloader';`,
      'pages/home/home.ts': 'export default class Home {}',
      'pages/home/types.d.ts': 'export interface Home {}',
      'pages/home/home.html': '<h1>Home</h1>',
    },
    { locale: 'de' },
  );
  expect((await loadModule('./home/home')).default.name).toBe('Home');
  expect(await loadModule('text!./home/home.html')).toBe('<h1>Home</h1>');
  // This is the name that the declaration file would get if it counted as a script, with just
  // ".ts" cut off.
  await expect(loadModule('home/types.d')).rejects.toThrow('No module is registered');
  expect(JSON.stringify(elements)).toContain('Dienstag');
});

/** A development server that gives pages only what lies in its folder. */
async function serve(root: string, options?: PackingOptions): Promise<ViteDevServer> {
  // Middleware mode opens no port of its own, so the tests call the server's methods directly.
  const server = await createServer({
    root,
    configFile: false,
    logLevel: 'silent',
    plugins: [BundlerRequireFixupPlugin(options)],
    server: { middlewareMode: true, ws: false, fs: { allow: [root] } },
    optimizeDeps: { noDiscovery: true },
  });
  onTestFinished(() => server.close());
  return server;
}

it('keeps files from pages that ask the development server for them as bundles', async () => {
  const folder = makeFolder({
    'app/main.js': "import 'zqL10n!./texts'; import 'zqL10n!../secret';",
    'app/texts.json': '{}',
    'secret.json': '{ "key": 5 }',
  });
  const server = await serve(path.join(folder, 'app'));
  // By default this asks with the id that the plug-in gives a resolved bundle; an empty mark asks
  // with the id as a module would write it.
  const ask = (name: string, mark = '\0') =>
    server.transformRequest(`${mark}zqL10n!${normalizePath(path.join(folder, name))}`);
  await expect(ask('app/texts')).rejects.toThrow('Failed to load');
  await expect(ask('app/texts', '')).rejects.toThrow('Failed to load');
  // Transforming the module resolves its two imports, which makes both bundles known to the
  // plug-in. The same request that failed above now succeeds, whereas "secret" gets as far as the
  // folder check and fails there.
  await server.transformRequest('/main.js');
  expect((await ask('app/texts'))?.code).toContain('export default {}');
  await expect(ask('secret')).rejects.toThrow('server.fs.allow');
});

it('has the development server give pages the texts that they import, and new pages', async () => {
  const folder = makeFolder({
    'main.js': "import 'zqL10n!./nls/texts'; import 'virtual:page-modules';",
    'nls/texts.json': '{ "hello": "Hello" }',
    'pages/home.js': 'export default class Home {}',
  });
  const server = await serve(folder, { root: path.join(folder, 'pages') });
  /** Asks as browsers do, which write addresses their own way. */
  const load = async (address: string) => {
    const { pathname } = new URL(address, 'http://localhost');
    // Vite writes the null character of an id as "__x00__" in addresses, which is turned back
    // here.
    return (await server.transformRequest(pathname.replace('/@id/__x00__', '\0')))?.code;
  };
  const main = await load('/main.js');
  // The addresses come in the order of the imports in `main.js`: texts first, then pages.
  const [texts, pages] = Array.from(main!.matchAll(/import (".*?")/g), ([, address]) => JSON.parse(address));
  expect(await load(texts)).toContain('Hello');
  // Besides showing that the page isn't there yet, this puts the registering module into the
  // module graph, where the plug-in looks it up when a file is added.
  expect(await load(pages)).not.toContain('shift');
  const page = path.join(folder, 'pages/shift.js');
  writeFileSync(page, 'export default class Shift {}');
  // Reports the file by hand, so that the test needn't wait for the file system. The update runs
  // asynchronously, hence the polling below.
  server.watcher.emit('add', page);
  await expect.poll(() => load(pages), { timeout: 50_000 }).toContain('shift');
});

// An empty text and a value that isn't a literal both leave the code as it is. In the third row
// the outer call is replaced first and the nameless one within is skipped, or it would throw.
it.each([
  ['return /* zqBundlerError: "" */ load(x);', 'return /* zqBundlerError: "" */ load(x);'],
  ['/* zqBundlerError: run() */ load(x);', '/* zqBundlerError: run() */ load(x);'],
  [
    '/* zqBundlerError: "No" */ load(__getRequirePromise());',
    '/* zqBundlerError: "No" */ (() => { throw new Error("No"); })();',
  ],
  [
    'f(/* zqBundlerError: "No" */ a.b(), c)',
    'f(/* zqBundlerError: "No" */ (() => { throw new Error("No"); })(), c)',
  ],
])('makes of the marked code %s: %s', (code, expected) => {
  // The function around the code makes `return` valid where a row has it.
  expect(fixMarks(`() => { ${code} }`, 'package.js')).toBe(`() => { ${expected} }`);
});

it('stops at a module without a name', () => {
  expect(() => fixMarks('__getRequirePromise()', 'package.js')).toThrow(
    'The module name must be specified in __getRequirePromise()',
  );
});

// For example, "zh-tw" gives "zh" and "TW", and "Hant" then goes between them because of the
// region. A single letter starts an extension, so "de-DE-u-co-phonebk" ends before "u".
it.each([
  ['en-US', 'en US'],
  ['en_us', 'en US'],
  ['sr-latn', 'sr Latn'],
  ['de-DE-u-co-phonebk', 'de DE'],
  ['ca-ES-VALENCIA', 'ca ES valencia'],
  ['es-419', 'es 419'],
  ['zh', 'zh Hans'],
  ['zh-tw', 'zh Hant TW'],
  ['zh-SG', 'zh Hans SG'],
  ['zh-Hant', 'zh Hant'],
  ['zh-Hant-TW', 'zh Hant TW'],
])('takes the locale %s apart: %s', (locale, parts) => {
  expect(_getLocaleParts(locale).join(' ')).toBe(parts);
});

it('writes a bundle so that it means the same', () => {
  const bundle = {
    'a"b': [1, null, { c: false }],
    arrow: (n: number) => n + 1,
    // The source of a method is no expression by itself, unlike that of the arrow function, so
    // this takes the other way of writing functions.
    async method() {
      return this.arrow(1);
    },
  };
  // Code made by `new Function` sees no variables of this test, so the functions must work with
  // their arguments and `this` alone.
  const read = new Function(`return ${_stringifyWithFunctions(bundle)}`)();
  expect(read['a"b']).toEqual(bundle['a"b']);
  expect(read.arrow(1)).toBe(2);
  expect(_stringifyWithFunctions({ a: 'x', b: [true] })).toBe('{"a":"x","b":[true]}');
  // Returning the promise makes the test wait for it; `this` must be the record that was read,
  // whose `arrow(1)` gives 2.
  return expect(read.method()).resolves.toBe(2);
});
