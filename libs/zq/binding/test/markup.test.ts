/*
 * Checks the binding elements and double-bracket expressions that a page writes in its markup,
 * from texts, conditions and lists up to the slots and templates of composites. The tests put
 * markup into a new `main`, bind it to a view model, change observables or act as a user, and
 * compare the DOM. Many hold on to an element and compare it by identity, because rows that stay
 * must keep their nodes with focus and typed text. Where `whenReady` is awaited, the list may
 * settle later; where it is not, the change must show at once.
 */
import ko from 'knockout';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { Composite } from 'zqs/zqcomposite';
import { Context } from 'zqs/zqcontext';
import 'zqs/zqinputtext';
import { Logger } from 'zqs/zqlogger';
import 'zqs/zqselectcombobox';
import { delayActive, whenReady } from '../../test/page';
import { describeWithBothEvaluators } from './evaluators';

/**
 * Works without waiting, so an error in an expression reaches the caller, which the tests with
 * `toThrow` rely on. Setting the body first takes the elements of the previous test out of the
 * document.
 */
function bind(markup: string, viewModel: object): HTMLElement {
  document.body.innerHTML = `<main>${markup}</main>`;
  const [main] = document.getElementsByTagName('main');
  ko.applyBindings(viewModel, main);
  return main;
}

describeWithBothEvaluators('page markup', () => {
  it('shows texts, conditions and lists, and follows their observables', () => {
    const name = ko.observable('Ada');
    const items = ko.observableArray(['a', 'b']);
    const isOpen = ko.observable(false);
    const main = bind(
      `<zq-bind-text value="[[name]]"></zq-bind-text>,
       <zq-bind-text value="it's &quot;quoted&quot;"></zq-bind-text>
       <zq-bind-if test="[[isOpen]]"><b><zq-bind-text value="[[name().length]]"></zq-bind-text></b></zq-bind-if>
       <zq-bind-for-each data="[[items]]"><template data-zq-as="item">
         <i :title="[[item.data]]"><zq-bind-text value="[[$current.index + name()]]"></zq-bind-text></i>
       </template></zq-bind-for-each>`,
      { name, items, isOpen },
    );
    // The closed condition shows nothing, and the rows give 0Ada and 1Ada. A value without double
    // brackets is taken as plain text.
    expect(main.textContent).toMatch(/^Ada,\s+it's "quoted"\s+0Ada\s+1Ada\s+$/);
    isOpen(true);
    name('Grace');
    // The rows of a and b stay but move from 0 and 1 to 1 and 2, so their texts must follow the
    // index as well as the new name.
    items.unshift('c');
    expect(main.querySelector('b')?.textContent).toBe('5');
    const rows = [...main.querySelectorAll('i')];
    expect(rows.map((row) => row.title + row.textContent)).toEqual(['c0Grace', 'a1Grace', 'b2Grace']);
    isOpen(false);
    expect(main.querySelector('b')).toBeNull();
  });

  it('sets bound attributes and adds listeners', () => {
    const isOpen = ko.observable(false);
    const handler = vi.fn();
    const main = bind(
      `<button :aria-expanded="[[isOpen]]" :disabled="[[isOpen]]" :class="[[{open: isOpen}]]" class="wide"
         data-bind="attr: {title: 'Menu'}" :id="menu" :draggable="[[isOpen]]" on-click="[[handler]]"></button>
       <p :class="[[['a', 'b']]]" :style='{"color": "red"}'></p>`,
      { isOpen, handler },
    );
    const [button] = main.getElementsByTagName('button');
    // The bound class is added to the written one and does not replace it. For `aria-expanded` and
    // `draggable`, false has to be written as a word, since leaving out the attribute means
    // something else.
    expect(button).toMatchObject({ id: 'menu', title: 'Menu', className: 'wide', ariaExpanded: 'false' });
    expect(button.getAttribute('draggable')).toBe('false');
    button.click();
    // Listeners get the event, then the view model, then the binding context of their element.
    expect(handler).toHaveBeenCalledExactlyOnceWith(
      expect.any(Event),
      { isOpen, handler },
      ko.contextFor(button),
    );
    isOpen(true);
    expect(button).toMatchObject({ disabled: true, className: 'wide open', ariaExpanded: 'true' });
    expect(main.querySelector('p')).toMatchObject({ className: 'a b', style: { color: 'red' } });
  });
});

it('shows nothing that hangs on a test before the page is bound', () => {
  document.body.innerHTML = '<main><zq-bind-if test="[[true]]"><p>Saved.</p></zq-bind-if></main>';
  const [text] = document.getElementsByTagName('p');
  expect(text.checkVisibility()).toBe(false);
  ko.applyBindings({}, document.querySelector('main')!);
  // The paragraph found before binding is the one that becomes visible, so the condition must use
  // the nodes in the page and not copies of them.
  expect(text.checkVisibility()).toBe(true);
});

// The cases fail at different points: `five` is no literal, 5 is one but no list, a list without
// `data` gets null, and the last has a good list but an alias that is no name.
it.each([
  ['data="five"', /^The value on the zq-bind-for-each data .* expression : SyntaxError/],
  ['data="5"', /: Error: got value 5$/],
  ['', /: Error: got value null$/],
  ['data="[1]" as="a: alert(1)"', /should be a name : a: alert\(1\)$/],
])('refuses a list with %s', (attributes, message) => {
  const markup = `<zq-bind-for-each ${attributes}><template></template></zq-bind-for-each>`;
  expect(() => bind(markup, {})).toThrow(message);
});

it('repeats a literal list under the name of its items', () => {
  const markup =
    '<zq-bind-for-each data="[1, 2, 3]" as="item"><template><b data-bind="text: item.data"></b></template></zq-bind-for-each>';
  // The view model has an `item` too. The alias must win inside the rows, or `item.data` would be
  // undefined and the text empty.
  expect(bind(markup, { item: 'hidden' }).textContent).toBe('123');
});

it('can be bound anew to another view model', () => {
  const main = bind(
    `<zq-bind-for-each data="[[rows]]"><template><zq-bind-text value="[[$current.data]]"></zq-bind-text></template>
     </zq-bind-for-each><zq-bind-if test="[[isOpen]]">open</zq-bind-if>`,
    { rows: ['a', 'b'], isOpen: false },
  );
  expect(main.textContent).toBe('ab');
  // Knockout refuses to bind an element twice unless its earlier bindings are cleaned away.
  ko.cleanNode(main);
  ko.applyBindings({ rows: ['c'], isOpen: true }, main);
  // One row and the opened text remain; rows left over from the first binding would show as ab
  // before them.
  expect(main.textContent).toBe('copen');
});

it('keeps native controls as their expressions say, also after the user has changed them', () => {
  const isOn = ko.observable(true);
  const text = ko.observable<string | null>('first');
  const errors = ko.observableArray(['unread']);
  const main = bind(
    `<input :value="[[text]]" :disabled="[[errors().length]]">
     <input type="checkbox" :checked="[[isOn]]">`,
    { isOn, text, errors },
  );
  const [field, box] = main.getElementsByTagName('input');
  expect([field.value, field.disabled, box.checked]).toEqual(['first', true, true]);
  errors.removeAll();
  field.value = 'typed';
  // Two clicks leave the box checked as before, but from then on the browser ignores its `checked`
  // attribute. The same goes for the typed text and `value`, so the binding has to set properties.
  box.click();
  box.click();
  isOn(false);
  text(null);
  // Null empties the field, where a plain conversion to text would show the word null.
  expect([field.value, field.disabled, box.checked]).toEqual(['', false, false]);
});

it('takes back the classes and styles that an expression no longer gives', () => {
  const look = ko.observable<{ classes?: unknown; style?: unknown }>({});
  const main = bind(
    '<p class="own" style="margin: 1px" :class="[[look().classes]]" :style="[[look().style]]"></p>',
    { look },
  );
  const [element] = main.getElementsByTagName('p');
  // Sets both expressions in one write and returns the result, so each call checks what is left of
  // the previous one. Going from `wide low` to `[false, 'low']`, the class wide goes, low stays
  // and false is skipped, while `own` and the margin survive throughout.
  const show = (classes: unknown, style: unknown) => {
    look({ classes, style });
    return `${element.className} ${element.style.cssText}`;
  };
  expect(show({ on: true }, { color: 'red' })).toBe('own on margin: 1px; color: red;');
  expect(show({ off: true }, { top: '2px' })).toBe('own off margin: 1px; top: 2px;');
  expect(show('wide low', 'color: blue')).toBe('own wide low margin: 1px; color: blue;');
  expect(show([false, 'low'], null)).toBe('own low margin: 1px;');
});

it('changes its rows alone, and keeps those of several nodes together', () => {
  const rows = ko.observableArray<string>();
  const main = bind(
    `<zq-bind-for-each data="[[rows]]"><template>
      <i :title="[[$current.data]]"></i><zq-bind-if test="[[$current.index % 2]]"><u></u></zq-bind-if>
      <b :title="[[$current.data]]"></b>
    </template></zq-bind-for-each><button></button>`,
    { rows },
  );
  // Neighbouring entries are the steps under test: cx empties to nothing, abcd turns into dabc by
  // moving one row, and dabc into dcba by moving several.
  const lists = ['abc', 'cx', '', 'abcd', 'dabc', 'dcba', 'bxda', 'a', 'za', ''];
  for (const list of lists) {
    rows([...list]);
    const shown = Array.from(main.children, (node) => node.getAttribute('title') ?? node.localName);
    // A row makes two titled elements, with a `u` between them at odd positions: cx gives c, c, x,
    // u, x. The button at the end shows that rows stay in front of what follows the list.
    const expected = [...list].flatMap((row, index) => (index % 2 ? [row, 'u', row] : [row, row]));
    expect(shown).toEqual([...expected, 'button']);
  }
});

it('repeats the rows of a data provider, and keeps the elements of those that stay', async () => {
  const rows = ko.observableArray([{ name: 'a' }, { name: 'b' }]);
  // Providers made here share their rows and take the name as key, so swapping one for another
  // changes the object but no key.
  const createProvider = () => new ArrayDataProvider(rows, { keyAttributes: 'name' });
  const data = ko.observable<unknown>(createProvider());
  const main = bind(
    `<zq-bind-for-each data="[[data]]"><template>
       <b><zq-bind-text value="[[$current.key + $current.data.name + $current.index]]"></zq-bind-text></b>
     </template></zq-bind-for-each>`,
    { data },
  );
  const getRows = () => [...main.getElementsByTagName('b')];
  await whenReady();
  const [first] = getRows();
  rows.unshift({ name: 'new' });
  await whenReady();
  data(createProvider());
  await whenReady();
  expect(getRows().map((row) => row.textContent)).toEqual(['newnew0', 'aa1', 'bb2']);
  // The row of a has moved from 0 to 1 and its provider has been replaced, yet its element is the
  // same, as its key is.
  expect(getRows()[1]).toBe(first);
  data([{ name: 'listed' }]);
  // Items of a plain array have no key, hence the word undefined in front. Unlike the rows of a
  // provider, they are checked without a wait.
  expect(main.querySelector('b')?.textContent).toBe('undefinedlisted0');
  data(createProvider());
  await whenReady();
  expect(getRows()).toHaveLength(3);
  ko.cleanNode(main);
  rows.removeAll();
  await whenReady();
  // A cleaned list no longer listens: emptying its data leaves the three rows where they are.
  expect(getRows()).toHaveLength(3);
});

/** Rows with a key and a name, of which a question mark stands for a record that is missing. */
const makeRecords = (names: string) =>
  Array.from(names, (name, id) => ({ id, record: name === '?' ? null : { name } }));

describe('a record that the page can not show', () => {
  const markup = `<zq-bind-for-each data="[[data]]"><template>
      <i><zq-bind-text value="[[$current.data.record.name]]"></zq-bind-text></i>
    </template></zq-bind-for-each>`;

  it.each([
    ['of a list', (rows: unknown) => rows],
    ['of a data provider', (rows: ko.Observable<unknown[]>) => new ArrayDataProvider(rows)],
  ])('%s leaves out only its row, until it is there', async (_place, getData) => {
    // Keeps the expected error out of the console and lets the test count it: one row that can't
    // be shown makes one entry.
    const log = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const rows = ko.observable<unknown[]>(makeRecords('a?c'));
    const main = bind(markup, { data: getData(rows) });
    const getText = () => main.textContent?.replace(/\s/g, '');
    await whenReady();
    expect(getText()).toBe('ac');
    expect(log).toHaveBeenCalledOnce();
    rows(makeRecords('abcd'));
    await whenReady();
    expect(getText()).toBe('abcd');
    // Now a row that was shown before loses its record while another is added, and the next list
    // must still come out whole.
    rows(makeRecords('ab?de'));
    await whenReady();
    rows(makeRecords('vwxyz'));
    await whenReady();
    expect(getText()).toBe('vwxyz');
    for (const [names, text] of Object.entries({ '?': 'vwyz', b: 'vwbyz' })) {
      // Replaces the third row alone and keeps the other objects. The id is written again because
      // a record made from a single letter would have 0. With a question mark the text shrinks to
      // vwyz, then b fills the gap.
      rows(rows().map((row, id) => (id === 2 ? { ...makeRecords(names)[0], id } : row)));
      await whenReady();
      expect(getText()).toBe(text);
    }
  });

  it('leaves no condition half bound', () => {
    const row = ko.observable<{ name?: string } | null>(null);
    const main = bind(
      '<zq-bind-if test="[[row()]]"><b :title="[[row().name.trim()]]"></b><i :title="[[row().name]]"></i></zq-bind-if>',
      { row },
    );
    // The name is undefined, so the first title throws while the second would not. The error comes
    // out of the write itself, and neither element may stay behind.
    expect(() => row({})).toThrow('trim');
    expect(main.children).toHaveLength(0);
    row({ name: 'Press' });
    expect(Array.from(main.querySelectorAll<HTMLElement>('b, i'), ({ title }) => title)).toEqual([
      'Press',
      'Press',
    ]);
  });
});

it('keeps the focus in a row of a data provider whose data change', async () => {
  const rows = ko.observableArray([{ id: 1, name: 'a' }]);
  const provider = new ArrayDataProvider(rows);
  const main = bind(
    '<zq-bind-for-each data="[[provider]]"><template><button :title="[[$current.data.name]]"></button></template></zq-bind-for-each>',
    { provider },
  );
  await whenReady();
  main.querySelector('button')?.focus();
  rows([{ id: 1, name: 'b' }]);
  await whenReady();
  // The record is a new object with the same id. The test asks that a button with the new title
  // has the focus, not that it is the same element.
  expect(document.activeElement?.getAttribute('title')).toBe('b');
});

it('lets users type on in a row that moves, also when others come and go', async () => {
  const rows = ko.observableArray(['a', 'b', 'c']);
  const main = bind(
    `<zq-bind-for-each data="[[rows]]"><template data-zq-as="row">
       <zq-input-text :title="[[row.data]]"></zq-input-text><input :title="[[row.data]]">
     </template></zq-bind-for-each>`,
    { rows },
  );
  await whenReady();
  // Covers an input inside a component as well as a native one, both in the row of a.
  for (const selector of ['zq-input-text[title=a] input', 'input[title=a]']) {
    const field = main.querySelector<HTMLInputElement>(selector)!;
    field.focus();
    field.value = 'typed';
    // An element that is taken out and put in again loses the focus even if it gets it back, so
    // counting blur events finds what `activeElement` alone would hide.
    const leave = vi.fn();
    field.addEventListener('blur', leave);
    // Row a goes from first to last and back, then last again among reversed rows with a new x,
    // and back once x has left.
    for (const order of ['bca', 'abc', 'cxba', 'abc']) {
      rows([...order]);
      await whenReady();
      expect(
        Array.from(main.querySelectorAll<HTMLElement>('[title]:not(zq-input-text)'), ({ title }) => title),
      ).toEqual([...order]);
      expect([document.activeElement === field, field.value, leave.mock.calls.length]).toEqual([
        true,
        'typed',
        0,
      ]);
    }
  }
});

it('keeps what users type in a row that is taken out and put in again', async () => {
  const rows = ko.observableArray(['a', 'b', 'c']);
  const main = bind('<zq-bind-for-each data="[[rows]]"><template><input></template></zq-bind-for-each>', {
    rows,
  });
  const [field, neighbour] = main.querySelectorAll('input');
  field.focus();
  // These are two changes: the list is b, c for a moment before a returns at its end. The row must
  // survive that gap with its node.
  rows.push(...rows.splice(0, 1));
  await whenReady();
  expect([...main.querySelectorAll('input')].indexOf(field)).toBe(2);
  // Two that change places, of which one stands there twice for a moment.
  rows.splice(0, 1, 'a');
  // The list goes from b, c, a over a, c, a to a, c, b. Row a has to take back its own field
  // although it stood there twice, and the field of b must outlast the step in which b was absent.
  rows.splice(2, 1, 'b');
  await whenReady();
  expect([...main.querySelectorAll('input')].indexOf(field)).toBe(0);
  expect([document.activeElement === field, neighbour.isConnected]).toEqual([true, true]);
  // What stands in the other rows is somebody's work, too.
  rows.unshift(...rows.splice(2, 1));
  // From a, c, b the list has become b, a, c. The field of b never had the focus here, yet its
  // node has to come back, and without a wait.
  expect(main.querySelector('input')).toBe(neighbour);
  rows.remove('a');
  await whenReady();
  // A row is kept for its return just until the list settles; after that it goes, even with the
  // focus in it.
  expect(field.isConnected).toBe(false);
});

it('keeps what users type in a part of a row that has come later', async () => {
  const rows = ko.observableArray(['a', 'b']);
  const isOpen = ko.observable(false);
  const main = bind(
    `<zq-bind-for-each data="[[rows]]"><template>
       <zq-bind-if test="[[isOpen]]"><input></zq-bind-if>
     </template></zq-bind-for-each>`,
    { rows, isOpen },
  );
  // The input is made after its row, so a move has to take along nodes that the row did not have
  // at first.
  isOpen(true);
  const [field] = main.querySelectorAll('input');
  field.focus();
  rows.push(...rows.splice(0, 1));
  await whenReady();
  expect([document.activeElement === field, main.querySelectorAll('input')[1] === field]).toEqual([
    true,
    true,
  ]);
});

it('lets the page give the focus on when it removes or replaces the row that has it', async () => {
  const rows = ko.observableArray([1, 2, 3]);
  // Fields that can't be seen may be in use, too, such as those of drawn check boxes.
  const main = bind(
    '<zq-bind-for-each data="[[rows]]"><template><input style="clip-path: inset(50%)"></template></zq-bind-for-each>',
    { rows },
  );
  const heard: string[] = [];
  // Notes the value with the event, which shows that the text was still in the field when the
  // event came.
  const note = ({ type, target }: Event) => heard.push(`${type} ${(target as HTMLInputElement).value}`);
  main.addEventListener('change', note);
  main.addEventListener('focusout', note);
  main.querySelector('input')?.focus();
  for (const answer of [[], [3], [4]]) {
    await userEvent.keyboard('a');
    // The list runs from 1, 2, 3 over 2, 3 and 3, 3 to 4, 3. So the first row is removed once and
    // replaced twice, once by a value that another row has too.
    rows.splice(0, 1, ...answer);
    // The page moves the focus before the list settles, and this choice must hold afterwards.
    document.querySelector('input')?.focus();
    await whenReady();
    expect([document.activeElement, main.children.length]).toEqual([main.firstElementChild, 2]);
  }
  // Each of the three rows that go sends its change before the focus leaves, so an entry typed
  // just before is not lost.
  expect(heard).toEqual(Array(3).fill(['change a', 'focusout a']).flat());
});

it('shows at once that two rows have changed places one after the other', () => {
  const rows = ko.observableArray(['a', 'b', 'c']);
  const main = bind('<zq-bind-for-each data="[[rows]]"><template><input></template></zq-bind-for-each>', {
    rows,
  });
  const [, field] = main.querySelectorAll('input');
  field.focus();
  rows.splice(0, 1, 'b');
  rows.splice(1, 1, 'a');
  // The list passes through b, b, c on its way to b, a, c. The field that belonged to b must come
  // first, not one made for the second b.
  expect(main.querySelector('input')).toBe(field);
});

it('keeps what users type in a list whose surroundings are filled anew with it', async () => {
  const groups = ko.observableArray([ko.observableArray([1, 2]), ko.observableArray([3, 4])]);
  const main = bind(
    `<zq-bind-for-each data="[[groups]]"><template><p><zq-bind-for-each data="[[$current.data]]"><template>
       <input>
     </template></zq-bind-for-each></p></template></zq-bind-for-each>`,
    { groups },
  );
  // The fourth input belongs to the 4, the last number of the second group.
  const field = main.querySelectorAll('input')[3];
  field.focus();
  const leave = vi.fn();
  field.addEventListener('blur', leave);
  // Empties a list and puts its items back one by one, so observers see it without rows in
  // between.
  const refill = (list: ko.ObservableArray) => {
    for (const item of list.removeAll()) list.push(item);
  };
  const [, last] = groups();
  // The inner list is empty while the outer one is refilled, and gets its numbers back only
  // afterwards. The loop below tries the other order, refilling a group while it is out of the
  // outer list.
  const numbers = last.removeAll();
  refill(groups);
  last(numbers);
  for (const group of groups.removeAll()) {
    refill(group);
    groups.push(group);
  }
  await whenReady();
  expect([document.activeElement, main.querySelectorAll('input')[3]]).toEqual([field, field]);
  expect(leave).not.toHaveBeenCalled();
});

/** Browsers tell of it with the next frame, in which some only scroll to the focus. */
const whenScrolled = () =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

it.each(['nothing', 'a field', 'a comment', 'a link'])(
  'leaves the reader in place when a list changes while %s far above has the focus',
  async (focused) => {
    const rows = ko.observableArray(Array.from({ length: 100 }, (_, id) => ({ id })));
    const main = bind(
      `<zq-bind-for-each data="[[rows]]"><template>
         <div style="height: 50px">
           <input title="a field"><textarea title="a comment"></textarea><a href="#" title="a link">x</a>
         </div>
       </template></zq-bind-for-each>`,
      { rows },
    );
    // No title says nothing, so in that case the focus stays on the body. The others take the
    // element in the first row.
    main.querySelector<HTMLElement>(`[title="${focused}"]`)?.focus();
    const { activeElement } = document;
    const leave = vi.fn();
    activeElement?.addEventListener('blur', leave);
    await whenScrolled();
    // With rows at least 50 pixels high, about forty of them at most lie above this point, and the
    // focused first row is out of sight.
    scrollTo(0, 2000);
    await whenScrolled();
    // Were the rows really taken out, the page would become too short for its scroll position and
    // jump up.
    for (const row of rows.removeAll()) rows.push(row);
    await whenReady();
    expect(scrollY).toBe(2000);
    // Swaps the first two rows and so moves the one with the focus. Focusing it again in the usual
    // way would scroll to it.
    rows.splice(1, 0, ...rows.splice(0, 1));
    await whenReady();
    expect([scrollY, document.activeElement]).toEqual([2000, activeElement]);
    expect(leave).not.toHaveBeenCalled();
  },
);

it('keeps a button in sight that moves its row', async () => {
  const rows = ko.observableArray(Array.from({ length: 100 }, (_, id) => ({ id })));
  const main = bind(
    '<zq-bind-for-each data="[[rows]]"><template><p><button>To the top</button></p></template></zq-bind-for-each>',
    { rows },
  );
  const [button] = [...main.querySelectorAll('button')].slice(-1);
  button.focus();
  // Focusing the last button scrolls down to it, so unlike in the test before, the focus is in
  // sight when its row moves.
  await vi.waitFor(() => expect(scrollY).toBeGreaterThan(0));
  await whenScrolled();
  rows.unshift(...rows.splice(-1));
  await whenReady();
  expect(document.activeElement).toBe(button);
  // The row is now the first of the page. Had the scroll position stayed, the button would lie
  // above the window.
  expect(button.getBoundingClientRect().top).toBeGreaterThanOrEqual(0);
});

it('touches no row of a list that is emptied and filled with what it held', async () => {
  // So many that it would take minutes to compare all of them with each step.
  const rows = ko.observableArray(Array.from({ length: 3000 }, (_, i) => i));
  const main = bind('<zq-bind-for-each data="[[rows]]"><template><input></template></zq-bind-for-each>', {
    rows,
  });
  main.querySelector('input')?.focus();
  const noteChange = vi.fn();
  // Hears of rows put in, moved or taken out, as they are direct children of `main`. Observers are
  // called in a microtask, so the test has to wait before it can say that none came.
  new MutationObserver(noteChange).observe(main, { childList: true });
  for (const row of rows.removeAll()) rows.push(row);
  await whenReady();
  expect(noteChange).not.toHaveBeenCalled();
  // The counterpart: a list that stays empty must lose its rows, including the one with the focus.
  rows.removeAll();
  await whenReady();
  expect(main.children).toHaveLength(0);
});

it('leaves it to the page to take the focus from a row that it moves', async () => {
  const rows = ko.observableArray(['a', 'b', 'c']);
  const main = bind('<zq-bind-for-each data="[[rows]]"><template><input></template></zq-bind-for-each>', {
    rows,
  });
  const [field] = main.querySelectorAll('input');
  field.focus();
  rows.push(...rows.splice(0, 1));
  // Comes after the move but before the list settles. The body must still have the focus at the
  // end, so the list may not bring back one that the page has taken away.
  field.blur();
  await whenReady();
  expect(document.activeElement).toBe(document.body);
});

it('lets people go on in a row whose record the page replaces with each entry', async () => {
  interface Person {
    id?: number;
    name: string;
    place: string;
  }
  const rows = ko.observableArray<Person>([1, 2].map(() => ({ name: '', place: '' })));
  const press = vi.fn();
  // Replaces the record by a copy with one property changed, named by the title of the input. It
  // also gives an id to a record that had none, as a server might when it stores an entry.
  const save = ({ target }: Event, _data: unknown, { $current: { index, data } }: never) => {
    const { title, value } = target as HTMLInputElement;
    rows.splice(index, 1, { ...(data as Person), id: index, [title]: value });
  };
  const main = bind(
    `<zq-bind-for-each data="[[rows]]"><template>
       <input title="name" :value="[[$current.data.name]]" on-change="[[save]]">
       <input title="place" :value="[[$current.data.place]]" on-change="[[save]]"><button on-click="[[press]]"></button>
     </template></zq-bind-for-each>`,
    { rows, save, press },
  );
  const [field] = main.querySelectorAll('input');
  field.focus();
  // Tab sends the change of the name, so the record is replaced just as the focus goes on. Leeds
  // must then land in the second field of the same row.
  await userEvent.keyboard('Ann{Tab}Leeds');
  // Pressing the button first sends the change of the place, which replaces the record again in
  // the middle of the click.
  await userEvent.click(main.querySelector('button') as Element);
  expect(press).toHaveBeenCalledOnce();
  // The second save must start from the record of the first, or the name Ann would be gone.
  expect(rows()).toEqual([
    { id: 0, name: 'Ann', place: 'Leeds' },
    { name: '', place: '' },
  ]);
  // Another record has nothing of what stands in the row.
  rows.splice(0, 1, { id: 5, name: 'Ann', place: '' });
  // The id goes from 0 to 5 although the name is the same, so the row is made anew. Getting an id
  // where there was none, as before, did not do that.
  expect(main.contains(field)).toBe(false);
});

it('takes a press in a row whose record the page replaces with the entry beside it', async () => {
  delayActive();
  const rows = ko.observableArray([{ name: 'Ann' }]);
  const press = vi.fn();
  const main = bind(
    `<input on-change="[[() => rows([{ name: 'Bob' }])]]">
     <zq-bind-for-each data="[[rows]]"><template><button on-click="[[press]]"></button></template></zq-bind-for-each>`,
    { rows, press },
  );
  await userEvent.type(main.querySelector('input') as Element, 'Bob');
  // The press takes the focus from the input, whose change replaces Ann with Bob before the button
  // is released. Browsers send a click to what press and release have in common, so a new button
  // in between would miss it.
  await userEvent.click(main.querySelector('button') as Element);
  expect(press).toHaveBeenCalledOnce();
});

it('makes the row of a replaced record anew where nobody works in it', async () => {
  const rows = ko.observableArray([{ name: 'Ann' }]);
  const main = bind(
    '<input><zq-bind-for-each data="[[rows]]"><template><textarea></textarea></template></zq-bind-for-each>',
    { rows },
  );
  await userEvent.fill(main.querySelector('textarea') as Element, 'about Ann');
  // With the focus outside the list, nothing speaks for keeping the row: the text about Ann must
  // not appear beside Bob.
  main.querySelector('input')?.focus();
  rows([{ name: 'Bob' }]);
  expect(main.querySelector('textarea')?.value).toBe('');
});

it('hands the record of a row to components as it is', () => {
  const viewModel = vi.fn();
  ko.components.register('record-card', { viewModel, template: '<b></b>', synchronous: true });
  // Knockout's registry belongs to the whole page and refuses a name that is taken.
  onTestFinished(() => ko.components.unregister('record-card'));
  const record = { name: 'Ann' };
  bind(
    `<zq-bind-for-each data="[[rows]]"><template>
       <input><record-card params="record: $current.data"></record-card>
     </template></zq-bind-for-each>`,
    { rows: [record] },
  );
  // Compares identity: a copy or a wrapper with equal content would fail.
  expect(viewModel.mock.lastCall?.[0].record).toBe(record);
});

it('leaves the list of a field open while its row is taken out and put in again', async () => {
  const rows = ko.observableArray(['a', 'b']);
  // The outer two pairs of brackets mark the expression, and the third is the array in it.
  const main = bind(
    '<zq-bind-for-each data="[[rows]]"><template><zq-combobox-one options="[[[{ value: 1 }]]]"></zq-combobox-one></template></zq-bind-for-each>',
    { rows },
  );
  await whenReady();
  const [field] = main.querySelectorAll('input');
  await userEvent.click(field);
  for (const row of rows.removeAll()) rows.push(row);
  await whenReady();
  expect(field.ariaExpanded).toBe('true');
  rows.removeAll();
  await whenReady();
  // The opened list is drawn outside its row, in the popup layers, so it has to be removed along
  // with the row.
  expect(document.querySelector('#zq-popup-layers > *')).toBeNull();
});

it('leaves the name of a binding element before its content', () => {
  const main = bind('<zq-bind-if test="[[true]]"><b></b></zq-bind-if>', {});
  expect(main.firstChild?.textContent).toBe('zq-bind-if');
});

it('names the markup of an expression that fails', () => {
  const fail = () => {
    throw new Error('broken');
  };
  // A string given to `toThrow` has to be part of the message, which must quote the whole tag next
  // to the original error.
  expect(() => bind('<p :title="[[fail()]]"></p>', { fail })).toThrow(
    'attr: <p :title="[[fail()]]">"\nMessage: broken',
  );
});

it('leaves alone what another binding provider serves', () => {
  const markup =
    '<div data-zq-binding-provider="none" :id="[[name]]"><b data-bind="text: name">as it is</b></div>';
  const main = bind(markup, { name: 'bound' });
  // Neither the bound id nor the `data-bind` further in may take effect, so the text stays and the
  // id is empty.
  expect(main).toMatchObject({ textContent: 'as it is', firstChild: { id: '' } });
});

// The inner template is the fallback for a page that gives none, and passes the row of the outer
// list on as `entry`.
Composite.register('test-list', {
  view: `<ul><zq-bind-for-each data="[[$properties.items]]"><template><li>
    <zq-bind-template-slot name="item" data="[[$current]]" as="entry"><template><i :title="[[entry.data]]"></i></template></zq-bind-template-slot>
  </li></template></zq-bind-for-each></ul>`,
  viewModel: class {},
  metadata: { properties: { items: { type: 'Array<string>' } } },
});

// Slot names come from the list, so adding or removing a name makes or drops a whole slot.
Composite.register('test-tabs', {
  view: `<zq-bind-for-each data="[[$properties.names]]"><template>
    <zq-bind-slot name="[[$current.data]]"></zq-bind-slot>
  </template></zq-bind-for-each>`,
  viewModel: class {},
  metadata: { properties: { names: { type: 'Array<string>' } } },
});

it('keeps the content of slots alive whose rows go and come back', async () => {
  const names = ko.observableArray(['a', 'b']);
  const text = ko.observable('old');
  const main = bind(
    '<test-tabs names="[[names]]"><b slot="a" :title="[[text]]"></b><i slot="b"></i></test-tabs>',
    { names, text },
  );
  await whenReady();
  names.shift();
  await whenReady();
  names.push('a');
  await whenReady();
  // The element has been out of the view and is back behind the other. A new title proves that its
  // binding lives, not just its node.
  text('new');
  expect(main.querySelector('i ~ b')).toMatchObject({ title: 'new' });
});

it('renders the templates that the page gives a composite for its view', async () => {
  const unit = ko.observable('kg');
  const main = bind(
    `<test-list items='["a", "b"]'><template slot="item" data-zq-as="row"><b><zq-bind-text value="[[row.data + row.index + unit()]]"></zq-bind-text></b></template></test-list>
     <test-list items='["c"]'></test-list>`,
    { unit },
  );
  await whenReady();
  // The template combines the data of the view's row with `unit` from the page's view model, so it
  // has to be bound in the context of the page: a, 0 and kg.
  expect(Array.from(main.querySelectorAll('b'), (item) => item.textContent)).toEqual(['a0kg', 'b1kg']);
  unit('g');
  expect(main.querySelector('b')?.textContent).toBe('a0g');
  // This finds the first `i` in the page, so c also shows that the list before it did not fall
  // back to its own template.
  expect(main.querySelector('i')?.title).toBe('c');
});

// In both cases a binding brings the template, so the composite can't count on a plain child that
// was there from the start.
it.each([
  ['a binding on the composite', 'data-bind="if: true"', '', ''],
  ['a condition', '', '<zq-bind-if test="[[true]]">', '</zq-bind-if>'],
])('renders a template that %s brings', async (_, attribute, start, end) => {
  const template = '<template slot="item" data-zq-as="row"><b :title="[[row.data]]"></b></template>';
  const main = bind(`<test-list items='["a"]' ${attribute}>${start}${template}${end}</test-list>`, {});
  await whenReady();
  expect(main.querySelector('b')?.title).toBe('a');
});

const SIZE = { properties: { size: { type: 'number' } } };

// The default slot lies inside the fallback template. A change of size renders that template anew,
// and the page's content must move into the new copy.
Composite.register('test-frame', {
  view: `<zq-bind-template-slot name="content" data="[[$properties.size]]">
    <template><hr :title="[[$current]]"><zq-bind-slot></zq-bind-slot></template>
  </zq-bind-template-slot>`,
  viewModel: class {},
  metadata: SIZE,
});

// Passes the page's content through two composites: its own slot stands in a template that it
// hands to the inner frame.
Composite.register('test-outer-frame', {
  view: `<test-frame size="[[$properties.size]]">
    <template slot="content"><hr :title="[[$current]]"><zq-bind-slot></zq-bind-slot></template>
  </test-frame>`,
  viewModel: class {},
  metadata: SIZE,
});

it.each(['test-frame', 'test-outer-frame'])(
  'keeps slots alive in a template that is rendered anew (%s)',
  async (tag) => {
    const size = ko.observable(1);
    const text = ko.observable('old');
    const main = bind(`<${tag} size="[[size]]"><b :title="[[text]]"></b></${tag}>`, { size, text });
    await whenReady();
    size(2);
    await whenReady();
    text('new');
    expect(main.querySelector('hr')?.title).toBe('2');
    // The rule before the element has the new size, and the element after it still follows its
    // observable, so it was moved and not left with dead bindings.
    expect(main.querySelector('hr ~ b')).toMatchObject({ title: 'new' });
  },
);

Composite.register('test-working', {
  view: '<zq-bind-for-each data="[1]"><template><b data-bind="busy: true"></b></template></zq-bind-for-each>',
  viewModel: class {},
  metadata: {},
});

it('keeps the surroundings of a composite busy while its view is', async () => {
  let resolve!: () => void;
  // Has to be in place before the page is bound, since Knockout skips bindings that have no
  // handler.
  ko.bindingHandlers.busy = {
    init(element: Element) {
      resolve = Context.getContext(element).getBusyContext().addBusyState({ description: 'a row' });
    },
  };
  const main = bind('<div data-zq-context><test-working></test-working></div>', {});
  const { firstElementChild: surroundings } = main;
  await vi.waitFor(() => expect(main.querySelector('.zq-complete')).not.toBeNull());
  // The busy state was added by an element deep in the view, yet the context around the composite
  // must not report ready while it is open.
  expect(
    Context.getContext(surroundings as Element)
      .getBusyContext()
      .isReady(),
  ).toBe(false);
  // Ends the busy state and removes the handler, which is global, so that neither outlasts the
  // test.
  resolve();
  delete ko.bindingHandlers.busy;
});
