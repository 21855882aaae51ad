/*
 * Checks the pieces from which pages are built, each called directly with a few small doclets and
 * without writing files. Where a piece has to refuse its input, the message is checked too, since
 * it names the doclet at fault.
 */
import { expect, it } from 'vitest';
import type { Doclet } from '../../component-compiler/output/doclet';
import { splitTypes } from '../../component-compiler/split-types';
import { getImportDetails } from '../import-samples';
import { DocletStore } from '../store';
import { buildAttributeTree } from '../tmpl/quick-nav.tmpl';
import { writeValue } from '../tmpl/value-cells';
import { isPossibleTypeReference, TypeLinks } from '../type-links';
import { getStylingItems } from '../utils/styleparserutil';
import { getTypeExpression, nestValues } from '../value-rows';
import { convertSemverToInt32 } from '../versions';

const doclet = (id: string, others: Partial<Doclet> = {}): Doclet => ({
  kind: 'member',
  id,
  name: id,
  longname: `zq-a#${id}`,
  ...others,
});

// Word boundaries alone would not do: Item is a whole word in zq.Chart.Item, yet must not be found
// there, since the dot makes it part of a longer name.
it.each([
  ['RenderContext', 'Context', false],
  ['RenderContext|Context', 'Context', true],
  ['zq.Chart.Item', 'Item', false],
  ['Item[]', 'Item', true],
])('finds names in a type only as a whole: %s has %s: %s', (full, name, isFound) => {
  expect(isPossibleTypeReference(full, name)).toBe(isFound);
});

it('links a name to the type that its source means, and to nothing else', () => {
  const point = (zqmodule: string) =>
    doclet('Point', {
      kind: 'typedef',
      zqmodule,
      longname: `${zqmodule}.Point`,
      meta: { filename: 'lib.ts' },
    });
  const other = { ...point('maps'), meta: { filename: 'maps.ts' } };
  const index = doclet('index', { kind: 'mainpage', longname: 'index' });
  // Only chart.ts knows its Point; for table.ts there is no entry, and the doclets themselves must
  // settle it.
  const typeNames = new Map([['chart.ts', new Map([['Point', 'maps.ts#Point']])]]);
  const find = (name: string, filename: string, ...doclets: Doclet[]) =>
    new TypeLinks(new DocletStore(doclets), typeNames).findType(name, { meta: { filename } })?.zqmodule;
  expect(find('Point', 'chart.ts', point('drawing'), other)).toBe('maps');
  // Two declarations in different files fit, lib.ts and maps.ts, and nothing tells which is meant,
  // so there is no link.
  expect(find('Point', 'table.ts', point('drawing'), other)).toBeUndefined();
  // Two modules may export the same type.
  expect(find('Point', 'table.ts', point('drawing'), point('shapes'))).toBe('drawing');
  // A main page bears a name as well, but is no type.
  expect(find('index', 'table.ts', index)).toBeUndefined();
});

it('shows types by the names that pages import', () => {
  const touch = doclet('Touch', { kind: 'class', longname: 'drawing.Touch', zqsourcename: 'DrawingTouch' });
  // The source name finds the doclet, its name is what is shown, and its longname makes the
  // address.
  const [link] = new TypeLinks(new DocletStore([touch])).tryToFindAllPossibleLinks('DrawingTouch[]');
  expect(link.text).toBe('<a href="drawing.Touch.html">Touch</a>');
});

it.each([
  ['', '""'],
  ['none', 'none'],
  [0, '0'],
  [[], '[]'],
])('writes the default value %j as %s', (value, text) => {
  expect(writeValue(value)).toBe(text);
});

it('packs versions so that they compare', () => {
  // 6291456 is 6 times 2 to the power of 20, so the major version stands above 20 bits for the
  // other two parts; 1024 is the first number too large for ten bits.
  expect(convertSemverToInt32('6.0.0')).toBe(6291456);
  // Compared as texts, 5.9.9 would come after 5.10.0.
  expect(convertSemverToInt32('5.9.9')).toBeLessThan(convertSemverToInt32('5.10.0'));
  expect(() => convertSemverToInt32('1.2')).toThrow('Received invalid version string: 1.2');
  expect(() => convertSemverToInt32('1.1024.0')).toThrow('Version string invalid, 1024 is too large');
});

it('splits unions only where they are ones', () => {
  // Of five bars only the two outside brackets and quotes split, which leaves three parts.
  expect(splitTypes(`((a: string|null) => void) | "a|b" | Array<string|number>`)).toEqual([
    '((a: string|null) => void)',
    '"a|b"',
    'Array<string|number>',
  ]);
});

it('puts nested values below their owners', () => {
  const values = ['a', 'a.b', 'a.b.c', 'c'].map((name) => ({ name }));
  // Nesting has one level: a.b.c goes below a as b.c, not below a.b.
  expect(nestValues(values).map(({ name, children }) => [name, children.map((child) => child.name)])).toEqual(
    [
      ['a', ['b', 'b.c']],
      ['c', []],
    ],
  );
  const type = { names: ['function'], parsedType: { typeExpression: '(function(string): void)=' } };
  // The parsed expression is used rather than names, without its outer parentheses and the closing
  // =.
  expect(getTypeExpression({ name: 'a', type })).toBe('function(string): void');
});

it('refuses a nested attribute without its parent', () => {
  const tree = buildAttributeTree(
    [doclet('columns'), doclet('columns[].row'), doclet('columnsDefault')],
    doclet('a'),
  );
  // The name columnsDefault only begins like columns, so it stands beside it, while columns[].row
  // becomes a branch.
  expect(tree.map(({ name, branches }) => [name, branches.length])).toEqual([
    ['columns', 1],
    ['columnsDefault', 0],
  ]);
  expect(() => buildAttributeTree([doclet('columns.row')], doclet('zq-a'))).toThrow(
    'Parent doc entry is required for nested property\'s field. "columns.row" in zq-a',
  );
});

it('shows how each kind of thing is imported', () => {
  const meta = { filename: 'zqs/a.ts' };
  const sample = (others: Partial<Doclet>) =>
    getImportDetails(doclet('Tank', { meta, ...others }), { moduleName: 'zqtank', decorators: [] });
  expect(sample({ kind: 'class' })).toBe("import { Tank } from 'zqs/zqtank';");
  expect(sample({ kind: 'interface', zqtynoexport: true })).toBeUndefined();
  expect(sample({ kind: 'class', zqcomponent: true, pack: 'tanks', domInterface: 'TankElement' })).toContain(
    "import 'tanks/zqtank';",
  );
  // An element is imported by its pack; a virtual one, or one without a pack, has no sample.
  expect(sample({ kind: 'class', zqcomponent: true, pack: 'tanks', virtual: true })).toBeUndefined();
  expect(sample({ kind: 'class', zqcomponent: true })).toBeUndefined();
});

it('sorts style classes into their categories, and refuses two rules for one', () => {
  const set = doclet('size', { zqstylerelation: 'exclusive' });
  const empty = { sets: [set], templates: [], variablesets: [], tokens: [] };
  const { styleClasses } = getStylingItems({
    ...empty,
    classes: [doclet('size.zq-small'), doclet('zq-wide')],
  });
  // The class size.zq-small moves into the set named before its dot; zq-wide belongs to no set and
  // stays on its own.
  expect(styleClasses.map(({ id, styleItems }) => [id, styleItems?.length])).toEqual([
    ['zq-wide', undefined],
    ['size', 1],
  ]);
  const child = doclet('size.zq-small', { zqstylerelation: 'toggle' });
  expect(() => getStylingItems({ ...empty, classes: [child] })).toThrow(
    "Style doclet size.zq-small cannot override the zqstylerelation property of it's parent size",
  );
});
