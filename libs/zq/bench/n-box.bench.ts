/** What an n-box costs beside the same SVG made with plain DOM calls, and how it grows with its nodes. */
import { beforeEach, expect, it } from 'vitest';
import 'zqs/theme/brevin.css';
import { Context } from 'zqs/zqlumo-toolkit';
import { NBox } from 'zqs/zqnbox-toolkit';
import { measureGrowth, measureLeak, measureRatio } from './measure';

const COUNT = 5000;
const [WIDTH, HEIGHT] = [1600, 1200];
const PLACES = ['A', 'B', 'C'].map((id) => ({ id, label: id }));

let context: Context;

beforeEach(() => {
  const element = document.createElement('div');
  element.style.cssText = `position: relative; width: ${WIDTH}px; height: ${HEIGHT}px`;
  document.body.replaceChildren(element);
  context = new Context(element);
});

/**
 * Spreads the nodes over all nine cells by a fixed rule, so every run has the same input. Node 4
 * goes to row B, as 4 % 3 is 1, and to column C, as 28 + 4 is 32 and 32 % 3 is 2. There are thirty
 * groups, which recur in every stretch of thirty ids.
 */
const makeNodes = (count: number) =>
  Array.from({ length: count }, (_, id) => ({
    id,
    row: PLACES[id % 3].id,
    column: PLACES[(id * 7 + (id % 5)) % 3].id,
    label: `Person ${id}`,
    color: id % 2 ? '#0a6aa1' : '#c8590f',
    groupCategory: `Team ${id % 30}`,
  }));

/**
 * Boxes made within one test share the context and stay on its stage. The next test starts with a
 * new element and context.
 */
function makeNBox(): NBox {
  const nbox = new NBox(context);
  context.getStage().addChild(nbox);
  return nbox;
}

/** Has all that an element holds made anew, by nothing but the page's own methods. */
function copyPlainly(element: Element): Element {
  const copy = document.createElementNS('http://www.w3.org/2000/svg', element.localName);
  for (const { name, value } of element.attributes) copy.setAttribute(name, value);
  for (const child of element.children) copy.append(copyPlainly(child));
  // Text is copied only from elements without child elements. Setting it on others would wipe out
  // the children just added.
  if (!element.childElementCount) copy.textContent = element.textContent;
  return copy;
}

it(`draws ${COUNT} nodes`, async () => {
  const nbox = makeNBox();
  const nodes = makeNodes(COUNT);
  const draw = () => nbox.render({ rows: PLACES, columns: PLACES, nodes }, WIDTH, HEIGHT);
  // Draws once ahead of the timing, because the plain side needs a finished drawing to copy. The
  // count of rects below makes sure that there is enough in it.
  draw();
  const drawn = nbox.getElem();
  expect(drawn.querySelectorAll('rect').length).toBeGreaterThan(COUNT);
  const drawPlain = () => {
    const copy = copyPlainly(drawn);
    context.getSvgDocument().append(copy);
    copy.remove();
  };
  expect(await measureRatio('drawing an n-box', draw, drawPlain)).toBeLessThan(5);
});

it('lays out groups without asking each node about all others', async () => {
  const nbox = makeNBox();
  // The nodes and options are made once for each size and reused by every run. Both sizes are
  // drawn by the same box in turn. Four times the nodes may take less than six times as long.
  const prepare = (count: number) => {
    const nodes = makeNodes(count);
    const options = { rows: PLACES, columns: PLACES, nodes, groupBehavior: 'withinCell' } as const;
    return () => nbox.render(options, WIDTH, HEIGHT);
  };
  expect(await measureGrowth('grouping nodes', [COUNT, COUNT * 4], prepare)).toBeLessThan(1.5);
});

it('leaves nothing of what it has drawn before', async () => {
  const nbox = makeNBox();
  const nodes = makeNodes(1000);
  const behaviors = ['none', 'withinCell', 'acrossCells'] as const;
  // A round draws the same nodes in three ways, each replacing the one before. The bytes given for
  // a node are therefore those left by all three drawings together.
  const draw = () => {
    for (const groupBehavior of behaviors) {
      nbox.render({ rows: PLACES, columns: PLACES, nodes, groupBehavior }, WIDTH, HEIGHT);
    }
  };
  const leak = (await measureLeak(draw)) / nodes.length;
  console.log(`${leak.toFixed()} bytes left of each node`);
  expect(leak).toBeLessThan(50);
});
