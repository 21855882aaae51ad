/*
 * Publishes the fixture into a temporary folder before all tests, which then only read the results
 * and so do not depend on their order. Two runs share the folder: the first writes a page for an
 * element that the second no longer has. The second also collects its reported violations in lines
 * and its verdict in isSound.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { publish } from '../publish';
import { Color, Violations } from '../violations';
import { VALVE } from './fixtures';

let folder: string;
const lines: string[] = [];
let isSound: boolean;

beforeAll(() => {
  folder = mkdtempSync(path.join(tmpdir(), 'docs-'));
  // A copy of the virtual base class whose description links to a name that no doclet has, so that
  // the second run must fail.
  const stray = {
    ...VALVE.at(-1)!,
    name: 'Stray',
    longname: 'Stray',
    id: 'Stray',
    classdesc: 'See {@link Nobody}.',
  };
  const settings = { destination: folder, torvikVersion: '11.0.0' };
  publish({ doclets: [{ ...VALVE[0], name: 'zq-gone', longname: 'zq-gone', id: 'zq-gone' }] }, settings);
  writeFileSync(path.join(folder, 'own.html'), 'No page of the documentation');
  const tutorials = [{ name: 'start', title: 'A start', content: 'Open it.', children: [] }];
  isSound = publish(
    { doclets: [...VALVE, stray], tutorials },
    settings,
    new Violations((line) => lines.push(line)),
  );
});
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Runs of white space become one blank, so the patterns below need not follow the line breaks of
 * the templates.
 */
const read = (file: string) => readFileSync(path.join(folder, file), 'utf8').replace(/\s+/g, ' ');

it('leaves no pages about things that are gone, and other files alone', () => {
  const files = ['zq-valve.html', 'zq-gone.html', 'own.html'];
  expect(files.map((file) => existsSync(path.join(folder, file)))).toEqual([true, false, true]);
});

it('shows the title of a tutorial once', () => {
  expect(read('tutorial-start.html').match(/<h\d[^>]*>A start</g)).toEqual(['<h1>A start<']);
});

/** What a reader sees: the text of the page without what the class hides. */
function readEntry(id: string): string {
  // The shortest match ends at the first closing h4; a missing entry makes the match null and the
  // test throw.
  return read('zq-valve.html').match(new RegExp(`<h4 class="name" id="${id}">(.*?)</h4>`))![1];
}

it('shows each kind of reader the signature that is for him', () => {
  const spans = readEntry('flow').match(
    /<span class="(pldoc-type|dep-type|clean-only)".*?type-signature">.*?<\/span>/g,
  );
  expect(spans?.map((span) => [span.match(/"(.*?)"/)![1], span.replace(/<[^>]*>/g, '')])).toEqual([
    ['pldoc-type', 'flow: number|string|boolean'],
    ['dep-type', 'flow: number|string'],
    ['clean-only', 'flow: number'],
  ]);
});

it('tells words from what is none among the values of an attribute', () => {
  // The value open is of type string and gets quotes, null is of type null and gets none.
  expect(readEntry('state').replace(/<[^>]*>/g, '')).toBe('state: &quot;open&quot;|null');
});

it('hides what is deprecated, but not what only has a deprecated type', () => {
  const page = read('zq-valve.html');
  expect(page).toMatch(/<dt class="deprecated-hidden"> <h4 class="name" id="shut">/);
  expect(page).toMatch(/<dt> <h4 class="name" id="flow">/);
  // Two rows come from flow, one for each entry of its tydeprecated, and one each from shut and
  // zqTurned.
  expect(read('deprecated-api.html')).toContain('Total rows: 4');
  expect(read('deprecated-api.html')).toContain('Use <a href="https://valves.example/close">the lid</a>.');
});

it('leads to events, also from the list of what is deprecated', () => {
  expect(read('zq-valve.html')).toContain('id="zqTurned"');
  // The event: of the longname is dropped, as the anchor on the page is the bare id.
  expect(read('deprecated-api.html')).toContain('Ask <a href="zq-valve.html#zqTurned">Turned</a>.');
});

it('writes the interface of an element as applications see it', () => {
  const [signature] = read('zq-valve.html').match(/<span class="name type-signature">.*?<\/span>/) ?? [];
  // The tag name gives way to domInterface, its K stays, and the extends part is left out.
  expect(signature?.replace(/<[^>]*>/g, '')).toBe('interface ValveElement&lt;K&gt; implements ValveTurn');
  expect(signature).toContain('<a href="zq-valve.html#ValveTurn">ValveTurn</a>');
});

it('takes types in descriptions for text, and ends where a type holds itself', () => {
  const page = read('zq-valve.html');
  expect(page).toContain('Opens &amp; closes.');
  expect(page).toContain('Array&lt;number&gt;');
  expect(page).toContain('<code>angle</code>');
});

it('tells of links that lead nowhere, and fails', () => {
  expect(isSound).toBe(false);
  expect(lines).toContain(`${Color.FgRed}BROKEN_LINKS${Color.Reset}`);
  expect(lines.at(-1)).toContain('the link to Nobody leads nowhere');
});
