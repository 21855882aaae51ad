/*
 * Checks that a row's new record reaches a component in its cell while the plain field next to it
 * keeps the text typed there. The same cell content goes into a table and a data grid, each bound
 * once directly and once as a template of a Preact component. One observable array feeds both, the
 * grid through a provider around the table's own.
 */
import ko from 'knockout';
import { Component } from 'preact';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqdatagrid';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { customElement, Root, type TemplateSlot } from 'zqs/zqvcomponent';
import { bind, whenReady } from '../../test/page';
import { makeMachines, toProvider } from '../table/test/table-page';

/** What a table or a data grid tells of a cell. */
interface Cell {
  row?: { load: number };
  /**
   * A data grid's cell leads to the record by way of its item, so the component below tries row
   * first.
   */
  item: { metadata: { rowItem: { data: { load: number } } } };
}

customElement('test-row-load')(
  class extends Component<{ cell?: Cell }> {
    static _metadata = { properties: { cell: { type: 'object' } } };

    override render({ cell }: { cell?: Cell }) {
      return <Root>{(cell?.row ?? cell?.item.metadata.rowItem.data)?.load}</Root>;
    }
  },
);

customElement('test-table-frame')(
  class extends Component<{ content?: TemplateSlot<object> }> {
    static _metadata = { slots: { content: { data: {} } } };

    override render({ content }: { content?: TemplateSlot<object> }) {
      return <Root>{content?.({})}</Root>;
    }
  },
);

/**
 * The field is bound to nothing, so its text lives in the element alone and would be lost if the
 * cell were made anew.
 */
const CONTENT = '<input><test-row-load cell="[[cell]]"></test-row-load>';
const TABLE = `<zq-table data="[[data]]" columns='[{ "id": "name", "template": "name" }]'>
  <template slot="name" data-zq-as="cell">${CONTENT}</template></zq-table>`;
const GRID = `<zq-data-grid style="height: 200px; width: 400px" data="[[grid]]">
  <template slot="cellTemplate" data-zq-as="cell">${CONTENT}</template></zq-data-grid>`;
const inFrame = (content: string) =>
  `<test-table-frame><template slot="content">${content}</template></test-table-frame>`;

it.each([
  ['table', TABLE],
  ['data grid', GRID],
  ['table in a virtual-DOM component', inFrame(TABLE)],
  ['data grid in a virtual-DOM component', inFrame(GRID)],
])('shows all news of a row beside what users have typed in a %s', async (_, content) => {
  const rows = ko.observableArray(makeMachines(1));
  const data = toProvider(rows);
  const grid = new RowDataGridProvider(data as never, { columns: { databody: ['name'] } });
  const main = await bind(content, { data, grid });
  await userEvent.fill(main.querySelector('input') as Element, 'note');
  (document.activeElement as HTMLElement).blur();
  for (const load of [7, 8]) {
    // A new object takes the old one's place, and the second round shows that news after the first
    // still comes through.
    rows([{ ...rows()[0], load }]);
    await whenReady();
    const shown = [main.querySelector('input')?.value, main.querySelector('test-row-load')?.textContent];
    expect(shown).toEqual(['note', String(load)]);
  }
});
