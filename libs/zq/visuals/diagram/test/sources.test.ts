/*
 * Feeds diagrams from data source objects instead of providers, and checks which nodes and links
 * are in the scene while containers open, fetches fail or come late, and sources report changes. A
 * shared helper renders the diagram and lets a test wait until it is ready; changes that a source
 * reports afterwards are expected to show at once, without waiting. The last two groups test the
 * sources alone, without a diagram.
 */
import { describe, expect, it, vi } from 'vitest';
import { ConversionDiagramDataSource } from 'zqs/zqdiagram';
import { JsonDiagramDataSource } from 'zqs/zqjsondiagramdatasource';
import { Logger } from 'zqs/zqlogger';
import type { DiagramOptions } from '../diagram-options';
import { makeDiagram } from './make-diagram';

/**
 * Makes new objects on each call, so no test sees what another one's source has changed. "N" has
 * no list of nodes, so its content is unknown until fetched, while "S" brings its own. The link
 * starts at "N1", which is not there at first.
 */
const HALLS = () => ({
  nodes: [{ id: 'N' }, { id: 'S', nodes: [{ id: 'S1' }] }],
  links: [{ id: 1, startNode: 'N1', endNode: 'S1' }],
});

function show(data: DiagramOptions['data'], options: Partial<DiagramOptions> = {}) {
  const made = makeDiagram({ isProvided: false });
  // Each look empties the list of events, so a "ready" counts once and the next call waits for a
  // new one. Call takeEvents first if an earlier "ready" may still be in the list.
  const settle = () => vi.waitUntil(() => made.takeEvents().includes('ready'));
  // Nodes in closed containers are not in the scene, so the ids also tell what is open.
  const getIds = () => [...made.diagram.scene!.nodes.keys()];
  made.render({ data, ...options });
  return { ...made, settle, getIds };
}

describe('a diagram with an older source', () => {
  it('asks for the nodes in a container when it opens, and once more if they do not come', async () => {
    vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const childData = vi
      .fn()
      .mockRejectedValueOnce(new Error('Lost'))
      .mockResolvedValue({ nodes: [{ id: 'N1' }] });
    const source = new JsonDiagramDataSource(HALLS(), childData);
    // Without promoted links nobody needs to know where "N1" is, so nothing is fetched before "N"
    // opens.
    const { diagram, settle, getIds } = show(source, { promotedLinkBehavior: 'none' });
    await settle();
    expect([getIds(), childData.mock.calls.length]).toEqual([['N', 'S'], 0]);
    diagram.expand('N');
    await settle();
    // The first fetch was rejected. The container stays closed, which lets the next expand ask
    // again.
    expect(diagram.getNodeById('N')?.isDisclosed()).toBe(false);
    diagram.expand('N');
    await settle();
    expect(getIds()).toEqual(['N', 'N1', 'S']);
    diagram.collapse('N');
    await settle();
    // Two calls in all: the one that failed and the one that succeeded. Closing asks for nothing.
    expect([getIds(), childData.mock.calls.length]).toEqual([['N', 'S'], 2]);
  });

  it('looks into closed containers for the ends of links', async () => {
    const childData = vi.fn().mockResolvedValue({ nodes: [{ id: 'N1' }] });
    // Both containers are closed, so the link from "N1" to "S1" can only be drawn from "N" to "S".
    // To learn that "N1" is in "N", the source has to be asked although "N" is not open.
    const { diagram, settle } = show(new JsonDiagramDataSource(HALLS(), childData), {
      promotedLinkBehavior: 'full',
    });
    await settle();
    expect([...diagram.scene!.links.values()].map((link) => [link.getStartId(), link.getEndId()])).toEqual([
      ['N', 'S'],
    ]);
  });

  it('follows what the source tells, until it has another one', async () => {
    const source = new ConversionDiagramDataSource(HALLS());
    const { settle, getIds, render, takeEvents } = show(source, { expanded: 'all' });
    await settle();
    // "S1" is there already and must not appear twice; only "S0" is new, and goes before it.
    source.handleEvent('add', { data: { nodes: [{ id: 'S0' }, { id: 'S1' }] }, parentId: 'S', index: 0 });
    expect(getIds()).toEqual(['N', 'S', 'S0', 'S1']);
    source.handleEvent('change', { data: { nodes: [{ id: 'N', label: 'North' }] }, parentId: null });
    // Takes "S0" and "S1" along with their container.
    source.handleEvent('remove', { data: { nodes: [{ id: 'S' }] }, parentId: null });
    expect(getIds()).toEqual(['N']);
    // Drops older events, so that the wait below is for the new source.
    takeEvents();
    render({ data: new ConversionDiagramDataSource({}) });
    await settle();
    // The former source still speaks, but its handlers were removed with the change, so "E" must
    // not turn up.
    source.handleEvent('add', { data: { nodes: [{ id: 'E' }] }, parentId: null });
    expect(getIds()).toEqual([]);
    expect(source._eventHandlers).toEqual([]);
  });
});

it('opens what comes later, and shows what is in there by then', async () => {
  // The empty list ends the fetching: without it "N1" would be asked for its content as well, and
  // with everything expanded that would go on without end.
  const source = new JsonDiagramDataSource(HALLS(), async ({ id }) => ({
    nodes: [{ id: `${id}1`, nodes: [] }],
  }));
  const { diagram, settle, getIds, takeEvents } = show(source, {
    expanded: 'all',
    promotedLinkBehavior: 'none',
  });
  await settle();
  const tell = (type: string, node: { id: string; nodes?: object[] }) =>
    source.handleEvent(type, { data: { nodes: [node] }, parentId: null });
  // A list of nodes in a change replaces the old one, so "S1" goes.
  tell('change', { id: 'S', nodes: [{ id: 'S2' }] });
  expect(getIds()).toEqual(['N', 'N1', 'S', 'S2']);
  // Without a list the content is left as it is, and "S2" stays.
  tell('change', { id: 'S' });
  tell('remove', { id: 'N' });
  expect(getIds()).toEqual(['S', 'S2']);
  tell('add', { id: 'N', nodes: [{ id: 'N2' }] });
  tell('add', { id: 'E' });
  expect(getIds()).toEqual(['S', 'S2', 'N', 'N2', 'E']);
  takeEvents();
  // The source tells nobody of this. The next expand reads from the new record, so everything that
  // is only in the old one disappears.
  source.data = { nodes: [{ id: 'E' }] };
  diagram.expand('E');
  await settle();
  expect(getIds()).toEqual(['E', 'E1']);
});

it('shows a node once that is inside of itself', async () => {
  // The node holds itself by reference, so following its lists would never end.
  const knot: { id: string; nodes: object[] } = { id: 'K', nodes: [] };
  knot.nodes.push(knot);
  const fetched = show(new JsonDiagramDataSource({ nodes: [{ id: 'N' }] }, async () => ({ nodes: [knot] })), {
    expanded: 'all',
  });
  await fetched.settle();
  expect(fetched.getIds()).toEqual(['N', 'K']);
  // Here the loop shows only by id: "N" yields "S", and "S" yields a new object called "N" again.
  const source = new JsonDiagramDataSource({ nodes: [{ id: 'N' }] }, async ({ id }) => ({
    nodes: [{ id: id === 'N' ? 'S' : 'N' }],
  }));
  const read = show(source, { expanded: 'all' });
  await read.settle();
  expect(read.getIds()).toEqual(['N', 'S']);
  // The same loop, this time nested in the data from the beginning, with nothing to fetch.
  const nodes = [{ id: 'N', nodes: [{ id: 'S', nodes: [{ id: 'N' }] }] }];
  const given = show(new ConversionDiagramDataSource({ nodes }), {
    expanded: 'all',
    highlightedCategories: ['W'],
  });
  await given.settle();
  expect(given.getIds()).toEqual(['N', 'S']);
});

it('hides links by what the page says of them, and then counts them nowhere', async () => {
  // Links 0 and 2 lead to "S1", link 1 to "S2" and link 3 to "S" itself. As "S" is closed, those
  // that remain are drawn as one link to it.
  const source = new ConversionDiagramDataSource({
    nodes: [{ id: 'N' }, { id: 'S', nodes: [{ id: 'S1' }, { id: 'S2' }] }],
    links: ['S1', 'S2', 'S1', 'S'].map((endNode, id) => ({ id, startNode: 'N', endNode })),
  });
  const { diagram, settle } = show(source, {
    linkProperties: (link) => ({ categories: [`belt ${(link as { id: number }).id}`] }),
    hiddenCategories: ['belt 0', 'S2', 'belt 3'],
  });
  await settle();
  const links = [...diagram.scene!.links.values()];
  // Links 0 and 3 go by their own categories and link 1 with its end "S2", so the promoted link
  // lists link 2 alone.
  expect(links.map((link) => link.getData()._links?.map(({ id }) => id))).toEqual([[2]]);
});

it('hears of what a source tells while it is still being read', async () => {
  // Both changes are told before the fetched nodes are returned, so the diagram has to merge them
  // with a reading that is not finished.
  const source = new JsonDiagramDataSource(HALLS(), async () => {
    source.handleEvent('add', { data: { nodes: [{ id: 'E' }] }, parentId: null });
    source.handleEvent('remove', { data: { nodes: [{ id: 'S' }] }, parentId: null });
    return { nodes: [{ id: 'N1' }] };
  });
  const { settle, getIds } = show(source, { expanded: ['N'] });
  await settle();
  expect(getIds()).toEqual(['N', 'N1', 'E']);
});

describe('a source of lists', () => {
  it.each([
    [undefined, -1, -1],
    [{ nodes: [] }, 0, 0],
    [{ nodes: null }, 0, 0],
    [{}, 0, -1],
  ])('knows how many nodes are in %j', (node, count, countWithCallback) => {
    // -1 means not known. A node without a list is empty if there is no callback, but might still
    // have content if there is one; an empty list or null settles it at 0 either way.
    expect(new ConversionDiagramDataSource({}).getChildCount(node)).toBe(count);
    expect(new ConversionDiagramDataSource({}, () => []).getChildCount(node)).toBe(countWithCallback);
  });
});

describe('a source of one record', () => {
  it('takes in what comes later', async () => {
    const top = { nodes: [{ id: 'N' }], links: [{ id: 1 }] };
    const source = new JsonDiagramDataSource(Promise.resolve(top), () => ({ links: [{ id: 2 }] }));
    const changes: object[] = [];
    // Has to listen before the first getData, as loading the top record is itself reported as an
    // addition.
    source.on('add', (change: object) => changes.push(change));
    // The record is still a promise, so the count is not known.
    expect(source.getChildCount()).toBe(-1);
    const { nodes } = await source.getData();
    // The callback gives links only, and no promise. They are appended to those of the top record,
    // and the addition is reported under "N".
    await source.getData(nodes?.[0]);
    expect(source.data?.links).toEqual([{ id: 1 }, { id: 2 }]);
    expect(changes).toMatchObject([{ parentId: null }, { parentId: 'N', index: 0 }]);
  });
});
