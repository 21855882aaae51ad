/*
 * Runs the compiler on fixture components and examines what it writes: modules, source maps,
 * metadata, documentation and type declarations. One compilation before the tests fills a
 * temporary folder that most of them read from, and its list of errors is kept for a later test.
 * The remaining tests compile small projects of their own in subfolders, to try failures and
 * unusual configurations.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { SourceMap } from 'node:module';
import path from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { SourceProgram } from '../analysis/source-program';
import { run } from '../command-line';
import { compile } from '../compile';
import type { Doclet } from '../output/doclet';
import { readLiteral } from '../read-literal';

const ROOT = path.resolve(import.meta.dirname, '../..');
const FIXTURES = path.join(import.meta.dirname, 'fixtures/plant');
const PROJECT = path.join(ROOT, 'tsconfig.json');

/** In the project, so that compiled modules find its packages. */
let outDir: string;
let errors: string[];
/**
 * Set up before the first compilation, so that its warnings are recorded too. A later test expects
 * that there were none.
 */
const warn = vi.spyOn(console, 'log').mockReturnValue();

beforeAll(() => {
  // mkdtempSync adds random characters to the name, so runs at the same time don't write into each
  // other's folder.
  outDir = mkdtempSync(path.join(ROOT, 'node_modules/.compiled-'));
  const project = path.join(outDir, 'tsconfig.json');
  // Extends the project's configuration just to switch on source maps, which the test of source
  // lines reads.
  writeFileSync(project, JSON.stringify({ extends: PROJECT, compilerOptions: { sourceMap: true } }));
  // Faults in components come back as a list and aren't thrown, so tank.tsx is compiled although
  // faulty.tsx fails.
  errors = compile({
    project,
    files: ['tank.tsx', 'faulty.tsx'].map((file) => path.join(FIXTURES, file)),
    rootDir: FIXTURES,
    outDir,
    dtDir: path.join(outDir, 'metadata'),
    apiDocDir: path.join(outDir, 'api'),
    coreTorvikBuildOptions: { enableLegacyElement: 11 },
  });
});
afterAll(() => rmSync(outDir, { recursive: true }));

const read = (file: string) => readFileSync(path.join(outDir, file), 'utf8');

/**
 * Finds the first static field of that name in the module. The dot doesn't match a line break, so
 * the value has to stand on one line, and it has to be a plain literal for readLiteral to accept
 * it.
 */
function readStatic(name: string): unknown {
  return readLiteral(read('tank.js').match(new RegExp(`static ${name} = (.*);`))![1]);
}

it('gives a class what its element needs to know', () => {
  // temperature is in both lists of the extension because it is readOnly and writeback, while
  // level is writeback alone. The slot row keeps an empty data record, which tells that there is
  // data but not its members.
  expect(readStatic('_metadata')).toEqual({
    properties: {
      level: { type: 'number|null', writeback: true },
      material: { type: 'string|null', enumValues: ['steel', 'glass', null] },
      inflow: { type: 'object', properties: { rate: { type: 'number' }, unit: { type: 'object|null' } } },
      outflow: { type: 'object', properties: { rate: { type: 'number' }, unit: { type: 'object|null' } } },
      pipes: { type: 'Array<object>' },
      whole: { type: 'object' },
      gauge: { type: 'string' },
      temperature: { type: 'number', readOnly: true, writeback: true },
    },
    events: { zqOverflow: { bubbles: true }, zqBeforeOpen: { cancelable: true } },
    methods: { fill: {}, drain: {} },
    slots: { '': {}, lid: { implicitBusyContext: true }, row: { data: {} } },
    extension: {
      _WRITEBACK_PROPS: ['level', 'temperature'],
      _READ_ONLY_PROPS: ['temperature'],
      _OBSERVED_GLOBAL_PROPS: ['role'],
      _DYNAMIC_SLOT: { prop: 'gauges', isTemplate: true },
    },
  });
});

it('leads from the module to the lines of the source', () => {
  const lines = read('tank.js').split('\n');
  const line = lines.findIndex((text) => text.includes('drain()'));
  const map = new SourceMap(JSON.parse(read('tank.js.map')));
  // findEntry counts lines and columns from zero and answers in the same way, so the results of
  // findIndex and indexOf go in unchanged and originalLine serves directly as an index into the
  // source lines.
  const { originalLine } = map.findEntry(line, lines[line].indexOf('drain')) as { originalLine: number };
  const source = readFileSync(path.join(FIXTURES, 'tank.tsx'), 'utf8').split('\n');
  expect(source[originalLine]).toContain('drain()');
});

it('imports each translation bundle of a file once', () => {
  const module = read('tank.js');
  // With the g flag, match returns the whole statements, so a third import or a repeated one would
  // make the list differ.
  expect(module.match(/import translationBundle_\d from .*/g)).toEqual([
    'import translationBundle_1 from "@plant/texts/translationBundle";',
    'import translationBundle_2 from "@plant/units/translationBundle";',
  ]);
  expect(module).toContain('{ "@plant/texts": translationBundle_1, "@plant/units": translationBundle_2 }');
  // A second map with units alone uses the same import as the map above. The opening brace in the
  // expected text keeps that longer map from matching here.
  expect(module).toContain('{ "@plant/units": translationBundle_2 }');
});

it.each(['fan', 'valve', 'pump'])(
  'reads the comment also before what registers a component as it is written: %s',
  (name) => {
    // Takes the text between this registration and the next one, so that the map of another
    // component can't satisfy the expectation.
    const [, text] = read('tank.js').split(`customElement('plant-${name}')`);
    expect(text.split('customElement(')[0]).toMatch(/_translationBundleMap\W+"@plant\/units"/);
  },
);

it('writes all that tools want to know of a component', () => {
  // The file is named after the full tag, but the name inside it has lost the prefix of its pack:
  // plant-tank becomes tank.
  const metadata = JSON.parse(read('metadata/plant-tank.json'));
  expect(metadata).toMatchObject({
    name: 'tank',
    pack: 'plant',
    implements: ['PlantTankElement'],
    since: '10.0.0',
    description: 'A tank of the plant.',
  });
  const { level, inflow, pipes } = metadata.properties;
  // Compared as a whole, so a note of the compiler such as reftype that got into the file would
  // fail the test.
  expect(level).toEqual({
    type: 'number|null',
    description: 'How full the tank is.',
    displayName: 'The "real" level',
    status: [{ type: 'deprecated', since: '6.1.0' }],
    writeback: true,
    value: -1,
  });
  // The default value keeps its key "optional", although a member loses a note of that name.
  // Pruning goes into members but copies their values as they are.
  expect([inflow.value, inflow.properties.rate.value]).toEqual([{ rate: 5, unit: null, optional: true }, 5]);
  expect(Object.keys(pipes.extension.quelt.itemProperties)).toEqual(['rate', 'unit']);
  // The extension of pipes holds design next to quelt: pruning replaces quelt and keeps the other
  // entries.
  expect([inflow.extension, pipes.extension.design]).toEqual([{ design: { row: 1 } }, { row: 2 }]);
  expect(metadata.methods.fill.params[0]).toEqual({
    name: 'litres',
    description: 'how much',
    type: 'number',
  });
  expect(metadata.slots.row.data.rate.type).toBe('number');
  expect(metadata.dynamicSlots.gauges.data.value.type).toBe('number');
});

it('documents what pages may read of an event, and until when', () => {
  const doclets: Doclet[] = JSON.parse(read('api/plant-tank.json'));
  const { properties } = doclets.find(({ name }) => name === 'zqOverflow')!;
  // Pairs each name with its tydeprecated, so the test also fails if litres is marked or if the
  // order changes.
  expect(properties?.map(({ name, tydeprecated }) => [name, tydeprecated])).toEqual([
    ['litres', undefined],
    ['gallons', [{ type: 'deprecated', since: '9.0.0' }]],
  ]);
});

/** What is marked as an error must be one, and nothing else may be. */
const PAGE = `import type * as preact from 'preact';
import type { PlantTankElement } from './tank';

const tank = document.createElement('plant-tank');
tank.level = 5;
tank.fill(3, { unit: null });
tank.setProperties({ outflow: { unit: { name: 'l' } } });
tank.addEventListener('zqOverflow', ({ detail }) => detail.litres.toFixed());
tank.addEventListener('temperatureChanged', ({ detail }) => detail.value?.toFixed());
// @ts-expect-error: only the component sets it
tank.temperature = 5;
// @ts-expect-error: a method that isn't for pages
tank._test();

export const large: PlantTankElement<500> = tank;
export const change: PlantTankElement.levelChanged<5> | undefined = undefined;
document.querySelector('plant-lamp')?.setProperty('tone', 'red');
document.createElement('plant-fan').speed?.toFixed();
document.createElement('plant-valve').width?.toFixed();
export const attributes: preact.JSX.IntrinsicElements['plant-lamp'] = { tone: 'red' };
// @ts-expect-error: it has no props
document.createElement('plant-siren').speed = 1;
`;

it('takes what the library itself gives to functions for no property', () => {
  const { properties } = JSON.parse(read('metadata/plant-lamp.json'));
  // The whole list is compared, so an additional name fails the test just as a missing one does.
  expect(Object.keys(properties)).toEqual(['on', 'tone', 'aria-label']);
});

it('takes lists of slot content for slots', () => {
  const { properties, slots } = JSON.parse(read('metadata/plant-fan.json'));
  // blades has to be among the slots and missing from the properties; a component's prop must not
  // be told twice.
  expect([Object.keys(properties), Object.keys(slots)]).toEqual([['speed'], ['blades', '']]);
});

it('describes classes without a name', () => {
  const { implements: interfaces, methods, properties } = JSON.parse(read('metadata/plant-pump.json'));
  expect([interfaces, Object.keys(methods)]).toEqual([['PlantPumpElement'], ['stop', 'drain']]);
  expect(Object.keys(properties)).toEqual(['on', 'tone', 'aria-label']);
});

it('describes functions of other files, and classes of libraries as far as they fit', () => {
  expect(JSON.parse(read('metadata/plant-gauge.json')).properties).toEqual({ pressure: { type: 'number' } });
  const { properties, slots, events } = JSON.parse(read('metadata/plant-dial.json'));
  // JSON has no undefined, so this value for events means that the file has no such key.
  expect([properties, Object.keys(slots), events]).toEqual([
    { format: { type: 'function' } },
    ['icon'],
    undefined,
  ]);
  // Here the metadata is joined to the class where it is registered, not written into a class body
  // as a static field.
  expect(read('tank.js')).toMatch(/customElement\('plant-dial'\)\(Object\.assign\(Dial, \{ _metadata: /);
});

it('takes components of other files that are for trees in the first place', () => {
  // Hall is handed over as it stands, without an Object.assign around it, so no metadata is added
  // to it.
  expect(read('tank.js')).toContain("customElement('plant-hall')(Hall);");
  const { slots, events } = JSON.parse(read('metadata/plant-gate.json'));
  expect([Object.keys(slots), events]).toEqual([['header'], undefined]);
});

it('declares the elements, so that pages compile', () => {
  // The page lies beside tank.d.ts, so its import of "./tank" leads to the declarations that were
  // just written.
  writeFileSync(path.join(outDir, 'page.ts'), PAGE);
  // With skipLibCheck on, TypeScript would pass over faults inside tank.d.ts itself. Unused locals
  // and imports aren't what is tested, so they are not reported.
  const sources = new SourceProgram(PROJECT, { skipLibCheck: false, noUnusedLocals: false });
  const files = ['page.ts', 'tank.d.ts'].map((file) => path.join(outDir, file));
  sources.load(files);
  const faults = sources.program
    .getSemanticDiagnostics(files)
    .map(({ fileName, text }) => `${fileName}: ${text}`);
  // Closed before the expectations, so that a failing one doesn't leave the program open.
  sources.close();
  expect(faults).toEqual([]);
  expect(read('tank.d.ts')).toContain('export type zqPlantTankElement<L extends number = number> =');
});

it('tells what is wrong with a component and where, and goes on with the next file', () => {
  // Cuts off the fixture folder and the separator after it, which leaves texts that are the same
  // on each machine. Line and column count from one.
  expect(errors.map((error) => error.slice(FIXTURES.length + 1))).toEqual([
    "faulty.tsx:11:52 - Prefix: Writeback property callback found, but property 'changed' does not meet the 'on[Property]Changed' naming syntax.",
    "faulty.tsx:14:38 - Callback: Callback 'onRender' raises no event. Did you mean to declare it as type 'Action'?",
    "faulty.tsx:17:38 - Children: Unsupported type 'string' for reserved default slot property name 'children'.",
    "faulty.tsx:23:52 - Change: Callback 'onValueChanged' raises no event. Did you mean to declare it as type 'PropertyChanged'?",
  ]);
  // A file with errors gets no module. The empty list shows that neither fixture caused a warning.
  expect([existsSync(path.join(outDir, 'faulty.js')), warn.mock.calls]).toEqual([false, []]);
});

it('fails for a project without files, or without a configuration', () => {
  const print = vi.spyOn(console, 'error').mockReturnValue();
  const args = [`--outDir=${outDir}`, `--dtDir=${outDir}`];
  // Replaces the configuration that the first compilation used. That compilation is over by now,
  // and the tests after this one name other configurations.
  writeFileSync(path.join(outDir, 'tsconfig.json'), '{ "include": ["nothing"] }');
  expect(run([...args, `--project=${outDir}/tsconfig.json`])).toBe(1);
  // Looks at the latest call, so each run is judged by its own message although both share one
  // spy.
  expect(print.mock.lastCall?.[0]).toContain('No inputs were found');
  expect(run([...args, '--project=slip.json'])).toBe(1);
  expect(print.mock.lastCall?.[0]).toContain('slip.json');
  print.mockRestore();
});

it('names the component that something unexpected happens to, and goes on with the others', () => {
  const dtDir = path.join(outDir, 'blocked');
  // A folder stands where the metadata file of plant-lamp has to go, so writing that file fails
  // with EISDIR.
  mkdirSync(path.join(dtDir, 'plant-lamp.json'), { recursive: true });
  const files = [path.join(FIXTURES, 'tank.tsx')];
  const faults = compile({ project: PROJECT, files, rootDir: FIXTURES, outDir: dtDir, dtDir });
  // Exactly one fault is expected, with the place and name of the component before the system's
  // own message.
  expect(faults).toEqual([expect.stringMatching(/tank\.tsx:\d+:\d+ - Lamp: Error: EISDIR/)]);
  expect(existsSync(path.join(dtDir, 'plant-pump.json'))).toBe(true);
});

it('writes nothing for files outside of the folder that the structure begins at', () => {
  const folder = path.join(outDir, 'outside');
  // lamp.ts lies next to src, not in it, and is therefore outside of rootDir.
  const [rootDir, lamp] = [path.join(folder, 'src'), path.join(folder, 'lamp.ts')];
  mkdirSync(rootDir, { recursive: true });
  writeFileSync(lamp, 'export const lamp = 1;');
  const faults = compile({
    project: PROJECT,
    files: [lamp],
    rootDir,
    outDir: path.join(folder, 'out'),
    dtDir: folder,
  });
  expect(faults).toEqual([expect.stringContaining("is not under 'rootDir'")]);
  // Just the inputs are left: no output folder was made, and no metadata was written into the
  // folder given as dtDir.
  expect(readdirSync(folder)).toEqual(['lamp.ts', 'src']);
});

it('compiles a project again whose modules are among its files', () => {
  const folder = path.join(outDir, 'again');
  const project = path.join(folder, 'tsconfig.json');
  mkdirSync(folder);
  // The empty exclude replaces an inherited one, so the second round finds the out/lamp.d.ts of
  // the first among its own files.
  writeFileSync(project, JSON.stringify({ extends: PROJECT, include: ['**/*'], exclude: [] }));
  const source = "import { customElement } from 'zqs/zqvcomponent';\nexport const Lamp = () => 'on';\n";
  writeFileSync(path.join(folder, 'lamp.ts'), `${source}customElement('plant-small-lamp')(Lamp);`);
  const options = { project, outDir: path.join(folder, 'out'), dtDir: path.join(folder, 'out') };
  // The second round runs on top of the first one's output, which is left in place on purpose for
  // the comparison below.
  const declarations = [1, 2].map(() => {
    expect(compile(options)).toEqual([]);
    return readFileSync(path.join(folder, 'out/lamp.d.ts'), 'utf8');
  });
  // Equal texts show that declarations added in the first round aren't added once more in the
  // second.
  expect(declarations[1]).toBe(declarations[0]);
});

it('compiles decorators also for "esnext", since no browser knows them', () => {
  const folder = path.join(outDir, 'newest');
  const project = path.join(folder, 'tsconfig.json');
  mkdirSync(folder);
  // With these options TypeScript alone would leave standard decorators in the module as they are
  // written.
  const compilerOptions = { target: 'esnext', experimentalDecorators: false };
  writeFileSync(project, JSON.stringify({ extends: PROJECT, compilerOptions, include: ['*'], exclude: [] }));
  const source = `import { Component } from 'preact';
    import { customElement } from 'zqs/zqvcomponent';
    @customElement('plant-new-lamp')
    export class Lamp extends Component { override render() { return 'on'; } }`;
  writeFileSync(path.join(folder, 'lamp.ts'), source);
  compile({ project, outDir: folder, dtDir: folder });
  // Reading throws if no module was written, so a failed compilation can't pass for one without
  // decorators.
  expect(readFileSync(path.join(folder, 'lamp.js'), 'utf8')).not.toContain('@customElement');
});
