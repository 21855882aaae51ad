/*
 * Shows single and multiple selects in various states, nearly all of them over one shared set of
 * 2000 machines. `One` and `Several` remember the chosen keys and look the items up in the
 * `machines` map, since a commit reports keys while the controls want items. `Live` wraps `One`
 * and keeps replacing its choices.
 */
import { type ItemContext, SelectMultiple } from '@kestavo/kestavotorvik-vdom/UNSAFE_SelectMultiple';
import { SelectSingle, type SelectSingleProps } from '@kestavo/kestavotorvik-vdom/UNSAFE_SelectSingle';
import { Component } from 'preact';
import { useEffect, useMemo, useState } from 'preact/hooks';
import 'zqs/zqbindings';
import { customElement, Root } from 'zqs/zqvcomponent';
import { type MachineRecord, makeMachineRecords } from '../../machine-records';

declare global {
  interface TorvikComponents {
    'gallery-selects': { props: object };
  }
}

type Machine = ItemContext<number, MachineRecord>;

/**
 * The key is given twice so that one object can serve both as a row of `data` and as a selected
 * item.
 */
const toItem = (data: MachineRecord): Machine => ({ data, key: data.id, metadata: { key: data.id } });
const machines = new Map(makeMachineRecords(2000).map((data) => [data.id, toItem(data)]));
/**
 * Built once and shared, so the selects do not each copy the rows.
 */
const data = { offset: 0, data: [...machines.values()], totalSize: machines.size };

type Props = Partial<SelectSingleProps<number, MachineRecord>>;

function One(props: Props) {
  // The given item decides the first choice only; later the state does.
  const [key, setKey] = useState<number | undefined>(props.valueItem?.key);
  // Props are spread after the defaults, so a caller can replace `data`, even with null.
  // `valueItem` and `onCommit` follow the spread, so the state cannot be overridden.
  return (
    <SelectSingle
      label="Machine"
      data={data}
      itemText="name"
      {...props}
      valueItem={key === undefined ? null : machines.get(key)}
      onCommit={({ value }) => setKey(value)}
    />
  );
}

function Several({
  chosen = 0,
  ...props
}: Omit<Props, 'ref' | 'valueItem' | 'onCommit'> & { chosen?: number }) {
  // Takes the first `chosen` keys; 0 gives an empty selection.
  const [keys, setKeys] = useState<Iterable<number>>([...machines.keys()].slice(0, chosen));
  // Rebuilt only when the keys change. The `!` relies on the keys coming from `machines`.
  const items = useMemo(() => new Map([...keys].map((key) => [key, machines.get(key)!])), [keys]);
  return (
    <SelectMultiple
      label="Machines"
      data={data}
      itemText="name"
      {...props}
      valueItems={items}
      onCommit={({ value }) => setKeys(value)}
    />
  );
}

/** Its choices change all the time. */
function Live() {
  const [shift, setShift] = useState(0);
  useEffect(() => {
    // Counts from 0 to 49 and starts again.
    const timer = setInterval(() => setShift((last) => (last + 1) % 50), 100);
    return () => clearInterval(timer);
  }, []);
  // A window of 100 rows that moves by one: shift 49 shows rows 49 to 148. `One` looks up its
  // choice in `machines`, so a chosen machine stays selected after leaving the window.
  const items = useMemo(() => data.data.slice(shift, shift + 100), [shift]);
  return <One label="Ten changes a second" data={{ offset: 0, data: items, totalSize: items.length }} />;
}

const [first] = machines.values();

/** @zqmetadata translationBundles ["@kestavo/kestavotorvik-vdom"] */
@customElement('gallery-selects')
export class Selects extends Component<object> {
  override render() {
    return (
      <Root class="states">
        <One />
        <One valueItem={first} assistiveText="As it stands on the plate." helpSourceLink="#help" />
        <One labelEdge="top" valueItem={first} />
        <One valueItem={first} messages={[{ severity: 'error', detail: 'It is out of service.' }]} />
        <One valueItem={first} isDisabled />
        <One valueItem={first} isReadonly />
        <One data={null} />
        <Live />
        <Several />
        <Several chosen={3} />
        <Several chosen={120} labelEdge="start" />
        <Several chosen={3} isReadonly />
      </Root>
    );
  }
}

export const view = '<gallery-selects></gallery-selects>';

export default class PackSelects {}
