/*
 * Uses the tree view the way people and pages do, by pointer, keyboard and options, and checks
 * rows, ARIA states, events and focus. Most tests show PLANT through showTree, act with userEvent,
 * wait with whenReady where rows have to change, and then read the page again. Two of them run
 * with the list view as well, which has to behave alike over the same tree data. Expected lists
 * follow the order of the rows on screen.
 */
import { describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqlistview';
import type { PlainRecord } from 'zqs/zqcore-base';
import { KeySetUtils } from 'zqs/zqkeyset';
import { whenReady } from '../../../test/page';
import { listen } from '../../test/collection-page';
import {
  getBox,
  getIcon,
  getItem,
  getItems,
  getTexts,
  open,
  PLANT,
  showTree,
  type TreeElement,
  toTree,
} from './tree-page';

/**
 * The ids of the list items serve as keys, and the nested list makes A a parent.
 */
const MARKUP = `<ul><li id="a">A<ul><li id="b">B</li></ul></li><li id="c">C</li></ul>`;

describe('a tree', () => {
  it('shows all that is open from the start, and says what it is', async () => {
    // Press lies inside hall 1, so two levels have to open one after the other before the first
    // check.
    const tree = await showTree({ expanded: open('hall 1', 'press'), selectionMode: 'multiple' });
    expect(getTexts(tree)).toEqual([
      'hall 1',
      '  press',
      '    heat',
      '    force',
      '  lathe',
      'hall 2',
      'yard',
    ]);
    const list = tree.querySelector('[role="tree"]')!;
    expect(list.getAttribute('aria-multiselectable')).toBe('true');
    // Leaves have no expanded state at all, which differs from the "false" of the closed hall 2.
    expect(getItems(tree).map((item) => item.getAttribute('aria-expanded'))).toEqual([
      'true',
      'true',
      null,
      null,
      null,
      'false',
      null,
    ]);
    expect(document.getElementById(list.getAttribute('aria-activedescendant') ?? '')?.textContent).toContain(
      'hall 1',
    );
    // The first item is the current one before anybody has touched the tree.
    expect(tree.currentItem).toBe('hall 1');
  });

  it('opens and closes by its icons only, and tells the page before it writes back', async () => {
    const tree = await showTree({ selectionMode: 'single' });
    const events: unknown[] = [];
    for (const type of ['zqBeforeExpand', 'zqExpand', 'expandedChanged', 'zqCollapse']) {
      tree.addEventListener(type, (event) => {
        // The events about one item carry its key, while expandedChanged carries the whole new key
        // set as its value.
        const { key, value } = (event as CustomEvent).detail;
        events.push([type, key ?? [...KeySetUtils.toArray(value)]]);
      });
    }
    await userEvent.click(getItem(tree, 'hall 2'));
    await whenReady();
    // A click beside the icon selects the hall and leaves the three rows as they are.
    expect([getTexts(tree).length, KeySetUtils.toArray(tree.selected!)[0]]).toEqual([3, 'hall 2']);
    await userEvent.click(getIcon(tree, 'hall 2'));
    await whenReady();
    expect(getTexts(tree)).toEqual(['hall 1', 'hall 2', '  robot', '  oven', 'yard']);
    await userEvent.click(getIcon(tree, 'hall 2'));
    await whenReady();
    expect(getTexts(tree)).toEqual(['hall 1', 'hall 2', 'yard']);
    // On opening, the page hears both events about the item before the option changes. The click
    // that only selected has left no trace here.
    expect(events).toEqual([
      ['zqBeforeExpand', 'hall 2'],
      ['zqExpand', 'hall 2'],
      ['expandedChanged', ['hall 2']],
      ['zqCollapse', 'hall 2'],
      ['expandedChanged', []],
    ]);
  });

  it('shows where the pointer is, and whether it presses the icon', async () => {
    const tree = await showTree({ selectionMode: 'single' });
    const icon = getIcon(tree, 'hall 1');
    // Joins the state classes in a fixed order, so two at once read as "hover,selected".
    const getLook = () =>
      ['default', 'hover', 'selected'].filter((name) => icon.matches(`.zq-${name}`)).join();
    const looks = [getLook()];
    await userEvent.hover(icon);
    looks.push(getLook());
    for (const type of ['mousedown', 'mouseup']) {
      // Events sent by hand are not followed by a click, so the look can be read between press and
      // release without opening the hall.
      icon.dispatchEvent(new MouseEvent(type, { bubbles: true }));
      looks.push(getLook());
    }
    await userEvent.hover(getItem(tree, 'yard'));
    expect([...looks, getLook()]).toEqual(['default', 'hover', 'hover,selected', 'hover', 'default']);
    const contents = [...tree.querySelectorAll('.zq-treeview-item-content')];
    // The pointer rests on yard now, so yard is the one item without the default look.
    expect(contents.map((content) => content.matches('.zq-default'))).toEqual([true, true, false]);
  });

  it('is made of the markup of the page, and gives it back', async () => {
    // The explicit null keeps showTree from filling in PLANT, so the items come from the markup.
    const tree = await showTree({ data: null, selectionMode: 'single' }, MARKUP);
    expect(getTexts(tree)).toEqual(['A', 'C']);
    tree.expanded = open('a');
    await whenReady();
    expect(getTexts(tree)).toEqual(['A', '  B', 'C']);
    // The index counts from 0 within the parent, the depth from 1 at the top.
    expect(tree.getContextByNode(getItem(tree, 'B'))).toMatchObject({
      key: 'b',
      index: 0,
      depth: 2,
      leaf: true,
      parentKey: 'a',
      componentElement: tree,
    });
    tree.refresh();
    await whenReady();
    // A is the only parent. A second icon would mean that the refresh had added to the old items
    // instead of replacing what it drew.
    expect([getTexts(tree), tree.querySelectorAll('.zq-treeview-disclosure-icon').length]).toEqual([
      ['A', '  B', 'C'],
      1,
    ]);
    // Kept now, since the tree has no parent any more once it is removed.
    const parent = tree.parentElement!;
    tree.remove();
    await whenReady();
    // An empty style attribute may stay behind and is not counted as a difference.
    expect(tree.querySelector('li')?.outerHTML.replace(' style=""', '')).toBe(
      '<li id="a">A<ul><li id="b">B</li></ul></li>',
    );
    parent.append(tree);
    await whenReady();
    // The option outlives the removal, so A is open again without being told.
    expect(getTexts(tree)).toEqual(['A', '  B', 'C']);
  });

  it('shows no more items than it may, on all levels together', async () => {
    const tree = await showTree({ expanded: open('hall 1'), scrollPolicyOptions: { maxCount: 4 } });
    // The three items at the top leave room for one of the two machines, so lathe is cut off, not
    // yard.
    expect(getTexts(tree)).toEqual(['hall 1', '  press', 'hall 2', 'yard']);
  });

  it('keeps its place when the page moves it', async () => {
    // Forty rows are more than the 500 pixels the page allows, so there is something to scroll.
    const tree = await showTree({ data: toTree(Array.from({ length: 40 }, (_, id) => ({ id }))) });
    tree.scrollTop = 300;
    // Its event comes with the next frame, in which the tree notes the place.
    for (let i = 0; i < 2; i++) await new Promise(requestAnimationFrame);
    // Moving an element takes it out of the page for a moment, which makes the browser forget its
    // scroll position.
    document.body.prepend(tree);
    await whenReady();
    expect(tree.scrollTop).toBe(300);
  });

  it('tells where a node belongs, by what it knows itself', async () => {
    const tree = await showTree({ expanded: open('hall 1') });
    const lathe = getItem(tree, 'lathe');
    // Lathe is the second child of hall 1, hence index 1 on depth 2.
    expect(tree.getContextByNode(lathe)).toMatchObject({
      subId: 'zq-treeview-item',
      key: 'lathe',
      index: 1,
      depth: 2,
      leaf: true,
      parentKey: 'hall 1',
      data: { id: 'lathe' },
    });
    const icon = getIcon(tree, 'press');
    // The icon lies within an item but has an id of its own, so the nearer of the two must win.
    expect(tree.getSubIdByNode(icon)).toEqual({ subId: 'zq-treeview-disclosure', key: 'press' });
    expect(tree.getSubIdByNode(lathe)).toEqual({ subId: 'zq-treeview-item', key: 'lathe' });
    // No id at all means the tree itself, and a node outside of it has no context.
    expect([tree.getNodeBySubId(null), tree.getContextByNode(document.body)]).toEqual([tree, null]);
  });
});

it.each(['zq-tree-view', 'zq-list-view'] as const)(
  'leaves the group alone in %s when a press slips from one of its items to the next',
  async (tag) => {
    document.body.innerHTML = `<${tag} data-zq-binding-provider="none">
      <template slot="itemTemplate" data-zq-as="item">
        <zq-bind-text value="[[item.data.id]]"></zq-bind-text></template></${tag}>`;
    const collection = document.querySelector(tag)!;
    const expanded = open('hall 1', 'hall 2');
    Object.assign(collection, { data: toTree(PLANT), selectionMode: 'multiple', expanded });
    await whenReady();
    const items = [...collection.querySelectorAll('li')];
    // The whole text must fit, as the list item of a group may hold the texts of its children too.
    const [robot, oven] = ['robot', 'oven'].map(
      (id) => items.find((item) => item.textContent?.trim() === id)!,
    );
    // When press and release hit different items, the browser sends the click to their nearest
    // common ancestor. That may be the group, which must not be selected by it.
    await userEvent.dragAndDrop(robot, oven);
    expect([...KeySetUtils.toArray(collection.selected!)]).toEqual([]);
    // An ordinary click still works right after the slip.
    await userEvent.click(robot);
    expect([...KeySetUtils.toArray(collection.selected!)]).toEqual(['robot']);
  },
);

describe('the keyboard', () => {
  it('goes through the levels, and selects', async () => {
    const tree = await showTree({ selectionMode: 'multiple', expanded: open('hall 1') });
    // The first Tab goes to the button before the tree, the second into the tree.
    await userEvent.tab();
    await userEvent.tab();
    const where = () => document.activeElement?.textContent?.trim();
    // Hall 1 is open, so the first ArrowRight enters it. The second opens press, the third enters
    // that, and the fourth finds a leaf and stays. ArrowLeft goes the same way back: to the
    // parent, closing it, then up again.
    for (const [key, place] of [
      ['ArrowRight', 'press'],
      ['ArrowRight', 'press'],
      ['ArrowRight', 'heat'],
      ['ArrowRight', 'heat'],
      ['ArrowLeft', 'press'],
      ['ArrowLeft', 'press'],
      ['ArrowLeft', 'hall 1'],
      ['ArrowDown', 'press'],
      ['End', 'yard'],
    ]) {
      await userEvent.keyboard(`{${key}}`);
      await whenReady();
      expect(where(), `after ${key}`).toBe(place);
    }
    expect(tree.currentItem).toBe('yard');
    // Enter selects yard; the arrow moves on without selecting, and the space adds hall 2.
    await userEvent.keyboard('{Enter}{ArrowUp} ');
    expect([...KeySetUtils.toArray(tree.selected!)]).toEqual(['yard', 'hall 2']);
    await userEvent.keyboard('{ControlOrMeta>}a{/ControlOrMeta}');
    // Everything is selected as a set of all keys and not as a list of those shown, so the rows
    // have to be checked as well.
    expect([tree.selected!.isAddAll(), getItems(tree).every((item) => item.ariaSelected === 'true')]).toEqual(
      [true, true],
    );
  });

  it('leads to the controls of an item, and not to its box', async () => {
    const tree = await showTree(
      { selectionMode: 'multiple' },
      '<template slot="itemTemplate" data-zq-as="item"><button>Start</button></template>',
    );
    await userEvent.tab();
    await userEvent.tab();
    // The arrow goes to the second item, and F2 from the item to the control inside it.
    await userEvent.keyboard('{ArrowDown}{F2}');
    expect(document.activeElement?.localName).toBe('button');
    await userEvent.keyboard('{Tab}');
    // Its button is the only stop in the item, so Tab comes back to it. The selection box must not
    // take a turn in between.
    expect(document.activeElement).toBe(getItems(tree)[1].querySelector('button'));
    await userEvent.keyboard('{Escape}');
    expect(document.activeElement).toBe(getItems(tree)[1]);
  });

  it('goes on from an item that people take out of the selection', async () => {
    const tree = await showTree({ selectionMode: 'single', selected: open('yard') });
    await userEvent.click(getItem(tree, 'yard'));
    // The click lands on the selected item and so clears it, but the item still becomes the place
    // from which the arrow goes on.
    expect([...KeySetUtils.toArray(tree.selected!)]).toEqual([]);
    await userEvent.keyboard('{ArrowUp}');
    expect(tree.currentItem).toBe('hall 2');
  });

  it('stays where it is when the page wants it to', async () => {
    // Hall 2 may be selected but must not become the current item.
    const item = { focusable: ({ key }: { key?: unknown }) => key !== 'hall 2' };
    const tree = await showTree({ selectionMode: 'multiple', item });
    await userEvent.click(getItem(tree, 'hall 2'));
    expect([[...KeySetUtils.toArray(tree.selected!)], tree.currentItem]).toEqual([['hall 2'], 'hall 1']);
    const details: unknown[] = [];
    tree.addEventListener('zqBeforeCurrentItem', (event) => {
      const { key, previousKey } = event.detail;
      details.push([key, previousKey]);
      // Cancelling keeps the current item where it is, while the selection by the same click still
      // goes through.
      event.preventDefault();
    });
    await userEvent.click(getBox(tree, 'yard'));
    expect([...KeySetUtils.toArray(tree.selected!)]).toEqual(['hall 2', 'yard']);
    // The focus stays with hall 1 too, and the event names both where it would have gone and where
    // it came from.
    expect([tree.currentItem, document.activeElement?.textContent?.trim(), details]).toEqual([
      'hall 1',
      'hall 1',
      [['yard', 'hall 1']],
    ]);
  });
});

it.each(['zq-tree-view', 'zq-list-view'] as const)(
  'leads the keyboard in %s to an item that the page names while its group is still to open',
  async (tag) => {
    document.body.innerHTML = `<${tag} style="height: 120px" data-zq-binding-provider="none">
      <template slot="itemTemplate" data-zq-as="item">
        <zq-bind-text value="[[item.data.id]]"></zq-bind-text></template></${tag}>`;
    const collection = document.querySelector(tag)!;
    Object.assign(collection, { data: toTree(PLANT), selectionMode: 'single' });
    await whenReady();
    const find = (id: string) =>
      [...collection.querySelectorAll('li')].find((li) => li.textContent?.trim() === id)!;
    // Brings the keyboard into the collection; the focus is then expected to follow the item the
    // page names.
    await userEvent.click(find('yard'));
    // Both options are set in one turn, so oven is named before its group has been opened and
    // drawn.
    Object.assign(collection, { expanded: open('hall 1', 'hall 2'), currentItem: 'oven' });
    await whenReady();
    // An element contains itself, so this holds whether the item or something inside it has the
    // focus.
    expect(find('oven').contains(document.activeElement)).toBe(true);
    const { top, bottom } = find('oven').getBoundingClientRect();
    const box = collection.getBoundingClientRect();
    // Being focused is not enough: within 120 pixels the item must also be scrolled into view,
    // give or take a pixel.
    expect([top >= box.top - 1, bottom <= box.bottom + 1]).toEqual([true, true]);
  },
);

it('keeps the keyboard when an item closes around it, whatever the page wants', async () => {
  const tree = await showTree({ expanded: open('hall 1') });
  await userEvent.click(getItem(tree, 'lathe'));
  // Refuses every change of the current item. Closing hall 1 takes lathe away all the same, so the
  // focus has to go to the parent without asking.
  tree.addEventListener('zqBeforeCurrentItem', (event) => event.preventDefault());
  await userEvent.click(getIcon(tree, 'hall 1'));
  await whenReady();
  expect([tree.currentItem, document.activeElement]).toEqual(['hall 1', getItem(tree, 'hall 1')]);
});

describe('selecting', () => {
  it('begins with an array of no keys', async () => {
    expect((await showTree()).selection).toEqual([]);
  });

  it('brings the two options in step, and drops the selection beside the items', async () => {
    // The two options disagree on purpose; selected wins, and selection takes over its key.
    const tree = await showTree({
      selectionMode: 'single',
      selected: open('yard'),
      selection: ['hall 1'],
    });
    expect([...tree.selection!]).toEqual(['yard']);
    const root = tree.querySelector('ul')!;
    // Makes free room below the last item that still belongs to the list.
    root.style.paddingBottom = '50px';
    const change = listen(tree, 'selectedChanged');
    // The second click finds nothing selected any more, so there must be one event and not two.
    for (let i = 0; i < 2; i++) {
      await userEvent.click(root, { position: { x: 20, y: root.offsetHeight - 10 } });
    }
    expect([[...KeySetUtils.toArray(tree.selected!)], [...tree.selection!]]).toEqual([[], []]);
    expect(change).toHaveBeenCalledOnce();
  });

  it('keeps what somebody has just selected when the page answers with other data', async () => {
    const tree = await showTree({ selectionMode: 'single' });
    const answer = () => tree.setProperty('data', toTree(PLANT));
    // The page reacts from within the event, before the click is over. The new data hold the same
    // keys, so yard must stay selected.
    tree.addEventListener('selectedChanged', answer, { once: true });
    await userEvent.click(getItem(tree, 'yard'));
    await whenReady();
    expect([...tree.selection!]).toEqual(['yard']);
  });

  it('marks the ends of what is selected in a row', async () => {
    const tree = await showTree({
      selectionMode: 'multiple',
      expanded: open('hall 1'),
      selected: open('yard'),
    });
    // Clicks on the boxes add to the selection, whereas yard is there from the start.
    await userEvent.click(getBox(tree, 'hall 1'));
    await userEvent.click(getBox(tree, 'press'));
    // The marks are classes on the parent element of an item. Hall 1 and press form one run with a
    // top and a bottom, and yard alone is both ends at once.
    const getMarks = () =>
      getItems(tree).map((item) =>
        [...item.parentElement!.classList]
          .flatMap((name) => /selected-(top|bottom)/.exec(name)?.[1] ?? [])
          .join(' '),
      );
    expect(getMarks()).toEqual(['top', 'bottom', '', '', 'top bottom']);
  });

  it('lets parents stand for their leaves', async () => {
    const tree = await showTree({
      selectionMode: 'leafOnly',
      expanded: open('hall 1'),
      selected: open('hall 2', 'heat'),
    });
    const getState = () => [
      [...KeySetUtils.toArray(tree.selected!)],
      getItems(tree).map((item) => item.ariaChecked),
    ];
    // hall 1, press, lathe, hall 2, yard
    expect(getState()).toEqual([['heat'], ['mixed', 'mixed', 'false', 'false', 'false']]);
    // Each click builds on the one before. Press is completed from mixed, lathe then completes
    // hall 1, and hall 2 takes its leaves though it is closed. The last click finds hall 1
    // complete and so drops all three leaves below it.
    for (const [key, selected, states] of [
      ['press', ['heat', 'force'], ['mixed', 'true', 'false', 'false', 'false']],
      ['lathe', ['heat', 'force', 'lathe'], ['true', 'true', 'true', 'false', 'false']],
      ['hall 2', ['heat', 'force', 'lathe', 'robot', 'oven'], ['true', 'true', 'true', 'true', 'false']],
      ['hall 1', ['robot', 'oven'], ['false', 'false', 'false', 'true', 'false']],
    ] as const) {
      await userEvent.click(getBox(tree, key));
      expect(getState(), `after ${key}`).toEqual([selected, states]);
    }
    await whenReady();
    // Of the shown items only hall 2 is complete in the end, so one box is marked.
    expect(tree.querySelectorAll('.zq-selector-box.zq-selected').length).toBe(1);
  });

  it('leaves out what must not be selected', async () => {
    const tree = await showTree({
      selectionMode: 'leafOnly',
      item: { selectable: ({ key }) => key !== 'oven' },
      data: toTree(PLANT),
    });
    await userEvent.click(getBox(tree, 'hall 2'));
    expect([...KeySetUtils.toArray(tree.selected!)]).toEqual(['robot']);
    // Oven doesn't count, so robot alone makes the hall complete.
    expect(getItem(tree, 'hall 2').ariaChecked).toBe('true');
  });

  // The last column lists the leaves that pass. Press and hall 1 have index 0 as well, but parents
  // are not selected themselves, which leaves heat and robot.
  it.each<[string, (item: PlainRecord) => boolean, string[]]>([
    ['leaves', ({ leaf }) => leaf === true, ['heat', 'force', 'lathe', 'robot', 'oven', 'yard']],
    ['the level', ({ depth }) => depth === 3, ['heat', 'force']],
    ['the parent', ({ parentKey }) => parentKey !== 'press', ['lathe', 'robot', 'oven', 'yard']],
    ['the place', ({ index }) => index === 0, ['heat', 'robot']],
    [
      'the tree and its source',
      ({ componentElement, datasource, key }) =>
        (componentElement as TreeElement).data === datasource && key !== 'yard',
      ['heat', 'force', 'lathe', 'robot', 'oven'],
    ],
  ])('lets the page judge by %s what may be selected, also in closed items', async (_, selectable, keys) => {
    // Nothing is open, so the callback must get right values for items that have not been drawn,
    // such as depth 3 for heat.
    const tree = await showTree({ selectionMode: 'leafOnly', item: { selectable } });
    // Gives the tree the focus, without which the shortcut below would not reach it.
    await userEvent.click(getItem(tree, 'hall 1'));
    await userEvent.keyboard('{ControlOrMeta>}a{/ControlOrMeta}');
    expect([...tree.selection!]).toEqual(keys);
  });
});
