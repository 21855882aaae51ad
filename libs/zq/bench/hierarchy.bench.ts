/** What treemaps and sunbursts cost beside the same shapes made by plain DOM calls. */
import { beforeEach, expect, it } from 'vitest';
import { Context } from 'zqs/zqlumo-toolkit';
import { Sunburst, Treemap, type TreeNodeOptions } from 'zqs/zqlumo-treeview';
import { takePointerAway } from '../test/page';
import { measureGrowth, measureLeak, measureRatio } from './measure';

const [WIDTH, HEIGHT] = [1200, 900];
const COUNT = 5000;

let context: Context;

beforeEach(async () => {
  await takePointerAway();
  const element = document.createElement('div');
  element.style.cssText = `position: relative; width: ${WIDTH}px; height: ${HEIGHT}px`;
  document.body.replaceChildren(element);
  context = new Context(element);
});

/** Twenty groups of twenty groups each, with all other nodes in those. */
function makeNodes(count: number): TreeNodeOptions[] {
  const make = (id: string, value: number, nodes?: TreeNodeOptions[]) => {
    return { id, label: id, value, color: '#0a6aa1', nodes };
  };
  // Rounded, so the number of nodes is only near the count: 5,000 gives 13 leaves in each of the
  // 400 inner groups, which makes 5,200 leaves and 420 groups. A count below 200 would give no
  // leaves at all.
  const leaves = Math.round(count / 400);
  return Array.from({ length: 20 }, (_, i) =>
    make(
      `${i}`,
      400 * leaves,
      Array.from({ length: 20 }, (_, j) =>
        make(
          `${i}-${j}`,
          20 * leaves,
          Array.from({ length: leaves }, (_, k) => make(`${i}-${j}-${k}`, 1 + ((k * 7) % 5))),
        ),
      ),
    ),
  );
}

/**
 * The nodes are made once, outside the returned function, so each further call draws the same data
 * again. The view joins the stage beside those already there.
 */
function draw<V extends Treemap | Sunburst>(View: new (context: Context) => V, count: number) {
  const view = new View(context);
  context.getStage().addChild(view);
  const options = { nodes: makeNodes(count) };
  const render = () => view.render(options, WIDTH, HEIGHT);
  render();
  return { view, render };
}

/** Makes what is drawn once more, element by element. */
function makePlainCopy(): () => void {
  const svg = context.getSvgDocument();
  // Reads all shapes into plain objects beforehand, so that the copying itself never has to ask
  // the page. It takes what the SVG holds at that moment, so a view must have been drawn already.
  const shapes = [...svg.querySelectorAll('rect, path, text')].map((shape) => ({
    name: shape.localName,
    text: shape.localName === 'text' ? shape.textContent : null,
    attributes: [...shape.attributes].map(({ name, value }) => [name, value]),
  }));
  return () => {
    // The copy is flat, without the groups of the original. It is filled before it enters the page
    // and removed at once, so the next run finds the page as it was.
    const group = document.createElementNS(svg.namespaceURI, 'g');
    for (const { name, text, attributes } of shapes) {
      const element = document.createElementNS(svg.namespaceURI, name);
      for (const [attribute, value] of attributes) element.setAttribute(attribute, value);
      if (text) element.textContent = text;
      group.append(element);
    }
    svg.append(group);
    group.remove();
  };
}

it.each([
  ['treemap', Treemap, 6],
  // Those that are too thin to be drawn still have to be placed, but cost the plain copy nothing.
  ['sunburst', Sunburst, 22],
] as const)(`draws a %s of ${COUNT} nodes`, async (name, View, limit) => {
  const { render } = draw<Treemap | Sunburst>(View, COUNT);
  // Has to come before the growth is measured: that adds more views to the same stage, and the
  // plain copy would then include their shapes as well.
  expect(await measureRatio(`a ${name} of ${COUNT} nodes`, render, makePlainCopy())).toBeLessThan(limit);
  // Draws a view of its own for each count and hands back only the redrawing.
  const prepare = (count: number) => draw<Treemap | Sunburst>(View, count).render;
  expect(await measureGrowth(`a ${name}`, [COUNT / 5, COUNT], prepare)).toBeLessThan(1.5);
  const leak = (await measureLeak(render)) / COUNT;
  console.log(`${leak.toFixed()} bytes left of each node of a ${name}`);
  expect(leak).toBeLessThan(50);
});

it('turns a sunburst without drawing it anew', async () => {
  const { view } = draw(Sunburst, COUNT);
  // A count of 400 gives one leaf to each inner group, 820 nodes in all against 5,620. Turning
  // nearly seven times as many may still take less than twice as long.
  const { view: small } = draw(Sunburst, 400);
  const turn = (sunburst: Sunburst) => () => sunburst.__rotate(0.01);
  expect(await measureRatio('turning 5,000 nodes, beside 400', turn(view), turn(small))).toBeLessThan(2);
});
