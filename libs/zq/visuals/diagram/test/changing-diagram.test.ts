/*
 * Takes one mounted diagram through a chain of steps, among them opening, zooming, new data,
 * resizing, a failed fetch and hiding, and checks the same invariants after each step that leaves
 * it visible. The steps share one model and build on each other: a retry needs the failure before
 * it, and the last checks need all that was opened and closed earlier. Children come through a
 * wrapped provider that answers a timer tick late, so a step can change something else while they
 * are on their way.
 */
import ko from 'knockout';
import { expect, test, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { Components } from 'zqs/zqcomponentcore';
import type { TreeDataProvider } from 'zqs/zqdataprovider';
import 'zqs/zqdiagram';
import type { Diagram } from 'zqs/zqdiagram-toolkit';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { Logger } from 'zqs/zqlogger';
import { bind, whenReady } from '../../../test/page';
import { getGaps } from './make-diagram';

interface Machine {
  id: string;
  children?: Machine[];
}

/**
 * The length of an id tells its level: N is a hall, N1 a line, N1a a machine. The links below cut
 * their ids by this, and the check of open nodes relies on it too.
 */
const makeHall = (hall: string): Machine => ({
  id: hall,
  children: ['1', '2'].map((line) => ({
    id: hall + line,
    children: ['a', 'b'].map((machine) => ({ id: hall + line + machine })),
  })),
});

/** Lets the children of nodes come later, and not at all while the line is cut. */
function slowDown<P extends TreeDataProvider<string, Machine>>(provider: P, line: { isCut: boolean }): P {
  // Bound before the method is replaced, as the replacement would otherwise call itself without
  // end.
  const getChildren = provider.getChildDataProvider.bind(provider);
  provider.getChildDataProvider = (key) => {
    const children = getChildren(key);
    if (!children) return null;
    const fetchFirst = children.fetchFirst.bind(children);
    children.fetchFirst = (parameters) => {
      const iterator = fetchFirst(parameters)[Symbol.asyncIterator]();
      const next = async () => {
        // Whether the line is cut is read after this wait, so what counts is its state when the
        // answer is due, not when it was asked for.
        await new Promise((resolve) => setTimeout(resolve));
        if (line.isCut) throw new Error('The line is cut');
        return iterator.next();
      };
      return { [Symbol.asyncIterator]: () => ({ next }) };
    };
    // Wrapped in turn, so that the machines inside a line come late as well.
    return slowDown(children, line);
  };
  return provider;
}

test('a diagram stays right whatever happens to it, and in whatever order', async () => {
  vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const line = { isCut: false };
  const machines = ko.observableArray(['N', 'S', 'W'].map(makeHall));
  const links = ['N1aN1b', 'N1bS1a', 'S1aW2b', 'W2bN2a', 'N2aN1a'].map((id) => ({
    id,
    from: id.slice(0, 3),
    to: id.slice(3),
  }));
  const model = {
    provider: slowDown(new ArrayTreeDataProvider<string, Machine>(machines, { keyAttributes: 'id' }), line),
    links: new ArrayDataProvider(links, { keyAttributes: 'id' }),
    expanded: ko.observable<KeySet>(new KeySetImpl(['N'])),
  };
  await bind(
    `<zq-diagram node-data="[[provider]]" link-data="[[links]]" expanded="{{expanded}}"
      promoted-link-behavior="full" max-zoom="4" style="width: 600px; height: 400px">
      <template slot="linkTemplate" data-zq-as="row">
        <zq-diagram-link start-node="[[row.data.from]]" end-node="[[row.data.to]]"></zq-diagram-link>
      </template>
    </zq-diagram>`,
    model,
  );
  const element = document.querySelector('zq-diagram')!;
  const widget = Components.__GetWidgetConstructor(element)?.('instance') as { _component: Diagram };
  const diagram = widget._component;
  const toggle = (id: string) => {
    const node = diagram.getNodeById(id);
    if (node) diagram.toggle(node);
  };
  const steps: [name: string, step: () => void][] = [
    ['open a line', () => toggle('N1')],
    ['zoom', () => diagram.getPanZoomCanvas()?.zoomTo(1.5)],
    ['open two halls at once', () => ['S', 'W'].forEach(toggle)],
    [
      'change the data while a line opens',
      () => {
        // The push runs in the same turn as the toggle, thus before the timer of the children can
        // fire.
        toggle('S1');
        machines.push(makeHall('E'));
      },
    ],
    ['resize', () => element.setAttribute('style', 'width: 300px; height: 500px')],
    [
      'fail',
      () => {
        line.isCut = true;
        toggle('W2');
      },
    ],
    [
      'try again',
      () => {
        line.isCut = false;
        toggle('W2');
      },
    ],
    [
      'leave while a hall opens',
      () => {
        toggle('E');
        element.hidden = true;
      },
    ],
    [
      'come back',
      () => {
        element.hidden = false;
      },
    ],
    [
      'close a hall while another line opens',
      () => {
        toggle('N');
        toggle('S2');
      },
    ],
    ['lose a hall', () => machines.remove(({ id }) => id === 'S')],
    ['open what has lines open', () => toggle('N')],
  ];
  for (const [name, step] of steps) {
    step();
    await whenReady();
    // Elements hear of other sizes at the end of a frame.
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    // A new size may have set off another render, which has to end before anything is compared.
    await whenReady();
    if (element.hidden) continue;
    const open = [...diagram.scene!.nodes.values()]
      .filter((node) => node.isDisclosed())
      .map((node) => node.getId());
    // Expanded keys count while their node is in the scene: N1 stays in the set when N closes, but
    // is not expected then. Machines, with ids of three characters, have nothing to open.
    const expected = [...diagram.scene!.nodes.keys()].filter(
      (id) => String(id).length < 3 && model.expanded().has(id),
    );
    expect(open, name).toEqual(expected);
    expect(Math.max(...getGaps(diagram)), name).toBeLessThan(3);
    // Objects without a group lie directly in the panes. A drawing left behind by a removed node
    // would make the first number larger.
    const drawn = diagram.nodesPane.getNumChildren() + diagram.linksPane.getNumChildren();
    const onTop = diagram.scene!.getObjects().filter((object) => object.getGroupId() === null);
    expect(drawn, name).toBe(onTop.length);
  }
  // N1 was never closed itself, so opening N again must bring back its machines too.
  expect(diagram.scene!.nodeIds).toContain('N1a');
  expect(diagram.scene!.nodeIds).not.toContain('S');
});
