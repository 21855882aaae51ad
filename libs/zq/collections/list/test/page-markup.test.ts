/*
 * Runs the same tests in a browser against `zq-list-view`, `zq-tree-view` and
 * `zq-navigation-list`, each filled from `li` elements in the markup instead of a data provider.
 * `show` binds a page with a button and one such list and hands back the list element; the tests
 * then change its properties or its DOM, wait for `whenReady`, and read the result from the
 * elements. The item keys are the `id`s of the `li` elements, so lookups by
 * `document.getElementById` and comparisons with `selection` or `currentItem` use the same
 * strings. Where the navigation list differs from the other two, the flag `selects` picks the
 * attributes and the shape of the selection.
 */
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqlistview';
import 'zqs/zqnavigationlist';
import 'zqs/zqtreeview';
import { bind, whenReady } from '../../../test/page';

type Lists = Pick<HTMLElementTagNameMap, 'zq-list-view' | 'zq-navigation-list' | 'zq-tree-view'>;

const LISTS = ['zq-list-view', 'zq-tree-view', 'zq-navigation-list'] as const;

async function show<K extends keyof Lists>(name: K, items: string, attributes = ''): Promise<Lists[K]> {
  // The button gives the focus a place before the list, from which one press of Tab enters it.
  const main = await bind(`<button>Before</button><${name} ${attributes}>${items}</${name}>`);
  return main.querySelector(name) as Lists[K];
}

const getRoot = (list: Element) => list.querySelector('ul') as HTMLElement;

describe.each(LISTS)('a %s of the markup of a page', (name) => {
  // The navigation list holds one key as its selection, the other two an array of keys. It also
  // gets no `selection-mode` here, and the range check at the end is skipped for it.
  const selects = name !== 'zq-navigation-list';
  const select = (list: HTMLElement, key: string) =>
    Object.assign(list, { selection: selects ? [key] : key });

  it('shows in a group that opens what the page has said while it was closed', async () => {
    const hall = `<li id="hall"><p>Hall</p><ul><li id="press">Press</li><li id="line"><p>Line</p><ul>
      <li id="robot">Robot</li></ul></li></ul></li><li id="yard">Yard</li>`;
    const list = await show(name, hall, selects ? 'selection-mode="single"' : 'drill-mode="collapsible"');
    const expand = async (...keys: string[]) => {
      list.expanded = new KeySetImpl<unknown>(keys);
      await whenReady();
    };
    const getSelected = () =>
      [...list.querySelectorAll('.zq-selected')].map((item) => item.closest('li')?.id).join();
    await expand('hall');
    select(list, 'press');
    // From here until the next `expand`, Hall is closed, so the new mode and the new selection
    // arrive while its items are out of sight.
    await expand();
    if ('selectionMode' in list) {
      list.selectionMode = 'none';
      list.selectionMode = 'single';
    }
    select(list, 'robot');
    // Robot lies two levels down, so both Hall and Line have to open before it can be seen.
    await expand('hall', 'line');
    expect(document.getElementById('robot')!.checkVisibility()).toBe(true);
    // `getSelected` joins the ids of all marked items, so a mark left on Press from before the
    // group closed would show up as `press,robot`.
    expect(getSelected()).toBe('robot');
    await userEvent.click(document.getElementById('press')!);
    expect(getSelected()).toBe('press');
  });

  it('takes off its text and its roles, but nothing of the page or of a list in an item', async () => {
    const list = await show(name, '');
    const root = getRoot(list);
    const parent = list.parentElement!;
    list.remove();
    await whenReady();
    // An empty list shows a text of its own while it is on the page; once removed, it must leave
    // its `ul` as empty as the markup had it.
    expect(root.innerHTML).toBe('');
    parent.append(list);
    await whenReady();
    const item = '<li id="new" role="none"><a role="button">New</a></li>';
    root.insertAdjacentHTML('beforeend', item);
    const inner = document.createElement(name);
    inner.dataset.zqBindingProvider = 'none';
    if ('selectionMode' in inner) inner.selectionMode = 'single';
    inner.innerHTML = '<li id="part">Part</li>';
    const other = document.createElement('li');
    other.append('Parts', inner);
    root.append(other);
    list.refresh();
    await whenReady();
    expect(list.textContent).not.toContain('Nothing to show');
    // The item of the inner list has been set up by now. Another refresh of the outer list must
    // not alter any of its attributes, or the click below would no longer select it.
    const { outerHTML } = document.getElementById('part')!;
    list.refresh();
    await whenReady();
    expect(document.getElementById('part')!.outerHTML).toBe(outerHTML);
    await userEvent.click(document.getElementById('part')!);
    expect([inner.selection].flat()).toEqual(['part']);
    list.remove();
    await whenReady();
    // The item must come back exactly as it was inserted, so the page’s own `role="none"` and
    // `role="button"` have to survive, and whatever the list added must be gone.
    expect(root.querySelector('li')!.outerHTML).toBe(item);
  });

  it('leaves the keys to a field that is all an item holds', async () => {
    await show(name, '<li id="press"><input value="Press"></li><li id="robot">Robot</li>');
    const field = document.querySelector('input')!;
    await userEvent.click(field);
    // Home puts the caret before “Press”, Delete takes the P, and typing “a b” gives “a bress”. If
    // the list took Home or the space for itself, the value would differ.
    await userEvent.keyboard('{Home}{Delete}a b');
    expect([field.value, document.activeElement]).toEqual(['a bress', field]);
  });

  it('passes over items that can’t be seen', async () => {
    const items = Array.from(
      { length: 6 },
      (_, i) => `<li id="${i}" ${i % 2 ? '' : 'hidden'}>Item ${i}</li>`,
    );
    const list = await show(name, items.join(''), selects ? 'selection-mode="multiple"' : '');
    document.querySelector('button')!.focus();
    const visited = [];
    for (const key of ['Tab', 'ArrowDown', 'End', 'ArrowUp', 'Home']) {
      await userEvent.keyboard(`{${key}}`);
      visited.push(list.currentItem);
    }
    // Items 0, 2 and 4 are hidden, which leaves 1, 3 and 5: Tab enters at 1, Down goes to 3, End
    // to 5, Up to 3 and Home to 1.
    expect(visited).toEqual(['1', '3', '5', '3', '1']);
    if (!selects) return;
    await userEvent.click(document.getElementById('1')!);
    await userEvent.click(document.getElementById('5')!, { modifiers: ['Shift'] });
    // The range from 1 to 5 leaves out 2 and 4, since the user can’t see that they would be
    // selected.
    expect([...(list.selection as string[])]).toEqual(['1', '3', '5']);
  });
});
