/*
 * Does what a reader of the tutorial would do: takes the files out of its Markdown, writes them to
 * a temporary folder, checks their types, builds the application, serves it and uses it in a
 * browser. Each step works on what the one before left in that folder, so their order is fixed.
 */
import { execFile } from 'node:child_process';
import {
  copyFileSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { promisify } from 'node:util';
import { chromium } from 'playwright-core';
import { build, preview } from 'vite';
import { expect, it, onTestFinished } from 'vitest';

/** In milliseconds: building takes seconds, and far longer on a busy machine. */
const LONGEST_WAIT = 480_000;

const ROOT = path.resolve(import.meta.dirname, '../..');

/** The files that the tutorial names before their texts, as they stand at its end. */
function readTutorial(): Map<string, string> {
  // A later text under the same name replaces the earlier one, so the map ends with the last state
  // of each file.
  const files = new Map<string, string>();
  const tutorial = readFileSync(path.join(ROOT, 'doc-publisher/tutorials/first-page.md'), 'utf8');
  // Between the name and the colon there may be no other backtick, so of several names in a
  // sentence the last one counts.
  for (const [, name, text] of tutorial.matchAll(/`([\w./-]+\.\w+)`[^`]*:\n\n```\w+\n(.*?)```/gs)) {
    // A text that starts with an indented body is only a part of its page, and takes the place of
    // the body in the text so far. The function as replacement keeps "$" in it from being read as
    // a pattern. Without an earlier text the part is stored as it is.
    const body = text.startsWith('  <body>') && files.get(name)?.replace(/ *<body>.*<\/body>\n/s, () => text);
    files.set(name, body || text);
  }
  return files;
}

it('leads to an application without type errors that runs, also with its libraries in a file of their own and without "eval"', {
  timeout: LONGEST_WAIT,
}, async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'tutorial-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // Lets imports from the temporary folder find the installed packages. On Windows a junction
  // needs no special rights, and other systems ignore the type.
  symlinkSync(path.join(ROOT, 'node_modules'), path.join(folder, 'node_modules'), 'junction');
  for (const [name, text] of readTutorial()) {
    mkdirSync(path.dirname(path.join(folder, name)), { recursive: true });
    writeFileSync(path.join(folder, name), text);
  }
  copyFileSync(path.join(ROOT, 'bundler-tools/bundler.config.ts'), path.join(folder, 'vite.config.ts'));
  const start = path.join(folder, 'src/main.ts');
  // The evaluator has to be set before the first bindings are applied, as the page is served below
  // with a policy that forbids "eval". Only the factory gets an import here, so Config must
  // already be in scope in the tutorial's file.
  const call = 'Config.setExpressionEvaluator(safeEvaluatorFactory);\nko.applyBindings';
  const source = readFileSync(start, 'utf8').replace('ko.applyBindings', call);
  writeFileSync(start, `import { safeEvaluatorFactory } from 'zqs/zqexpression';\n${source}`);
  const compiler = path.join(ROOT, 'node_modules/typescript/bin/tsc');
  const check = promisify(execFile)(process.execPath, [compiler], { cwd: folder });
  // Its output says what is wrong.
  expect(await check.catch(({ stdout }) => ({ stdout }))).toMatchObject({ stdout: '' });
  const groups = [{ name: 'libraries', test: /node_modules/ }];
  await build({
    root: folder,
    configFile: path.join(folder, 'vite.config.ts'),
    logLevel: 'error',
    build: { rolldownOptions: { output: { codeSplitting: { groups } } } },
  });
  // Port 0 lets the system choose a free one, which is why the address is read from resolvedUrls
  // later.
  const server = await preview({
    root: folder,
    configFile: false,
    preview: { host: '127.0.0.1', port: 0, headers: { 'Content-Security-Policy': "script-src 'self'" } },
  });
  onTestFinished(() => server.close());
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH ?? '/usr/bin/chromium' });
  onTestFinished(() => browser.close());
  const page = await browser.newPage({ locale: 'en' });
  page.setDefaultTimeout(LONGEST_WAIT);
  // An error in the page ends the test at once through the race below. Otherwise it might show
  // only as a wait that runs out after eight minutes. The listener has to be there before the page
  // loads.
  const failure = new Promise<never>((_, reject) => page.on('pageerror', reject));
  const visit = async () => {
    await page.goto(server.resolvedUrls?.local[0] as string);
    await page.fill('zq-input-text input', 'Press 5');
    await page.press('zq-input-text input', 'Tab');
    await page.waitForSelector('p:text("Press 5")');
    await page.click('text="Shift"');
    return page.inputValue('shift-lead input');
  };
  expect(await Promise.race([visit(), failure])).toBe('Ada');
});
