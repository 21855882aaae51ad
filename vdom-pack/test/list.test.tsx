/*
 * Drives the lists in a real browser with clicks and keys and checks selection, focus, which rows
 * are rendered and which ranges are asked for. Records come from makeRows, and where the shared
 * renderRow draws them, a row is found again by the text in its b element. OwnedList hands each
 * reported selection back to the list and publishes it as text in the module variable
 * shownSelection. Results that may come after the event are polled for. The table at the end calls
 * the range and data helpers directly, without any page.
 */
import { useState } from 'preact/hooks';
import { describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/theme/brevin.css';
import 'zqs/zqinputtext';
import { adjustDataState, type DataState, handleSelectionRange, showGridline } from '../lists/data-state';
import { ListItemText } from '../lists/item-layout';
import { List, type ListProps, ListView } from '../lists/list';
import type { ListItemContext } from '../lists/list-row';
import { LoadMoreCollection } from '../lists/load-more-collection';
import { getVirtualizedRangeExtractor } from '../lists/virtual-range';
import { type SelectedKeys, selectKeys } from '../selection/keys';
import { show, showAgain } from './fixtures';

type Key = string | number;

/**
 * By default the key is the index, so "row 3" has the key 3. totalSize equals the number of rows
 * held, which makes the state complete; tests of partly loaded lists cut data and leave totalSize
 * as it is.
 */
function makeRows(count: number, toKey: (index: number) => Key = (index) => index): DataState<Key, string> {
  const data = Array.from({ length: count }, (_, i) => ({ data: `row ${i}`, metadata: { key: toKey(i) } }));
  return { offset: 0, data, totalSize: count };
}

/**
 * A spy, so that renderings can be counted. It is shared and its calls add up over the tests, so
 * clear it right before counting. The selector can be missing, hence the optional call.
 */
const renderRow = vi.fn(({ data, selector }: ListItemContext<Key, string>) => (
  <div style={{ height: 30 }}>
    {selector?.()}
    <b>{data}</b>
    <input type="text" />
    <button type="button">go</button>
  </div>
));

/**
 * Shows the state of whichever OwnedList rendered last.
 */
let shownSelection = '';

/** A list that remembers what is selected. */
function OwnedList(props: Omit<ListProps<Key, string>, 'children'>) {
  const [selectedKeys, setSelectedKeys] = useState<SelectedKeys<Key>>(selectKeys());
  // Keys are joined by commas in the order in which they are held, such as "0,2,3"; nothing
  // selected gives an empty string.
  shownSelection = selectedKeys.all ? 'all' : [...selectedKeys.keys].join();
  return (
    <div style={{ height: 300, overflow: 'auto' }}>
      <List {...props} selectedKeys={selectedKeys} onSelectionChange={({ value }) => setSelectedKeys(value)}>
        {renderRow}
      </List>
    </div>
  );
}

/**
 * Takes the host because lists of earlier tests stay in the page. The list comes before its rows
 * in the document, so it is found first even when a control in a row can be reached by Tab too.
 * Its id is the stem of the row ids, as in `${list.id}-1`.
 */
const getList = (host: Element) => host.querySelector<HTMLElement>('[tabindex="0"][id]')!;
/**
 * Compares the whole text, so "row 1" does not find "row 10". A row that is not rendered at the
 * moment gives undefined in spite of the assertion.
 */
const getRow = (host: Element, name: string) =>
  [...host.querySelectorAll<HTMLElement>('[role="row"], [role="option"]')].find(
    (row) => row.querySelector('b')?.textContent === name,
  )!;

describe('what the user does', () => {
  // Together these cover both kinds of key, both roles, and lists with and without virtualization.
  // The numbers include the key 0, which a mere test for truth would take for no key.
  const settings: (Pick<ListProps<Key, string>, 'role' | 'isVirtualized'> & {
    name: string;
    toKey: (index: number) => Key;
  })[] = [
    { name: 'numbers as keys', toKey: (i) => i, isVirtualized: true, role: 'grid' },
    { name: 'texts as keys', toKey: (i) => `k${i}`, isVirtualized: false, role: 'grid' },
    { name: 'a list box', toKey: (i) => i, isVirtualized: true, role: 'listbox' },
  ];

  it.each(settings)('selects several rows: $name', async ({ toKey, ...props }) => {
    const host = show(<OwnedList data={makeRows(8, toKey)} selectionMode="multiple" {...props} />);
    const list = getList(host);
    // Sends the event straight to one part of a row, with none of the focus changes that a real
    // mouse brings. It has to bubble to get from that part to the handlers around it.
    const click = (row: number, part = 'b', modifiers = {}) =>
      getRow(host, `row ${row}`)
        .querySelector(part)!
        .dispatchEvent(new MouseEvent('click', { bubbles: true, ...modifiers }));
    const press = async (keys: string) => {
      list.focus();
      await userEvent.keyboard(keys);
    };
    // Every step goes on from the selection and current row that the one before left, so their
    // order matters. A plain click replaces the selection, Shift extends it from the row clicked
    // before, a check box toggles its row alone, and a button in a row changes nothing. After the
    // click on row 2, ArrowDown and Space select 3; two more rows down, Shift and Space extend
    // from 3 to 5.
    const steps: [() => unknown, number[]][] = [
      [() => click(0), [0]],
      [() => click(3, 'b', { shiftKey: true }), [0, 1, 2, 3]],
      [() => click(5, '[type="checkbox"]'), [0, 1, 2, 3, 5]],
      [() => click(1, '[type="checkbox"]'), [0, 2, 3, 5]],
      [() => click(6, 'button'), [0, 2, 3, 5]],
      [() => click(2), [2]],
      [() => press('{ArrowDown} '), [3]],
      [() => press('{ArrowDown}{ArrowDown}{Shift>} {/Shift}'), [3, 4, 5]],
      [() => press('{Home}{Enter}'), [0]],
    ];
    for (const [act, selected] of steps) {
      await act();
      await expect.poll(() => shownSelection).toBe(selected.map(toKey).join());
    }
    const state = [...host.querySelectorAll('[aria-selected]')].map((cell) => cell.ariaSelected);
    // Eight entries for eight rows: one element in each row carries the attribute, and only the
    // first row is selected after Home and Enter.
    expect(state).toEqual(['true', ...Array(7).fill('false')]);
  });

  it('reports each click with the very records, and keeps the click that selects', async () => {
    const [data, onItemAction, onClick] = [makeRows(3), vi.fn(), vi.fn()];
    const host = show(
      // biome-ignore lint/a11y: stands for any ancestor
      <div onClick={onClick}>
        <OwnedList data={data} selectionMode="single" onItemAction={onItemAction} />
      </div>,
    );
    getRow(host, 'row 1').querySelector('b')!.click();
    getRow(host, 'row 1').querySelector('b')!.click();
    getRow(host, 'row 2').querySelector('button')!.click();
    // Both clicks on row 1 count, the second too, though the row is selected by then; the click on
    // the button does not.
    expect(onItemAction).toHaveBeenCalledTimes(2);
    const { reason, context } = onItemAction.mock.lastCall![0];
    expect(reason).toBe('click');
    expect(context.data).toBe(data.data[1].data);
    // Asks for the very object and not an equal copy, so an owner may look records up by identity.
    expect(context.metadata).toBe(data.data[1].metadata);
    // Three clicks were made, but just one gets to the ancestor: a click that the list takes as a
    // selection does not travel on.
    expect(onClick).toHaveBeenCalledOnce();
  });

  it('is one tab stop, until the user works in a row', async () => {
    const host = show(
      <>
        <button type="button" id="before" />
        <OwnedList data={makeRows(4)} />
        <button type="button" id="after" />
      </>,
    );
    const list = getList(host);
    const getFocus = () => document.activeElement;
    const getInput = (row: number) => getRow(host, `row ${row}`).querySelector('input')!;
    const tabs = async (keys: string) => {
      await userEvent.keyboard(keys);
      return getFocus();
    };
    host.querySelector<HTMLElement>('#before')!.focus();
    expect(await tabs('{Tab}')).toBe(list);
    // Four rows with an input and a button each lie in between, yet one Tab passes them all.
    expect((await tabs('{Tab}'))?.id).toBe('after');
    expect(await tabs('{Shift>}{Tab}{/Shift}')).toBe(list);

    await userEvent.keyboard('{F2}');
    await expect.poll(getFocus).toBe(getInput(0));
    // The space has to land in the input; the list must not take it as its own key while the user
    // types.
    await userEvent.keyboard('a b');
    expect(getInput(0).value).toBe('a b');
    // Returns whether the event was already dealt with when it got to the host, so the returned
    // value can be asserted later.
    const onKeyDown = vi.fn((event: KeyboardEvent) => event.defaultPrevented);
    host.addEventListener('keydown', onKeyDown);
    await userEvent.keyboard('{Escape}');
    expect(getFocus()).toBe(list);
    expect(onKeyDown, 'a dialog around would close').toHaveReturnedWith(true);
    await expect.poll(() => getInput(0).tabIndex).toBe(-1);
    await userEvent.keyboard('{ArrowDown}{F2}');
    await expect.poll(getFocus).toBe(getInput(1));

    // A click into a control opens its row as F2 does: the controls there join the tab order, and
    // those of the row worked in before leave it.
    await userEvent.click(getInput(2));
    await expect.poll(() => getInput(2).tabIndex).toBe(0);
    expect(getInput(1).tabIndex).toBe(-1);
    expect(getFocus()).toBe(getInput(2));
    expect((await tabs('{Tab}'))?.textContent).toBe('go');
  });

  it('takes a click on a line of text for one on its row, also after work in that row', async () => {
    const onItemAction = vi.fn();
    const host = show(
      <List data={makeRows(3)} onItemAction={onItemAction}>
        {({ data }) => (
          <>
            <ListItemText>{data}</ListItemText>
            <button type="button">go</button>
          </>
        )}
      </List>,
    );
    const [list, row] = [getList(host), host.querySelector('[role="row"]')!];
    await userEvent.click(row.querySelector('button')!);
    // The keyboard reaches the text now.
    await expect.poll(() => row.querySelector('div[tabindex="0"]')?.textContent).toBe('row 0');
    expect(onItemAction).not.toHaveBeenCalled();
    await userEvent.click(row.querySelector('div[tabindex="0"]')!);
    expect(onItemAction).toHaveBeenCalledOnce();
    // The row clicked was the first, so the arrow has to lead to index 1. This shows that the list
    // follows the keys again after the click on the text.
    await userEvent.keyboard('{ArrowDown}');
    await expect.poll(() => list.getAttribute('aria-activedescendant')).toBe(`${list.id}-1`);
  });

  it('opens no row by a click beside its check box, or on the label of a control in it', () => {
    const onItemAction = vi.fn();
    const host = show(
      <List data={makeRows(1)} selectionMode="multiple" onItemAction={onItemAction}>
        {({ selector }) => (
          <>
            {selector?.()}
            <label>
              <input type="checkbox" /> <b>Done</b>
            </label>
          </>
        )}
      </List>,
    );
    // A click on the text of the label makes the browser click its check box as well, so two
    // events pass through the row and neither may open it.
    for (const part of ['span', 'b']) host.querySelector<HTMLElement>(`[role="row"] ${part}`)!.click();
    expect(onItemAction).not.toHaveBeenCalled();
  });

  it('selects no row by keys that are pressed on a line of text in it', async () => {
    const onSelectionChange = vi.fn();
    show(
      <List data={makeRows(2)} selectionMode="multiple" onSelectionChange={onSelectionChange}>
        {({ data }) => <ListItemText>{data}</ListItemText>}
      </List>,
    );
    await userEvent.tab();
    // The rows hold no control, so F2 leads to the line of text itself.
    await userEvent.keyboard('{F2}');
    await expect.poll(() => document.activeElement?.textContent).toBe('row 0');
    await userEvent.keyboard(' {Enter}');
    expect(onSelectionChange).not.toHaveBeenCalled();
  });

  it('opens a row by Space, and scrolls nothing by it', async () => {
    const onItemAction = vi.fn();
    const host = show(<List data={makeRows(3)} children={renderRow} onItemAction={onItemAction} />);
    await userEvent.tab();
    const onKeyDown = vi.fn((event: KeyboardEvent) => event.defaultPrevented);
    host.addEventListener('keydown', onKeyDown);
    await userEvent.keyboard(' ');
    // Scrolling is what a browser does by default on Space, and preventDefault is what stops it.
    expect(onKeyDown).toHaveReturnedWith(true);
    expect(onItemAction).toHaveBeenCalledOnce();
  });

  it('goes to the last row that is there, where all of those show', async () => {
    const all = makeRows(1000);
    // totalSize stays at 1000 while five rows at most are held, and no callback is given that
    // could fetch more.
    const hold = (count: number) => (
      <ListView data={{ ...all, data: all.data.slice(0, count) }}>{renderRow}</ListView>
    );
    const host = show(hold(0));
    const list = getList(host);
    await userEvent.tab();
    expect(document.activeElement).toBe(list);
    showAgain(host, hold(5));
    // End stops at 4, the last row held, and not at 999. The two keys after it try to go further
    // and must stay there.
    for (const [key, index] of [
      ['ArrowDown', 1],
      ['End', 4],
      ['ArrowDown', 4],
      ['PageDown', 4],
    ]) {
      await userEvent.keyboard(`{${key}}`);
      await expect.poll(() => list.getAttribute('aria-activedescendant')).toBe(`${list.id}-${index}`);
    }
  });

  it('lets people go on in a row that moves, and leads them to the list once it is gone', () => {
    const { data, ...state } = makeRows(4);
    const host = show(<OwnedList data={{ ...state, data }} />);
    const input = getRow(host, 'row 0').querySelector('input')!;
    input.focus();
    // The row with the key 0 goes from the first place to the last. An element that is taken out
    // and put in elsewhere loses the focus, so the list has to avoid that or give it back, and the
    // input must be the same element as before.
    showAgain(host, <OwnedList data={{ ...state, data: data.toReversed() }} />);
    expect(document.activeElement).toBe(input);
    // Without row 0 its input is gone, and the browser would leave the focus on the body.
    showAgain(host, <OwnedList data={{ ...state, data: data.slice(1), totalSize: 3 }} />);
    expect(document.activeElement).toBe(getList(host));
  });

  it('is one tab stop also when the controls in its rows come late', async () => {
    const host = show(
      <div data-zq-binding-provider="none">
        <List data={makeRows(2)}>{() => <zq-input-text />}</List>
      </div>,
    );
    // The custom elements make their inputs after the list has rendered. Without this wait the
    // next check would pass simply because no input is there yet.
    await expect.poll(() => host.querySelectorAll('input').length).toBe(2);
    await expect.poll(() => host.querySelector('input:not([tabindex="-1"])')).toBeNull();
  });

  it('shows a row anew when only its metadata are others', () => {
    const data = makeRows(2);
    const render = vi.fn(() => 'row');
    const host = show(<List data={data}>{render}</List>);
    // Both records get new metadata objects, but only the second gets other content. That only one
    // row is rendered shows that metadata are compared by what is in them, not by identity.
    const [first, second] = data.data.map((item) => ({ ...item, metadata: { ...item.metadata } }));
    const changed = { ...second, metadata: { ...second.metadata, suggestion: false } };
    render.mockClear();
    showAgain(host, <List data={{ ...data, data: [first, changed] }}>{render}</List>);
    expect(render.mock.calls).toEqual([[expect.objectContaining({ metadata: changed.metadata })]]);
  });

  it('renders only the two rows between which the current one moves', async () => {
    const host = show(<OwnedList data={makeRows(9)} currentItemVariant="highlight" />);
    getList(host).focus();
    await userEvent.keyboard('{ArrowDown}');
    // The ring appears a moment after the focus.
    await expect.poll(() => host.querySelectorAll('.zq-focus-highlight').length).toBe(1);
    // Clearing only after the ring has appeared leaves the move alone to be counted: the row left
    // and the row reached, out of nine.
    renderRow.mockClear();
    await userEvent.keyboard('{ArrowDown}');
    await expect.poll(() => renderRow.mock.calls.length).toBe(2);
  });
});

describe('a long list', () => {
  const showLongList = (props: Partial<ListProps<Key, string>> = {}) => {
    const host = show(<OwnedList data={makeRows(100_000)} {...props} />);
    const list = getList(host);
    const getNames = () => [...list.querySelectorAll('b')].map((name) => name.textContent);
    // True when the rendered rows cover the box of the list from its upper to its lower edge and
    // are still fewer than 50, so neither a gap nor rendering everything passes.
    const isFilled = () => {
      const { top, bottom } = list.getBoundingClientRect();
      const rows = [...list.querySelectorAll('[role="row"]')].map((row) => row.getBoundingClientRect());
      return (
        rows.length < 50 && rows.some((row) => row.top <= top) && rows.some((row) => row.bottom >= bottom)
      );
    };
    return { host, list, getNames, isFilled };
  };

  it('keeps the row in sight that the keyboard is at', async () => {
    const host = show(<OwnedList data={makeRows(100)} />);
    const list = getList(host);
    list.focus();
    // The focus stays on the list, so the current row is known only by aria-activedescendant. One
    // pixel either way allows for fractions.
    const isCurrentInSight = () => {
      const row = document.getElementById(list.getAttribute('aria-activedescendant') ?? '');
      const [{ top, bottom }, box] = [row!.getBoundingClientRect(), list.getBoundingClientRect()];
      return top >= box.top - 1 && bottom <= box.bottom + 1;
    };
    for (const key of ['ArrowDown', 'ArrowUp']) {
      // Twelve rows of at least 30 pixels are more than the 300 that can be seen, so the list has
      // to scroll on the way down and again on the way up.
      for (let step = 0; step < 12; step++) {
        await userEvent.keyboard(`{${key}}`);
        await expect.poll(isCurrentInSight).toBe(true);
      }
    }
  });

  it('renders what can be seen, wherever that is, and the row that the user works in', async () => {
    const { host, list, getNames, isFilled } = showLongList();
    await expect.poll(isFilled).toBe(true);
    const input = getRow(host, 'row 2').querySelector('input')!;
    await userEvent.fill(input, 'a note');
    // Jumps down twice and then far back up, so rows have to be filled in from both directions.
    for (const place of [0.5, 0.9, 0.1]) {
      list.scrollTop = list.scrollHeight * place;
      await expect.poll(isFilled).toBe(true);
    }
    // Row 2 is far out of sight by now and stays only because the focus is in it; its neighbour
    // has gone.
    expect(getNames()).toContain('row 2');
    expect(getNames()).not.toContain('row 3');
    expect(document.activeElement).toBe(input);
    list.focus();
    await userEvent.keyboard('{End}');
    await expect.poll(getNames).toContain('row 99999');
    await expect.poll(isFilled).toBe(true);
  });

  it('leaves the rows in place that the user reads while others come before them', async () => {
    const { host, list, isFilled } = showLongList();
    await expect.poll(isFilled).toBe(true);
    list.scrollTop = 5000;
    await expect.poll(isFilled).toBe(true);
    const { top } = list.getBoundingClientRect();
    // The first row whose upper edge lies inside the box, so its place can be compared before and
    // after.
    const row = [...list.querySelectorAll('[role="row"]')].find((r) => r.getBoundingClientRect().top > top)!;
    const place = row.getBoundingClientRect().top;
    const rows = makeRows(100_000);
    const others = makeRows(300, (i) => `new ${i}`).data;
    // The old rows come back as new objects with the same keys, by which the list has to know
    // them. The 300 rows before them push everything down by 9,000 pixels or more, which the
    // scroll position has to make up for.
    showAgain(host, <OwnedList data={{ ...rows, data: [...others, ...rows.data], totalSize: 100_300 }} />);
    expect(row.isConnected).toBe(true);
    expect(Math.abs(row.getBoundingClientRect().top - place)).toBeLessThan(1);
  });

  it('leaves the row in place that the user works in while others come and go around it', async () => {
    const { host, isFilled } = showLongList();
    await expect.poll(isFilled).toBe(true);
    const row = getRow(host, 'row 3');
    row.querySelector('input')!.focus();
    const place = row.getBoundingClientRect().top;
    const { data } = makeRows(100_000);
    const [above, between] = ['above', 'between'].map((name) => makeRows(2, (i) => `${name} ${i}`).data);
    // The order is now above 0, above 1, row 0, between 0, between 1, row 2, row 3. Row 1 is gone
    // and row 3 moves from index 3 to 6, but must not move on the screen.
    const changed = [...above, data[0], ...between, ...data.slice(2)];
    showAgain(host, <OwnedList data={{ offset: 0, data: changed, totalSize: changed.length }} />);
    expect(Math.abs(row.getBoundingClientRect().top - place)).toBeLessThan(1);
    expect(row.contains(document.activeElement)).toBe(true);
  });

  it('asks once for what it lacks, and shows it when it comes', async () => {
    const onLoadRange = vi.fn();
    const all = makeRows(1000);
    const hold = (offset: number) => ({ ...all, offset, data: all.data.slice(offset, offset + 50) });
    const { host, list, getNames } = showLongList({ data: hold(0), onLoadRange });
    await expect.poll(getNames).toContain('row 0');
    expect(onLoadRange).not.toHaveBeenCalled();
    // The middle of 1000 rows lies near row 500, far beyond the 50 that are held. The pattern
    // further down therefore takes rows 450 to 549.
    list.scrollTop = list.scrollHeight / 2;
    await expect.poll(() => onLoadRange.mock.calls.length).toBe(1);
    // A little scrolling and a render with new data objects, while the first request is still
    // open, must not lead to a second one.
    list.scrollTop += 1;
    // What is held changes meanwhile.
    showAgain(host, <OwnedList data={hold(0)} onLoadRange={onLoadRange} />);
    // Serves just the range that was asked for, so the list can only be filled if it asked for the
    // right rows.
    const [{ offset, count }] = onLoadRange.mock.lastCall!;
    showAgain(
      host,
      <OwnedList
        data={{ ...all, offset, data: all.data.slice(offset, offset + count) }}
        onLoadRange={onLoadRange}
      />,
    );
    // Where the middle is depends on how high the rows have turned out to be.
    await expect
      .poll(() => getNames().filter((name) => /^row (4[5-9]|5[0-4])\d$/.test(name ?? '')).length)
      .toBeGreaterThan(5);
    expect(onLoadRange).toHaveBeenCalledOnce();
  });

  it('counts the keys that come before the rows that they lead to', async () => {
    const all = makeRows(1000);
    const hold = (offset: number) => ({ ...all, offset, data: all.data.slice(offset, offset + 100) });
    const { host, getNames } = showLongList({ data: hold(0) });
    await expect.poll(getNames).toContain('row 0');
    const list = getList(host);
    list.focus();
    // Only rows 0 to 99 are held while these keys are pressed. They still count over totalSize:
    // End leads to 999, and two steps up to 997, which must hold once rows 900 to 999 arrive.
    await userEvent.keyboard('{End}{ArrowUp}{ArrowUp}');
    showAgain(host, <OwnedList data={hold(900)} />);
    await expect.poll(() => list.getAttribute('aria-activedescendant')).toBe(`${list.id}-997`);
  });
});

it('asks for more rows as long as their end is in sight', async () => {
  const onLoadRange = vi.fn();
  const all = makeRows(60);
  const make = (count: number) => (
    <div style={{ height: 300, overflow: 'auto' }}>
      <LoadMoreCollection data={{ ...all, data: all.data.slice(0, count) }} onLoadRange={onLoadRange}>
        {({ index }) => (
          <p key={index} style={{ height: 20, margin: 0 }}>
            {index}
          </p>
        )}
      </LoadMoreCollection>
    </div>
  );
  const host = show(make(5));
  // Five rows of 20 pixels fill 100 of 300, so the end is in sight. The offset asked for is the
  // number of rows already held.
  await vi.waitFor(() => expect(onLoadRange).toHaveBeenLastCalledWith({ offset: 5, count: 25 }));
  // What is held changes meanwhile.
  showAgain(host, make(5));
  // The same five rows again ask for nothing new. Ten rows fill 200 pixels, so the end is still in
  // sight and the next request starts at 10, which makes two calls in all.
  showAgain(host, make(10));
  await vi.waitFor(() => expect(onLoadRange).toHaveBeenLastCalledWith({ offset: 10, count: 25 }));
  expect(onLoadRange).toHaveBeenCalledTimes(2);
  // All 60 rows are held, so the element at the end that stands for more has to go.
  showAgain(host, make(60));
  await expect.poll(() => host.querySelector('.zq-collection-loadmore')).toBeNull();
});

/**
 * The argument is the number of rows to take when no heights are known, as the case without
 * heights shows.
 */
const getRange = getVirtualizedRangeExtractor(25);
/**
 * The keys are 0 to 5, so 9 is missing, and index 5 is the last row, where "bottom" and not "item"
 * decides about the line.
 */
const rows = makeRows(6);
/**
 * 400 / 50 gives 8 rows in sight.
 */
const window = { itemSize: 50, viewportHeight: 400 };

// An offset of 250 is row 5. With an overscan of 2 the range starts at 5 - 2 = 3 and has 8 + 2 × 2
// = 12 rows. With 7 the start would be -2 and is cut to 0, while the count stays 8 + 2 × 7 = 22.
// Selection ends given backwards come out in ascending order; if one of them is missing, a range
// over all six rows comes back instead of keys. At an unchanged offset the state stays whole, even
// for a smaller count.
it.each([
  [
    'a range in the middle',
    getRange({ ...window, scrollOffset: 250, overscan: 2 }),
    { offset: 3, count: 12 },
  ],
  ['a range below', getRange({ ...window, scrollOffset: -30, overscan: 2 }), { offset: 0, count: 10 }],
  ['a range near the top', getRange({ ...window, scrollOffset: 250, overscan: 7 }), { offset: 0, count: 22 }],
  ['a range without heights', getRange({ scrollOffset: 250 }), { offset: 0, count: 25 }],
  ['keys backwards', handleSelectionRange({ value: { start: 4, end: 2 } }, rows), [2, 3, 4]],
  [
    'a key that is missing',
    handleSelectionRange({ value: { start: 9, end: 2 } }, rows),
    { offset: 0, count: 6 },
  ],
  ['a later offset', adjustDataState(rows, { offset: 2, count: 1 }).data, rows.data.slice(2, 3)],
  ['the same offset', adjustDataState(rows, { offset: 0, count: 1 }), rows],
  ['no line at the end', showGridline(5, { item: 'visible' }, rows), false],
  ['a line at the end', showGridline(5, { item: 'visible', bottom: 'visible' }, rows), true],
])('tells %s', (_, result, expected) => {
  // The results were worked out when the table was built, so a helper that throws there stops the
  // whole file and not just its own case.
  expect(result).toEqual(expected);
});
