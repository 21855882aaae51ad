/*
 * Checks how the masonry layout packs tiles into cells, and how it moves them when tiles are
 * added, removed, resized, hidden or reordered. One table tests the packing alone; the other tests
 * mount a layout and compare the order people see with the events it sends. The fixture sets cells
 * of 100px in 300px, so there are three columns, and every expected offset and height follows from
 * that. Drags are made of synthetic events, in the order dragstart, dragover, then drop or
 * dragend.
 */
import ko from 'knockout';
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import $ from 'zqs/zqjquery';
import 'zqs/zqmasonrylayout';
import 'zqs/zqmenu';
import { bind, whenReady } from '../../test/page';
import { packTiles } from '../masonry/tile-packing';

describe('the grid', () => {
  // Sizes are columns by rows, and places are column, then row. In the first case the second 2x1
  // finds only one free cell beside the first and goes to row 1; the 1x1 after it still gets cell
  // 2,0. In the last case 5x1 is cut to two columns and takes row 1, and the next tile goes back
  // up to 1,0.
  it.each([
    // A later tile fills the gap that an earlier one has left.
    [['2x1', '2x1', '1x1'], 3, ['0,0', '0,1', '2,0']],
    [['1x2', '1x1', '2x1'], 2, ['0,0', '1,0', '0,2']],
    // One that is wider than the grid is cut to its width.
    [['1x1', '5x1', '1x1'], 2, ['0,0', '0,1', '1,0']],
  ])('packs %j into %i columns', (sizes, columnCount, expected) => {
    const spans = sizes.map((size) => {
      const [colSpan, rowSpan] = size.split('x').map(Number);
      return { colSpan, rowSpan };
    });
    const { cells } = packTiles(spans, columnCount);
    expect(cells.map(({ column, row }) => `${column},${row}`)).toEqual(expected);
  });
});

const EVENTS = ['zqBeforeRemove', 'zqRemove', 'zqInsert', 'zqResize', 'zqBeforeReorder', 'zqReorder'];
const makeTile = (name: string, size = '1x1') =>
  `<div id="${name}" class="zq-masonrylayout-tile-${size}"><button>${name}</button></div>`;

async function show(content: string, attributes = '', viewModel: object = {}) {
  const main = await bind(
    `<style>.zq-masonrylayout-cell { width: 100px; height: 100px }</style>
    <zq-masonry-layout style="width: 300px" ${attributes}>${content}</zq-masonry-layout>`,
    viewModel,
  );
  const layout = main.querySelector('zq-masonry-layout')!;
  const events: string[] = [];
  for (const type of EVENTS) {
    layout.addEventListener(type, (event) => {
      const { tile, fromIndex, toIndex, index } = (event as CustomEvent).detail;
      // Only null and undefined are left out, so an index of 0 stays in the text.
      events.push(
        [type, tile.textContent, fromIndex, toIndex, index].filter((part) => part != null).join(' '),
      );
    });
  }
  /** The tiles as people see them, row by row. */
  const getTiles = () =>
    [...layout.querySelectorAll<HTMLElement>('.zq-masonrylayout-tile')]
      .toSorted((a, b) => a.offsetTop - b.offsetTop || a.offsetLeft - b.offsetLeft)
      .map(({ textContent }) => textContent)
      .join('');
  return { layout, events, getTiles };
}

// Four tiles in three columns take two rows, hence 200px. The calls come as insert, resize,
// remove, but the events that tell of the result come as remove, resize, insert, once the tiles
// have settled. Tile a then fills two cells and n the third, with c and d below.
it('adds, removes and resizes tiles, and tells when they have settled', async () => {
  const { layout, events, getTiles } = await show([...'abcd'].map((name) => makeTile(name)).join(''));
  expect([getTiles(), layout.offsetHeight]).toEqual(['abcd', 200]);
  const tile = document.createElement('div');
  tile.className = 'zq-masonrylayout-tile-1x1';
  tile.textContent = 'n';
  layout.insertTile(tile, 1);
  layout.resizeTile('#a', 'zq-masonrylayout-tile-2x1');
  document.querySelector<HTMLElement>('#b button')!.focus();
  layout.removeTile('#b');
  await whenReady();
  expect(getTiles()).toBe('ancd');
  expect(document.getElementById('a')!.offsetWidth).toBe(200);
  expect(events).toEqual(['zqBeforeRemove b', 'zqRemove b', 'zqResize a', 'zqInsert n 1']);
  // The DOM order must match what is seen, as the Tab key and screen readers follow it.
  expect(
    [...layout.querySelectorAll('.zq-masonrylayout-tile')].map((each) => each.textContent).join(''),
  ).toBe('ancd');
  // The focused button went away with tile b, so the layout has to hand the focus to something
  // else inside it.
  expect(layout.contains(document.activeElement)).toBe(true);

  layout.addEventListener('zqBeforeRemove', (event) => event.preventDefault());
  layout.removeTile('#a');
  await whenReady();
  expect(getTiles()).toBe('ancd');
  expect(() => layout.removeTile('zq-masonry-layout')).toThrow('Unable to remove tile');
});

it('follows the records of a binding, also while tiles move', async () => {
  const names = ko.observableArray([...'abcdef']);
  const sizes = ko.observable('1x1');
  const { layout, getTiles } = await show(
    `<zq-bind-for-each data="[[names]]"><template data-zq-as="tile">
      <div :class="[['zq-masonrylayout-tile-' + sizes()]]"><zq-bind-text value="[[tile.data]]"></zq-bind-text></div>
    </template></zq-bind-for-each>`,
    '',
    { names, sizes },
  );
  expect(getTiles()).toBe('abcdef');
  names.shift();
  // After one frame the tiles are still on their way from the first change. The next two changes
  // come in then, and bcdef plus g, reversed, must still come out as gfedcb.
  await new Promise(requestAnimationFrame);
  names.push('g');
  names.reverse();
  await whenReady();
  expect(getTiles()).toBe('gfedcb');
  sizes('3x1');
  await whenReady();
  // At three columns each, every tile fills a row, so six tiles are 600px high. In a width of
  // 100px only one column is left, and the same tiles are cut to it.
  expect([getTiles(), layout.offsetHeight]).toEqual(['gfedcb', 600]);
  layout.style.width = '100px';
  await expect.poll(() => layout.querySelector<HTMLElement>('[data-zq-placed]')!.offsetWidth).toBe(100);
});

it('puts the tiles that show inside its padding', async () => {
  const { layout, getTiles } = await show([...'abc'].map((name) => makeTile(name)).join(''));
  layout.style.cssText = 'box-sizing: border-box; width: 340px; padding: 10px 30px 20px 10px';
  // The width of 340px less 10px and 30px of padding leaves 300px, so all three tiles fit in one
  // row. The height is 10 + 100 + 20, and the right edge of c is at 10 + 300.
  await expect.poll(() => layout.offsetHeight).toBe(130);
  const [a, b, c] = ['a', 'b', 'c'].map((id) => document.getElementById(id)!);
  expect([a.offsetLeft, a.offsetTop, c.offsetLeft + c.offsetWidth]).toEqual([10, 10, 310]);
  // While b is hidden, c takes the second cell, at 10 + 100. Writing cssText replaces the whole
  // inline style, so any place stored there is lost and must be set again.
  for (const [hide, unhide] of [
    [() => (b.hidden = true), () => (b.hidden = false)],
    [() => (b.style.visibility = 'hidden'), () => (b.style.visibility = '')],
    [() => (b.style.cssText = 'display: none'), () => (b.style.cssText = '')],
  ]) {
    hide();
    await expect.poll(() => c.offsetLeft).toBe(110);
    unhide();
    await expect.poll(getTiles).toBe('abc');
  }
  // As text, it says nothing of the tile's place.
  c.style.cssText = 'color: red';
  await expect.poll(getTiles).toBe('abc');
  layout.style.display = 'none';
  b.hidden = true;
  await whenReady();
  layout.style.display = '';
  b.hidden = false;
  await whenReady();
  expect(getTiles()).toBe('abc');
});

// Created through jQuery, the layout hands its callback the tile as a jQuery object, on which find
// works. Nothing is awaited, so beforeRemove has to run within the call of removeTile.
it('gives listeners on a plain element the tile in their own form', () => {
  document.body.innerHTML = `<div>${makeTile('a')}</div>`;
  const root = $('body > div') as JQuery & { zqMasonryLayout(...args: unknown[]): void };
  const texts: string[] = [];
  const beforeRemove = (_: unknown, { tile }: { tile: JQuery }) => texts.push(tile.find('button').text());
  root.zqMasonryLayout({ beforeRemove, reorderHandle: 'button' });
  root.zqMasonryLayout('removeTile', '#a');
  expect(texts).toEqual(['a']);
});

describe('another order', () => {
  const TILES = [...'abcd'].map((name) => makeTile(name)).join('');

  // Takes x and y from the top left corner of the layout. The result is false when a listener has
  // cancelled the event: for dragover that means a drop is welcome, for dragstart that the drag is
  // off. Each event gets a new DataTransfer, so nothing stored at dragstart can reach the drop.
  function drag(type: string, target: Element, x = 0, y = 0): boolean {
    const { left, top } = document.querySelector('zq-masonry-layout')!.getBoundingClientRect();
    const event = new DragEvent(type, {
      bubbles: true,
      cancelable: true,
      dataTransfer: new DataTransfer(),
      clientX: left + x,
      clientY: top + y,
    });
    return target.dispatchEvent(event);
  }

  it('comes by dragging, and goes when the drag ends elsewhere', async () => {
    const { layout, events, getTiles } = await show(TILES, 'reorder-handle="button"');
    const handle = layout.querySelector('button')!;
    expect(handle.draggable).toBe(true);
    drag('dragstart', handle);
    // This point is in the third cell of the first row, so a moves behind b and c while the drag
    // goes on. Without a drop, dragend puts it back and no zqReorder is sent.
    drag('dragover', layout, 250, 50);
    await whenReady();
    expect(getTiles()).toBe('bcad');
    drag('dragend', handle);
    await whenReady();
    expect([getTiles(), events]).toEqual(['abcd', ['zqBeforeReorder a 0']]);

    drag('dragstart', handle);
    drag('dragover', layout, 50, 150);
    drag('drop', layout, 50, 150);
    drag('dragend', handle);
    await whenReady();
    expect(getTiles()).toBe('bcda');
    expect(events.at(-1)).toBe('zqReorder a 0 3');
    // The keyboard follows.
    expect(layout.querySelector('#d + #a, #d + div + #a')).not.toBeNull();

    layout.addEventListener('zqBeforeReorder', (event) => event.preventDefault());
    expect(drag('dragstart', handle)).toBe(false);
  });

  // New row objects make the binding render the tiles again in the middle of a drag. The dragged
  // tile must be found among the new ones, by its position when there is no key, or by name, in
  // which case the list may also lose its last row.
  it.each([
    ['by its place', undefined, 'abcd'],
    ['by its key', 'name', 'abc'],
  ])(
    'comes by dragging to a free cell, and finds a tile that is made anew %s',
    async (_, keyAttributes, names) => {
      const makeRows = (text: string) => [...text].map((name) => ({ name }));
      const rows = ko.observableArray(makeRows('abcd'));
      const { layout, events, getTiles } = await show(
        `<zq-bind-for-each data="[[data]]"><template data-zq-as="row">
        <div class="zq-masonrylayout-tile-1x1"><button><zq-bind-text value="[[row.data.name]]"></zq-bind-text></button></div>
      </template></zq-bind-for-each>`,
        'reorder-handle="button"',
        { data: keyAttributes ? new ArrayDataProvider(rows, { keyAttributes }) : rows },
      );
      drag('dragstart', layout.querySelector('button')!);
      drag('dragover', layout, 250, 150);
      await whenReady();
      expect(getTiles()).toBe('bcda');
      rows(makeRows(names));
      await whenReady();
      expect(getTiles()).toBe(`${names.slice(1)}a`);
      // Outside the layout it is where it was before.
      drag('dragleave', layout);
      rows(makeRows(names));
      await whenReady();
      expect(getTiles()).toBe(names);
      drag('dragover', layout, 150, 50);
      drag('drop', layout, 150, 50);
      expect(events.at(-1)).toBe('zqReorder a 0 1');
    },
  );

  it('forgets a dragged tile that the page removes', async () => {
    const { layout, events, getTiles } = await show(TILES, 'reorder-handle="button"');
    drag('dragstart', layout.querySelector('button')!);
    // The page takes the tile away without telling the layout. The later dragover and drop must
    // neither bring it back nor send zqReorder, and the three tiles left fill one row.
    layout.querySelector('#a')!.remove();
    await whenReady();
    drag('dragover', layout, 150, 50);
    drag('drop', layout, 150, 50);
    await whenReady();
    expect([getTiles(), layout.offsetHeight, events]).toEqual(['bcd', 100, ['zqBeforeReorder a 0']]);
  });

  it('leaves a tile beside its neighbour when a drag is given up and others have come in front', async () => {
    const { layout, getTiles } = await show(TILES, 'reorder-handle="button"');
    const handle = layout.querySelector('button')!;
    drag('dragstart', handle);
    drag('dragover', layout, 250, 50);
    // Tile a was at index 0 when the drag began, but e is there now. Going back to the old index
    // would give aebcd, so the place beside b counts.
    layout.insertAdjacentHTML('afterbegin', makeTile('e'));
    await whenReady();
    drag('dragend', handle);
    await whenReady();
    await expect.poll(getTiles).toBe('eabcd');
  });

  it('doesn’t come by text that is dragged out of a field', async () => {
    const tile = '<div class="zq-masonrylayout-tile-1x1"><p><input></p></div>';
    const { layout, events } = await show(tile, 'reorder-handle="p"');
    // The field lies inside the handle, so its dragstart bubbles through it and must be told apart
    // from a drag of the handle itself.
    drag('dragstart', layout.querySelector('input')!);
    expect(events).toEqual([]);
  });

  it('comes by handles alone, which may be late', async () => {
    const { layout } = await show(TILES);
    // What is dropped here is for somebody else.
    expect(drag('dragover', layout, 50, 50)).toBe(true);
    layout.reorderHandle = 'i';
    await whenReady();
    const handle = document.createElement('i');
    layout.querySelector('#b')!.append(handle);
    // The handle comes after the option was set, so it becomes draggable only once the layout has
    // noticed it.
    await expect.poll(() => handle.draggable).toBe(true);
    expect(drag('dragover', layout, 50, 50)).toBe(false);
  });

  it('comes by the commands of the context menu', async () => {
    const { layout, events, getTiles } = await show(
      `${TILES}<zq-menu slot="contextMenu" aria-label="Tile"></zq-menu>`,
      'reorder-handle="button"',
    );
    // Returns how many commands were on offer. Before a cut there is just Cut; afterwards the two
    // ways to paste come with it.
    const choose = async (tile: string, command: string) => {
      await userEvent.click(layout.querySelector(`#${tile} button`)!, { button: 'right' });
      await whenReady();
      const options = [...document.querySelectorAll<HTMLElement>('zq-option')].filter((option) =>
        option.checkVisibility(),
      );
      await userEvent.click(options.find(({ textContent }) => textContent?.trim() === command)!);
      await whenReady();
      return options.length;
    };
    expect(await choose('a', 'Cut')).toBe(1);
    expect(await choose('c', 'Paste after')).toBe(3);
    expect(getTiles()).toBe('bcad');
    expect(events).toEqual(['zqBeforeReorder a 0', 'zqReorder a 0 2']);
    // Pasting a tile next to itself changes nothing, so no events are added to the two from
    // before.
    await choose('b', 'Cut');
    await choose('b', 'Paste before');
    expect([getTiles(), events.length]).toEqual(['bcad', 2]);
    layout.removeTile('#b');
    // The tile is looked up before it leaves the document, as getElementById wouldn't find it
    // afterwards. A removed tile must not keep a draggable handle.
    const tile = document.getElementById('b')!;
    await whenReady();
    expect(tile.querySelector('button')!.draggable).toBe(false);
  });
});
