/*
 * Types into a real field and checks what the page hears when the field's row is removed, moved or
 * left alone. The browser is first made to keep silent about lost focus, and zqdomutils is
 * imported only then, so that it meets the changed DOM methods and user agent. Before each test
 * the field gets fresh, uncommitted text, and the events it raises afterwards are gathered in one
 * shared list.
 */
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';

const EVENTS = ['change', 'blur', 'focusout', 'focus', 'focusin'];

/** Has Chromium take the focus without a word from what leaves its place, as Safari does. */
function actAsSafari(): void {
  // Up only while a wrapped DOM method runs. The listeners below read it at the moment of an
  // event.
  let isSilent = false;
  // These sit on window in the capture phase, ahead of document, so a stopped event does not reach
  // the listeners that fill the list.
  for (const type of EVENTS)
    addEventListener(type, (event) => isSilent && event.stopImmediatePropagation(), true);
  for (const { prototype } of [Node, Element]) {
    for (const [name, property] of Object.entries(Object.getOwnPropertyDescriptors(prototype))) {
      // An accessor is wrapped at its setter and a method at its value. A property with a getter
      // alone has no function there and is skipped below.
      const kind = property.set ? 'set' : 'value';
      const act = property[kind];
      if (typeof act !== 'function' || name === 'constructor') continue;
      // This has to be a function of its own and no arrow, since the DOM method needs the node as
      // its this.
      const actSilently = function (this: Node, ...given: unknown[]) {
        isSilent = true;
        try {
          return act.apply(this, given);
        } finally {
          // Lowered also after a throw, or later events would be swallowed too.
          isSilent = false;
        }
      };
      Object.defineProperty(prototype, name, { ...property, [kind]: actSilently });
    }
  }
  // Tests below still call moveBefore, so the module has to supply it.
  Reflect.deleteProperty(Element.prototype, 'moveBefore');
  Object.defineProperty(navigator, 'userAgent', {
    value: 'AppleWebKit/605.1.15 Version/18.0 Safari/605.1.15',
  });
}

let list: HTMLElement;
let row: HTMLElement;
let field: HTMLInputElement;
let heard: string[] = [];

beforeAll(async () => {
  actAsSafari();
  await import('zqs/zqdomutils');
  // Focus and blur don't bubble, so document hears them in the capture phase. The field is
  // compared at the time of the event, as each test has a new one.
  for (const type of EVENTS)
    document.addEventListener(type, ({ target }) => target === field && heard.push(type), true);
});

beforeEach(async () => {
  document.body.innerHTML = '<ul><li><input value="old"></li><li></li></ul><button></button>';
  list = document.querySelector('ul') as HTMLElement;
  row = list.querySelector('li') as HTMLElement;
  field = list.querySelector('input') as HTMLInputElement;
  // What is typed replaces the selected "old" and leaves a change that the browser has yet to tell
  // of.
  field.select();
  await userEvent.keyboard('new');
  // Drops what focusing the field has raised.
  heard = [];
});

it.each<[string, () => void]>([
  ['is removed', () => row.remove()],
  ['is removed by its parent', () => list.removeChild(row)],
  ['is replaced', () => row.replaceWith('')],
  ['is put elsewhere', () => document.body.append(row)],
  ['is put before another', () => list.insertBefore(row, null)],
  ['takes another’s place', () => list.replaceChild(row, list.children[1])],
  ['goes with all beside it', () => list.replaceChildren()],
  ['gives way to markup', () => Object.assign(list, { innerHTML: '' })],
  ['gives way to a text', () => Object.assign(list, { textContent: '' })],
])('tells what is typed in a row that %s', (_, act) => {
  act();
  // The events come once each, in the order in which a browser tells of a field that is left.
  expect(heard).toEqual(['change', 'blur', 'focusout']);
});

it('leaves the focus alone while other rows come and go', () => {
  list.insertBefore(document.createElement('li'), row);
  row.append('');
  // The last item is the empty one, so the row with the field stays.
  list.lastElementChild?.remove();
  expect([document.activeElement, heard]).toEqual([field, []]);
});

it('lets people type on in a row that moves, and tells of it once they leave', async () => {
  field.setSelectionRange(1, 1);
  // The array is built before the first move, so firstChild is the row itself: the row goes to the
  // end, and is then put before itself.
  for (const place of [null, list.firstChild]) list.moveBefore(row, place);
  expect([document.activeElement, heard]).toEqual([field, []]);
  await userEvent.tab();
  // splice also empties the list, so the check at the end starts from here.
  expect(heard.splice(0)).toEqual(['change', 'blur', 'focusout']);
  field.focus();
  list.moveBefore(row, null);
  // The caret was set behind the first letter and has to outlast the moves, so "new" becomes
  // "n!ew".
  await userEvent.keyboard('!');
  expect(field.value).toBe('n!ew');
  field.blur();
  expect(heard).toEqual(['focus', 'focusin', 'change', 'blur', 'focusout']);
});
