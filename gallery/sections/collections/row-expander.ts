/*
 * Shows trees as flat rows with an expander in the first column, from quick, slow, changing and
 * very deep data. Parts from makePlant or makeDeepPart are wrapped by toTree or toNodes, and a
 * flattening layer on top gives the rows that a table or the grid reads. The view names the fields
 * as text inside its bindings, so a field and its binding have to be renamed together. A timer
 * edits #parts, and the live table and the grid both follow, since they stand on the same
 * flattened view.
 */
import ko from 'knockout';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import 'zqs/zqdatagrid';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { FlattenedTreeTableDataSource } from 'zqs/zqflattenedtreetabledatasource';
import { type JsonNode, JsonTreeDataSource } from 'zqs/zqjsontreedatasource';
import { KeySetImpl } from 'zqs/zqkeyset';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { FlattenedTreeDataSource } from 'zqs/zqrowexpander';
import 'zqs/zqtable';
import type { TableColumn } from 'zqs/zqtable';
import { makePlant, type PlantPart } from '../../plant';
import { slowDown } from '../../slow-data';
import '../../lists.css';
import '../../tables.css';

const makeTable = (label: string, data: string) => `
  <figure>
    <figcaption>${label}</figcaption>
    <zq-table class="gallery-small-table" aria-label="${label}" data="[[${data}]]" columns="[[columns]]">
      <template slot="name" data-zq-as="cell">
        <div class="gallery-tree-cell">
          <zq-row-expander context="[[cell]]"></zq-row-expander>
          <span><zq-bind-text value="[[cell.data]]"></zq-bind-text></span>
        </div>
      </template>
    </zq-table>
  </figure>`;

export const view = `
<h2>Rows that open</h2>
<div class="states">
  ${makeTable('A data provider', 'plant')}
  ${makeTable('An older source', 'older')}
  ${makeTable('Slow, and every third answer is lost', 'slow')}
  ${makeTable('Changes ten times a second', 'live')}
  ${makeTable('Twelve levels', 'deep')}
  <figure>
    <figcaption>In a data grid, which changes too</figcaption>
    <zq-data-grid class="gallery-list" aria-label="Plant" data="[[grid]]" header.column.style="width: 12rem">
      <template slot="cellTemplate" data-zq-as="cell">
        <div class="gallery-tree-cell">
          <zq-bind-if test="[[cell.item.columnIndex === 0]]">
            <zq-row-expander context="[[cell]]"></zq-row-expander>
          </zq-bind-if>
          <span><zq-bind-text value="[[cell.item.data.data]]"></zq-bind-text></span>
        </div>
      </template>
    </zq-data-grid>
  </figure>
</div>`;

function toTree(parts: PlantPart[] | ko.ObservableArray<PlantPart>) {
  return new ArrayTreeDataProvider<string, PlantPart>(parts, { keyAttributes: 'id' });
}

/**
 * Children are taken out first and put back only when the part has them, so a leaf carries no
 * children property at all.
 */
function toNodes(parts: PlantPart[]): JsonNode[] {
  return parts.map(({ children, ...part }) => ({
    ...part,
    ...(children && { children: toNodes(children) }),
  }));
}

/**
 * Builds a chain with one part per level: depth 3 gives the ids '1', '1.1' and '1.1.1'. The level
 * in the name is the number of pieces between the dots, and the last part has no children.
 */
function makeDeepPart(depth: number, parentId = ''): PlantPart {
  const id = `${parentId}1`;
  const part = { id, name: `Level ${id.split('.').length}`, kind: 'part' };
  return depth > 1 ? { ...part, children: [makeDeepPart(depth - 1, `${id}.`)] } : part;
}

export default class RowExpanders {
  readonly plant = new FlattenedTreeDataProviderView(toTree(makePlant([3, 2, 2, 3])), {
    expanded: new KeySetImpl(['1', '1.1']),
  });
  /**
   * The callback must not run before #answerCount is initialised further down; after that, calls
   * 3, 6 and 9 return true.
   */
  readonly slow = new FlattenedTreeDataProviderView(
    slowDown(toTree(makePlant([2, 2, 2, 2])), () => ++this.#answerCount % 3 === 0),
  );
  /**
   * Opens the first eleven of twelve levels, the last being a leaf: i = 2 gives the key '1.1.1'.
   */
  readonly deep = new FlattenedTreeDataProviderView(toTree([makeDeepPart(12)]), {
    expanded: new KeySetImpl(
      Array.from({ length: 11 }, (_, i) =>
        Array(i + 1)
          .fill('1')
          .join('.'),
      ),
    ),
  });
  /**
   * Has to stand before live, whose initialiser reads it.
   */
  readonly #parts = ko.observableArray(makePlant([3, 2, 2, 2]));
  readonly live = new FlattenedTreeDataProviderView(toTree(this.#parts));
  readonly grid = new RowDataGridProvider(this.live, { columns: { databody: ['name', 'kind'] } });
  readonly columns: TableColumn[] = [
    { field: 'name', headerText: 'Part', template: 'name' },
    { field: 'kind', headerText: 'Kind' },
  ];
  readonly older = new FlattenedTreeTableDataSource(
    new FlattenedTreeDataSource(new JsonTreeDataSource(toNodes(makePlant([3, 2, 2, 3])))),
  );
  #answerCount = 0;

  constructor() {
    let count = 0;
    const timer = setInterval(() => {
      // Runs through 1, 2 and 0, so #parts needs three top rows. The copy keeps id and children,
      // which leaves the row its key.
      const place = ++count % 3;
      const [part] = this.#parts().slice(place);
      this.#parts.splice(place, 1, { ...part, name: `Hall ${part.id}, ${count} pieces` });
    }, 100);
    addEventListener('pagehide', () => clearInterval(timer));
  }
}
