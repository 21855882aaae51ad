/*
 * Checks how links are dashed, how their end marks are sized and turned, and how hovering shows.
 * The first two tables and the last test call the helpers directly; the test in between needs a
 * rendered diagram, as it depends on zoom and on what lies under the pointer.
 */
import { expect, test, vi } from 'vitest';
import { Stroke } from 'zqs/zqlumo-toolkit';
import { LumoDiagramLinkConnectorUtils as Connectors, END, START } from '../links/connectors';
import { LumoDiagramLinkUtils as Links } from '../links/dashes';
import { LumoDiagramLinkUnderlay } from '../links/link-underlay';
import { makeDiagram } from './make-diagram';

// An odd list is doubled so that dashes and gaps alternate evenly. Below, each dash grows by 2 and
// each gap shrinks by 2, but not under 0: 5, 1 becomes 7, 0.
test.each([
  ['5', '5,5', '7, 3'],
  ['5 3 2', '5,3,2,5,3,2', '7, 1, 4, 3, 5, 0'],
  ['5,1', '5,1', '7, 0'],
])('the dashes %s are even, and overhang on what lies below', (dashArray, even, underlay) => {
  expect(Links.processStrokeDashArray(dashArray)).toBe(even);
  expect(Links.getCustomUnderlay(even)).toBe(underlay);
});

// Only the open arrow grows in step with the width. From 1 to 3 pixels the two filled ones merely
// double.
test.each([
  ['arrow', 5, 10],
  ['arrowConcave', 0.78 * 6, 0.78 * 12],
  ['arrowOpen', Math.SQRT2, 3 * Math.SQRT2],
  ['none', 0, 0],
])('%s reaches beyond links of 1 and 3 pixels', (type, thin, thick) => {
  expect(Connectors.getStandardConnectorOffset(type, 1, 1)).toBeCloseTo(thin);
  expect(Connectors.getStandardConnectorOffset(type, 3, 3)).toBeCloseTo(thick);
});

test('what shows the state of a link is seen at every zoom, also at its ends, and never takes the pointer', async () => {
  const { diagram, render } = makeDiagram();
  render({
    nodes: [{ id: 1 }, { id: 2 }],
    links: [
      {
        id: 1,
        startNode: 1,
        endNode: 2,
        width: 3,
        endConnectorType: 'arrow',
        svgStyle: { strokeDasharray: '5 1' },
      },
    ],
    selectionMode: 'single',
    minZoom: 0.1,
    maxZoom: 8,
    panZoomState: { zoom: 1, centerX: 40, centerY: 12 },
  });
  const link = diagram.getLinkById(1)!;
  const getUnderlay = () => link.getChildAt(0) as LumoDiagramLinkUnderlay;
  const { x, y, width, height } = link.getElem().querySelector('path')!.getBoundingClientRect();
  const isHit = () => {
    // The point is 6 pixels off the middle of the path, well outside a line that is 3 wide, so a
    // wider area has to catch the pointer.
    const element = document.elementFromPoint(x + width / 2, y + height / 2 + 6);
    return link.getElem().contains(element);
  };
  expect(isHit()).toBe(true);
  link.showHoverEffect();
  expect(isHit()).toBe(true);
  const { dashArray } = getUnderlay().getStroke()!.getDashProps()!;
  // The single child belongs to the mark at the end; the start has none.
  expect([dashArray, getUnderlay().getNumChildren()]).toEqual(['7, 0', 1]);
  for (const zoom of [0.5, 4]) {
    diagram.getPanZoomCanvas()?.zoomTo(zoom);
    // The underlay stays 6 screen pixels wider than the link: 15 wide at zoom 0.5, and 4.5 at zoom
    // 4. It is polled because the width may follow the zoom later.
    await vi.waitFor(() => expect((getUnderlay().getStroke()!.getWidth() - 3) * zoom).toBeCloseTo(6));
  }
  link.hideHoverEffect();
  expect(getUnderlay()).not.toBeInstanceOf(LumoDiagramLinkUnderlay);
});

test('marks lead out of the link at both ends, also when they are placed again', () => {
  const link = { getLinkColor: () => 'red', GetAppliedLinkWidth: () => 1 };
  const arrow = Connectors.CreateConnectorShape(makeDiagram().context, 'arrow', new Stroke('red'), link)!;
  // Follows the point 5, 0 of the mark. The same mark is placed each time, so a placement must
  // replace the last one and not add to it.
  const getTip = (points: number[] | null, position: number) => {
    Connectors.TransformConnector(arrow, points, position);
    const { x, y } = arrow.getMatrix().transformPoint({ x: 5, y: 0 });
    return [Math.round(x), Math.round(y)];
  };
  expect(getTip([0, 0, 10, 0], END)).toEqual([15, 0]);
  expect(getTip([0, 0, 0, 10], END)).toEqual([0, 15]);
  // At the start the mark points against the link, which runs down, so the tip is above.
  expect(getTip([0, 0, 0, 10], START)).toEqual([0, -5]);
  // A single point gives no direction, and the link is taken to run to the right.
  expect(getTip([3, 3], START)).toEqual([-2, 3]);
  expect(getTip(null, END)).toEqual([5, 0]);
});
