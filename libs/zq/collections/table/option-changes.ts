import type { Table } from './table';
import type { TableOptions, TableScrollPolicyOptions } from './table-options';

type Name = keyof TableOptions;

/** What a table does when the page changes its options, in this order. One step may serve several of them. */
const STEPS: [Name[], (table: Table) => void][] = [
  [['disabled', 'display', 'horizontalGridVisible', 'verticalGridVisible'], (table) => table.showLook()],
  [['columns'], (table) => table.expectColumns()],
  [
    [
      'accessibility',
      'display',
      'rowEditable',
      'rowRenderer',
      'rowSelectable',
      'rowSticky',
      'selectionMode',
      'translations',
    ],
    (table) => table.expectColumns(true),
  ],
  [['layout'], (table) => table.layout.forgetContent()],
  [['addRowDisplay'], (table) => table.addRow.render()],
  [['selectionMode'], (table) => table.menu.offerAnew()],
  [['selected'], (table) => table.touchHandles.hide()],
  [
    ['translations'],
    (table) => {
      table.menu.refresh();
      // An empty table says so anew.
      if (table.rest.getMessage()) table.rest.clear();
    },
  ],
  [
    ['disabled', 'dnd'],
    (table) => {
      table.rowDrag.refresh();
      table.columnDrag.showDraggable();
    },
  ],
  [['editMode'], (table) => table.editing.end(true, null)],
  [['data'], (table) => table.takeInData()],
  [['scrollPolicy'], (table) => table.takeInScrollPolicy()],
  [['currentRow'], (table) => table.active.followOption()],
  [['editRow'], (table) => table.editing.followOption()],
  [['scrollPosition'], (table) => table.scrolling.sync()],
];

/** Rows are fetched again only for what changes them, not for the edges that something else covers. */
function changesRows(
  old: TableScrollPolicyOptions | undefined,
  now: TableScrollPolicyOptions | undefined,
): boolean {
  return (['fetchSize', 'maxCount', 'scroller'] as const).some((name) => old?.[name] !== now?.[name]);
}

/**
 * Lets the table show what the page has changed.
 * @param scrollPolicy how rows were scrolled and fetched before
 */
export function takeInOptions(
  table: Table,
  changed: ReadonlySet<Name>,
  scrollPolicy: TableScrollPolicyOptions | undefined,
): void {
  if (changed.has('scrollPolicyOptions')) {
    if (changesRows(scrollPolicy, table.getOption('scrollPolicyOptions'))) table.takeInScrollPolicy();
    table.showLook();
  }
  for (const [names, step] of STEPS) if (names.some((name) => changed.has(name))) step(table);
  // Pages may scroll each time when the table is ready, and that mustn't make it ready once more.
  if (changed.size === 1 && changed.has('scrollPosition')) return;
  // Afterwards sizes, selection and messages are brought in line.
  table.queue.run('is taking in its options', () => {});
}
