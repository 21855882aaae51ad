/*
 * Tests one expander at a time in a cell of plain markup, over a view of a data provider or over
 * an older source. The contexts that a table would give are built here: makeProvided and makeOlder
 * supply them, and showRow puts the expander in the page and notes its events. The tests then
 * change the row by the icon, the property or the data itself, and compare icon, property and
 * events. Where an owner is needed, a small object with the few members that the expander uses
 * takes the place of a grid.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { FlattenedTreeTableDataSource } from 'zqs/zqflattenedtreetabledatasource';
import { JsonTreeDataSource } from 'zqs/zqjsontreedatasource';
import { KeySetImpl } from 'zqs/zqkeyset';
import { Logger } from 'zqs/zqlogger';
import { type ExpanderContext, FlattenedTreeDataSource, type RowExpanderProps } from 'zqs/zqrowexpander';
import { whenReady } from '../../../test/page';
import { divideLevel, MAX_STYLE_DEPTH } from '../expander-icon';

type Expander = HTMLElementTagNameMap['zq-row-expander'];

/**
 * Hall is the one row that can open: closed there are two rows, open there are four. Yard has no
 * children and is a leaf.
 */
const PLANT = [{ id: 'hall', children: [{ id: 'press' }, { id: 'oven' }] }, { id: 'yard' }];

/** Shows a row of a native table, and notes what its expander tells. */
async function showRow(context: ExpanderContext | null, properties: Partial<RowExpanderProps> = {}) {
  // Replaces the whole body, so the expander of the test before leaves the page. The word Hall is
  // mere markup; which row is shown depends on the context.
  document.body.innerHTML = `<table><tr>
    <td><zq-row-expander data-zq-binding-provider="none"></zq-row-expander>Hall</td></tr></table>`;
  const expander = document.querySelector('zq-row-expander') as Expander;
  Object.assign(expander, { context, ...properties });
  const events: string[] = [];
  // The listeners are there before the first wait, so events raised while the expander starts are
  // noted too. Tests that expect an empty list count on this.
  for (const type of ['zqExpand', 'zqCollapse', 'expandedChanged'] as const) {
    expander.addEventListener(type, (event) => {
      const { rowKey, value } = (event as CustomEvent).detail;
      // Expand and collapse carry a row key, the property change a value, which gives entries such
      // as zqExpand hall and expandedChanged false.
      events.push(`${type} ${rowKey ?? value}`);
    });
  }
  await whenReady();
  return { expander, events };
}

/**
 * Null in spite of its type when the expander has no context and so no icon.
 */
function getIcon(expander: Expander): HTMLAnchorElement {
  return expander.getNodeBySubId({ subId: 'zq-rowexpander-icon' }) as HTMLAnchorElement;
}

const isOpen = (expander: Expander) => getIcon(expander).getAttribute('aria-expanded') === 'true';
const isLoading = (expander: Expander) => getIcon(expander).matches('.zq-rowexpander-lazyload-icon');

async function makeProvided(expanded: string[] = []) {
  const tree = new ArrayTreeDataProvider<string, (typeof PLANT)[0]>(PLANT, { keyAttributes: 'id' });
  const view = new FlattenedTreeDataProviderView(tree, { expanded: new KeySetImpl(expanded) });
  const items: { metadata: { key: string } }[] = [];
  const read = async () => {
    const { results } = await view.fetchByOffset({ offset: 0 });
    // Refilled in place, since describe looks into the same array. It knows the rows of the last
    // read and no others; a key that is not among them gives a context with just the datasource.
    items.splice(0, items.length, ...results);
    return items.map(({ metadata }) => metadata.key);
  };
  await read();
  const describe = (key: string): ExpanderContext => ({
    ...items.find(({ metadata }) => metadata.key === key)?.metadata,
    datasource: view,
  });
  return { tree, view, read, describe };
}

async function makeOlder() {
  const rows = new FlattenedTreeDataSource(new JsonTreeDataSource(PLANT));
  const source = new FlattenedTreeTableDataSource(rows);
  await source.fetch({ startIndex: 0, pageSize: -1, silent: true });
  // The metadata are copied after the fetch has loaded the rows. The copy keeps the state of that
  // moment, even if the source opens the row later.
  return { source, context: { ...rows.getRowMetadata(0), datasource: source } };
}

it('opens and closes a row of a data provider, and follows whoever else does', async () => {
  const { view, read, describe } = await makeProvided();
  const { expander, events } = await showRow(describe('hall'));
  getIcon(expander).focus();
  await userEvent.keyboard('{Enter}');
  await whenReady();
  expect(await read()).toEqual(['hall', 'press', 'oven', 'yard']);
  expect([isOpen(expander), expander.expanded, document.activeElement]).toEqual([
    true,
    true,
    getIcon(expander),
  ]);
  // Hall is missing from the new set, so its expander turns to loading within this very call and
  // closes once the view is done. That is why the next line checks without waiting.
  view.setExpanded(new KeySetImpl(['yard']));
  expect(isLoading(expander)).toBe(true);
  await whenReady();
  expect(isOpen(expander)).toBe(false);
  expect(events).toEqual([
    'zqExpand hall',
    'expandedChanged true',
    'zqCollapse hall',
    'expandedChanged false',
  ]);
  // Only the view says what is open.
  expander.expanded = true;
  await whenReady();
  // The property has changed but the row stays closed. Yard counts as expanded in the view, yet
  // without children it adds no rows.
  expect(await read()).toEqual(['hall', 'yard']);
});

it('closes a row again whose children could not be read, so that it can be tried anew', async () => {
  const { tree, read, describe } = await makeProvided();
  const { expander, events } = await showRow(describe('hall'));
  const log = vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const children = tree.getChildDataProvider('hall') as NonNullable<
    ReturnType<typeof tree.getChildDataProvider>
  >;
  // Replaced on the prototype, so that the reading fails for whichever instance of the class the
  // view asks, not just for the one fetched here.
  const fetchFirst = vi.spyOn(Object.getPrototypeOf(children), 'fetchFirst').mockImplementation(() => {
    throw new Error('offline');
  });
  getIcon(expander).click();
  await whenReady();
  // Must come before the second click, which would fail like the first.
  fetchFirst.mockRestore();
  // No events, because the state went from collapsed to loading and back. The failed change asks
  // the view to close the row, and that newer change keeps the older one from showing expanded;
  // the property was false all along.
  expect([isOpen(expander), isLoading(expander), events]).toEqual([false, false, []]);
  expect(log).toHaveBeenCalled();
  getIcon(expander).click();
  await whenReady();
  expect([isOpen(expander), await read()]).toEqual([true, ['hall', 'press', 'oven', 'yard']]);
});

it('leaves the page where it is when a leaf is pressed', async () => {
  // Hall is open from the start, as press would otherwise not be among the rows that describe can
  // find.
  const { describe, read } = await makeProvided(['hall']);
  const { expander } = await showRow(describe('press'));
  const icon = getIcon(expander);
  expect([icon.getAttribute('href'), icon.tabIndex, icon.ariaLabel]).toEqual(['', -1, 'Level 2']);
  expect(expander.querySelectorAll('.zq-rowexpander-level-1')).toHaveLength(1);
  for (const type of ['click', 'keydown']) {
    // Without cancelable, defaultPrevented would stay false whatever the handlers do.
    const event = new KeyboardEvent(type, { key: 'Enter', bubbles: true, cancelable: true });
    icon.dispatchEvent(event);
    expect(event.defaultPrevented).toBe(true);
  }
  expect(isLoading(expander)).toBe(false);
  expect(await read()).toHaveLength(4);
});

it('shows that an older source is at work until that tells of the very row', async () => {
  const { source, context } = await makeOlder();
  const { expander, events } = await showRow(context);
  // Keeps the source from answering, so that the test can send the answers itself.
  const expand = vi.spyOn(source, 'expand').mockImplementation(() => {});
  getIcon(expander).focus();
  await userEvent.keyboard(' ');
  const tell = (rowKey: unknown) => source._rows.handleEvent('expand', { rowKey });
  tell('yard');
  // The event for yard reaches the expander of hall too, which compares the keys and goes on
  // waiting.
  expect([expand.mock.calls, isLoading(expander), events]).toEqual([[['hall']], true, []]);
  tell('hall');
  expect([isLoading(expander), isOpen(expander), expander.expanded]).toEqual([false, true, true]);
  expect(events).toEqual(['zqExpand hall', 'expandedChanged true']);
});

it('shows a row of an older source as it is now, whatever was told of it before', async () => {
  const { source, context } = await makeOlder();
  source.expand('hall');
  await whenReady();
  const { expander, events } = await showRow(context);
  // The context still holds the state from before the opening. The expander asks the source first
  // and finds the row open.
  expect([isOpen(expander), expander.expanded, events]).toEqual([true, true, []]);
});

it('opens a row of an older source by its property, at first without telling', async () => {
  const { context } = await makeOlder();
  const { expander, events } = await showRow(context, { expanded: true });
  // The property was already true when the source answered, so there was no change to tell.
  expect([isOpen(expander), events]).toEqual([true, []]);
  expander.expanded = false;
  await whenReady();
  expect([isOpen(expander), events]).toEqual([false, ['zqCollapse hall', 'expandedChanged false']]);
  // It comes back as it was.
  const table = document.querySelector('table') as HTMLElement;
  table.remove();
  document.body.append(table);
  await whenReady();
  // Back in the page the expander reads the row's state from the source again and sets its
  // property without an event, so there are still two.
  expect([isOpen(expander), expander.expanded, events.length]).toEqual([false, false, 2]);
});

it('hears no more of its row once another listener has taken that away', async () => {
  const { view, describe } = await makeProvided();
  let expander: Expander | undefined;
  // Subscribed before the expander is, so as to hear of the change first. Subscribing already
  // reports the present value, at which time there is no expander to remove.
  view.getExpandedObservable().subscribe(() => expander?.remove());
  const shown = await showRow(describe('hall'));
  expander = shown.expander;
  view.setExpanded(new KeySetImpl(['hall']));
  await whenReady();
  expect([isLoading(expander), shown.events]).toEqual([false, []]);
});

it('goes on with the same icon when the data of its row change', async () => {
  const { describe } = await makeProvided();
  const { expander } = await showRow(describe('hall'));
  const icon = getIcon(expander);
  icon.focus();
  // The key and the datasource are the same, so the icon and its focus stay. Providers count
  // levels from 0, so a treeDepth of 2 is heard as Level 3.
  expander.context = { ...describe('hall'), treeDepth: 2 };
  expect([getIcon(expander), document.activeElement, icon.ariaLabel]).toEqual([icon, icon, 'Level 3']);
  expander.context = describe('yard');
  expect(icon.getAttribute('role')).toBe('img');
});

it('says nothing but a warning without a context', async () => {
  const warn = vi.spyOn(Logger, 'warn').mockImplementation(() => {});
  const { expander } = await showRow(null);
  expect(warn).toHaveBeenCalledWith('Context is not setup for the rowExpander');
  expect([expander.childNodes.length, getIcon(expander)]).toEqual([0, null]);
});

it('answers keys for the row that the keyboard is at, and tells people about it', async () => {
  const { describe, read } = await makeProvided();
  const root = document.createElement('div');
  root.tabIndex = 0;
  // Outside the body, whose content showRow replaces.
  document.documentElement.append(root);
  onTestFinished(() => root.remove());
  const component = new (class Collection {
    options = { currentRow: { rowKey: 'yard' } };
    SetAccessibleContext = vi.fn();
    _getRootElement = () => root;
  })();
  const { expander } = await showRow({ ...describe('hall'), component });
  const detail = { currentRow: { rowKey: 'hall' } };
  // The options still name yard as the current row, so this is a move to hall from elsewhere and
  // is spoken. Within hall it would be passed over.
  root.dispatchEvent(new CustomEvent('zqBeforeCurrentRow', { detail }));
  expect(component.SetAccessibleContext).toHaveBeenLastCalledWith({ context: 'Level 1', state: 'Collapsed' });
  // Gives what dispatchEvent returns: false when the expander has taken the key and prevented its
  // default, true when it let it pass. Both modifiers are set, so the platform doesn't matter.
  const press = (key: string, others: KeyboardEventInit = {}) =>
    root.dispatchEvent(
      new KeyboardEvent('keydown', { key, ctrlKey: true, metaKey: true, cancelable: true, ...others }),
    );
  // At another row.
  expect(press('ArrowRight')).toBe(true);
  component.options = detail;
  expect(press('ArrowRight')).toBe(false);
  await whenReady();
  expect(await read()).toHaveLength(4);
  expect(component.SetAccessibleContext).toHaveBeenLastCalledWith({ state: 'Row expanded' });
  // Counting the siblings is asynchronous, hence the poll. Hall has index 0 among two rows at the
  // top level, which gives row 1 of 2 and no ancestors.
  press('5', { altKey: true });
  await expect
    .poll(() => component.SetAccessibleContext.mock.lastCall)
    .toEqual([{ context: 'Level 1, row 1 of 2', state: 'Expanded', ancestors: [] }]);
  expander.remove();
  // The expander no longer listens at the root once it has left the page.
  expect(press('ArrowLeft')).toBe(true);
});

// The steps add up to the level: as many of MAX_STYLE_DEPTH as fit, then the rest, which is listed
// even when it is 0.
it.each([
  [0, [0]],
  [MAX_STYLE_DEPTH - 1, [MAX_STYLE_DEPTH - 1]],
  [MAX_STYLE_DEPTH, [MAX_STYLE_DEPTH, 0]],
  [2 * MAX_STYLE_DEPTH + 3, [MAX_STYLE_DEPTH, MAX_STYLE_DEPTH, 3]],
])('moves level %i in by steps that have a style', (level, steps) => {
  expect(divideLevel(level)).toEqual(steps);
});
