/*
 * Checks how items of a list view are moved, copied and taken in: by mouse drags, by drag events
 * sent directly, by keys and by a context menu. Before each test a list with reordering and
 * multiple selection is shown; many tests replace it through `show`, which renews the shared
 * `list` and the `reorder` mock together. The outcome is mostly read from the first `zqReorder`
 * event, as the moved keys, the position and the reference key. The page does not carry out the
 * moves, so the rows stay in their order unless a test changes them.
 */
import ko from 'knockout';
import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Announcer } from 'zqs/zqannouncer';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import { DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import $ from 'zqs/zqjquery';
import { KeySetImpl } from 'zqs/zqkeyset';
import type { ListViewProps, Reordering } from 'zqs/zqlistview';
import 'zqs/zqlistviewdnd';
import 'zqs/zqmenu';
import { whenReady } from '../../../test/page';
import { addFilter, getItem, type ListElement, listen, makeRows, showList } from './list-page';

const MENU = `<zq-menu slot="contextMenu"><zq-option data-zq-command="zq-listview-cut"></zq-option>
  <zq-option data-zq-command="zq-listview-paste-after"></zq-option><zq-option data-zq-command="open">Open</zq-option></zq-menu>`;

let list: ListElement;
/**
 * Belongs to the current `list`: a mock from before a call of `show` hears nothing of the new
 * list.
 */
let reorder: ReturnType<typeof listen>;

async function show(properties: Partial<ListViewProps>, content?: string): Promise<void> {
  list = await showList(
    { data: new ArrayDataProvider<unknown, object>(makeRows(6), { keyAttributes: 'id' }), ...properties },
    content,
  );
  reorder = listen(list, 'zqReorder');
}

function getReordering() {
  // Reads the first call since the mock was made or cleared. A test that looks at a second move
  // has to clear `reorder` first, or it sees the old one again.
  const { items, position, reference }: Reordering = reorder.mock.calls[0][0];
  const toKey = (item: Element) => (item as Element & { key: unknown }).key;
  return [items.map(toKey), position, toKey(reference)];
}

beforeEach(() => show({ dnd: { reorder: { items: 'enabled' } }, selectionMode: 'multiple' }));

it('tells the page where the user has dragged items to', async () => {
  await userEvent.click(getItem(list, 1));
  // Adds row 3 to the selection. Only row 3 is dragged afterwards, but row 1 must come along.
  await userEvent.click(getItem(list, 3), { modifiers: ['ControlOrMeta'] });
  // The window is low, and must not scroll during the drag.
  getItem(list, 4).scrollIntoView();
  await userEvent.dragAndDrop(getItem(list, 3), getItem(list, 4), { targetPosition: { x: 10, y: 35 } });
  expect(getReordering()).toEqual([[1, 3], 'after', 4]);
  expect(list.querySelector('.zq-listview-drop-target, .zq-listview-drag-source')).toBeNull();
  expect(list.currentItem).toBe(3);
});

it('goes on with a row that changes during the drag', async () => {
  const rows = ko.observableArray<object>(makeRows(6));
  const dragEnd = vi.fn();
  await show({
    data: new ArrayDataProvider<unknown, object>(rows, { keyAttributes: 'id' }),
    dnd: { drag: { items: { dragEnd } }, reorder: { items: 'enabled' } },
  });
  // Puts another object with the same key in place of the dragged row. Without `once` every
  // further `dragover` would replace it again.
  list.addEventListener('dragover', () => rows.splice(0, 1, { id: 0, name: 'new' }), { once: true });
  await userEvent.dragAndDrop(getItem(list, 0), getItem(list, 3));
  // The event must carry the element that stands for row 0 now, and the drag must still come to
  // its end once.
  expect(reorder.mock.calls[0][0].items).toEqual([getItem(list, 0)]);
  expect(dragEnd).toHaveBeenCalledOnce();
});

it('goes on with a drag for which people leave a filter, though that has all rows come anew', async () => {
  const data = new ArrayDataProvider<unknown, object>(makeRows(6), { keyAttributes: 'id' });
  await show({ data, dnd: { reorder: { items: 'enabled' } } });
  // The refresh falls into the start of the drag, as pressing on row 0 takes the focus from the
  // filter.
  const filter = addFilter(list, () => data.dispatchEvent(new DataProviderRefreshEvent()));
  await userEvent.type(filter, 'row');
  await userEvent.dragAndDrop(getItem(list, 0), getItem(list, 3));
  expect(getReordering()[0]).toEqual([0]);
});

it('takes all selected items along in their order, also those that a long list has parked, and names the list', async () => {
  const data = new ArrayDataProvider<unknown, object>(makeRows(900), { keyAttributes: 'id' });
  await show({
    data,
    dnd: { reorder: { items: 'enabled' } },
    selectionMode: 'multiple',
    scrollPolicyOptions: { fetchSize: 900 },
    selected: new KeySetImpl([1, 400, 800]),
  });
  // The first click takes row 1 out of the selection, the second puts it back at the end. The
  // order is then 400, 800, 1, which shows that items move in the order of selection, not of rows.
  await userEvent.click(getItem(list, 1), { modifiers: ['ControlOrMeta'] });
  await userEvent.click(getItem(list, 1), { modifiers: ['ControlOrMeta'] });
  // Cuts at row 1, goes down to row 2 and pastes there, hence `after` and 2.
  await userEvent.keyboard('{Control>}x{/Control}{ArrowDown}{Control>}v{/Control}');
  expect(getReordering()).toEqual([[400, 800, 1], 'after', 2]);

  reorder.mockClear();
  list.selected = new KeySetImpl([1, 600]);
  const sources: string[] = [];
  // Reads the data while the event passes the list, so the list must have written its id by then.
  // The markup gives it none, so the list has to make one up.
  list.addEventListener('dragstart', ({ dataTransfer }) => {
    sources.push(dataTransfer!.getData('text/zq-listview-dragsource-id'));
  });
  await userEvent.dragAndDrop(getItem(list, 1), getItem(list, 3), { targetPosition: { x: 10, y: 35 } });
  expect(getReordering()).toEqual([[1, 600], 'after', 3]);
  expect(sources).toEqual([list.id]);
  expect(list.id).not.toBe('');
});

it('offers the data of dragged items, and takes in only what it is for', async () => {
  const drop = vi.fn();
  const dragStart = vi.fn();
  await show({
    dnd: {
      drag: { items: { dataTypes: 'text/machines', dragStart } },
      drop: { items: { dataTypes: ['text/machines'], drop } },
    },
  });
  // Two pixels below the top edge of row 2 count as before it.
  await userEvent.dragAndDrop(getItem(list, 0), getItem(list, 2), { targetPosition: { x: 10, y: 2 } });
  expect(dragStart.mock.calls[0][1]).toEqual({ items: [{ id: 0, name: 'row 0' }] });
  expect(drop.mock.calls[0][1]).toMatchObject({ item: getItem(list, 2), position: 'before', reorder: false });
  // Without a `reorder` option a drop within the same list is an ordinary drop, and no reordering
  // is told.
  expect(reorder).not.toHaveBeenCalled();

  drop.mockClear();
  // The list now takes in another type than the drag brings, so the drop handler must stay silent.
  list.setProperty('dnd', { drag: { items: {} }, drop: { items: { dataTypes: 'text/orders', drop } } });
  await userEvent.dragAndDrop(getItem(list, 0), getItem(list, 2));
  expect(drop).not.toHaveBeenCalled();
});

it('marks the group that a drop would go into', async () => {
  const halls = [{ id: 'hall', name: 'Hall', children: [] }];
  const drop = { items: { dataTypes: 'text/machines' } };
  await show({
    data: new ArrayTreeDataProvider<unknown, object>(halls, { keyAttributes: 'id' }),
    dnd: { drop },
  });
  const header = getItem(list, 'hall').querySelector('.zq-listview-group-item')!;
  const { left, top, height } = header.getBoundingClientRect();
  const dataTransfer = new DataTransfer();
  // The list decides by the types in the transfer; the content does not matter here.
  dataTransfer.setData('text/machines', '[]');
  // Halfway down the header, away from both edges, where a drop would mean before or after.
  const place = { clientX: left + 10, clientY: top + height / 2 };
  header.dispatchEvent(
    new DragEvent('dragover', { bubbles: true, cancelable: true, dataTransfer, ...place }),
  );
  expect(header.classList).toContain('zq-drop');
});

/** Sends what the browser tells of a quick drag: of each step only that it has come to another element. */
function dragQuickly(from: HTMLElement, ...way: [x: number, y: number][]): void {
  // One object for all events, so that what the list writes at `dragstart` can be read at the
  // drop.
  const dataTransfer = new DataTransfer();
  // `dispatchEvent` returns false when a handler has prevented the default. Turned round, true
  // means that the target accepts the drag.
  const send = (type: string, target: Element, [clientX, clientY] = [0, 0]) =>
    !target.dispatchEvent(
      new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer, clientX, clientY }),
    );
  send('dragstart', from);
  let isAccepted = false;
  // The element is looked up afresh at each point, because the list may have moved its items to
  // show the drop place. The answer to the last step decides.
  for (const point of way) isAccepted = send('dragenter', document.elementFromPoint(...point)!, point);
  const end = way.at(-1)!;
  // As in a browser, a drop is sent only where the last step was accepted; otherwise the drag just
  // leaves.
  send(isAccepted ? 'drop' : 'dragleave', document.elementFromPoint(...end)!, end);
  send('dragend', from);
}

it('takes in what is dropped as soon as it has come over another row', () => {
  const { left, bottom } = getItem(list, 3).getBoundingClientRect();
  dragQuickly(getItem(list, 1), [left + 10, bottom - 3]);
  expect(getReordering()).toEqual([[1], 'after', 3]);
  reorder.mockClear();
  // Accepts the drag in the page's own handler, so the same drop has to work with such a handler
  // as well as without it.
  const dragEnter = (event: Event) => event.preventDefault();
  list.setProperty('dnd', { drop: { items: { dragEnter } }, reorder: { items: 'enabled' } });
  dragQuickly(getItem(list, 1), [left + 10, bottom - 3]);
  expect(getReordering()).toEqual([[1], 'after', 3]);
});

it('stays where people have dropped a row, though that may still have to come there', async () => {
  const data = new ArrayDataProvider<unknown, object>(makeRows(60), { keyAttributes: 'id' });
  await show({ data, dnd: { reorder: { items: 'enabled' } } });
  list.scrollTop = 500;
  const { left, top } = list.getBoundingClientRect();
  // The point lies some 600 pixels down in the content, about at row 30, while row 1 is far above
  // the visible part.
  dragQuickly(getItem(list, 1), [left + 10, top + 100]);
  await whenReady();
  expect(reorder).toHaveBeenCalledOnce();
  // The moved row becomes the current one, but the list must not scroll up to it, as the page may
  // yet move it to where it was dropped.
  expect([list.currentItem, list.scrollTop]).toEqual([1, 500]);
});

it('asks the page with each step what a drop would do, also on the place that shows and in a gap', async () => {
  const dragOver = vi.fn((event: Event, _context: { item: Element | null }) => event.preventDefault());
  await show({ display: 'card', dnd: { drop: { items: { dragOver } } } });
  // Cards of 4rem in 400 pixels give several in a line, so there are neighbours and gaps between
  // them.
  list.style.cssText = '--zq-listview-card-width: 4rem; width: 400px';
  const card = getItem(list, 1);
  const { left, right, top } = card.getBoundingClientRect();
  // The card makes room for the place.
  dragQuickly(getItem(list, 0), [left + 5, top + 5], [left + 6, top + 5], [right + 3, top + 5]);
  // The three points were worked out before the cards moved. They hit the card, then the place
  // shown in front of it, then the gap, and the page must hear of the same card each time.
  expect(dragOver.mock.calls.map(([, { item }]) => item)).toEqual([card, card, card]);
});

it('puts a card where its place is shown, and leaves one where it is that slips over its edge', async () => {
  const halls = ['a', 'b'].map((id) => ({ id, children: [1, 2, 3].map((i) => ({ id: id + i })) }));
  await show({
    data: new ArrayTreeDataProvider<unknown, object>(halls, { keyAttributes: 'id' }),
    display: 'card',
    dnd: { reorder: { items: 'enabled' } },
    expanded: new KeySetImpl(['a']),
  });
  list.style.cssText = '--zq-listview-card-width: 4rem; width: 400px';
  /** So many pixels behind and below the middle of a card’s end. */
  const beside = (key: string, x: number, y = 0): [number, number] => {
    // Measured at the call, so all points of one drag are fixed before it starts, even though
    // cards shift during it.
    const { right, top, height } = getItem(list, key).getBoundingClientRect();
    return [right + x, top + height / 2 + y];
  };
  // Three drags that end at the card's own place: just behind its end, or inside its end but 32
  // pixels below its middle. None of them may count as a move.
  dragQuickly(getItem(list, 'a2'), beside('a2', 3));
  dragQuickly(getItem(list, 'a2'), beside('a2', -9, 32));
  dragQuickly(getItem(list, 'a3'), beside('a3', 3));
  expect(reorder).not.toHaveBeenCalled();
  // Comes over the end of `a1` first and then into the gap behind it, so `a3` goes after `a1`.
  dragQuickly(getItem(list, 'a3'), beside('a1', -9), beside('a1', 3));
  expect(getReordering()).toEqual([['a3'], 'after', 'a1']);
  // Far behind the last card and below it there is no other card of the group, so both points mean
  // after `a3`.
  for (const place of [beside('a3', 40), beside('a3', -9, 32)]) {
    reorder.mockClear();
    dragQuickly(getItem(list, 'a1'), place);
    expect(getReordering()).toEqual([['a1'], 'after', 'a3']);
  }
});

it('leaves an item where it is that is let go there', async () => {
  // Returns the effect the drag ended with, so that the assertions can read it from the mock's
  // last result.
  const dragEnd = vi.fn(({ dataTransfer }: DragEvent) => dataTransfer?.dropEffect);
  // Makes a handler that accepts the event and names the effect, where `none` turns the drop down
  // after all.
  const answer = (dropEffect: 'move' | 'none') => (event: Event) => {
    event.preventDefault();
    Object.assign((event as DragEvent).dataTransfer as DataTransfer, { dropEffect });
  };
  const allow = answer('move');
  await show({ dnd: { drag: { items: { dragEnd } }, drop: { items: { dragOver: allow } } } });
  const item = getItem(list, 1);
  const dragWithin = () => userEvent.dragAndDrop(item, item, { targetPosition: { x: 5, y: 5 } });
  // The page allows drops everywhere, yet an item let go on itself must end with `none`: the list
  // overrules the page here.
  await dragWithin();
  expect(dragEnd).toHaveLastReturnedWith('none');
  // What is in it may take something in, as the list in a column does with its cards.
  for (const type of ['dragover', 'drop']) item.firstElementChild?.addEventListener(type, allow);
  await dragWithin();
  expect(dragEnd).toHaveLastReturnedWith('move');
  // Or refuse it, as that list does with a card that is let go on itself.
  item.firstElementChild?.addEventListener('dragover', answer('none'));
  // Listeners run in the order they were added, so the new one sets `none` after the earlier one
  // has set `move`.
  await dragWithin();
  expect(dragEnd).toHaveLastReturnedWith('none');
});

it('takes no item along with a word that people drag out of it, but by a handle that is a field', async () => {
  const [dragStart, drag] = [vi.fn(), vi.fn()];
  await show(
    { dnd: { drag: { items: { dragStart, drag } } } },
    `<template slot="itemTemplate"><p><input size="5" value="lathe"> <b contenteditable>press</b>
      <input type="button" draggable="true" value="Move"></p></template>`,
  );
  // Stands outside the list and receives the dragged word, which shows that the browser's own text
  // drag went through.
  const target = document.createElement('input');
  document.body.append(target);
  for (const [selector, word] of [
    ['[size]', 'lathe'],
    ['b', 'press'],
  ]) {
    const part = getItem(list, 1).querySelector(selector)!;
    // Emptied for each round, as the dropped word is added to what the field holds.
    target.value = '';
    // Marks the word, since a browser drags text only when it is selected.
    await userEvent.dblClick(part);
    await userEvent.dragAndDrop(part, target);
    expect(target.value).toBe(word);
  }
  expect([dragStart, drag].map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
  // The handle is an input too, but is marked as draggable, so here the item goes along although
  // fields otherwise keep the drag to themselves.
  await userEvent.dragAndDrop(getItem(list, 2).querySelector('[draggable]')!, target);
  expect(dragStart.mock.calls[0][1]).toEqual({ items: [{ id: 2, name: 'row 2' }] });
});

it('cuts and pastes by the keys, and says so', async () => {
  // Set on the prototype, so it catches the calls of whatever announcer the list uses.
  const announce = vi.spyOn(Announcer.prototype, 'announce');
  const paste = listen(list, 'zqPaste');
  await userEvent.click(getItem(list, 1));
  await userEvent.keyboard('{Control>}x{/Control}');
  expect(getItem(list, 1).classList).toContain('zq-listview-cut');
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Control>}v{/Control}');
  expect(paste).toHaveBeenCalledOnce();
  expect(getReordering()).toEqual([[1], 'after', 3]);
  expect(announce.mock.calls).toEqual([['Cut, row 1'], ['After row 3']]);
  expect(list.querySelector('.zq-listview-cut')).toBeNull();
  // A cut item can be pasted once: the second paste finds nothing to move, and the number of
  // reorderings stays at 1.
  await userEvent.keyboard('{Control>}v{/Control}');
  expect(reorder).toHaveBeenCalledOnce();
});

it('lets the browser copy text that is marked, and the item as well', async () => {
  const [copyItem, copyText] = [listen(list, 'zqCopy'), listen(list, 'copy')];
  const copy = async () => {
    await userEvent.keyboard('{Control>}c{/Control}');
    // Gives the totals so far, first of the list's own event, then of the browser's. From `[1, 1]`
    // to `[2, 1]` means that the second copy was the item's alone.
    return [copyItem, copyText].map(({ mock }) => mock.calls.length);
  };
  await userEvent.click(getItem(list, 1));
  document.getSelection()?.selectAllChildren(getItem(list, 2));
  expect(await copy()).toEqual([1, 1]);
  document.getSelection()?.removeAllRanges();
  expect(await copy()).toEqual([2, 1]);
});

it('does so by the commands in the page’s context menu, which it names', async () => {
  const template = '<template slot="itemTemplate"><p>Row</p></template>';
  await show({ dnd: { reorder: { items: 'enabled' } } }, template + MENU);
  // Opens the menu on a row and picks an option by its text. The texts for cutting and pasting do
  // not stand in `MENU`, so they are found only if the list has filled them in.
  const choose = async (key: number, text: string) => {
    await userEvent.click(getItem(list, key), { button: 'right' });
    await whenReady();
    const options = [...document.querySelectorAll<HTMLElement>('.zq-menu-open zq-option')];
    await userEvent.click(options.find(({ textContent }) => textContent?.trim() === text)!);
  };
  await choose(0, 'Cut');
  await choose(4, 'Paste after');
  expect(getReordering()).toEqual([[0], 'after', 4]);
  // The page ends it, and leaves its menu as it is.
  const cut = listen(list, 'zqCut');
  // Takes reordering away while the menu stays, so the option can still be chosen but must do
  // nothing.
  list.dnd = {};
  await choose(2, 'Cut');
  expect(cut).not.toHaveBeenCalled();
});

it('shows on selected items whether they can be dragged, as the page says now', async () => {
  await userEvent.click(getItem(list, 1));
  // Looks at the page straight after setting the option, without a wait, so the list has to update
  // the selected row at once.
  const looks = [{}, { reorder: { items: 'enabled' as const } }].map((dnd) => {
    list.dnd = dnd;
    return list.querySelectorAll('.zq-draggable').length;
  });
  expect(looks).toEqual([0, 1]);
});

it('takes an item along by a handle that it has only now', async () => {
  const handle = Object.assign(document.createElement('b'), {
    className: 'zq-listview-drag-handle',
    textContent: '≡',
  });
  // Added after the row was rendered, so the list cannot rely on handles it found at rendering.
  getItem(list, 1).querySelector('p')!.prepend(handle);
  await userEvent.dragAndDrop(handle, getItem(list, 3), { targetPosition: { x: 10, y: 35 } });
  expect(getReordering()).toEqual([[1], 'after', 3]);
});

it('but not where the menu is opened below the items', async () => {
  const data = new ArrayDataProvider<unknown, object>(makeRows(2), { keyAttributes: 'id' });
  await show({ data, dnd: { reorder: { items: 'enabled' } } }, MENU);
  await userEvent.click(getItem(list, 0));
  // Two rows end far above 190 pixels, so the menu opens on the empty part of the list. Row 0 is
  // current, but must not be taken instead.
  await userEvent.click(list, { button: 'right', position: { x: 10, y: 190 } });
  await whenReady();
  const options = [...document.querySelectorAll('zq-option')];
  // The two commands of the list are off; the page's own `open` stays usable.
  expect(options.map(({ disabled }) => Boolean(disabled))).toEqual([true, true, false]);
});

it('also in lists and menus that are made on plain elements', async () => {
  document.body.innerHTML = `<ul id="list"></ul>
    <ul id="menu"><li data-zq-command="zq-listview-cut"></li><li data-zq-command="zq-listview-paste"></li></ul>`;
  const menu = $('#menu') as JQuery & { zqMenu(): void };
  const plainList = $('#list') as JQuery & { zqListView(options: object): void };
  // Hides the shared mock of the same name, whose list has just left the page.
  const reorder = vi.fn();
  menu.zqMenu();
  plainList.zqListView({
    data: new ArrayDataProvider<unknown, object>(makeRows(2), { keyAttributes: 'id' }),
    dnd: { reorder: { items: 'enabled' } },
    contextMenu: '#menu',
    reorder: (_event: Event, detail: Reordering) => reorder(detail.position),
  });
  await whenReady();
  // One number picks both the row and the command: cut on row 0, then paste on row 1.
  for (const place of [0, 1]) {
    await userEvent.click(getItem(plainList[0], place), { button: 'right' });
    await whenReady();
    await userEvent.click(menu[0].children[place]);
  }
  expect(reorder).toHaveBeenCalledWith('inside');
});
