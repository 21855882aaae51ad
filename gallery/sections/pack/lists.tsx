/*
 * Shows machine records in lists that differ in how they get their rows: all at once, by range
 * from a simulated slow server, or appended as the user goes on. Records become list items through
 * `toItem`, and both full lists draw them with `renderMachine`. `fetchMachines` stands between the
 * loading lists and the shared `plant` array. Each component keeps its rows in its own state and
 * replaces that state instead of changing it in place.
 */
import {
  type DataState,
  type Item,
  List,
  type ListItemContext,
  type Range,
} from '@kestavo/kestavotorvik-vdom/PRIVATE_List';
import { Badge } from '@kestavo/kestavotorvik-vdom/UNSAFE_Badge';
import { EmptyList } from '@kestavo/kestavotorvik-vdom/UNSAFE_EmptyList';
import { ListItemLayout, ListItemTextLayout } from '@kestavo/kestavotorvik-vdom/UNSAFE_ListItemLayout';
import { LoadMoreCollection } from '@kestavo/kestavotorvik-vdom/UNSAFE_LoadMoreCollection';
import { Skeleton } from '@kestavo/kestavotorvik-vdom/UNSAFE_Skeleton';
import ko from 'knockout';
import { Component } from 'preact';
import 'zqs/zqbindings';
import { customElement, Root } from 'zqs/zqvcomponent';
import './lists.css';
import { type MachineRecord, makeMachineRecords } from '../../machine-records';

interface MachineListProps {
  /** How many machines there are. */
  size?: number;
  /** Whether one may be selected, or several. */
  mode?: 'single' | 'multiple';
  /** Whether machines change, come and go all the time. */
  live?: boolean;
}

declare global {
  interface TorvikComponents {
    'gallery-far-machines': { props: object };
    'gallery-machine-list': { props: MachineListProps };
    'gallery-more-machines': { props: object };
    'gallery-no-machines': { props: object };
  }
}

type Machines = DataState<number, MachineRecord>;

/**
 * States without an entry here fall back to 'warningSubtle' in `renderMachine`.
 */
const COLORS = { Running: 'successSubtle', Down: 'danger' } as const;

/**
 * Used by the list with selection and the one without, so `selector` is called only if the list
 * hands one over. The text input is uncontrolled: what is typed there lives in the DOM and not in
 * the record.
 */
function renderMachine({ data, selector }: ListItemContext<number, MachineRecord>) {
  const color = COLORS[data.state as keyof typeof COLORS] ?? 'warningSubtle';
  return (
    <ListItemLayout
      selector={selector?.()}
      quaternary={<Badge variant={color}>{data.state}</Badge>}
      trailing={<input type="text" class="gallery-pack-field" aria-label={`Note on ${data.name}`} />}
    >
      <ListItemTextLayout primary={data.name} secondary={`${data.pieces} pieces, ${data.place}`} />
    </ListItemLayout>
  );
}

/**
 * The record's id is the row's key, and the selection is a set of these keys. Ids must therefore
 * be unique within a list.
 */
const toItem = (data: MachineRecord): Item<number, MachineRecord> => ({ data, metadata: { key: data.id } });

/** @zqmetadata translationBundles ["@kestavo/kestavotorvik-vdom"] */
@customElement('gallery-machine-list')
export class MachineList extends Component<MachineListProps, { data: Machines; chosen: Set<number> }> {
  /**
   * `satisfies` checks the values against the props but keeps their narrower types.
   */
  static override defaultProps = { size: 100, mode: 'single', live: false } satisfies MachineListProps;

  /**
   * Rows added later take their ids from this separate high range. It only counts up, so two new
   * rows cannot share a key.
   */
  #nextId = 1_000_000;
  #timer?: ReturnType<typeof setInterval>;

  constructor(props: MachineListProps) {
    super(props);
    // Records are made once, here. A later change of `size` has no effect on the rows, whereas
    // `mode` is read on each render and `live` on each tick.
    const data = makeMachineRecords(props.size ?? 0).map(toItem);
    this.state = { data: { offset: 0, data, totalSize: data.length }, chosen: new Set() };
  }

  override componentDidMount(): void {
    // The timer runs from mounting on and does nothing while `live` is off. Reading the prop at
    // each tick lets the switch work without starting or stopping a timer.
    this.#timer = setInterval(() => this.props.live && this.#change(), 100);
  }

  override componentWillUnmount(): void {
    // Without this the timer would go on calling `#change` for a list that has been removed.
    clearInterval(this.#timer);
  }

  /**
   * `chosen` holds explicit keys, so a selection that is reported as `all` leaves it as it was.
   */
  override render({ mode }: MachineListProps, { data, chosen }: this['state']) {
    return (
      <Root class="gallery-pack-list">
        <List
          data={data}
          accessibleSummary="Machines"
          selectionMode={mode}
          selectedKeys={{ all: false, keys: chosen }}
          onSelectionChange={({ value }) => !value.all && this.setState({ chosen: value.keys })}
          gridlines={{ item: 'visible' }}
        >
          {renderMachine}
        </List>
      </Root>
    );
  }

  /** One machine makes pieces, a new one comes at the top, and the last one goes. */
  #change(): void {
    // Works on a copy, so the array that the list was last given stays untouched.
    const data = [...this.state.data.data];
    // Picks among the first 20 rows, near the top where a change is likely to be seen. A list of
    // 12 gives a place from 0 to 11.
    const place = Math.floor(Math.random() * Math.min(data.length, 20));
    const { data: machine } = data[place];
    // A new record and a new item replace the old ones, but the id and so the key stay the same.
    data[place] = toItem({ ...machine, pieces: machine.pieces + 1 });
    // The id is read before the counter moves on and the name after it: the first new row has id
    // 1000000 and is called 'New 1000001'. Its other values are those of the chosen machine before
    // the extra piece.
    data.unshift(toItem({ ...machine, id: this.#nextId++, name: `New ${this.#nextId}` }));
    // Taking one off the end balances the one put on top, so the length does not change.
    data.pop();
    this.setState({ data: { offset: 0, data, totalSize: data.length } });
  }
}

/**
 * Serves as the server's stock for both components that load by range. Nothing here alters it.
 */
const plant = makeMachineRecords(5000);
/** Milliseconds that the plant takes to answer. */
const DELAY = 600;

/**
 * The rows are cut out at once and only their delivery waits. A range that runs past the end gives
 * fewer rows: offset 4990 with count 25 yields 10. `toItem` makes fresh items for each call, so
 * marking suggestions does not touch `plant`.
 */
function fetchMachines({ offset, count }: Range): Promise<Machines> {
  const data = plant.slice(offset, offset + count).map(toItem);
  // The first ones are those that the user may be looking for.
  for (const { data: machine, metadata } of data) metadata.suggestion = machine.id <= 2;
  // `totalSize` counts the whole plant and not the slice, which tells a list how many rows exist
  // beyond those it holds.
  const answer = { offset, data, totalSize: plant.length };
  return new Promise((resolve) => setTimeout(() => resolve(answer), DELAY));
}

/** A list that holds only the rows that it shows. @zqmetadata translationBundles ["@kestavo/kestavotorvik-vdom"] */
@customElement('gallery-far-machines')
export class FarMachines extends Component<object, { data: Machines | null; news: string }> {
  override state = { data: null, news: '' };
  /**
   * The range asked for last, kept outside the state because a change to it needs no new render.
   */
  #latest?: Range;

  override componentDidMount(): void {
    // Asks for the first rows itself; until they arrive the list is given null.
    this.#load({ offset: 0, count: 25 });
  }

  override render(_: object, { data, news }: { data: Machines | null; news: string }) {
    return (
      <Root class="gallery-pack-block">
        <div class="gallery-pack-list">
          <List
            data={data}
            accessibleSummary="Machines of another plant"
            currentItemVariant="highlight"
            gridlines={{ item: 'visible', bottom: 'visible' }}
            onLoadRange={this.#load}
            onItemAction={({ context }) => this.setState({ news: context.data.name })}
          >
            {renderMachine}
          </List>
        </div>
        <p>{news}</p>
      </Root>
    );
  }

  /**
   * An arrow function in a field, so `this` still holds when the list calls it as a callback.
   */
  readonly #load = async (range: Range) => {
    this.#latest = range;
    const data = await fetchMachines(range);
    // Compares the range objects by identity. If offset 200 is requested while offset 0 is still
    // pending, the answer for 0 is dropped. The rows of an answer replace the earlier ones.
    if (this.#latest === range) this.setState({ data });
  };
}

@customElement('gallery-no-machines')
export class NoMachines extends Component {
  override render() {
    return (
      <Root>
        <EmptyList>All machines are at rest.</EmptyList>
      </Root>
    );
  }
}

/** Rows that follow when the user comes to the end of those that are there. */
@customElement('gallery-more-machines')
export class MoreMachines extends Component<object, { data: Machines }> {
  /**
   * Starts with no rows but the full total, so that the collection can tell there is more to come.
   * Nothing is loaded on mounting; requests come from the collection.
   */
  override state: { data: Machines } = { data: { offset: 0, data: [], totalSize: plant.length } };

  override render(_: object, { data }: { data: Machines }) {
    return (
      <Root class="gallery-pack-list">
        <LoadMoreCollection data={data} onLoadRange={this.#load} loadMoreIndicator={<Skeleton width="50%" />}>
          {({ data: { data: machine, metadata } }) => <p key={metadata.key}>{machine.name}</p>}
        </LoadMoreCollection>
      </Root>
    );
  }

  readonly #load = async (range: Range) => {
    const { data } = await fetchMachines(range);
    // Appends to the rows held at the moment of the update, not to those at the time of the
    // request. `range.offset` is not looked at, so ranges must be asked for once each and in
    // order.
    this.setState(({ data: held }) => ({ data: { ...held, data: [...held.data, ...data] } }));
  };
}

export const view = `
<h2>Lists</h2>
<label><input type="checkbox" :checked="[[live]]" on-change="[[toggle]]"> Change ten times a second</label>
<div class="states">
  <figure class="gallery-pack-wide">
    <figcaption>100,000 machines, of which several can be selected</figcaption>
    <gallery-machine-list size="100000" mode="multiple" live="[[live]]"></gallery-machine-list>
  </figure>
  <figure class="gallery-pack-wide">
    <figcaption>one can be selected</figcaption>
    <gallery-machine-list size="12" live="[[live]]"></gallery-machine-list>
  </figure>
  <figure class="gallery-pack-wide">
    <figcaption>rows that a plant sends when they are to be seen</figcaption>
    <gallery-far-machines></gallery-far-machines>
  </figure>
  <figure>
    <figcaption>rows that follow</figcaption>
    <gallery-more-machines></gallery-more-machines>
  </figure>
  <figure>
    <figcaption>no rows</figcaption>
    <gallery-no-machines></gallery-no-machines>
  </figure>
</div>`;

export default class ComponentLists {
  readonly live = ko.observable(false);
  /**
   * Both machine lists are bound to this one observable, so they start and stop together.
   */
  readonly toggle = () => this.live(!this.live());
}
