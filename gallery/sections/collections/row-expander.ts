import ko from 'knockout';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { TableDataSourceAdapter } from 'zqs/zqdataprovideradapter';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { FlattenedTreeTableDataSource } from 'zqs/zqflattenedtreetabledatasource';
import { type JsonNode, JsonTreeDataSource } from 'zqs/zqjsontreedatasource';
import { KeySetImpl } from 'zqs/zqkeyset';
import { type ExpanderContext, FlattenedTreeDataSource } from 'zqs/zqrowexpander';
import { makePlant, type PlantPart } from '../../plant';
import { slowDown } from '../../slow-data';
import '../../lists.css';

/** The parser lets no binding element into a table, so this one is made by roles. */
const makeTable = (label: string, data: string, context: string) => `
  <figure>
    <figcaption>${label}</figcaption>
    <div class="gallery-list gallery-tree-table" role="table" aria-label="${label}">
      <zq-bind-for-each data="[[${data}]]">
        <template data-zq-as="row">
          <tr role="row">
            <td role="rowheader">
              <div class="gallery-tree-cell">
                <zq-row-expander context="[[${context}]]"></zq-row-expander>
                <span><zq-bind-text value="[[row.data.name]]"></zq-bind-text></span>
              </div>
            </td>
            <td role="cell"><zq-bind-text value="[[row.data.kind]]"></zq-bind-text></td>
          </tr>
        </template>
      </zq-bind-for-each>
    </div>
  </figure>`;

export const view = `
<h2>Rows that open</h2>
<div class="states">
  ${makeTable('A data provider', 'plant', 'describe(plant, row)')}
  ${makeTable('An older source', 'older', 'describeOlder(row)')}
  ${makeTable('Slow, and every third answer is lost', 'slow', 'describe(slow, row)')}
  ${makeTable('Changes ten times a second', 'live', 'describe(live, row)')}
  ${makeTable('Twelve levels', 'deep', 'describe(deep, row)')}
</div>`;

interface Row {
  key: string;
  data: PlantPart;
}

function toTree(parts: PlantPart[] | ko.ObservableArray<PlantPart>) {
  return new ArrayTreeDataProvider<string, PlantPart>(parts, { keyAttributes: 'id' });
}

function toNodes(parts: PlantPart[]): JsonNode[] {
  return parts.map(({ children, ...part }) => ({
    ...part,
    ...(children && { children: toNodes(children) }),
  }));
}

function makeDeepPart(depth: number, parentId = ''): PlantPart {
  const id = `${parentId}1`;
  const part = { id, name: `Level ${id.split('.').length}`, kind: 'part' };
  return depth > 1 ? { ...part, children: [makeDeepPart(depth - 1, `${id}.`)] } : part;
}

export default class RowExpanders {
  readonly plant = new FlattenedTreeDataProviderView(toTree(makePlant([3, 2, 2, 3])), {
    expanded: new KeySetImpl(['1', '1.1']),
  });
  readonly slow = new FlattenedTreeDataProviderView(
    slowDown(toTree(makePlant([2, 2, 2, 2])), () => ++this.#answerCount % 3 === 0),
  );
  readonly deep = new FlattenedTreeDataProviderView(toTree([makeDeepPart(12)]), {
    expanded: new KeySetImpl(
      Array.from({ length: 11 }, (_, i) =>
        Array(i + 1)
          .fill('1')
          .join('.'),
      ),
    ),
  });
  readonly #parts = ko.observableArray(makePlant([3, 2, 2, 2]));
  readonly live = new FlattenedTreeDataProviderView(toTree(this.#parts));
  readonly #olderRows = new FlattenedTreeDataSource(new JsonTreeDataSource(toNodes(makePlant([3, 2, 2, 3]))));
  readonly #olderSource = new FlattenedTreeTableDataSource(this.#olderRows);
  readonly older = new TableDataSourceAdapter(this.#olderSource);
  #answerCount = 0;

  constructor() {
    let count = 0;
    const timer = setInterval(() => {
      const place = ++count % 3;
      const [part] = this.#parts().slice(place);
      this.#parts.splice(place, 1, { ...part, name: `Hall ${part.id}, ${count} pieces` });
    }, 100);
    addEventListener('pagehide', () => clearInterval(timer));
  }

  /** What a table would say of the row. Keys such as "1.2.1" tell where it stands. */
  readonly describe = (datasource: unknown, { key, data }: Row): ExpanderContext => {
    const path = key.split('.');
    return {
      datasource,
      key,
      parentKey: path.slice(0, -1).join('.') || null,
      indexFromParent: Number(path.at(-1)) - 1,
      treeDepth: path.length - 1,
      isLeaf: !data.children,
    };
  };

  readonly describeOlder = ({ key }: Row): ExpanderContext => ({
    ...this.#olderRows.getRowMetadata(this.#olderRows.getIndex(key)),
    datasource: this.#olderSource,
  });
}
