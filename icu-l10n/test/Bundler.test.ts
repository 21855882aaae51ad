/*
 * Builds message bundles from JSON files in a temporary folder and checks the modules that come
 * out by importing them and calling their messages. A test lays out its sources with `write`,
 * builds with `buildBundle`, and reads a module's default export back with `load`. The three share
 * `folder`, which is made anew before each test and removed after it. A mistake in the sources
 * shows as a rejected build, and through `run` as an exit status with a message on the console.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type BuildOptions, build, isNlsDir } from '../Bundler';
import { run } from '../command-line';

type Messages = Record<string, (parameters?: object) => unknown>;

let folder: string;
beforeEach(() => {
  // The random end of the name gives each test module paths of its own, so an import can't return
  // a module cached by an earlier test.
  folder = mkdtempSync(path.join(tmpdir(), 'bundles-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

function write(file: string, content: unknown) {
  const target = path.join(folder, file);
  mkdirSync(path.dirname(target), { recursive: true });
  // A string is written as it stands, which lets the same helper write TypeScript sources and
  // broken files; anything else becomes JSON.
  writeFileSync(target, typeof content === 'string' ? content : JSON.stringify(content));
}

function buildBundle(options: Partial<BuildOptions> = {}) {
  const outDir = path.join(folder, 'out');
  // The options come last, so a test can replace any of the defaults.
  return build({ rootDir: folder, bundleName: 'app.json', locale: 'en', outDir, ...options });
}

async function load<T = Messages>(module: string): Promise<T> {
  return (await import(/* @vite-ignore */ path.join(folder, 'out', `${module}.ts`))).default;
}

const THINGS = '{n, plural, one {# thing} other {# things}}';

it('fills up what a locale lacks from its language, then from the root, each in its own plurals', async () => {
  write('app.json', { '@note': { for: 'translators' }, welcome: 'Welcome', things: THINGS, bye: 'Bye' });
  write('ru/app.json', { welcome: 'Добро пожаловать' });
  write('nb/app.json', { welcome: 'Velkommen' });
  write('fr/other.json', { welcome: 'Bienvenue' });
  // Neither of these locales has a folder: `ru-RU` must take its texts from `ru`, and `no` from
  // `nb`.
  await buildBundle({ additionalLocales: ['ru-RU', 'no'] });

  const russian = await load('ru-RU/app');
  // `things` is missing in Russian, so the English text steps in. Russian plurals put 21 in "one",
  // which would give "21 thing"; English ones put it in "other", hence "21 things".
  expect([russian.welcome(), russian.things({ n: 21 }), russian.bye()]).toEqual([
    'Добро пожаловать',
    '21 things',
    'Bye',
  ]);
  expect((await load('no/app')).welcome()).toBe('Velkommen');
  expect(Object.keys(await load('app'))).toEqual(['welcome', 'things', 'bye']);
  // The folder "fr" holds another bundle only.
  expect(await load('supportedLocales')).toEqual(['nb', 'no', 'ru', 'ru-RU']);
});

it('lists the locales of all bundles in the folder', async () => {
  write('app.json', { welcome: 'Welcome' });
  write('de/app.json', { welcome: 'Willkommen' });
  write('later.json', { bye: 'Bye' });
  await buildBundle();
  // `de` has no `later.json`. It must stay in the list all the same, and get a module for this
  // bundle with the text of the root.
  await buildBundle({ bundleName: 'later.json' });
  expect(await load('supportedLocales')).toEqual(['de']);
  expect((await load('de/later')).bye()).toBe('Bye');
});

it('names parameters that only a translation has', async () => {
  const print = vi.spyOn(console, 'log').mockReturnValue();
  write('app.json', { hello: 'Hello {name}', bye: 'Bye {name}' });
  // Of the differences from the root, only the unknown `nme` deserves a message: `bye` merely
  // drops a parameter, and the root has no `only` to compare with.
  write('de/app.json', { hello: 'Hallo {nme}', bye: 'Tschüss', only: '{here}' });
  write('de/override.json', { hello: 'Hallo {nme}' });
  await buildBundle({ additionalLocales: ['de-AT'] });
  await buildBundle({ bundleName: 'override.json' });
  // Comparing all calls also proves that `de-AT`, which takes over the same text, and
  // `override.json`, which has no root file, print nothing.
  expect(print.mock.calls).toEqual([[expect.stringMatching(/de[\\/]app\.json: "hello" .* "nme"/)]]);
  expect((await load('de/app')).hello({ nme: 'Ada' })).toBe('Hallo Ada');
  print.mockRestore();
});

it('leaves an override with its own messages, and the list of locales as it is', async () => {
  write('app.json', { welcome: 'Welcome', bye: 'Bye' });
  write('de/app.json', { welcome: 'Willkommen' });
  write('ru/more.json', { welcome: 'Привет' });
  await buildBundle();
  // `more.json` exists for `ru` alone. The list written by the first build must not gain `ru`, and
  // no root module may appear.
  await buildBundle({ bundleName: 'more.json' });
  expect(Object.keys(await load('ru/more'))).toEqual(['welcome']);
  expect(await load('supportedLocales')).toEqual(['de']);
  expect(existsSync(path.join(folder, 'out/more.ts'))).toBe(false);
});

it('gives the convertor what it needs to make the result of a message', async () => {
  write('app.json', { hello: 'Hello {name}', 'a "quoted" key': 'x' });
  write('marks.ts', 'export const mark = "!";');
  // The hooks are strings of code for the generated modules, so there is code within code here.
  // Backslashes of a Windows path would be read as escapes in the import, hence the slashes.
  write(
    'hooks.ts',
    `export const otherImports = "import { mark } from '${folder.replaceAll('\\', '/')}/marks';";
     export const convertor = 'function (message: ParamsType) { return { ...message, mark }; }';`,
  );
  await buildBundle({ hooks: path.join(folder, 'hooks.ts') });
  const messages = await load('app');
  expect(messages.hello({ name: 'Ada' })).toEqual({
    bundleId: 'app.json',
    id: 'hello',
    params: { name: 'Ada' },
    translation: 'Hello Ada',
    mark: '!',
  });
  // The quotes in the key must survive both as a property name and inside the `id`.
  expect(messages['a "quoted" key']()).toMatchObject({ id: 'a "quoted" key' });
  expect(messages.hello()).toMatchObject({ params: undefined });
});

it('writes plain modules of its own modules alone', async () => {
  write('app.json', { welcome: 'Welcome' });
  // Neither `util` file comes from the build. The `.js` file must keep its content although a
  // `.ts` file of the same name lies beside it.
  write('out/util.ts', 'export const typed = true;');
  write('out/util.js', 'written by hand');
  // Makes Node load the `.js` files of this folder as CommonJS.
  write('out/package.json', { type: 'commonjs' });
  await buildBundle({ module: 'cjs' });
  // The slash at the end marks a folder; without it `./app.js` would be looked up one level
  // higher.
  const common = createRequire(path.join(folder, 'out/'))('./app.js');
  expect(common.default.welcome()).toBe('Welcome');
  expect(readFileSync(path.join(folder, 'out/util.js'), 'utf8')).toBe('written by hand');

  await buildBundle({ module: 'amd' });
  const defined: Record<string, Messages> = {};
  // Plays the part of an AMD loader: it runs the factory at once and hands it `defined` as the
  // `exports` to fill.
  const define = (ids: string[], make: (...modules: unknown[]) => void) => {
    expect(ids).toEqual(['require', 'exports']);
    make(undefined, defined);
  };
  new Function('define', readFileSync(path.join(folder, 'out/app.js'), 'utf8'))(define);
  expect(defined.default.welcome()).toBe('Welcome');
});

it('stops at a slip with the file and the key, and leaves the modules as they were', async () => {
  write('app.json', { welcome: 'Welcome' });
  await buildBundle();
  // The root text changes before the builds that fail, so a build that wrote the root module
  // before noticing the slip would show up as "Changed" at the end.
  write('app.json', { welcome: 'Changed' });
  write('de/app.json', { welcome: 'Hallo {name' });
  await expect(buildBundle()).rejects.toThrow(/de[\\/]app\.json: "welcome": a "}" is missing/);
  write('de/app.json', { welcome: 5 });
  await expect(buildBundle()).rejects.toThrow(/de[\\/]app\.json: "welcome" value must be a string/);
  // This is the first import of the module in this test, so it shows what is on the disk and not a
  // cached copy.
  expect((await load('app')).welcome()).toBe('Welcome');
});

it('tells a mistake on the command line by its exit status', async () => {
  const print = vi.spyOn(console, 'error').mockReturnValue();
  // The "=" in the name checks that an argument is split at its first "=" only.
  write('a=b.json', { welcome: 'Welcome' });
  const args = [`--rootDir=${folder}`, '--locale=en', `--outDir=${folder}/out`];
  expect(await run([...args, '--bundleName'])).toBe(1);
  expect(print.mock.lastCall?.[0]).toMatch(/^Usage:/);
  expect(await run([...args, '--bundleName=slip.json'])).toBe(1);
  expect(print.mock.lastCall?.[0]).toContain('slip.json');
  expect(await run([...args, '--bundleName=a=b.json', '--additionalLocales=de_AT'])).toBe(1);
  expect(print.mock.lastCall?.[0]).toContain('"de_AT" is no locale');
  // Forgets the messages of the failed runs, so that the check below covers the last run alone.
  print.mockClear();
  expect(await run([...args, '--bundleName=a=b.json', '--additionalLocales='])).toBe(0);
  expect(print).not.toHaveBeenCalled();
  print.mockRestore();
});

it('refuses translations in a folder such as "de_AT", and passes by folders of other things', async () => {
  write('app.json', { welcome: 'Welcome' });
  // These names resemble a language with a suffix, yet their `app.json` is ignored without an
  // error, whereas `de_AT` below stops the build.
  for (const name of ['my_files', 'en_backup', 'old_Texts']) write(`${name}/app.json`, { welcome: 'Old' });
  await buildBundle();
  expect(await load('supportedLocales')).toEqual([]);
  write('de_AT/app.json', { welcome: 'Servus' });
  await expect(buildBundle()).rejects.toThrow('"de_AT" is no locale');
});

// Upper case passes for a bare language but not in `EN-us`, and a file name that begins like a
// locale, such as `no-de.json`, is refused.
it.each([
  ['de', true],
  ['EN', true],
  ['zh-Hant', true],
  ['EN-us', false],
  ['root', false],
  ['no-de.json', false],
  ['app.json', false],
])('takes %s for a folder of a locale: %s', (name, expected) => {
  expect(isNlsDir(name)).toBe(expected);
});
