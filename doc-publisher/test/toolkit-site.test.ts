/*
 * Runs the whole publisher once on this project, with arguments as on the command line, and keeps
 * the pages it wrote in memory for the tests to search. One made-up element, plant-tank, comes in
 * through a JSON file in the API folder. Other expectations quote the documentation of the
 * toolkit, so a change to those texts or types can break them.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { SourceProgram } from '../../component-compiler/analysis/source-program';
import { run } from '../command-line';

const ROOT = path.resolve(import.meta.dirname, '../..');
const PROJECT = path.join(ROOT, 'tsconfig.json');

/** In the project, so that the samples find its packages. */
let folder: string;
let status: number;
const pages = new Map<string, string>();

// The limit of 180 seconds is for the whole publishing run, which the tests share.
beforeAll(() => {
  folder = mkdtempSync(path.join(ROOT, 'node_modules/.docs-'));
  const element = {
    kind: 'class',
    name: 'plant-tank',
    longname: 'plant-tank',
    id: 'plant-tank',
    zqcomponent: true,
  };
  const apiDocDir = path.join(folder, 'api');
  mkdirSync(apiDocDir);
  writeFileSync(path.join(apiDocDir, 'plant-tank.json'), JSON.stringify([element]));
  status = run([`--destination=${folder}`, `--apiDocDir=${apiDocDir}`, '--debug=true']);
  for (const file of readdirSync(folder).filter((name) => name.endsWith('.html'))) {
    pages.set(file, readFileSync(path.join(folder, file), 'utf8'));
  }
}, 180_000);
afterAll(() => rmSync(folder, { recursive: true }));

it('leads every link on every page to a place that there is', () => {
  expect(status).toBe(0);
  // For each page the ids on it, that is, the places a link may lead to.
  const places = new Map([...pages].map(([file, page]) => [file, new Set(page.match(/(?<= id=")[^"]*/g))]));
  // The navigator is markup inside a script, so its quotes are escaped and must be freed before
  // the pattern finds an href. Its links are checked as if they stood on index.html.
  const navigator = readFileSync(path.join(folder, 'scripts/navigator.js'), 'utf8').replaceAll('\\"', '"');
  const broken = new Set<string>();
  for (const [file, page] of [...pages, ['index.html', navigator]]) {
    // Addresses on the web are passed over. The rest splits at #: zq-table.html#data gives a page
    // and an id, #data alone an empty target, which means the page itself.
    for (const [, target, id] of page.matchAll(/<a [^>]*href="(?!https?:)([^"#]*)#?([^"]*)"/g)) {
      const ids = places.get(target || file);
      // The id in an address may be percent-encoded, so it is decoded before it is compared with
      // those on the page.
      if (!ids || (id && !ids.has(decodeURIComponent(id)))) broken.add(`${file}: ${target}#${id}`);
    }
  }
  expect([...broken]).toEqual([]);
});

/**
 * A tag becomes a blank, not nothing, so that neighbouring words stay apart. This is why some
 * patterns above their tests have a blank where a tag stood, as in 'BadgeProps )'.
 */
function toText(markup = ''): string {
  return markup.replace(/<[^>]*>/g, ' ').replace(/\s+/g, ' ');
}

it.each([
  ['zq-table', 'cellTemplate', /Fills the cells .*Properties of \$current: .* rowEditable/],
  ['zq-table', 'editMode', /Default Value: none/],
  ['zq-slider', 'step', /Default Value: 1/],
  ['zq-drawer-popup', 'edge', /Default Value: start/],
  ['zq-table', 'TableDndOptions', /Properties: .* reorder /],
  ['zq-radioset', 'zq-choice-direction-row', /Puts the choices beside each other/],
  ['zq-bind-for-each', 'data', /An expression that gives the list/],
  // The name by which pages import it, not that in its source.
  ['zqs-zqlumo-toolkit.Container', 'getCtx', /getCtx \(\): Context /],
  ['module-persist-fetchStrategies', 'getCacheFirstStrategy', /getCacheFirstStrategy \(options\?: /],
  ['zqs-zqlogger.Logger', 'error', /error \(\.\.\.message: unknown\[\]\)/],
  ['zqs-zqrouter.Router', 'currentState', /currentState: ko\.Observable&lt;/],
  [
    'module-kestavo-kestavotorvik-vdom-UNSAFE_Badge',
    'Badge',
    /Badge \(props: BadgeProps \): preact\.JSX\.Element/,
  ],
  [
    '-kestavo-kestavotorvik-vdom-UNSAFE_InputText.InputTextProps',
    'onCommit',
    /onCommit\? \(detail: ValueUpdateDetail &lt;/,
  ],
  ['module-kestavo-kestavotorvik-vdom-UNSAFE_Collection', 'Item', /Item &lt;K = unknown, D /],
  ['zqs-zqvcomponent.VComponentState', 'getTemplateEngine', /\(\): typeof import\(&quot;libs\/zq\/vdom/],
  [
    'zqs-zqarraydataprovider.ArrayDataProvider',
    'getCapability',
    /&lt;N extends keyof DataProviderCapabilities/,
  ],
  ['module-zqs-zqchart-toolkit', 'ChartType', /ChartType = &#39;line&#39; \|/],
])('tells on the page of %s what there is to know of %s', (element, id, text) => {
  const [, entry] = pages.get(`${element}.html`)?.split(` id="${id}">`) ?? [];
  // The entry may run on to the end of the page, so the cut keeps a pattern from matching far
  // below in another one.
  expect(toText(entry).slice(0, 1000)).toMatch(text);
});

it('says of each slot what it is for', () => {
  const silent = [...pages].flatMap(([file, page]) => {
    // The section ends before the next h3; a page without slots gives an empty text and so no
    // entries.
    const [slots = ''] = page.match(/<h3 id="slots-section">.*?(?=<h3)/s) ?? [];
    return slots
      .split('<h4 class="name"')
      .slice(1)
      .filter((slot) => !slot.includes('class="description"'))
      .map(() => file);
  });
  expect(silent).toEqual([]);
});

it('lists what modules hand on, and knows the address of each page', () => {
  expect(pages.get('module-zqs-zqvalidator.html')).toContain('>Validator</a>');
  expect(pages.get('module-zqs-zqworkqueue.html')).toContain('>WorkQueue</a>');
  const records: { ref: string }[] = Object.values(
    JSON.parse(readFileSync(path.join(folder, 'search.json'), 'utf8')),
  );
  expect(records.map(({ ref }) => ref).filter((ref) => !pages.has(ref))).toEqual([]);
  expect(pages.has('plant-tank.html')).toBe(true);
  expect(pages.has('source-doc-publisher-overviews-types.md.html')).toBe(true);
});

it('shows only imports that compile', () => {
  const statements = new Set<string>();
  for (const page of pages.values()) {
    const [sample = ''] = page.match(/(?<=<h5>Import<\/h5>.*?<code>).*?(?=<\/code>)/s) ?? [];
    for (const line of sample.replaceAll('&#39;', "'").split('\n')) {
      if (line.startsWith('import')) statements.add(line);
    }
  }
  // Without this bound the test would pass even if no sample were found.
  expect(statements.size).toBeGreaterThan(300);
  // Each stands in a block of its own names, since several modules export the same ones.
  const lines = [...statements].map((line, i) => line.replace(/\{ (\w+) \}/, `{ $1 as name${i} }`));
  const file = path.join(folder, 'samples.ts');
  writeFileSync(file, lines.join('\n'));
  const project = path.join(folder, 'tsconfig.json');
  // Nothing uses the imports, which is no fault here, so noUnusedLocals is off; the other options
  // are those of the project.
  writeFileSync(project, JSON.stringify({ extends: PROJECT, compilerOptions: { noUnusedLocals: false } }));
  const sources = new SourceProgram(project);
  sources.load([file]);
  const faults = sources.program.getSemanticDiagnostics([file]).map(({ text }) => text);
  // Closed before the check, so that a failed expectation does not leave the program open.
  sources.close();
  expect(faults).toEqual([]);
});
