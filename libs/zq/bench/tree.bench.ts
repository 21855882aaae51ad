/** A branch of a tree, beside the same markup made by hand. */
import { expect, it } from 'vitest';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/theme/brevin.css';
import 'zqs/zqbindings';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqtreeview';
import { whenReady } from '../test/page';
import { measureRatio } from './measure';

/**
 * Both sides of the comparison show these same records.
 */
const sensors = Array.from({ length: 1000 }, (_, i) => ({ id: `s${i}`, name: `Sensor ${i}` }));

it('opens a branch', async () => {
  const plant = new ArrayTreeDataProvider([{ id: 'press', name: 'Press', children: sensors }], {
    keyAttributes: 'id',
  });
  const tree = document.createElement('zq-tree-view');
  tree.dataset.zqBindingProvider = 'none';
  // Both are to be laid out, but not moved before the user's eyes.
  tree.style.cssText = `height: 400px; --zq-private-tree-view-global-expand-animation-default: '{"effect": "none"}'`;
  tree.item = { renderer: ({ data }) => (data as { name: string }).name };
  tree.data = plant;
  const plain = document.createElement('div');
  plain.style.cssText = 'height: 400px; overflow: auto';
  document.body.append(tree, plain);
  await whenReady();

  // Each call ends with the branch closed again, so every measured call starts from the same
  // state.
  const open = async () => {
    tree.expanded = new KeySetImpl(['press']);
    await whenReady();
    // Reading the height makes the browser lay the page out, so that work is counted too. The
    // limit also proves that the rows are there: 1000 of them need only exceed 10 pixels each,
    // while the box itself is 400 high.
    expect(tree.scrollHeight).toBeGreaterThan(10_000);
    tree.expanded = new KeySetImpl([]);
    await whenReady();
  };
  const makeByHand = async () => {
    const list = document.createElement('ul');
    for (const { id, name } of sensors) {
      const item = document.createElement('li');
      item.id = id;
      item.innerHTML = `<div class="zq-treeview-item-content"><span></span>
        <div class="zq-treeview-item-text" role="treeitem" aria-level="2"></div></div>`;
      // The name is set as text, so nothing in it is parsed as markup.
      item.querySelector('[role]')!.textContent = name;
      list.append(item);
    }
    // The list joins the page only when it is complete, so filling it causes no layout.
    plain.append(list);
    // The same check as in `open`, so both sides pay for a layout.
    expect(plain.scrollHeight).toBeGreaterThan(10_000);
    await whenReady();
    list.remove();
    await whenReady();
  };
  expect(await measureRatio('Opening 1000 items', open, makeByHand)).toBeLessThan(15);
});
