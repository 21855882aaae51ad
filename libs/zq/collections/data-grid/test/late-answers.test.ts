/*
 * Checks what becomes of an edit, and of all that is typed after it, while a server has yet to
 * answer. showMachines binds a grid whose editors share one observable: begin fills it, the
 * editors write to it, and end notes the outcome and saves it into the rows. Searches for kinds
 * and checks of names wait for one promise, which answer resolves. So a test first acts, may look
 * at what must not have happened yet, then calls answer and compares the noted ends, the rows or
 * the focused field.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqinputtext';
import 'zqs/zqselectcombobox';
import { bind, whenReady } from '../../../test/page';
import { type GridElement, getCell, press, toProvider } from './grid-page';

const KINDS = ['Robot', 'Mixer', 'Oven'].map((label, value) => ({ value, label }));

/** Shows machines. A server finds their kinds and checks their names, and answers only when it is told to. */
async function showMachines() {
  const rows = ko.observableArray(
    [0, 1, 2].map((id) => ({ id, kind: 0 as unknown, name: `name ${id}`, place: `place ${id}` })),
  );
  // One observable serves all editors, so an edit has to end before begin loads the value of the
  // next cell into it.
  const edited = ko.observable<unknown>();
  const ends: unknown[] = [];
  // An object, so that a test can switch refusing on and off after the grid is shown.
  const page = { isRefusing: false };
  let answerAll = () => {};
  // The promise runs its function at once, so answerAll is the real one before anybody can call
  // it. Once resolved it stays so, and later searches and checks no longer wait.
  const answered = new Promise<void>((resolve) => {
    answerAll = resolve;
  });
  const findKinds = async ({ value, term = '' }: { value?: unknown[]; term?: string }) => {
    // Looking up a known value is answered at once; just searching by a term waits.
    if (value) return KINDS.filter((kind) => value.includes(kind.value));
    await answered;
    return KINDS.filter(({ label }) => label.includes(term));
  };
  const validate = async (name: string) => {
    await answered;
    if (name === 'taken') throw new Error('There is one of that name');
  };
  const end = (event: CustomEvent) => {
    const { cellContext, cancelEdit } = event.detail;
    const { row } = cellContext.indexes;
    // Noted before the page decides, so refused ends show up as well.
    ends.push(cancelEdit ? 'cancelled' : edited());
    // Preventing the event refuses the end and leaves the row as it was. A cancelled edit writes
    // nothing either.
    if (page.isRefusing) event.preventDefault();
    else if (!cancelEdit) rows.splice(row, 1, { ...rows()[row], [cellContext.keys.column]: edited() });
  };
  const main = await bind(
    `<zq-data-grid data="[[data]]" edit-mode="cellEdit" on-zq-before-edit="[[begin]]" on-zq-before-edit-end="[[end]]">
      <template slot="cellTemplate" data-zq-as="cell">
        <zq-bind-if test="[[cell.mode !== 'edit']]"><zq-bind-text value="[[cell.item.data]]"></zq-bind-text></zq-bind-if>
        <zq-bind-if test="[[cell.mode === 'edit' && cell.item.columnIndex === 1]]">
          <zq-combobox-one value="{{edited}}" options="[[findKinds]]"></zq-combobox-one>
        </zq-bind-if>
        <zq-bind-if test="[[cell.mode === 'edit' && cell.item.columnIndex === 2]]">
          <zq-input-text value="{{edited}}" async-validators="[[validators]]"></zq-input-text>
        </zq-bind-if>
        <zq-bind-if test="[[cell.mode === 'edit' && cell.item.columnIndex === 3]]">
          <zq-input-text value="{{edited}}"></zq-input-text>
        </zq-bind-if>
      </template>
      <zq-menu slot="contextMenu"><zq-option>Delete</zq-option></zq-menu>
    </zq-data-grid><button>Save</button><input id="note">`,
    {
      ...{ data: toProvider(rows), edited, findKinds, validators: [{ validate }], end },
      // Loads the cell's value before its editor shows; otherwise the editor would start with that
      // of the cell edited before.
      begin: ({ detail }: CustomEvent) => edited(detail.cellContext.data),
    },
  );
  const grid = main.querySelector('zq-data-grid') as GridElement;
  return {
    ...{ grid, rows, ends, page },
    // Works on row 1 and does not wait after the keys, since the server's answer is still due
    // then.
    enter: async (column: number, keys: string) => {
      await userEvent.click(getCell(grid, 1, column));
      await whenReady();
      await userEvent.keyboard(keys);
    },
    answer: () => {
      answerAll();
      return whenReady();
    },
  };
}

/**
 * These count the columns of the grid and also the keys of a row, as id comes first in both. That
 * is why a test can look up Object.values(row)[column].
 */
const KIND = 1;
const NAME = 2;
const PLACE = 3;

it.each<[string, number, string, unknown, ((grid: GridElement) => Promise<void>)?]>([
  ['Tab', KIND, 'Mixer{Tab}', 1],
  ['Tab behind keys that wait for the choices', KIND, 'Mix{ArrowDown}{Enter}{Tab}', 1],
  ['F2', KIND, 'Mixer{F2}', 1],
  ['Enter', NAME, 'new{Enter}', 'new'],
  ['a press on another cell', KIND, 'Mixer', 1, (grid) => userEvent.click(getCell(grid, 2, PLACE))],
  ['a press beside the grid', NAME, 'new', 'new', () => userEvent.click(document.querySelector('button')!)],
])('saves what a server still has to find or check after %s', async (_, column, keys, value, leave) => {
  const { grid, rows, ends, enter, answer } = await showMachines();
  await enter(column, keys);
  await leave?.(grid);
  // Nothing may be told before the answer, or the page would save an entry that is not found or
  // checked.
  expect(ends).toEqual([]);
  await answer();
  expect([ends, Object.values(rows()[1])[column]]).toEqual([[value], value]);
});

it('opens the menu that people ask for on another cell once the entry is saved', async () => {
  const { grid, ends, enter, answer } = await showMachines();
  await enter(KIND, 'Mixer');
  await userEvent.click(getCell(grid, 2, PLACE), { button: 'right' });
  // The menu has to wait, since the entry in the other cell is not saved yet.
  expect(document.querySelector('.zq-menu-open')).toBeNull();
  await answer();
  expect(document.querySelector('.zq-menu-open')).not.toBeNull();
  expect([ends, grid.currentCell]).toMatchObject([[1], { indexes: { row: 2, column: PLACE } }]);
});

it('saves what people enter in one cell after the other, ahead of the server', async () => {
  const { grid, rows, enter, answer } = await showMachines();
  // Goes through row 1: Mixer as kind, '!' as name, then all of the place is selected for the
  // paste.
  await enter(KIND, 'Mixer{Tab}!{Tab}{Control>}a{/Control}');
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', 'Paris');
  // A dispatched event brings its own data, so the test doesn't depend on the clipboard of the
  // system.
  document.activeElement?.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
  // '?' follows the pasted text, Enter leads to the place in row 2, and F2 ends the edit there.
  await userEvent.keyboard('?{Enter}under{F2}');
  // A double click keeps the old text, hence 'name 0.' with the full stop behind it, whereas
  // typing on a cell reached by Tab replaces it.
  await userEvent.dblClick(getCell(grid, 0, NAME));
  await userEvent.keyboard('.');
  await userEvent.click(getCell(grid, 0, PLACE));
  await userEvent.keyboard('over');
  await answer();
  // The edit of 'over' is still open after the answer, and F2 ends it.
  await userEvent.keyboard('{F2}');
  expect(rows()).toEqual([
    { id: 0, kind: 0, name: 'name 0.', place: 'over' },
    { id: 1, kind: 1, name: '!', place: 'Paris?' },
    { id: 2, kind: 0, name: 'name 2', place: 'under' },
  ]);
});

it('has all that people press ahead act behind the grid, as if they had waited for the server', async () => {
  const { rows, enter, answer } = await showMachines();
  // Comes behind the note, so that Tab has to skip the inert button, then reach the box and the
  // text area.
  const rest = '<button inert>Covered</button><input type="checkbox"><textarea></textarea>';
  document.querySelector('main')?.insertAdjacentHTML('beforeend', rest);
  const save = vi.fn();
  document.querySelector('button')?.addEventListener('click', save);
  const [note, box] = document.querySelectorAll<HTMLInputElement>('main > input');
  note.value = 'old';
  // After Enter, Tab leaves the grid for Save, and the space presses it. The next Tab selects
  // 'old', which 'hello' replaces; then Shift+Tab goes back, and Enter presses Save a second time.
  await enter(NAME, 'new{Enter}{Tab} {Tab}hello{Shift>}{Tab}{/Shift}{Enter}');
  // From Save, two Tabs lead past the note to the box, which the space ticks. 'lost' is typed
  // after leaving the last control and may turn up nowhere.
  await userEvent.keyboard('{Tab}{Tab} {Tab}one{Enter}two{Tab}lost');
  await answer();
  const written = [
    save.mock.calls.length,
    note.value,
    box.checked,
    document.querySelector('textarea')?.value,
  ];
  expect(written).toEqual([2, 'hello', true, 'one\ntwo']);
  expect(rows().map(({ name }) => name)).toEqual(['name 0', 'new', 'name 2']);
});

// Each row gives the keys, the ends that the page hears of and the value of whatever has the focus
// at last. It is undefined after Escape, since no field has the focus then.
it.each<[string, string, unknown[], string | undefined, ((grid: GridElement) => Promise<void>)?]>([
  ['gives up', 'new{Tab}ahead{Escape}', ['cancelled'], undefined],
  ['has entered what is refused', 'taken{Tab}ahead', [], 'taken'],
  [
    'comes back into the field',
    'new{Tab}ahead',
    [],
    'new!',
    async (grid) => {
      await userEvent.click(getCell(grid, 1, NAME).querySelector('input')!);
      await userEvent.keyboard('{End}!');
    },
  ],
  [
    'writes elsewhere',
    'new{Tab}ahead',
    ['new'],
    'note',
    () => userEvent.type(document.getElementById('note')!, 'note'),
  ],
])('writes nothing of what was typed ahead in the field of who %s', async (_, keys, told, text, goOn) => {
  const { grid, ends, enter, answer } = await showMachines();
  await enter(NAME, keys);
  await goOn?.(grid);
  await answer();
  // 'ahead' may be in none of these values: what was meant for the next cell must not land in the
  // field that is still open.
  expect([ends, (document.activeElement as HTMLInputElement).value]).toEqual([told, text]);
});

it('leaves people where they write when the page refuses a late end, and others at the field', async () => {
  const { grid, ends, page, enter, answer } = await showMachines();
  page.isRefusing = true;
  await enter(NAME, 'new');
  const note = document.getElementById('note') as HTMLInputElement;
  await userEvent.click(note);
  await userEvent.keyboard('no');
  await answer();
  // Typed without another click, so 'note' comes out whole just if the refusal has left the focus
  // there.
  await userEvent.keyboard('te');
  expect([ends, note.value]).toEqual([['new'], 'note']);
  // Back in the field, they can correct it, and the page hears of that.
  await userEvent.click(getCell(grid, 1, NAME).querySelector('input')!);
  // Here the refusal comes with the focus on a button, where nobody writes. The focus returns to
  // the field, and so 'er' below makes 'newer' without a click.
  await userEvent.click(document.querySelector('button')!);
  await whenReady();
  page.isRefusing = false;
  await press('er{F2}');
  expect(ends).toEqual(['new', 'new', 'newer']);
});
