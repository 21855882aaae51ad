/*
 * Supplies the doclets of one made-up element for tests that publish pages from them. The class
 * comes first and a virtual base class last, and tests pick them by these places. The parts
 * between differ in what is deprecated: flow only in two of its types, shut and zqTurned as a
 * whole, state not at all. ValveTurn names itself in the description of its property, so whoever
 * expands it must stop at the repetition.
 */
import type { Doclet } from '../../component-compiler/output/doclet';

/**
 * The longnames below are built from it, with # before an instance part, #event: before an event
 * and a dot before a static one.
 */
const OWNER = 'zq-valve';
/**
 * Spread first into each part, so that an entry can override it, as ValveTurn does with its scope.
 * DocletStore finds the parts of the class by this memberof.
 */
const member = { memberof: OWNER, zqmodule: 'valves/valve', scope: 'instance' } as const;

/** An element of which parts are deprecated, some of them for long. */
export const VALVE: Doclet[] = [
  {
    kind: 'class',
    name: OWNER,
    longname: OWNER,
    id: OWNER,
    classdesc: 'Opens & closes. Turns <%ValveTurn%> A pressure is an Array<number>.',
    zqcomponent: true,
    hideconstructor: true,
    domInterface: 'ValveElement',
    tagWithoutBrackets: OWNER,
    zqmodule: 'valves/valve',
    tytype: { target: 'Type', value: 'class zq-valve<K> extends ValveBase implements ValveTurn' },
    meta: { filename: 'valves/valve.ts' },
  },
  {
    ...member,
    kind: 'member',
    name: 'flow',
    longname: `${OWNER}#flow`,
    id: 'flow',
    type: { names: ['number', 'string'] },
    tytype: [
      { target: 'Type', value: 'number' },
      { target: 'Type', value: 'number|string', consumedBy: 'tydep' },
      { target: 'Type', value: 'number|string|boolean', consumedBy: 'pl' },
    ],
    defaultvalue: 0,
    tydeprecated: [
      { target: 'propertyType', value: 'boolean', since: '5.0.0', description: 'Give a number.' },
      { target: 'propertyType', value: 'string', since: '8.0.0', description: 'Texts are slow.' },
    ],
  },
  {
    ...member,
    kind: 'member',
    name: 'state',
    longname: `${OWNER}#state`,
    id: 'state',
    type: { names: ['string', 'null'] },
    zqvalues: [
      { name: 'open', type: { names: ['string'] } },
      { name: 'null', type: { names: ['null'] } },
    ],
  },
  {
    ...member,
    kind: 'function',
    name: 'shut',
    longname: `${OWNER}#shut`,
    id: 'shut',
    params: [
      { name: 'force', type: { names: ['object'] } },
      { name: 'force.value', type: { names: ['number'] } },
    ],
    tydeprecated: { since: '9.1.0', description: 'Use {@link https://valves.example/close the lid}.' },
  },
  {
    ...member,
    kind: 'event',
    name: 'zqTurned',
    longname: `${OWNER}#event:zqTurned`,
    id: 'zqTurned',
    tydeprecated: { since: '9.2.0', description: `Ask {@link ${OWNER}#event:zqTurned Turned}.` },
  },
  {
    ...member,
    kind: 'typedef',
    name: 'ValveTurn',
    longname: `${OWNER}.ValveTurn`,
    id: 'ValveTurn',
    scope: 'static',
    properties: [
      { name: 'angle', type: { names: ['number'] }, description: `Itself: <%${OWNER}.ValveTurn%>` },
    ],
  },
  { kind: 'class', name: 'ValveBase', longname: 'ValveBase', id: 'ValveBase', virtual: true },
];
