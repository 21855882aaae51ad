/*
 * Checks a navigation list in sliding mode, which shows one level of a tree at a time. The helper
 * show renders a small tree and returns functions that read the visible level as "title: items"
 * and press keys one by one. Tests go into groups and back by key, link or menu, and compare both
 * the level shown and the focused item, because losing the focus would strand keyboard users.
 * Others change rows, expanded groups or the mode from outside while a level is open.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqnavigationlist';
import { bind, whenReady } from '../../../test/page';

/**
 * Four levels deep on one branch, so that several levels can be left at once, while "hall 2" is an
 * item without children next to a group.
 */
const PLANT = [
  {
    id: 'halls',
    children: [{ id: 'hall 1', children: [{ id: 'press', children: [{ id: 'motor' }] }] }, { id: 'hall 2' }],
  },
  { id: 'yard', children: [{ id: 'gate' }] },
];

async function show(plant: object[] = PLANT) {
  // Observable, so that tests can remove or replace rows while the list is shown.
  const rows = ko.observableArray(plant);
  const data = new ArrayTreeDataProvider<unknown, object>(rows, { keyAttributes: 'id' });
  const selection = ko.observable<string | null>(null);
  const main = await bind(
    `<zq-navigation-list aria-label="Plant" drill-mode="sliding" data="[[data]]" selection="{{selection}}">
      <template slot="itemTemplate" data-zq-as="item"><zq-bind-text value="[[item.data.id]]"></zq-bind-text></template>
    </zq-navigation-list><button>After</button>`,
    { data, selection },
  );
  const list = main.querySelector('zq-navigation-list')!;
  const getPart = (name: string) =>
    list.getNodeBySubId({ subId: `zq-navigationlist-${name}` }) as HTMLElement;
  /** The title, and the items below it. */
  const getShown = () => {
    const items = [...list.querySelectorAll('[role="menuitem"]')];
    const title = list.querySelector('.zq-navigationlist-current-header')!.textContent;
    // Items of levels that are not shown can still be in the document, so visibility decides what
    // counts.
    const labels = items.filter((item) => item.checkVisibility()).map((item) => item.textContent?.trim());
    return `${title}: ${labels.join(', ')}`;
  };
  // Takes key names separated by spaces and waits after each one, because a level has to be in
  // place before the next key can act on it. A space itself can't be pressed this way.
  const press = async (keys: string) => {
    for (const key of keys.split(' ')) {
      await userEvent.keyboard(`{${key}}`);
      await whenReady();
    }
  };
  return { list, data, rows, selection, getPart, getShown, press };
}

const getFocused = () => document.activeElement?.textContent?.trim();

it('goes into groups and back, with the keyboard alone', async () => {
  const { selection, getShown, getPart, press } = await show();
  expect(getShown()).toBe('Plant: halls, yard');
  expect(getPart('previous-link').hidden).toBe(true);
  await userEvent.tab();
  await press('Enter');
  expect([getShown(), getFocused()]).toEqual(['halls: hall 1, hall 2', 'hall 1']);
  // "hall 2" has no children, so Enter selects it, whereas Enter on "halls" went into the group.
  await press('ArrowDown Enter');
  expect(selection()).toBe('hall 2');
  expect(document.activeElement?.getAttribute('aria-current')).toBe('page');
  await press('ArrowUp ArrowRight');
  expect(getShown()).toBe('hall 1: press');
  // Going back puts the focus on the group that was left, not on the first item of the level.
  await press('Escape');
  expect([getShown(), getFocused()]).toEqual(['halls: hall 1, hall 2', 'hall 1']);

  await userEvent.tab({ shift: true });
  expect(getPart('previous-link').contains(document.activeElement)).toBe(true);
  await press('Enter');
  expect([getShown(), getFocused()]).toEqual(['Plant: halls, yard', 'halls']);
  // Escape must work from the link that leads back too, not only from an item.
  await press('Enter');
  await userEvent.tab({ shift: true });
  await press('Escape');
  expect([getShown(), getFocused()]).toEqual(['Plant: halls, yard', 'halls']);
  // At the top level nothing leads back, so Tab goes straight from the items to what follows the
  // list.
  await userEvent.tab();
  expect(getFocused()).toBe('After');
  expect(getPart('previous-link').tabIndex).toBe(-1);
});

it('slides into a group and back, but not for keys of the browser', async () => {
  const { list, getShown, press } = await show();
  const slides: string[] = [];
  // Each slide is recorded with the level that is visible as its transition starts. Other
  // properties may have transitions as well, so only transform counts.
  list.addEventListener('transitionrun', ({ propertyName }) => {
    if (propertyName === 'transform') slides.push(getShown());
  });
  await userEvent.tab();
  await press('Enter');
  // Alt with the left arrow is a browser's own key for Back, so the list must neither go up a
  // level nor slide.
  await userEvent.keyboard('{Alt>}{ArrowLeft}{/Alt}');
  expect(getShown()).toBe('halls: hall 1, hall 2');
  await press('Escape');
  expect(slides).toEqual(['halls: hall 1, hall 2', 'Plant: halls, yard']);
});

it('leaves an Escape alone that the page has used', async () => {
  const { list, getShown, press } = await show();
  await userEvent.tab();
  await press('Enter');
  const use = (event: Event) => event.preventDefault();
  // Capturing lets this run before a handler that listens for the event on its way up. It applies
  // to one key only, so the second Escape works as usual.
  list.querySelector('[role="menu"]')!.addEventListener('keydown', use, { capture: true, once: true });
  await press('Escape');
  expect(getShown()).toBe('halls: hall 1, hall 2');
  await press('Escape');
  expect(getShown()).toBe('Plant: halls, yard');
});

it('keeps the focus when the page makes an item of another level current', async () => {
  const { list, press } = await show();
  await userEvent.tab();
  await press('Enter');
  // "yard" belongs to the top level, which is not shown now. Moving the focus there would put it
  // on an invisible item; the next arrow goes on from "hall 1" instead and makes "hall 2" current.
  list.currentItem = 'yard';
  expect(getFocused()).toBe('hall 1');
  await press('ArrowDown');
  expect([getFocused(), list.currentItem]).toEqual(['hall 2', 'hall 2']);
});

it('goes back several levels at once, as far as the page lets it', async () => {
  const { list, getShown, getPart, press } = await show();
  await userEvent.tab();
  await press('Enter');
  // One level down the link back is enough, so the menu of levels stays hidden until there is more
  // than one level to go back.
  expect(getPart('hierarchy-button').hidden).toBe(true);
  await press('Enter Enter');
  expect(getShown()).toBe('press: motor');

  // Picks the first entry, which is the top level, and returns the labels the menu had. The
  // entries are collected before the click, as the menu changes with the level.
  const goToTop = async () => {
    await userEvent.click(getPart('hierarchy-button'));
    const entries = [...getPart('hierarchy-menu').querySelectorAll('a')];
    await userEvent.click(entries[0]);
    await whenReady();
    return entries.map(({ textContent }) => textContent);
  };
  const refusal = new AbortController();
  list.addEventListener(
    'zqBeforeCollapse',
    (event) => {
      // Levels close from the innermost outwards: "press" closes, "hall 1" refuses, and so the
      // list stops at "hall 1: press" instead of the top.
      if (event.detail.key === 'hall 1') event.preventDefault();
    },
    { signal: refusal.signal },
  );
  expect(await goToTop()).toEqual(['Plant', 'halls', 'hall 1']);
  expect(getShown()).toBe('hall 1: press');
  // Removes the listener, so that the same way up now succeeds.
  refusal.abort();
  expect(await goToTop()).toEqual(['Plant', 'halls']);
  expect([getShown(), getFocused()]).toEqual(['Plant: halls, yard', 'halls']);
});

it('leads out of a group that is empty or gone', async () => {
  // An observable as children lets the test empty the group while the list is inside of it.
  const children = ko.observableArray([{ id: 'hall' }]);
  const { rows, getShown, press } = await show([{ id: 'halls', children }, { id: 'yard' }]);
  await userEvent.tab();
  await press('Enter');
  // The focused item disappears with this, and Escape must still find its way out.
  children([]);
  await whenReady();
  await press('Escape');
  expect([getShown(), getFocused()]).toEqual(['Plant: halls, yard', 'halls']);
  await press('Enter');
  // Now the group itself goes while its empty level is shown. The list has to go up unasked, and
  // as "halls" can't take the focus, "yard" gets it.
  rows.shift();
  await whenReady();
  expect([getShown(), getFocused()]).toEqual(['Plant: yard', 'yard']);
});

it('shows the menu of levels when the page wants it', async () => {
  const { list, getPart, press } = await show();
  await userEvent.tab();
  await press('Enter');
  // The threshold is the depth from which the menu is offered: 1 shows it in "halls" already, and
  // -1 turns it off.
  list.hierarchyMenuDisplayThresholdLevel = 1;
  expect(getPart('hierarchy-button').hidden).toBe(false);
  // A hidden button can't keep the focus, so it has to pass to the link beside it.
  getPart('hierarchy-button').focus();
  list.hierarchyMenuDisplayThresholdLevel = -1;
  expect(getPart('hierarchy-button').hidden).toBe(true);
  expect(document.activeElement).toBe(getPart('previous-link'));
});

it('leads into a group that was open all along', async () => {
  const { list, data, getShown, getPart, press } = await show();
  // The items of the first group come last.
  const getGroup = data.getChildDataProvider.bind(data);
  vi.spyOn(data, 'getChildDataProvider').mockImplementation((key) => {
    const group = getGroup(key)!;
    if (key !== 'halls') return group;
    const fetch = group.fetchFirst.bind(group);
    // Wraps the iterator so that each step waits 50 milliseconds, which makes the children of
    // "halls" arrive after those of "yard".
    group.fetchFirst = (parameters) => {
      const rows = fetch(parameters)[Symbol.asyncIterator]();
      const next = () => new Promise((resolve) => setTimeout(resolve, 50)).then(() => rows.next());
      return { [Symbol.asyncIterator]: () => ({ next }) };
    };
    return group;
  });
  // Only a collapsible list can show both groups open at once. Switching to sliding then has to
  // settle on one of them, here "yard".
  list.setProperties({ drillMode: 'collapsible', expanded: new KeySetImpl(['halls', 'yard']) });
  await whenReady();
  list.drillMode = 'sliding';
  await whenReady();
  expect(getShown()).toBe('yard: gate');
  await userEvent.click(getPart('previous-link'));
  await whenReady();
  await userEvent.click(list.getNodeBySubId({ subId: 'zq-navigationlist-item', key: 'halls' })!);
  await whenReady();
  expect(getShown()).toBe('halls: hall 1, hall 2');
  // Entering once more shows that the group also closes and opens normally after that unusual
  // start.
  await press('Escape Enter');
  expect(getShown()).toBe('halls: hall 1, hall 2');
});

it('stays where it is when all rows come anew', async () => {
  const { rows, getShown, press } = await show();
  await userEvent.tab();
  await press('Enter');
  // The copies are new objects with the same ids, so level and focus can only be kept by key, not
  // by object.
  rows(structuredClone(PLANT));
  await whenReady();
  expect([getShown(), getFocused()]).toEqual(['halls: hall 1, hall 2', 'hall 1']);
});

it('leaves a list inside of an item at its own level', async () => {
  const main = await bind(
    `<zq-navigation-list aria-label="Plant" drill-mode="sliding"><ul>
      <li id="yard"><a href="#">yard</a><ul><li><a href="#">gate</a></li></ul></li>
      <li><div><zq-navigation-list aria-label="Hall" drill-mode="sliding"><ul>
        <li id="press"><a href="#">press</a><ul><li id="motor"><a href="#">motor</a></li></ul></li>
      </ul></zq-navigation-list></div></li>
    </ul></zq-navigation-list>`,
    {},
  );
  // Both lists match, the outer one first, as the result is in document order.
  const [plant, hall] = main.querySelectorAll('zq-navigation-list');
  hall.expanded = new KeySetImpl(['press']);
  await whenReady();
  plant.expanded = new KeySetImpl(['yard']);
  await whenReady();
  // Leaving sliding mode makes the outer list tidy up its levels. It must not take the groups of
  // the inner list for its own, or "motor" would be hidden.
  plant.drillMode = 'none';
  await whenReady();
  expect(main.querySelector('#motor')?.checkVisibility()).toBe(true);
});
