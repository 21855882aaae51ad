/** What a large diagram costs: to draw, to move and to zoom. */
import { expect, it } from 'vitest';
import 'zqs/theme/brevin.css';
import { Diagram } from 'zqs/zqdiagram-toolkit';
import { DiagramUtils } from 'zqs/zqdiagram-utils';
import { Context } from 'zqs/zqlumo-toolkit';
import { measureRatio } from './measure';

/**
 * The grid is 40 wide and 25 high, with 80 units from one node to the next: node 41 stands at (80,
 * 80) and the last, 999, at (3120, 1920).
 */
const COLUMNS = 40;
const NODES = Array.from({ length: 1000 }, (_, id) => ({ id, label: `Machine ${id}` }));
const PLACES = NODES.map(({ id }) => ({ id, x: (id % COLUMNS) * 80, y: Math.floor(id / COLUMNS) * 80 }));
/**
 * Starts run through all nodes and then begin again, so link 1000 joins the same pair as link 0,
 * namely node 0 to node 1 (7001 % 1000). No link leads back to its own node: that would need 6 *
 * id + 1 to be a multiple of 1,000, and it is odd for each id.
 */
const LINKS = Array.from({ length: 1500 }, (_, id) => ({
  id,
  startNode: id % 1000,
  endNode: (id * 7 + 1) % 1000,
}));

/**
 * Replaces whatever the page held, so the diagram of an earlier benchmark is no longer laid out
 * with this one. The first drawing is done before it returns, and callers get a diagram that can
 * be moved or zoomed at once.
 */
function makeDiagram() {
  const host = document.createElement('div');
  host.style.cssText = 'position: relative; width: 1000px; height: 600px';
  document.body.replaceChildren(host);
  const context = Object.assign(new Context(host), { isCustomElement: () => true });
  const diagram = new Diagram(context);
  context.getStage().addChild(diagram);
  const layout = DiagramUtils.layoutFromData({ nodes: PLACES });
  const draw = () => {
    // Otherwise all that is the same would stay.
    diagram.look.forget();
    // The same node and link arrays and the same layout go in each time, so a repeated call
    // measures drawing alone and not the making of data.
    diagram.render({ nodes: NODES, links: LINKS, layout }, 1000, 600);
  };
  draw();
  return { host, diagram, draw };
}

function write(name: string, attributes: Record<string, string | number>, parent: Element): Element {
  const element = document.createElementNS('http://www.w3.org/2000/svg', name);
  for (const [attribute, value] of Object.entries(attributes)) element.setAttribute(attribute, String(value));
  parent.append(element);
  return element;
}

/** Makes the same elements without any toolkit. */
function drawPlainly(host: Element): void {
  // Only the copy of the run before goes, found by its class. The diagram's own SVG is in the same
  // host and has to stay, and without this step each run would add another 1,000 nodes to the
  // page.
  host.querySelector('svg.plain')?.remove();
  const root = write('svg', { class: 'plain', width: 1000, height: 600 }, host);
  // At a scale of 0.3 the outermost circles end at 3144 * 0.3 = 943 and 1944 * 0.3 = 583, so the
  // whole grid fits into 1000 by 600.
  const all = write('g', { transform: 'matrix(0.3,0,0,0.3,0,0)' }, root);
  for (const { startNode, endNode } of LINKS) {
    // Looking up by position works because the id of each node is also its index.
    const [from, to] = [PLACES[startNode], PLACES[endNode]];
    const link = write('g', {}, all);
    // Adding 12, the radius of the circles, leads from centre to centre: link 0 becomes M12 12L92
    // 12.
    const d = `M${from.x + 12} ${from.y + 12}L${to.x + 12} ${to.y + 12}`;
    write('path', { d, stroke: 'transparent', 'stroke-width': 11, fill: 'none' }, link);
    write('path', { d, stroke: '#5c6872', fill: 'none' }, link);
  }
  for (const { id, x, y } of PLACES) {
    const node = write('g', { transform: `translate(${x},${y})`, role: 'img', cursor: 'pointer' }, all);
    write('circle', { cx: 12, cy: 12, r: 12, fill: '#0a6aa1' }, node);
    const style = { 'font-size': 13, 'text-anchor': 'middle', fill: '#14212b' };
    write('text', { x: 12, y: 40, ...style }, node).textContent = NODES[id].label;
  }
}

it('draws 1,000 nodes with 1,500 links', async () => {
  const { host, draw } = makeDiagram();
  const ratio = await measureRatio('drawing a large diagram', draw, () => drawPlainly(host));
  expect(ratio).toBeLessThan(8);
});

it('moves and zooms as fast as a transform', async () => {
  const { diagram } = makeDiagram();
  const canvas = diagram.getPanZoomCanvas()!;
  const pane = canvas.getContentPane().getElem();
  const zoom = canvas.getZoom();
  // Shared by all steps below. It is turned before the work is done, so the first step runs with
  // -1.
  let direction = 1;
  /** Each step goes back on the one before, and has the page laid out. */
  const makeStep = (work: () => void) => () => {
    direction = -direction;
    work();
    // Reading the box forces the layout that the change calls for. Without it the browser could
    // put that off until after the measured time, on either side.
    pane.getBoundingClientRect();
  };
  const setTransform = (scale: number, x: number) =>
    pane.setAttribute('transform', `matrix(${scale},0,0,${scale},${x},0)`);
  // panBy is relative, so a step of -20 and one of 20 cancel out, while the plain counterpart
  // writes the whole matrix each time.
  const pan = makeStep(() => canvas.panBy(direction * 20, 0));
  const panPlainly = makeStep(() => setTransform(zoom, direction * 20));
  expect(await measureRatio('moving a large diagram', pan, panPlainly)).toBeLessThan(8);
  // Both targets derive from the zoom read at the start, so repeated steps swing between it and
  // 1.1 times it and do not multiply up.
  const zoomIn = makeStep(() => canvas.zoomTo(direction > 0 ? zoom * 1.1 : zoom));
  const zoomPlainly = makeStep(() => setTransform(direction > 0 ? zoom * 1.1 : zoom, 0));
  expect(await measureRatio('zooming a large diagram', zoomIn, zoomPlainly)).toBeLessThan(2);
});
