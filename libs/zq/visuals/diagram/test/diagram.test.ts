/*
 * Checks the diagram without a page around it, by giving plain options to a test helper that
 * renders them and collects the events. A typical test renders, changes options or acts on the
 * diagram, renders again and looks at the scene, the view or the marks. Much is checked right
 * after the call, so the order matters: animations have to be stopped before their end state is
 * read, and slow layouts answered by hand.
 */
import { describe, expect, it, test, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { Logger } from 'zqs/zqlogger';
import type { Context, Point, Rect } from 'zqs/zqlumo-toolkit';
import { makeFingers } from '../../engines/test/hands';
import type { Diagram } from '../diagram';
import type { DiagramOptions } from '../diagram-options';
import { LumoDiagramLink } from '../links/diagram-link';
import { DiagramUtils } from '../zqdiagram-utils';
import { getBox, getGaps, makeDiagram } from './make-diagram';

/**
 * The links below use the ids 1 and 2 again. Tests of selection and highlighting count on this
 * overlap, and on the chain from 1 over 2 to 3.
 */
const NODES = [{ id: 1 }, { id: 2 }, { id: 3 }];
const LINKS = [
  { id: 1, startNode: 1, endNode: 2 },
  { id: 2, startNode: 2, endNode: 3 },
];

/** A layout that answers when the test says so. */
function makeSlowLayout() {
  // Filled in the order in which the layout is called, so the first entry belongs to the oldest
  // layout that is still open.
  const answers: { resolve: () => void; reject: (error: Error) => void }[] = [];
  const layout = () => new Promise<void>((resolve, reject) => answers.push({ resolve, reject }));
  return { answers, layout };
}

/**
 * A timer fires after all pending promise callbacks, so whatever follows a resolved layout has run
 * by then.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));

describe('a render', () => {
  it('lets people see the last picture until a slow layout has the next one', async () => {
    const { diagram, render, takeEvents } = makeDiagram();
    render({ nodes: NODES });
    takeEvents();
    const { answers, layout } = makeSlowLayout();
    // Two renders come while no layout has answered, and the three old nodes must remain in the
    // scene.
    render({ nodes: NODES.slice(1), layout });
    render({ nodes: NODES.slice(2), layout });
    expect(diagram.scene?.nodes.size).toBe(3);
    // This layout belongs to data that are already outdated. Its answer must neither change the
    // scene nor send an event.
    answers[0].resolve();
    await settle();
    expect([diagram.scene?.nodes.size, takeEvents()]).toEqual([3, []]);
    answers[1].resolve();
    await settle();
    expect(diagram.scene?.nodes.size).toBe(1);
    expect(takeEvents()).toContain('ready');
    // The pane is counted too, since the scene alone would not show drawings left behind.
    expect(diagram.nodesPane.getNumChildren()).toBe(1);
  });

  it('shows the newest data also where they always come faster than the layout answers', async () => {
    const { diagram, render } = makeDiagram();
    const answers: (() => void)[] = [];
    const layout: DiagramOptions['layout'] = (context) =>
      new Promise<void>((resolve) => {
        answers.push(() => {
          // The position is set at the time of the answer, so the 70 further down proves that a
          // layout's result was used.
          context.getNodeById(3)?.setPosition({ x: 70, y: 0 });
          resolve();
        });
      });
    const getLabelPlace = () => diagram.getNodeById(3)?.label?.text.getMatrix().getTx();
    for (const label of ['1', '2', '3']) render({ nodes: [{ id: 3, label }], layout });
    // The copy is made before the loop, so at most two layouts are answered. Even so the newest
    // label, 3, has to be on show afterwards.
    for (const answer of answers.slice(0, 2)) {
      expect(diagram.scene).toBeNull();
      answer();
      await settle();
    }
    expect([diagram.getNodeById(3)?.getData().label, getBox(diagram, 3)[0]]).toEqual(['3', 70]);
    // The next render gets no answer from its layout. Until one comes, the label on show must not
    // shift.
    const place = getLabelPlace();
    render({ nodes: [{ id: 3, label: '4' }], layout });
    expect(getLabelPlace()).toBe(place);
  });

  // A layout can fail in two ways, by an error in the call itself or by a promise that rejects
  // later. Both must still lead to a drawn scene, a ready event and a single entry in the log.
  it.each([
    [
      'throws',
      () => {
        throw new Error('No place');
      },
    ],
    ['rejects', () => Promise.reject(new Error('No place'))],
  ])('goes on with a layout that %s', async (_, layout) => {
    const log = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const { diagram, render, takeEvents } = makeDiagram();
    render({ nodes: NODES, layout });
    await settle();
    expect(diagram.scene?.nodes.size).toBe(3);
    expect(takeEvents()).toContain('ready');
    expect(log).toHaveBeenCalledOnce();
  });

  it('says that there is nothing, and then gives the keys back to nodes', () => {
    const { diagram, render } = makeDiagram();
    render({ nodes: [], emptyText: 'No machines' });
    expect(diagram.getElem().textContent).toBe('No machines');
    render({ nodes: NODES });
    expect(diagram.getElem().textContent).toBe('');
    // The empty text has a cached peer of its own for the keyboard. If it stayed in the cache, the
    // keys would not go back to the nodes.
    expect(diagram.getOptionsCache().getFromCache('noDataPeer')).toBeUndefined();
  });
});

it('lets nodes fade where they were, and others move to their new places', async () => {
  const { diagram, render, takeEvents } = makeDiagram();
  // The view is fixed at zoom 1 here, so that the positions read below come from the layout and
  // the animation alone.
  const show = (places: { id: number; x: number; y: number }[]) =>
    render({
      nodes: places.map(({ id }) => ({ id })),
      layout: DiagramUtils.layoutFromData({ nodes: places }),
      animationOnDataChange: 'auto',
      panZoomState: { zoom: 1, centerX: 0, centerY: 0 },
    });
  show([
    { id: 1, x: 0, y: 0 },
    { id: 2, x: 50, y: 60 },
  ]);
  // Kept now, because the node can no longer be looked up by its id once the data lack it.
  const leaving = diagram.getNodeById(2)!;
  takeEvents();
  show([{ id: 1, x: 40, y: 0 }]);
  const [staying, pane] = [diagram.getNodeById(1)!, diagram.getPanZoomCanvas()!.getContentPane()];
  // Right after the render the animation is at its start: the staying node is still at 0 instead
  // of 40, and the leaving one is at its old place. No event may come before the end.
  expect([staying.getTranslateX(), leaving.getTranslateX(), leaving.getTranslateY()]).toEqual([0, 50, 60]);
  expect([leaving.getElem().isConnected, takeEvents()]).toEqual([true, []]);
  // Jumps to the end state, where the staying node has arrived and the other has left both the
  // pane and the document.
  diagram.StopAnimation(true);
  expect([staying.getTranslateX(), pane.contains(leaving)]).toEqual([40, false]);
  expect(leaving.getElem().isConnected).toBe(false);
});

it('lets links go into the one that stands for them when a container closes, and the small map move along', () => {
  const { diagram, render } = makeDiagram();
  const show = (expanded: string[]) =>
    render({
      nodes: [{ id: 'a', nodes: [{ id: 'a1' }, { id: 'a2' }] }, { id: 'b' }],
      links: [{ id: 1, startNode: 'a2', endNode: 'b' }],
      expanded,
      animationOnDataChange: 'auto',
      overview: { ...diagram.getOptions()?.overview, rendered: 'on' },
    });
  const countShapes = () => diagram.getElem().querySelectorAll('.zq-diagram-overview-node').length;
  show(['a']);
  diagram.StopAnimation(true);
  const link = diagram.getLinkById(1)!;
  show([]);
  // During the animation the small map holds the three shapes from before together with the two
  // new ones. At the end only the two remain.
  expect([link.getElem().isConnected, countShapes()]).toEqual([true, 3 + 2]);
  diagram.StopAnimation(true);
  expect([link.getElem().isConnected, countShapes()]).toEqual([false, 2]);
  const [stand] = diagram.scene!.links.values();
  // The points of a link are relative to the link, which the animation may have moved. With its
  // translation added, two links can be compared.
  const getEnd = ({ x, y }: Point, of: LumoDiagramLink) => [x + of.getTranslateX(), y + of.getTranslateY()];
  expect(getEnd(link.getLinkStart()!, link)).toEqual(getEnd(stand.getLinkStart()!, stand));
});

// A node with a background gets an icon only when somebody asks for one. The last row names the
// very shape that is filled in by default, which shows that asking counts and not the value.
it.each<[string, boolean, Partial<DiagramOptions>]>([
  ['not the one that all nodes have', false, {}],
  ['its own', true, { nodes: [{ id: 1, icon: { color: 'red' }, backgroundStyle: { width: 90 } as never }] }],
  ['the one of the page', true, { styleDefaults: { nodeDefaults: { icon: { shape: 'circle' } } } as never }],
])('shows on the ground of a node %s', (_, hasIcon, options) => {
  const { diagram, render } = makeDiagram();
  render({ nodes: [{ id: 1, backgroundStyle: { width: 90 } as never }], ...options });
  expect(diagram.getNodeById(1)?.GetIcon() !== null).toBe(hasIcon);
});

describe('the view', () => {
  const getState = (options: DiagramOptions) => options.panZoomState;

  it('follows the window on the small map also when new data brings that to another scale', () => {
    const { diagram, render } = makeDiagram();
    const show = (rowCount: number, panZoomState: DiagramOptions['panZoomState']) => {
      // Two columns with a distance of 400, filled row by row: id 3 lies at 400, 400. More rows
      // make the drawing taller and so change the scale of the small map.
      const places = Array.from({ length: 2 * rowCount }, (_, id) => ({
        id,
        x: 400 * (id % 2),
        y: 400 * Math.floor(id / 2),
      }));
      render({
        nodes: places.map(({ id }) => ({ id })),
        layout: DiagramUtils.layoutFromData({ nodes: places }),
        panning: 'auto',
        overview: { ...diagram.getOptions()?.overview, rendered: 'on' },
        panZoomState,
      });
    };
    show(2, { zoom: 1, centerX: 200, centerY: 200 });
    const window = diagram.getElem().querySelector('[cursor="move"]')!;
    // Measured once, before the drag. All later mouse positions are offsets from this centre, just
    // as a hand would go on from where it pressed.
    const { left, top, width, height } = window.getBoundingClientRect();
    const send = (type: string, target: EventTarget, dx: number) => {
      const place = { clientX: left + width / 2 + dx, clientY: top + height / 2 };
      target.dispatchEvent(new MouseEvent(type, { ...place, bubbles: true }));
    };
    const canvas = diagram.getPanZoomCanvas()!;
    const start = canvas.getPanX();
    send('mousedown', window, 0);
    // Moving the window to the right shows what lies further right, so the content itself goes
    // left and the pan value falls.
    send('mousemove', document, 5);
    const [x, y] = [canvas.getPanX(), canvas.getPanY()];
    expect(x).toBeLessThan(start);
    // New data arrive in the middle of the drag, with 16 nodes instead of 4.
    show(8, getState(diagram.getOptions()));
    // One more pixel to the right may only continue the movement. A start kept in the old scale
    // would make the view jump, which the unchanged vertical position would reveal.
    send('mousemove', document, 6);
    expect(canvas.getPanX()).toBeLessThan(x);
    expect(canvas.getPanY()).toBeCloseTo(y);
  });

  it('shows everything until somebody chooses another part, which then stays', () => {
    const { diagram, render, takeEvents } = makeDiagram();
    const places = NODES.map(({ id }, i) => ({ id, x: i * 400, y: 0 }));
    const layout = DiagramUtils.layoutFromData({ nodes: places });
    const options = { nodes: NODES, layout, nodeData: new ArrayDataProvider([]) };
    render(options);
    const fit = getState(diagram.getOptions());
    // Nodes of 24 pixels at 0, 400 and 800 reach from 0 to 824, which puts the centre at 412, and
    // at 12 vertically.
    expect(fit).toMatchObject({ centerX: 412, centerY: 12 });
    expect(fit!.zoom).toBeCloseTo(360 / 824);
    expect(takeEvents()).toContain('optionChange');
    // Nobody has chosen that, so that it follows the size.
    render(null, 200, 300);
    // The fit takes the width less 40 pixels: 200 leaves 160, and 160 / 824 is a zoom of about
    // 0.19.
    expect(getState(diagram.getOptions())?.zoom).toBeCloseTo(160 / 824);
    diagram.getPanZoomCanvas()?.zoomTo(0.8);
    const chosen = getState(diagram.getOptions());
    // The same provider object is passed again, so fewer nodes do not disturb the part that was
    // chosen.
    render({ ...options, nodes: NODES.slice(1), panZoomState: chosen });
    expect(diagram.view.getState()).toEqual(chosen);
    // Another provider means other data, so everything is shown again although the chosen state is
    // still passed along.
    render({ ...options, nodeData: new ArrayDataProvider([]), panZoomState: chosen });
    expect(diagram.view.getState()?.zoom).toBeCloseTo(360 / 824);
  });

  // Neither act chooses a part of the drawing, so the view must go on following the size of the
  // element afterwards.
  it.each<[string, (context: Context) => void]>([
    [
      'a tap',
      (context) => {
        const fingers = makeFingers(context);
        fingers.press([200, 150]);
        fingers.lift();
      },
    ],
    [
      'a wheel that turned while there was nothing to see',
      (context) => {
        const { left, top } = context.getContainer().getBoundingClientRect();
        const place = { clientX: left + 20, clientY: top + 20 };
        // The event goes to whatever really lies under that place and bubbles from there, as a
        // real turn of the wheel would.
        const target = document.elementFromPoint(place.clientX, place.clientY);
        const turn = { ...place, deltaY: -300, wheelDeltaY: 300, bubbles: true, cancelable: true };
        target?.dispatchEvent(new WheelEvent('wheel', turn));
      },
    ],
  ])('goes on to show everything after %s', (name, act) => {
    const { diagram, context, render } = makeDiagram();
    const layout = DiagramUtils.layoutFromData({
      nodes: NODES.map(({ id }, i) => ({ id, x: i * 400, y: 0 })),
    });
    const options = { layout, maxZoom: 4, nodeData: new ArrayDataProvider([]) };
    render({ ...options, nodes: name === 'a tap' ? NODES : [] });
    act(context);
    // Hands the current state back, as a page does that binds it both ways. This must not be taken
    // for a choice.
    render({ ...options, nodes: NODES, panZoomState: getState(diagram.getOptions()) });
    // The smaller size gives it away: a view that was taken as chosen would keep its zoom instead
    // of fitting 824 into 160.
    render(null, 200, 300);
    expect(diagram.view.getState()?.zoom).toBeCloseTo(160 / 824);
  });

  it('is what the page asks for, which needs not be told', () => {
    const { diagram, render, events } = makeDiagram();
    render({ nodes: NODES, maxZoom: 4, panZoomState: { zoom: 2, centerX: 30, centerY: 10 } });
    expect(diagram.view.getState()).toEqual({ zoom: 2, centerX: 30, centerY: 10 });
    // The page already knows the state it has passed, so no change is reported to it.
    expect(events.filter(({ type }) => type === 'optionChange')).toEqual([]);
  });

  it.each([
    { before: 'no data', nodeData: null },
    { before: 'empty data', nodeData: new ArrayDataProvider([]) },
  ])('is what the page has asked for while there were $before', ({ nodeData }) => {
    const { diagram, render } = makeDiagram();
    const panZoomState = { zoom: 0.5, centerX: 30, centerY: 10 };
    render({ nodes: [], nodeData, panZoomState });
    // The provider changes here too, but the state has not been used for any nodes yet. It must
    // therefore hold, unlike a part chosen in earlier data.
    render({ nodes: NODES, nodeData: new ArrayDataProvider([]), panZoomState });
    expect(diagram.view.getState()).toEqual(panZoomState);
  });

  // These widths are smaller than the 40 pixels that fitting leaves free. At 30, a plain
  // calculation would give -10 and thus a negative zoom.
  it.each([0, 1, 30])('stays sound in a place %i pixels wide', (width) => {
    const { diagram, render } = makeDiagram();
    render({ nodes: NODES }, width, 300);
    const { zoom, centerX } = diagram.view.getState()!;
    expect(zoom).toBeGreaterThan(0);
    expect(centerX).toBeTypeOf('number');
    expect(Number.isFinite(centerX)).toBe(true);
  });

  it.each(['auto', 'fixed'] as const)('can be moved only so far where panning is %s', (panning) => {
    const { diagram, render } = makeDiagram();
    render({ nodes: NODES, panning });
    // Far more than the drawing allows, to the left and down. With free panning the centre stops
    // at the right and top edges of the bounds; with fixed panning it stays in the middle.
    diagram.getPanZoomCanvas()?.panTo(-9999, 9999);
    const { centerX, centerY } = diagram.view.getState()!;
    const { x, y, w, h } = diagram.view.bounds;
    const isFixed = panning === 'fixed';
    expect(centerX).toBeCloseTo(isFixed ? x + w / 2 : x + w);
    expect(centerY).toBeCloseTo(isFixed ? y + h / 2 : y);
  });
});

describe('containers', () => {
  const HALLS = [
    { id: 'a', nodes: [{ id: 'a1' }, { id: 'a2' }] },
    { id: 'b', nodes: [{ id: 'b1' }] },
  ];
  // Links 1 and 2 run from a to b, link 3 runs back, and link 4 stays within a. That one is listed
  // twice on purpose, as a duplicate key must give a single link.
  const BELTS = [
    { id: 1, startNode: 'a1', endNode: 'b1' },
    { id: 2, startNode: 'a2', endNode: 'b1' },
    { id: 3, startNode: 'b1', endNode: 'a1' },
    { id: 4, startNode: 'a1', endNode: 'a2' },
    { id: 4, startNode: 'a1', endNode: 'a2' },
  ];

  it('have one link for each direction stand for those into closed ones', () => {
    const { diagram, render } = makeDiagram();
    render({
      nodes: HALLS,
      links: BELTS,
      translations: { promotedLinks: '{0} links', promotedLink: '{0} link' },
    });
    const describeLinks = () =>
      [...diagram.scene!.links.values()].map((link) => [
        link.getStartId(),
        link.getEndId(),
        link.getShortDesc(),
      ]);
    // With both halls closed, links 1 and 2 become one and link 3 gets its own, in the singular.
    // Link 4 would join a with itself and is not shown.
    expect(describeLinks()).toEqual([
      ['a', 'b', '2 links'],
      ['b', 'a', '1 link'],
    ]);
    const automation = diagram.getAutomation();
    expect(automation.getPromotedLink(0, 1)).toMatchObject({ tooltip: '2 links', startNode: 'a', count: 2 });
    expect(automation.getNode(1)).toMatchObject({ id: 'b', icon: { shape: 'circle' }, expanded: false });
    expect(automation.getNode(9)).toBeNull();
    render({ nodes: HALLS, links: BELTS, expanded: ['a'] });
    expect([...diagram.scene!.links.keys()]).toEqual([4, '["a1","b"]', '["a2","b"]', '["b","a1"]']);
    expect(Math.max(...getGaps(diagram))).toBeLessThan(3);
    // A node without categories goes by its id, so this hides a2. Links 2 and 4 lose an end and
    // vanish, and without promoted links nothing takes their place.
    render({
      nodes: HALLS,
      links: BELTS,
      expanded: 'all',
      hiddenCategories: ['a2'],
      promotedLinkBehavior: 'none',
    });
    expect([...diagram.scene!.links.keys()]).toEqual([1, 3]);
  });

  it('leave the keyboard at themselves when they close around it', () => {
    const { diagram, render } = makeDiagram();
    render({ nodes: HALLS, expanded: 'all' });
    // The focus is on a node that is about to disappear. Unless it moved to the container, the
    // keys would have nowhere to go.
    diagram.getEventManager()?.setFocus(diagram.getNodeById('a2'));
    diagram.collapse('a');
    expect(diagram.getKeyboardFocus()).toBe(diagram.getNodeById('a'));
    diagram.expand('a');
    expect(diagram.getNodeById('a')?.isDisclosed()).toBe(true);
  });
});

describe('highlighting', () => {
  // Highlighting node 2 in the middle of the chain separates the modes: link 1 comes in from node
  // 1, and link 2 goes out to node 3. The plain mode takes node 1 instead.
  it.each([
    ['node', [1], []],
    ['nodeAndIncomingLinks', [1, 2], [1]],
    ['nodeAndOutgoingLinks', [2, 3], [2]],
    ['nodeAndLinks', [1, 2, 3], [1, 2]],
  ] as const)('of %s', (nodeHighlightMode, nodes, links) => {
    const { diagram, render } = makeDiagram();
    render({ nodes: NODES, links: LINKS, nodeHighlightMode });
    diagram.highlight([nodeHighlightMode === 'node' ? '1' : '2']);
    // What is not highlighted is drawn paler, so full opacity marks the chosen objects.
    const getBright = (objects: Iterable<{ getAlpha(): number; getId(): unknown }>) =>
      [...objects].filter((object) => object.getAlpha() === 1).map((object) => object.getId());
    expect(getBright(diagram.scene!.nodes.values())).toEqual(nodes);
    expect(getBright(diagram.scene!.links.values())).toEqual(links);
    // An empty list ends the highlighting, so all links are at full opacity again.
    diagram.highlight([]);
    expect(getBright(diagram.scene!.links.values())).toEqual([1, 2]);
  });
});

test('records from a server may have numbers as labels, and null for what is unknown', () => {
  const { diagram, render } = makeDiagram();
  // Parsed from text, so that null and numbers get past the types as they would from a server.
  const nodes = JSON.parse(
    '[{ "id": 1, "label": 0, "icon": null }, { "id": 2, "label": null, "icon": { "width": null } }]',
  );
  render({ nodes, links: JSON.parse('[{ "id": 1, "startNode": 1, "endNode": 2, "label": 5 }]') });
  const texts = [...diagram.getElem().querySelectorAll('text')].map(({ textContent }) => textContent);
  // The label 0 must appear although it is falsy, while null gives no text at all. The link's
  // label comes first in the document.
  expect(texts).toEqual(['5', '0']);
  expect(diagram.getNodeById(1)?.getAriaLabel()).toBe('0');
  // A null width inside the icon counts as not given, so the default of 24 applies, the same as
  // for a node whose whole icon is null.
  expect([1, 2].map((id) => getBox(diagram, id).slice(2))).toEqual([
    [24, 24],
    [24, 24],
  ]);
});

describe('where nodes and links have the same ids', () => {
  const options = { nodes: NODES, links: LINKS, selectionMode: 'multiple' } as const;
  // Names the kind along with the id, since the number 2 alone would not tell the node from the
  // link.
  const getMarked = ({ scene }: Diagram) =>
    scene?.getObjects().flatMap((object) => {
      const kind = object instanceof LumoDiagramLink ? 'link' : 'node';
      return object.isSelected() ? `${kind} ${object.getId()}` : [];
    });

  it('a link that the user has selected keeps its mark with new data, also after it was hidden', () => {
    const { diagram, render } = makeDiagram();
    render(options);
    // A click on the link itself. The selection passed later is just the id 2, which would fit the
    // node as well.
    diagram.getSelectionHandler()?.processClick(diagram.getLinkById(2)!);
    // All links, then without link 2, then all again. While the link is away nothing may be
    // marked, not even the node with its id, and on its return the mark comes back.
    for (const links of [[...LINKS], LINKS.slice(0, 1), LINKS]) {
      render({ ...options, links, selection: [2] });
      expect(getMarked(diagram)).toEqual(links.length === 1 ? [] : ['link 2']);
    }
    // Clearing the selection also ends the preference for the link. The same id, chosen without a
    // click, now means the node.
    diagram.select([]);
    diagram.select([2]);
    expect(getMarked(diagram)).toEqual(['node 2']);
  });

  it.each<[string, Partial<DiagramOptions>]>([
    ['a filter of the data', { nodes: NODES.slice(1) }],
    ['a filter of the diagram', { hiddenCategories: ['1'] }],
  ])('no link is marked for a node that %s hides', (_, filter) => {
    const { diagram, render } = makeDiagram();
    const selection = [1, 2];
    render({ ...options, selection });
    // In the first list link 1 goes along with its node. In the second it joins 2 and 3 and stays
    // visible, so it could wrongly take over the mark of the hidden node 1.
    for (const links of [LINKS, [{ id: 1, startNode: 2, endNode: 3 }]]) {
      render({ ...options, selection, links, ...filter });
      expect(getMarked(diagram)).toEqual(['node 2']);
    }
    // The id of the hidden node has remained selected, so the mark returns with the node.
    render({ ...options, selection });
    expect(getMarked(diagram)).toEqual(['node 1', 'node 2']);
  });
});

test('a node and a link of the same id are two things', () => {
  const { diagram, render } = makeDiagram();
  render({ nodes: NODES, links: LINKS, selectionMode: 'multiple', selection: [1] });
  expect([diagram.getNodeById(1)?.isSelected(), diagram.getLinkById(1)?.isSelected()]).toEqual([true, false]);
  expect(getBox(diagram, 1)).not.toEqual(getBox(diagram, 2));
  // A render for a new size must not add the link to the selection or list the id twice.
  render(null, 300, 300);
  expect(diagram.getSelectionHandler()?.getSelectedIds()).toEqual([1]);
});

describe('what the application draws', () => {
  const makeShape = () => {
    const shape = document.createElementNS('http://www.w3.org/2000/svg', 'rect');
    shape.setAttribute('width', '40');
    shape.setAttribute('height', '20');
    return shape;
  };

  it('is told of the defaults too, and may have its node marked before it is there', () => {
    const { diagram, render } = makeDiagram();
    const renderer = vi.fn((context: object) => {
      // Called while the renderer is still at work, when the node has no content to put a mark
      // around. This must not fail.
      (context as { renderDefaultHover(): void }).renderDefaultHover();
      return makeShape();
    });
    render({ nodes: [{ id: 1 }], nodeContent: { renderer } });
    // Exactly one call is expected. The width of 24 is not in the node's own record, so the
    // defaults must have been merged in before.
    expect(renderer.mock.calls).toMatchObject([[{ data: { id: 1, icon: { width: 24 } } }]]);
    expect(getBox(diagram, 1)).toEqual([0, 0, 40, 20]);
  });

  it('is drawn again for each state of a link, which has no other marks', () => {
    const { diagram, render } = makeDiagram();
    const renderer = vi.fn(makeShape);
    render({ nodes: NODES, links: LINKS, selectionMode: 'single', linkContent: { renderer } });
    // Forgets the calls of the first drawing, so that only those caused by a change of state are
    // compared.
    renderer.mockClear();
    // Selects the node with id 1, not the link, and so must not call the link's renderer. The
    // single call expected below comes from the next line.
    diagram.select([1]);
    diagram.getLinkById(1)?.setSelected(true);
    expect(renderer.mock.calls).toMatchObject([
      [{ id: 1, state: { selected: true }, previousState: { selected: false } }],
    ]);
  });

  it('is marked as a whole, also when a container grows', () => {
    const { diagram, render } = makeDiagram();
    // A container is drawn as its content alone, without a frame, so the size of its mark depends
    // wholly on the nodes inside.
    const renderer = ({ content }: { content?: Element | null }) => content ?? makeShape();
    const show = (expanded: string[]) =>
      render({
        nodes: [{ id: 'a', nodes: [{ id: 'b', nodes: [{ id: 'c' }, { id: 'd' }] }] }],
        expanded,
        selectionMode: 'single',
        selection: ['a'],
        nodeContent: { renderer },
      });
    show(['a']);
    const node = diagram.getNodeById('a')!;
    const getMark = () => (node.getSelectionShape() as Rect).getHeight();
    const low = getMark();
    show(['a', 'b']);
    // The node object is used again for the new data. Its mark, measured when it was smaller,
    // therefore has to be measured anew.
    expect(diagram.getNodeById('a')).toBe(node);
    expect(getMark()).toBeGreaterThan(low);
  });

  it('can be framed evenly, although buttons stand out of the nodes inside', () => {
    const { diagram, render } = makeDiagram();
    const renderer = ({ content }: { content?: Element | null }) => {
      if (!content) return makeShape();
      // The frame is laid 5 pixels around what the browser reports as the box of the content, so
      // anything that stands out of the inner nodes would shift it.
      const { x, y, width, height } = (content as SVGGraphicsElement).getBBox();
      const frame = makeShape();
      for (const [name, value] of Object.entries({
        x: x - 5,
        y: y - 5,
        width: width + 10,
        height: height + 10,
      }))
        frame.setAttribute(name, String(value));
      // The frame comes first, as SVG paints later elements over earlier ones.
      return [frame, content];
    };
    const icon = { icon: 'zq-fwk-icon', width: 10, height: 10 };
    render({
      nodes: [{ id: 'a', nodes: [{ id: 'b', nodes: [{ id: 'c' }] }] }],
      expanded: ['a'],
      nodeContent: { renderer },
      _resources: { expand: icon, collapse: icon },
    });
    // Makes sure that the inner node really has its button. Without it, even padding would prove
    // nothing.
    expect(diagram.getNodeById('b')?.getElem().querySelector('.zq-diagram-disclosure')).not.toBeNull();
    expect(diagram.getNodeById('a')?.getContainerPadding()).toEqual({ left: 5, right: 5, top: 5, bottom: 5 });
  });
});
