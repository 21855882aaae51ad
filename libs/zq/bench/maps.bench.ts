/** What a map of thousands of areas costs beside the same SVG made with plain DOM calls, and as people move it. */
import { beforeEach, expect, it } from 'vitest';
import 'zqs/theme/brevin.css';
import 'zqs/zqbindings';
import { loadModule } from 'zqs/zqloader';
import { Context } from 'zqs/zqlumo-toolkit';
import 'zqs/zqthematicmap';
import { type BasemapLayer, LumoBaseMapManager, ThematicMap } from 'zqs/zqthematicmap-toolkit';
import { bind } from '../test/page';
import { measureGrowth, measureLeak, measureRatio } from './measure';

const SVG_NS = 'http://www.w3.org/2000/svg';
const SIZE = { width: 600, height: 400 };

/**
 * The drawing functions below put their output here, so it must be made anew before each test.
 */
let host: HTMLElement;

beforeEach(() => {
  host = document.createElement('div');
  host.style.cssText = `position: relative; width: ${SIZE.width}px; height: ${SIZE.height}px`;
  // Also clears away whatever the test before has left in the page, which is why some tests do not
  // tidy up themselves.
  document.body.replaceChildren(host);
});

/** Registers a map of so many counties, and gives their outlines. */
async function registerCounties(count = Number.POSITIVE_INFINITY): Promise<[id: string, outline: string][]> {
  const { default: layer } = await loadModule<{ default: BasemapLayer }>('zqthematicmap-usa-counties');
  // The default count of infinity makes slice take all the outlines. A count above their number
  // does the same.
  const outlines = Object.entries(layer.paths ?? {}).slice(0, count) as [string, string][];
  const { labels, labelInfo, dim } = layer;
  // The name holds the number of outlines taken, not the number asked for. renderMap puts together
  // the same name from the length of the outlines it gets, so the two must change together.
  const name = `counties-${outlines.length}`;
  // Only the outlines are cut to the count. The labels and their places are passed on for the
  // whole layer.
  LumoBaseMapManager.registerBaseMapLayer(
    'bench',
    name,
    labels,
    Object.fromEntries(outlines),
    null,
    labelInfo,
    0,
    dim,
  );
  return outlines;
}

/**
 * Each map gets a context of its own in the shared host. Work that draws again and again must
 * destroy both the map and its context.
 */
function drawMap(outlines: [string, string][], color = '#0a6aa1'): ThematicMap {
  const context = new Context(host);
  const map = new ThematicMap(context);
  context.getStage().addChild(map);
  renderMap(map, outlines, color);
  return map;
}

/**
 * Serves for the first drawing and for later ones on the same map. It builds new area objects each
 * time, all of one colour, and needs a layer registered with exactly as many outlines.
 */
function renderMap(map: ThematicMap, outlines: [string, string][], color: string): void {
  const areas = outlines.map(([location]) => ({ location, color }));
  const areaLayers = [{ layer: `counties-${outlines.length}`, areaDataLayer: { id: 'adl1', areas } }];
  map.render({ basemap: 'bench', areaLayers, panning: 'auto', zooming: 'auto' }, SIZE.width, SIZE.height);
}

/**
 * Gives back the paths rather than the drawing, so that a caller can recolour them directly or
 * reach the drawing as their parent.
 */
function drawPlainMap(outlines: [string, string][]): SVGElement[] {
  const drawing = document.createElementNS(SVG_NS, 'svg');
  const paths = outlines.map(([, outline]) => {
    const path = document.createElementNS(SVG_NS, 'path');
    const attributes = {
      d: outline,
      fill: '#0a6aa1',
      stroke: '#ffffff',
      'vector-effect': 'non-scaling-stroke',
    };
    for (const [name, value] of Object.entries(attributes)) path.setAttribute(name, value);
    drawing.append(path);
    return path;
  });
  host.append(drawing);
  return paths;
}

it('draws 3,000 counties', async () => {
  const outlines = await registerCounties();
  const draw = () => {
    const map = drawMap(outlines);
    // The map is taken off the stage and destroyed before its context, which is still fetched
    // through the map.
    map.removeFromParent();
    map.destroy();
    map.getCtx().destroy();
  };
  // The parent of the first path is the whole drawing, so removing it takes out all the paths at
  // once.
  const drawPlain = () => drawPlainMap(outlines)[0].parentElement?.remove();
  expect(await measureRatio('drawing a map of 3,000 counties', draw, drawPlain)).toBeLessThan(12);
});

it('gives 3,000 counties other colours', async () => {
  const outlines = await registerCounties();
  const [map, paths] = [drawMap(outlines), drawPlainMap(outlines)];
  let step = 0;
  // Both works share the counter, and calls that follow each other get different colours. Step 0
  // gives #b84f0b, which differs from the colour that both drawings start with, so the first call
  // already changes something.
  const getColor = () => (step++ % 2 ? '#0a6aa1' : '#b84f0b');
  const recolor = () => renderMap(map, outlines, getColor());
  const recolorPlain = () => {
    const color = getColor();
    for (const path of paths) path.setAttribute('fill', color);
  };
  expect(await measureRatio('recolouring 3,000 counties', recolor, recolorPlain)).toBeLessThan(40);
});

it('moves a map, however many areas it has', async () => {
  const maps = new Map<number, ThematicMap>();
  // Both maps are drawn ahead of the timing and stay in the host together. They are kept under the
  // count asked for, which is how the work finds them again.
  for (const count of [30, 3000]) maps.set(count, drawMap(await registerCounties(count)));
  const prepare = (count: number) => {
    const canvas = maps.get(count)?.getPanZoomCanvas();
    canvas?.zoomTo(canvas.getMaxZoom());
    let step = 0;
    // Step 0 moves by -5 and step 1 by 5, so the map swings about one place instead of wandering
    // off however many steps are timed.
    return () => canvas?.panBy(step++ % 2 ? 5 : -5, 0);
  };
  // A hundred times as many areas: a step that looked at each would take as much longer.
  expect(await measureGrowth('a step of moving a map', [30, 3000], prepare)).toBeLessThan(0.05);
});

it('leaves nothing of the states of markers', async () => {
  // The markup names the layer counties-10, so this has to be registered before the map is bound.
  await registerCounties(10);
  const markers = [{ x: 10, y: 10, id: 1 }];
  const main = await bind(
    `<zq-thematic-map basemap="bench" layer="counties-10" markers="[[markers]]" selection-mode="single">
      <template slot="markerContentTemplate" data-zq-as="marker">
        <svg width="30" height="20"><rect width="30" height="20" :fill="[[marker.state.hovered ? 'red' : 'blue']]"></rect></svg>
      </template>
    </zq-thematic-map>`,
    { markers },
  );
  const marker = main.querySelector('rect[width="30"]');
  const count = 1000;
  // One round enters and leaves the marker a thousand times. The events bubble, so listeners on
  // elements around the marker get them too, and dispatchEvent has called them by the time it
  // returns.
  const hover = () => {
    for (let i = 0; i < count; i++) {
      marker?.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
      marker?.dispatchEvent(new MouseEvent('mouseout', { bubbles: true }));
    }
  };
  hover();
  // Had the hovering replaced the marker, the later events would go to an element outside the page
  // and the measure would say nothing.
  expect(marker?.isConnected).toBe(true);
  // measureLeak gives bytes for a round, so dividing by the count gives those for one time over
  // the marker.
  const leak = (await measureLeak(hover)) / count;
  console.log(`${leak.toFixed()} bytes left of each time that the pointer was over a marker`);
  expect(leak).toBeLessThan(50);
});
