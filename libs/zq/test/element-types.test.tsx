/** The compiler does half of this test: what is marked as an error must be one, and nothing else may be. */
import { Component, h, render } from 'preact';
import { expect, it } from 'vitest';
import { CustomElementBridge, type MetadataOf } from 'zqs/zqcomponentcore';
import type {} from 'zqs/zqdatagrid';
import type {} from 'zqs/zqinputsearch';
import type {} from 'zqs/zqinputtext';
import type { KeySet, KeySetImpl } from 'zqs/zqkeyset';
import type {} from 'zqs/zqlistview';
import type { Collection } from 'zqs/zqmodel';
import type {} from 'zqs/zqradioset';
import type { RESTDataProviderOptions } from 'zqs/zqrestdataprovider';
import type {} from 'zqs/zqselectcombobox';
import type {} from 'zqs/zqselector';
import type {} from 'zqs/zqswitch';
import type {} from 'zqs/zqtable';
import {
  type CancelableAction,
  customElement,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
  Root,
  type Slot,
} from 'zqs/zqvcomponent';
import { whenReady } from './page';

/**
 * `flow` is no member here. The element's type gets it from `onFlowChanged`, whose type also makes
 * it read-only, while `value` can be set because it is a prop itself.
 */
interface ValveProps {
  value?: number;
  mode?: 'open' | 'closed' | number;
  limits?: { low?: number; high?: number } | null;
  format?: (value: number) => string;
  children?: Slot;
  onValueChanged?: PropertyChanged<number>;
  onFlowChanged?: ReadOnlyPropertyChanged<string>;
  onZqBeforeTurn?: CancelableAction<{ by: number }>;
}

declare global {
  // Merges with the global interface of the same name, from which a tag gets its types in JSX and
  // `createElement`. Picking `turn` alone keeps the members inherited from `Component` off the
  // element. Nothing here defines `zq-test-tag`; it serves the calls in `misuse`.
  interface TorvikComponents {
    'zq-test-valve': { props: ValveProps; methods: Pick<Valve, 'turn'> };
    'zq-test-tag': { props: { text?: string } };
  }
}

/**
 * The annotation ties this object to the props: `onZqBeforeTurn` calls for the event
 * `zqBeforeTurn`, and `onValueChanged` for `writeback` on `value`. An entry that disagrees with
 * `ValveProps` doesn't compile.
 */
const metadata: MetadataOf<ValveProps, Pick<Valve, 'turn'>> = {
  properties: {
    value: { type: 'number', writeback: true },
    mode: { type: 'string|number', enumValues: ['open', 'closed'], value: 'open' },
    limits: { type: 'object', properties: { low: { type: 'number' }, high: { type: 'number' } } },
    format: { type: 'function' },
    flow: { type: 'string', readOnly: true, writeback: true },
  },
  events: { zqBeforeTurn: { cancelable: true } },
  methods: { turn: {} },
  slots: { '': {} },
};

/**
 * Runs as the module loads, so the tag is registered before the test renders it.
 */
@customElement('zq-test-valve')
class Valve extends Component<ValveProps> {
  static _metadata = metadata;

  /**
   * Changes nothing itself and only reports through the callbacks, the value before the flow. With
   * `value` 1 and `by` 2 it reports 3, and an unset value counts as 0.
   */
  turn(by: number): void {
    const { value = 0, onValueChanged, onFlowChanged } = this.props;
    onValueChanged?.(value + by);
    onFlowChanged?.('fast');
  }

  override render() {
    return <Root>{this.props.children}</Root>;
  }
}

it('tells the compiler what an element offers, and offers it', async () => {
  // Filled by both listeners in the order of their events, which is the order of the calls in
  // `turn`.
  const told: unknown[] = [];
  document.body.innerHTML = '<main data-zq-binding-provider="none"></main>';
  render(
    <zq-test-valve
      value={1}
      title="inlet"
      onvalueChanged={({ detail }) => told.push(detail.value?.toFixed(1))}
    >
      water
    </zq-test-valve>,
    document.querySelector('main')!,
  );
  await whenReady();
  const valve = document.querySelector('zq-test-valve')!;
  // The listener in the JSX and this one cover the two ways to listen. `toFixed` and `toUpperCase`
  // compile only if `detail.value` is known as a number there and as a string here.
  valve.addEventListener('flowChanged', ({ detail }) => told.push(detail.value?.toUpperCase()));
  valve.turn(2);
  // What `turn` reports may reach the element later, so its properties are read only after this
  // wait.
  await whenReady();
  // 1 + 2 was written back as 3, though nobody set `value` on the element. `title` and the text
  // show that a plain HTML attribute and the slotted content come through too.
  expect([valve.value, valve.flow, valve.title, valve.textContent]).toEqual([3, 'fast', 'inlet', 'water']);
  expect(told).toEqual(['3.0', 'FAST']);
});

/** Only compiled, never called. */
export function misuse(): void {
  const valve = document.createElement('zq-test-valve');
  // @ts-expect-error: another type
  valve.value = 'much';
  // @ts-expect-error: only the component sets it
  valve.flow = 'slow';
  // @ts-expect-error: no such property
  valve.setProperty('speed', 1);
  // @ts-expect-error: another type
  h(Root, null, <zq-test-valve value="much" />);

  // The declared props of `zq-test-tag` are just `text`, a string. The three calls miss that in
  // one way each: left out, of another type, and with `size` added.
  const { register } = CustomElementBridge;
  // @ts-expect-error: a property is missing
  register('zq-test-tag', { metadata: { properties: {} } });
  // @ts-expect-error: another type
  register('zq-test-tag', { metadata: { properties: { text: { type: 'number' } } } });
  // @ts-expect-error: no such property
  register('zq-test-tag', { metadata: { properties: { text: { type: 'string' }, size: { type: 'any' } } } });
  // @ts-expect-error: the component reports changes that nobody would write back
  metadata.properties.value = { type: 'number' };
  // @ts-expect-error: the method is missing
  customElement('zq-test-valve')(class extends Component<ValveProps> {});
}

interface Machine {
  id: number;
  name: string;
}

/**
 * The parameter types do the checking: handing `detail.value` to `rename`, `turn` or `select`
 * compiles only if the event carries a string, a boolean or a set of number keys.
 */
interface Owner {
  rename(name: string): void;
  turn(isOn: boolean): void;
  select(keys: KeySet<number>): void;
}

/** Only compiled. A page knows its own records and values, and needs no casts for them; all else is checked. */
export function describeOwnRecords({ rename, turn, select }: Owner) {
  // Names only the part of the context that it needs, with the page's own record type. Every
  // element below that takes it must therefore accept a function written for `Machine`.
  const getName = ({ data }: { data: Machine }) => data.name;
  // The last three entries must fail. They show that the freedom for a page's records doesn't turn
  // everything into `any`: an index stays a number, a misspelt member is noticed, and a switch
  // still reports a boolean.
  return [
    <zq-input-text value="" onvalueChanged={({ detail }) => rename(detail.value)} />,
    <zq-switch onvalueChanged={({ detail }) => turn(detail.value)} />,
    <zq-radioset optionRenderer={getName} onvalueChanged={({ detail }) => rename(detail.value)} />,
    <zq-select-one optionRenderer={getName} onvalueChanged={({ detail }) => rename(detail.value)} />,
    <zq-list-view item={{ renderer: getName }} onselectedChanged={({ detail }) => select(detail.value)} />,
    <zq-list-view onzqItemAction={({ detail }) => rename(detail.context.data.name)} />,
    <zq-table columns={[{ renderer: ({ row }: { row: Machine }) => row.name }]} />,
    <zq-table onselectedChanged={({ detail }) => select(detail.value.row)} />,
    <zq-selector onselectedKeysChanged={({ detail }) => select(detail.value)} />,
    <zq-select-many onvalueOptionsChanged={({ detail }) => rename(detail.value[0]?.label ?? '')} />,
    <zq-data-grid cell={{ renderer: getName, className: getName }} />,
    <zq-data-grid onzqBeforeEdit={({ detail }) => rename(detail.cellContext.data)} />,
    <zq-input-search suggestionItemText={getName} />,
    // @ts-expect-error: the place of an item is a number
    <zq-list-view item={{ renderer: ({ index }) => index.toUpperCase() }} />,
    // @ts-expect-error: no such member
    <zq-list-view onzqItemAction={({ detail }) => rename(detail.contxt.data.name)} />,
    // @ts-expect-error: another type
    <zq-switch onvalueChanged={({ detail }) => rename(detail.value)} />,
  ];
}

/** Only compiled. */
export function useOwnRecords(people: Collection, keys: KeySetImpl<number>): unknown {
  people.get(3)?.set('name', people.at(0)?.get('name'));
  // @ts-expect-error: no such method
  people.get(3)?.sett('name', 'Zoe');
  // `Promise.resolve` takes a model and a promise of one alike, so `then` has the model itself in
  // both cases.
  const later: Promise<string> = Promise.resolve(people.get(3)).then((model) => model?.get('name'));
  // `delete` is called on what `add` returns, so both must keep the key type for the annotation to
  // hold.
  const added: KeySetImpl<number> = keys.add([3]).delete([2]);
  // `body` has no annotation here: its type has to come from the options, and `body.items` must
  // pass as the records without a cast.
  const transforms: RESTDataProviderOptions<number, Machine>['transforms'] = {
    fetchFirst: { response: ({ body }) => ({ data: body.items }) },
  };
  return [later, added, transforms];
}
