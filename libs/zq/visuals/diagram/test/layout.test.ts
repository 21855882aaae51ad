/*
 * Runs layout functions on a small tree of nodes and checks where nodes, links and labels end up.
 * The first group writes positions by hand through the layout context; the second has them written
 * by a function made from plain data. Both go through one helper that renders the diagram and
 * hands back the context, so results can be read from the drawing as well as from the layout.
 */
import { describe, expect, it, test } from 'vitest';
import type { DiagramLayout } from '../diagram-options';
import { findCommonContainer } from '../layout/layout-context';
import type { LumoDiagramLayoutContext } from '../zqdiagram-toolkit';
import { DiagramUtils } from '../zqdiagram-utils';
import { getBox, getGaps, makeDiagram } from './make-diagram';

/** Node "a" holds "a1" and the closed "a2". All icons are 24 pixels large. */
const NODES = [{ id: 'a', nodes: [{ id: 'a1' }, { id: 'a2', nodes: [{ id: 'a21' }] }] }, { id: 'b' }];
const PADDING = { left: 10, top: 30 };
const STYLES = {
  nodeDefaults: { containerStyle: 'padding: 10px; padding-top: 30px', showDisclosure: 'off' as const },
};
/**
 * Only "a" is open, so "a21" is never laid out and "a2" counts as a plain icon.
 */
const OPTIONS = { nodes: NODES, expanded: ['a'], styleDefaults: STYLES as never };

/**
 * Renders once with the given layout and keeps the context it was called with, which can still be
 * asked after the rendering. The context is there only if the diagram did call the layout.
 */
function layOut(layout: DiagramLayout, links: object[] = []) {
  const { diagram, render } = makeDiagram();
  let context: LumoDiagramLayoutContext | undefined;
  render({
    ...OPTIONS,
    links,
    layout: (given) => {
      context = given;
      return layout(given);
    },
  });
  return { diagram, context: context! };
}

describe('a layout', () => {
  it('places nodes inside the padding of their container, whose size follows', () => {
    const { diagram, context } = layOut((given) => {
      given.getNodeById('a')?.setPosition({ x: 100, y: 0 });
      given.getNodeById('a1')?.setPosition({ x: 0, y: 0 });
      given.getNodeById('a2')?.setPosition({ x: 50, y: 0 });
      given.getNodeById('b')?.setPosition({ x: 0, y: 200 });
    });
    // Positions count from inside the padding: 100 + 10 + 50 = 160 across, and 0 + 30 = 30 down.
    expect(getBox(diagram, 'a2')).toEqual([160, 30, 24, 24]);
    // The children reach from 0 to 50 + 24 = 74 across and are 24 high. With padding that makes 74
    // + 10 + 10 = 94 by 24 + 30 + 10 = 64.
    expect(getBox(diagram, 'a')).toEqual([100, 0, 94, 64]);
    // The bounds in the layout cover the content alone, without padding, and start at the
    // content's own origin.
    expect(context.getNodeById('a')?.getBounds()).toMatchObject({ x: 0, y: 0, w: 74, h: 24 });
    expect(context.getNodeById('a')?.getContainerPadding()).toMatchObject(PADDING);
    expect(context.GetGlobalOffset(context.getNodeById('a2'))).toMatchObject({ x: 160, y: 30 });
  });

  it('gives links points in the space of any container', () => {
    const link = { id: 1, startNode: 'a1', endNode: 'a2' };
    // The origin of "a" is its position plus its padding: 100 + 10 and 0 + 30. With null the
    // points are those of the diagram itself.
    for (const [space, origin] of [
      [null, [0, 0]],
      ['a', [110, 30]],
    ] as const) {
      const { diagram } = layOut(
        (context) => {
          context.getNodeById('a')?.setPosition({ x: 100, y: 0 });
          context.getLinkById(1)?.setCoordinateSpace(space);
          context.getLinkById(1)?.setPoints([5, 6, 7, 8]);
        },
        [link],
      );
      // The first point is the smaller one in both directions, so the corner of the extent is the
      // start of the link: 115, 36 in the space of "a".
      const { x, y } = diagram.getLinkById(1)!.getExtent();
      expect([x, y].map(Math.round)).toEqual([5 + origin[0], 6 + origin[1]]);
    }
  });

  it('may leave nodes and links alone, or say what makes no sense', () => {
    const { diagram } = layOut(
      (context) => {
        // Neither number is finite, so the node must come out as if it had no position. "a" gets
        // none at all, and link 1 gets no points.
        context.getNodeById('b')?.setPosition({ x: Number.NaN, y: Number.POSITIVE_INFINITY });
        context.getLinkById(2)?.setPoints([0, Number.NaN, 5, 5]);
      },
      [
        { id: 1, startNode: 'a1', endNode: 'b' },
        { id: 2, startNode: 'b', endNode: 'a2' },
      ],
    );
    expect(getBox(diagram, 'b')).toEqual([0, 0, 24, 24]);
    // "b" takes up the first 24 pixels, so "a" has to stand below it instead of on top.
    expect(getBox(diagram, 'a')[1]).toBeGreaterThanOrEqual(24);
    // Also fails if a point that is not a number was kept, since Math.max then gives NaN, which is
    // not less than 3.
    expect(Math.max(...getGaps(diagram))).toBeLessThan(3);
    expect(diagram.getPanZoomCanvas()?.getZoom()).toBe(1);
  });

  test('the nearest container around two nodes', () => {
    const { context } = layOut(() => {});
    expect(context.getCommonContainer('a1', 'a2')).toBe('a');
    // A node does not count as its own container: "a" stands at the top, so nothing holds both.
    expect(context.getCommonContainer('a', 'a1')).toBeNull();
    expect(context.getCommonContainer('a1', 'b')).toBeNull();
    // "a" and "b" hold each other, so a walk upwards that does not remember where it has been
    // would never end.
    const containers: Record<string, string> = { a: 'b', b: 'a', c: 'd' };
    expect(findCommonContainer('a', 'c', (id) => containers[id as string])).toBeNull();
  });
});

describe('a layout from data', () => {
  it('places nodes, links and labels, and leaves alone what it does not name', () => {
    const asked: unknown[] = [];
    const { context } = layOut(
      DiagramUtils.layoutFromData({
        nodes: [
          {
            id: 'a',
            x: 5,
            y: 6,
            nodes: [{ id: 'a1', x: 1, y: 2, labelLayout: { x: 9, y: 9, halign: 'center' } }],
          },
          { id: 'gone', x: 0, y: 0 },
        ],
        links: [{ id: 1, points: [0, 0, 1, 1], coordinateSpace: 'a' }],
        // Asked only for nodes that the data name and that have no label layout of their own: not
        // for "a1", which has one, nor for "b", which is not named.
        labelLayout: (_, node) => {
          asked.push(node.getId());
          return { x: 3, y: 4 };
        },
      }),
      [{ id: 1, startNode: 'a1', endNode: 'a2' }],
    );
    const [a, a1, b] = ['a', 'a1', 'b'].map((id) => context.getNodeById(id)!);
    // "gone" is in the data but not in the diagram, and must be passed over without an error.
    expect([a.getPosition(), a1.getPosition()]).toMatchObject([
      { x: 5, y: 6 },
      { x: 1, y: 2 },
    ]);
    expect([a.getLabelPosition(), a1.getLabelPosition(), b.getLabelPosition()]).toMatchObject([
      { x: 3, y: 4 },
      { x: 9, y: 9 },
      null as never,
    ]);
    expect(asked).toEqual(['a']);
    expect(context.getLinkById(1)?.getCoordinateSpace()).toBe('a');
  });

  it('can put every label beside its node', () => {
    const { context } = layOut(
      DiagramUtils.layoutFromData({ nodes: [{ id: 'b', x: 10, y: 20 }], labelLayout: { x: 1, y: 2 } }),
    );
    // A fixed label layout is an offset from the node, 10 + 1 and 20 + 2, whereas the result of a
    // function is taken as the position itself.
    expect(context.getNodeById('b')?.getLabelPosition()).toMatchObject({ x: 11, y: 22 });
  });
});
