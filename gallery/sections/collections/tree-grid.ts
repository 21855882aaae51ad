/*
 * Shows halls and their machines as a tree in a data grid, with the expansion kept by the class
 * itself. A flattening view turns the tree into rows, and a row provider gives them to the grid.
 * The grid's expand and collapse requests carry a header item; getKey takes the row key out of it,
 * and #show hands the changed key set to the view.
 */
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import type { HeaderItem } from 'zqs/zqdatagrid';
import 'zqs/zqdatagrid';
import type { Item } from 'zqs/zqdataprovider';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { makeMachines } from '../../machines';
import '../../lists.css';

export const view = `
<h2>Rows of a tree</h2>
<zq-data-grid class="gallery-list" data="[[machines]]" aria-label="Machines by hall" header="[[header]]"
    on-zq-expand-request="[[expand]]" on-zq-collapse-request="[[collapse]]"></zq-data-grid>`;

/**
 * The place has to equal the machines' text exactly, or the hall stays empty. Hall and machine
 * both get a number field, a count in words for the one and the id for the other, so they fit the
 * same column.
 */
const makeHall = (place: string) => {
  const machines = makeMachines(40).filter((machine) => machine.place === place);
  const children = machines.map((machine) => ({ ...machine, number: machine.id }));
  return { id: place, name: place, number: `${machines.length} machines`, place: '', children };
};

type Request = CustomEvent<{ item: HeaderItem }>;

const getKey = ({ detail }: Request) =>
  (detail.item.metadata as { rowItem: Item<string> }).rowItem.metadata.key;

export default class TreeGrid {
  readonly #view = new FlattenedTreeDataProviderView<unknown, object>(
    new ArrayTreeDataProvider(['Hall 1, north', 'Hall 2', 'Yard'].map(makeHall), { keyAttributes: 'id' }),
  );
  readonly machines = new RowDataGridProvider(this.#view, {
    columns: { rowHeader: ['name'], databody: ['number', 'place'] },
    columnHeaders: { column: ['Number', 'Place'] },
  });
  readonly header = { row: { style: 'width: 14rem' } };

  #expanded: KeySet<unknown> = new KeySetImpl();

  readonly expand = (event: Request) => this.#show(this.#expanded.add([getKey(event)]));
  readonly collapse = (event: Request) => this.#show(this.#expanded.delete([getKey(event)]));

  #show(expanded: KeySet<unknown>): void {
    // Kept because the next add or delete starts from this set; without it, earlier expansions
    // would be lost.
    this.#expanded = expanded;
    this.#view.setExpanded(expanded);
  }
}
