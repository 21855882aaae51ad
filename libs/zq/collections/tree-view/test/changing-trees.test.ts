/*
 * Runs the tree view in a browser page while its data change, come late or get lost, and compares
 * what is shown with what the data hold. A Plant joins an observable array of halls with a
 * provider whose answers are held back. A story changes both in one go, whenReady lets the tree
 * settle, and getExpected works out the rows from the halls and the keys the tree says are open.
 * The other tests build their trees by hand, to follow focus, filters, selection and hand-made
 * events through such changes.
 */
import ko from 'knockout';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import { DataProviderRefreshEvent, type TreeDataProvider } from 'zqs/zqdataprovider';
import { AllKeySetImpl, KeySetUtils } from 'zqs/zqkeyset';
import { RESTTreeDataProvider } from 'zqs/zqresttreedataprovider';
import type { TestRow } from '../../../data/test/contract';
import { holdAnswers } from '../../../data/test/held-answers';
import { RESTServer, ROWS_URL } from '../../../data/test/rest-server';
import { whenReady } from '../../../test/page';
import { addFilter } from '../../test/collection-page';
import {
  addTree,
  catchErrors,
  getIcon,
  getItem,
  getTexts,
  open,
  PLANT,
  showTree,
  type TreeElement,
  toTree,
} from './tree-page';

/**
 * The machines are observable by themselves, so a test can change those of one hall without
 * touching the list of halls.
 */
interface Hall extends TestRow {
  children: ko.ObservableArray<TestRow>;
}

/**
 * makeHall(1, 11, 12) gives hall 1 with machines 11 and 12. Without machines, as in makeHall(3),
 * the children are an empty observable array rather than undefined, so machines can still come
 * later.
 */
const makeHall = (id: number, ...machines: number[]): Hall => ({
  id,
  name: `hall ${id}`,
  children: ko.observableArray(machines.map(makeMachine)),
});
const makeMachine = (id: number): TestRow => ({ id, name: `machine ${id}` });

/** A plant whose data are late, and may be lost. */
class Plant {
  /**
   * Halls and machines get different numbers because the ids serve as keys across all levels of
   * the tree.
   */
  readonly halls = ko.observableArray([makeHall(1, 11, 12), makeHall(2, 21), makeHall(3)]);
  /**
   * Read after the delay, not before it, so an answer already on its way is lost too when this
   * turns true.
   */
  isDown = false;

  readonly provider: TreeDataProvider<unknown, TestRow>;
  /**
   * Set by the test after construction, because addTree needs the provider first. toggle and
   * getExpected work only from then on.
   */
  tree!: TreeElement;

  constructor(isRemote: boolean) {
    // An answer waits 20 ms, so whatever a test does in the same turn as a click happens while the
    // data are still being read. The error rejects the promise that the answer waits for.
    this.provider = holdAnswers(isRemote ? this.#makeRestTree() : this.#makeArrayTree(), async () => {
      await new Promise((resolve) => setTimeout(resolve, 20));
      if (this.isDown) throw new Error('The answer was lost');
    });
  }

  #makeArrayTree(): TreeDataProvider<unknown, TestRow> {
    return new ArrayTreeDataProvider<unknown, TestRow>(this.halls, { keyAttributes: 'id' });
  }

  /** The halls come from a server, and their machines from wherever the page has them. */
  #makeRestTree(): TreeDataProvider<unknown, TestRow> {
    // The server knows ids and names only. Reading halls() makes the rows follow that list, while
    // a change among the machines leaves them as they are, since children is not called here.
    const rows = ko.pureComputed(() => this.halls().map(({ id, name }) => ({ id, name })));
    const server = new RESTServer(rows as unknown as ko.ObservableArray<TestRow>);
    return server.inform(
      new RESTTreeDataProvider<unknown, TestRow>({
        url: ROWS_URL,
        keyAttributes: 'id',
        getChildDataProvider: (item) => {
          // The hall is looked up by key at the moment of the call, as halls may have moved or
          // gone by then. An empty hall still gets a provider; null is for a key that no hall has.
          const hall = this.halls().find(({ id }) => id === item?.metadata.key);
          return hall ? new ArrayDataProvider(hall.children, { keyAttributes: 'id' }) : null;
        },
      }),
    );
  }

  /** What a user would expect to see. */
  getExpected(): string[] {
    // Starts from the halls, so an open key whose hall has gone adds nothing. With hall 1 open at
    // the start this gives "hall 1", "  machine 11", "  machine 12", "hall 2" and "hall 3", moved
    // in by two spaces just as getTexts does it.
    const { expanded } = this.tree;
    return this.halls().flatMap(({ id, name, children }) => [
      name,
      ...(expanded?.has(id) ? children().map((machine) => `  ${machine.name}`) : []),
    ]);
  }

  /**
   * Returns before anything has opened or closed, and needs the icon to be in the page already.
   */
  toggle(id: number): void {
    getIcon(this.tree, id).click();
  }
}

/** What happens, all at once, and which halls are open afterwards. */
const STORIES: [string, number[], (plant: Plant) => void][] = [
  [
    'a machine comes while its hall opens',
    [1],
    ({ halls, ...plant }) => {
      // The rest of a destructured Plant has its own fields but not the methods of its class, so
      // toggle is not at hand here.
      getIcon(plant.tree, 1).click();
      halls()[0].children.push(makeMachine(13));
      // One machine comes at each end, so the hall must show 10, 11, 12 and 13, whether they came
      // with the answer or by an event.
      halls()[0].children.unshift(makeMachine(10));
    },
  ],
  [
    'a hall goes while it opens',
    [2],
    (plant) => {
      plant.toggle(1);
      plant.toggle(2);
      // Hall 1 goes while its machines are still awaited. Their answer must not bring rows back,
      // nor keep hall 2 from opening.
      plant.halls.shift();
    },
  ],
  [
    'the halls come into another order while one opens',
    [2],
    (plant) => {
      plant.toggle(2);
      // The halls are now 3, 2, 1 and then 4, so the machines of hall 2 must find their parent by
      // its key and not by its old place.
      plant.halls.reverse();
      plant.halls.push(makeHall(4, 41));
    },
  ],
  [
    'a hall is closed and emptied',
    [],
    (plant) => {
      // Only hall 1 is to be read again. It was not open, so its machines must not appear, and the
      // hall must stay when it loses them.
      plant.provider.dispatchEvent(new DataProviderRefreshEvent({ keys: new Set([1]) }));
      plant.halls()[0].children([]);
      plant.halls.pop();
    },
  ],
  [
    'a hall goes behind the refresh of a closed one, both while another opens',
    [2],
    (plant) => {
      plant.toggle(2);
      // Three things overlap: hall 2 waits for its machines, hall 1 is read again, and hall 3
      // goes.
      plant.provider.dispatchEvent(new DataProviderRefreshEvent({ keys: new Set([1]) }));
      plant.halls.pop();
    },
  ],
  [
    'all rows come anew while a hall opens',
    [1],
    (plant) => {
      plant.toggle(1);
      // Without keys the event concerns all rows. Machine 11 goes right after it, so an answer
      // from before would show one machine too many.
      plant.provider.dispatchEvent(new DataProviderRefreshEvent());
      plant.halls()[0].children.shift();
    },
  ],
  [
    'the page opens one hall, and the user another',
    [1, 2],
    (plant) => {
      // The key set of the page and the click of the user meet in one turn. The click has to add 2
      // to the page's set, giving 1 and 2, and not start from the set before it.
      plant.tree.expanded = open(1);
      plant.toggle(2);
      plant.halls()[1].children.push(makeMachine(22));
    },
  ],
];

describe.each([
  ['an array', false],
  ['a server', true],
])('a tree from %s', (_, isRemote) => {
  it.each(STORIES)('shows what is there after %s', async (_title, openKeys, happen) => {
    const plant = new Plant(isRemote);
    plant.tree = addTree({ data: plant.provider });
    await whenReady();
    // The icons must be in the page before a story can press them, and all halls start closed.
    expect(getTexts(plant.tree)).toEqual(['hall 1', 'hall 2', 'hall 3']);
    // Runs to its end without a pause, so all its changes come before the first late answer.
    happen(plant);
    await whenReady();
    expect(getTexts(plant.tree)).toEqual(plant.getExpected());
    const expanded = KeySetUtils.toArray(plant.tree.expanded!);
    // The tree may keep the key of a hall that has gone; such keys are left out of the comparison.
    // The sort goes by text, which is right for ids of one digit.
    expect([...expanded].filter((key) => plant.halls().some(({ id }) => id === key)).sort()).toEqual(
      openKeys,
    );

    // A second round shows that nothing of the first one lingers. After the reversed order, hall 2
    // closes and hall 3, now the first, opens with machine 99 alone.
    for (const key of openKeys) plant.toggle(key);
    await whenReady();
    plant.halls()[0].children.push(makeMachine(99));
    plant.toggle(plant.halls()[0].id);
    await whenReady();
    expect(getTexts(plant.tree)).toEqual(plant.getExpected());
  });

  it('closes a hall again whose machines are lost, and opens it when they come', async () => {
    const plant = new Plant(isRemote);
    plant.tree = addTree({ data: plant.provider, expanded: open(2) });
    await whenReady();
    // Has to come before the data are lost, so that the error reaches the mock.
    const error = catchErrors();
    plant.isDown = true;
    plant.toggle(1);
    // Hall 2 is open already, so its new machine belongs to the expected rows although no answer
    // gets through.
    plant.halls()[1].children.push(makeMachine(22));
    await whenReady();
    // getExpected asks the tree which halls are open. Had the tree kept key 1, machines 11 and 12
    // would be expected and the comparison would fail.
    expect([getTexts(plant.tree), error.mock.calls.length]).toEqual([plant.getExpected(), 1]);
    expect(plant.tree.querySelector('.zq-listview-skeleton')).toBeNull();
    expect(plant.tree.textContent).toContain('The data couldn’t be loaded.');
    plant.isDown = false;
    // One press is enough to try again, because the failure has left hall 1 closed.
    plant.toggle(1);
    await whenReady();
    expect(getTexts(plant.tree)).toEqual(plant.getExpected());
  });
});

it.each([
  ['a new record of its parent', 1, { id: 'hall 2', children: [{ id: 'robot' }, { id: 'kiln' }] }],
  ['a new group in another one', 0, { id: 'hall 3', children: [{ id: 'line', children: [{ id: 'kiln' }] }] }],
])('leads the keyboard to an item that the page names and that comes in %s', async (_, count, hall) => {
  // Knockout works on the very array it is given, so without this copy the splice below would
  // change PLANT for the tests that follow.
  const plant = ko.observableArray([...PLANT]);
  // Some of these keys have no item yet. They open their groups as soon as these arrive, which
  // lets kiln be seen without a click.
  const tree = await showTree({ data: toTree(plant), expanded: open('hall 2', 'hall 3', 'line') });
  // Puts the keyboard into the tree; the focus is then expected to follow the current item.
  await userEvent.click(getItem(tree, 'yard'));
  // A count of 1 puts the new record in the place of hall 2, while 0 slips hall 3 in before it.
  // Either way kiln is named below before it has been drawn.
  plant.splice(1, count, hall);
  tree.currentItem = 'kiln';
  await whenReady();
  expect(document.activeElement).toBe(getItem(tree, 'kiln'));
});

it('opens an item though the page gives back what it was told of another one meanwhile', async () => {
  const data = toTree(PLANT);
  // Bound, because it is called without its object after the method has been replaced.
  const getChildren = data.getChildDataProvider.bind(data);
  let answer = () => {};
  // The executor runs at once, so answer already resolves the promise by the time it is called
  // below.
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // Only the children of hall 2 wait for the promise; those of the other keys answer as usual.
  data.getChildDataProvider = (key) => {
    const children = getChildren(key);
    return children && key === 'hall 2' ? holdAnswers(children, () => answered) : children;
  };
  const tree = await showTree({ data });
  getIcon(tree, 'hall 2').click();
  // Hall 1 is pressed second but opens first, as hall 2 is held back. The tree therefore reports
  // hall 1 alone.
  getIcon(tree, 'hall 1').click();
  await expect.poll(() => [...KeySetUtils.toArray(tree.expanded!)]).toEqual(['hall 1']);
  // The page writes back what it was told, in a new key set without hall 2. That must not be taken
  // as a wish to close the hall that is still loading.
  tree.expanded = open('hall 1');
  answer();
  await whenReady();
  expect(getTexts(tree)).toEqual(['hall 1', '  press', '  lathe', 'hall 2', '  robot', '  oven', 'yard']);
});

it('shows the rest when one of the open levels is lost at the start', async () => {
  const error = catchErrors();
  const plant = new Plant(false);
  // The test relies on the provider giving out the same object for a key each time; otherwise the
  // tree would not meet the replaced method.
  const children = plant.provider.getChildDataProvider(1)!;
  // Throws from the call itself, before there is any iterator or promise that could fail.
  children.fetchFirst = () => {
    throw new Error('The answer was lost');
  };
  plant.tree = addTree({ data: plant.provider, expanded: open(1, 2) });
  await whenReady();
  expect(getTexts(plant.tree)).toEqual(['hall 1', 'hall 2', '  machine 21', 'hall 3']);
  expect(error).toHaveBeenCalledOnce();
});

it.each([
  ['was open from the start', true],
  ['somebody has just opened', false],
])('shows at once what a filter lets pass, though a branch doesn’t answer that %s', async (_, isOpen) => {
  // PLANT needs no copy here, because the array is replaced as a whole later and not changed in
  // place.
  const parts = ko.observableArray(PLANT);
  const data = toTree(parts);
  // The promise of next neither resolves nor rejects, so this branch stays open for good.
  const silence = { next: () => new Promise<never>(() => {}) };
  data.getChildDataProvider('hall 1')!.fetchFirst = () => ({ [Symbol.asyncIterator]: () => silence });
  // The spy wraps the silent method and still calls it. Set before that assignment, it would be
  // overwritten and count nothing.
  const fetchFirst = vi.spyOn(data.getChildDataProvider('hall 1')!, 'fetchFirst');
  // addTree returns without waiting, so the test can go on while a branch that is open from the
  // start keeps silent.
  const tree = addTree({ data, expanded: open(...(isOpen ? ['hall 1'] : [])) });
  if (!isOpen) {
    await whenReady();
    getIcon(tree, 'hall 1').click();
  }
  // The filter must come while the silent fetch is under way, not before it.
  await vi.waitFor(() => expect(fetchFirst).toHaveBeenCalled());
  // Leaves hall 2 and yard. The rows must show without an answer for hall 1, which is no longer
  // among them.
  parts(PLANT.slice(1));
  data.dispatchEvent(new DataProviderRefreshEvent());
  await vi.waitFor(() => expect(getTexts(tree)).toEqual(['hall 2', 'yard']));
});

it('turns items into parents and back as their children come and go', async () => {
  const parts = ko.observableArray<TestRow & { children?: TestRow[] }>([
    { id: 1, name: 'hall', children: [{ id: 2, name: 'press' }] },
    { id: 3, name: 'yard' },
  ]);
  const tree = addTree({
    data: new ArrayTreeDataProvider<unknown, TestRow>(parts, { keyAttributes: 'id' }),
    expanded: open(1),
  });
  await whenReady();
  const provider = tree.data!;
  // Kept before it is taken out, as the remove event needs its data and yard gets the same record
  // later.
  const [press] = parts()[0].children!;
  // The texts are trimmed again because getItem compares without the spaces that show the level.
  const getLevels = () => getTexts(tree).map((text) => [text, getItem(tree, text.trim()).ariaExpanded]);

  // This inner array is a plain one and tells nobody of its change, so the test sends the event
  // itself, after the data have changed.
  parts()[0].children!.pop();
  provider.dispatchEvent(
    Object.assign(new Event('mutate'), { detail: { remove: { keys: new Set([2]), data: [press] } } }),
  );
  await whenReady();
  // With its last child gone the hall has no expanded state at all, rather than a closed one, and
  // its key leaves the open ones.
  expect([getLevels(), tree.expanded!.has(1)]).toEqual([
    [
      ['hall', null],
      ['yard', null],
    ],
    false,
  ]);

  parts()[1].children = [press];
  // The parent key is what places the row: it goes below yard, which has key 3.
  const add = { keys: new Set([2]), data: [press], metadata: [{ key: 2 }], parentKeys: [3] };
  provider.dispatchEvent(Object.assign(new Event('mutate'), { detail: { add } }));
  await whenReady();
  // Yard becomes a parent but stays closed, since nobody has opened it.
  expect(getLevels()).toEqual([
    ['hall', null],
    ['yard', 'false'],
  ]);
  await userEvent.click(getIcon(tree, 3));
  await whenReady();
  expect(getTexts(tree)).toEqual(['hall', 'yard', '  press']);
});

it('keeps the focus and the place of who works in it while rows change', async () => {
  // Hall 30 has the index 29, and so machine 129. The low height set below makes the tree scroll.
  const halls = ko.observableArray(Array.from({ length: 40 }, (_, i) => makeHall(i + 1, 100 + i)));
  const data = new ArrayTreeDataProvider<unknown, TestRow>(halls, { keyAttributes: 'id' });
  const tree = addTree({ data, expanded: open(30) });
  tree.style.height = '200px';
  onTestFinished(() => tree.remove());
  await whenReady();
  getItem(tree, 'machine 129').scrollIntoView();
  await userEvent.click(getItem(tree, 'machine 129'));
  const { top } = getItem(tree, 'machine 129').getBoundingClientRect();
  // Index 28 is hall 29, right above the open one. Its new record has the same id, so the row is
  // replaced and those below must not jump.
  halls.splice(28, 1, { ...halls()[28], name: 'other' });
  halls()[29].children.push(makeMachine(500));
  await whenReady();
  data.dispatchEvent(new DataProviderRefreshEvent());
  await whenReady();
  expect(document.activeElement).toBe(getItem(tree, 'machine 129'));
  // Zero digits allow a difference of less than half a pixel.
  expect(getItem(tree, 'machine 129').getBoundingClientRect().top).toBeCloseTo(top, 0);
});

it('leaves the keyboard in a text that somebody types when all rows come anew', async () => {
  const data = toTree(PLANT);
  const template = '<template slot="itemTemplate"><input></template>';
  const tree = await showTree({ data, expanded: open('hall 1') }, template);
  // Looks the field up anew on each call, so the last check can tell whether it is still the same
  // element.
  const getInput = () =>
    tree.getNodeBySubId({ subId: 'zq-treeview-item', key: 'lathe' })!.querySelector('input');
  const input = getInput()!;
  await userEvent.click(input);
  await userEvent.keyboard('a');
  data.dispatchEvent(new DataProviderRefreshEvent());
  await whenReady();
  await userEvent.keyboard('b');
  // A field drawn anew would be another element, and the "b" would not have followed the "a".
  expect([input.value, getInput()]).toEqual(['ab', input]);
});

it('lets people fill in one field after the other though all rows come anew after each entry', async () => {
  const data = toTree(PLANT);
  const template = '<template slot="itemTemplate"><input><input></template>';
  const tree = await showTree({ data, expanded: open('hall 1') }, template);
  // A field hands on what it has so far when its group comes anew, so only its last entry counts.
  const entries = new Map<unknown, string>();
  // The change event bubbles up from either field when it is left. A map keeps the order of first
  // entry when a value is set again, so "name" stays before "size".
  tree.addEventListener('change', ({ target }) => {
    entries.set(target, (target as HTMLInputElement).value);
    data.dispatchEvent(new DataProviderRefreshEvent());
  });
  const lathe = tree.getNodeBySubId({ subId: 'zq-treeview-item', key: 'lathe' });
  await userEvent.click(lathe!.querySelector('input')!);
  // Tab leaves the first field and so starts a refresh, while the typing goes straight on in the
  // second.
  await userEvent.keyboard('name{Tab}size{Tab}');
  await whenReady();
  expect([...entries.values()]).toEqual(['name', 'size']);
});

/**
 * Each call makes a new provider, so every entry really brings other data, with answers 50 ms
 * late.
 */
const makeLateTree = () =>
  holdAnswers(toTree(PLANT), () => new Promise((resolve) => setTimeout(resolve, 50)));

it.each([
  ['all rows come anew', (tree: TreeElement) => tree.data?.dispatchEvent(new DataProviderRefreshEvent())],
  ['others come, late', (tree: TreeElement) => Object.assign(tree, { data: makeLateTree() })],
])('opens and closes the items that people press after an entry for which %s', async (_, change) => {
  const tree = await showTree({ expanded: open('hall 1') });
  const filter = addFilter(tree, () => change(tree));
  // The second row goes on from the state the first one leaves: hall 1 closed, then hall 2 opened
  // as well.
  for (const [key, isOpen] of [
    ['hall 1', false],
    ['hall 2', true],
  ] as const) {
    await userEvent.type(filter, 'a');
    // The button is held for 100 ms, longer than one late answer takes, so rows may change between
    // press and release.
    await userEvent.click(getIcon(tree, key), { delay: 100 });
    await expect.poll(() => tree.expanded?.has(key)).toBe(isOpen);
    await whenReady();
  }
  expect(getTexts(tree)).toEqual(['hall 1', 'hall 2', '  robot', '  oven', 'yard']);
});

it('lets people press a button below groups that their filter opens', async () => {
  const tree = await showTree({}, '<template slot="itemTemplate"><button>Open</button></template>');
  const filter = addFilter(tree, () =>
    Object.assign(tree, { data: toTree(PLANT), expanded: new AllKeySetImpl() }),
  );
  const click = vi.fn();
  // All groups are closed at first, so the last button is the one of yard, below everything the
  // filter opens.
  const button = [...tree.querySelectorAll('button')].at(-1)!;
  button.addEventListener('click', click);
  await userEvent.type(filter, 'a');
  await userEvent.click(button, { delay: 100 });
  expect(click).toHaveBeenCalledOnce();
  // All keys are open now, which gives the nine parts of PLANT.
  await expect.poll(() => getTexts(tree).length).toBe(9);
});

it('is open as the page says together with other data, though people have just closed an item', async () => {
  const tree = await showTree({ expanded: open('hall 1') });
  getIcon(tree, 'hall 1').click();
  // The close is still fresh when the page sets both options. Its word counts: seven rows, with
  // press closed inside hall 1.
  Object.assign(tree, { data: toTree(PLANT), expanded: open('hall 1', 'hall 2') });
  await expect.poll(() => getTexts(tree).length).toBe(7);
  // Gives a late effect of the earlier click time to show before the key is checked.
  await whenReady();
  expect(tree.expanded?.has('hall 1')).toBe(true);
});

it('keeps what is selected in a level that was lost, until it comes', async () => {
  const error = catchErrors();
  const plant = new Plant(false);
  const children = plant.provider.getChildDataProvider(1)!;
  const fetchFirst = children.fetchFirst.bind(children);
  children.fetchFirst = () => {
    throw new Error('The answer was lost');
  };
  plant.tree = addTree({ data: plant.provider, selectionMode: 'leafOnly', selected: open(11, 12, 21) });
  await whenReady();
  // The tree can't know machines 11 and 12 yet, but must not drop them as unknown keys.
  expect([...KeySetUtils.toArray(plant.tree.selected!)]).toEqual([11, 12, 21]);
  expect(error).toHaveBeenCalledOnce();
  // Later reads succeed again, and opening hall 1 makes the tree ask once more. With 11 and 12
  // both selected the hall then counts as checked.
  children.fetchFirst = fetchFirst;
  plant.toggle(1);
  await whenReady();
  expect([getItem(plant.tree, 'machine 11').ariaChecked, getItem(plant.tree, 'hall 1').ariaChecked]).toEqual([
    'true',
    'true',
  ]);
});

it('refuses single changes where parents stand for their leaves', async () => {
  const error = catchErrors();
  const plant = new Plant(false);
  plant.tree = addTree({ data: plant.provider, selectionMode: 'leafOnly' });
  await whenReady();
  plant.halls.pop();
  await whenReady();
  // The text is compared in full, including the two spaces at its end.
  expect(error).toHaveBeenCalledWith('Mutations are not supported in selectionMode: leafOnly  ');
  // The removal is not taken over, so hall 3 is still shown though the data have lost it.
  expect(getTexts(plant.tree)).toHaveLength(3);
});

it('keeps a row that comes into an open group while all are read, when the group moves right after', async () => {
  const halls = ko.observableArray([makeHall(1, 11), makeHall(2)]);
  const provider = new ArrayTreeDataProvider<unknown, TestRow>(halls, { keyAttributes: 'id' });
  let answerCount = 0;
  const change = async () => {
    // The first two answers are about the halls.
    if (++answerCount !== 3) return;
    // Must come before the move, after which index 0 is hall 2.
    halls()[0].children.unshift(makeMachine(10));
    // The inner splice takes hall 1 out first, then push puts it at the end: two changes in a row,
    // a removal and an addition.
    halls.push(...halls.splice(0, 1));
  };
  const data = holdAnswers(provider, async () => {}, change);
  const tree = await showTree({ data, expanded: open(1) });
  expect(getTexts(tree)).toEqual(['hall 2', 'hall 1', '  machine 10', '  machine 11']);
});
