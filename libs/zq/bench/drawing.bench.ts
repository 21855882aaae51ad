/** What a drawing costs beside the same SVG made with plain DOM calls. */
import { beforeEach, expect, it } from 'vitest';
import 'zqs/theme/brevin.css';
import {
  Animator,
  Circle,
  Container,
  Context,
  Easing,
  EventManager,
  LinearGradientFill,
  MultilineText,
  OutputText,
  SimpleMarker,
  Stroke,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import { measureGrowth, measureLeak, measureRatio } from './measure';

const COUNT = 10_000;
const SVG_NS = 'http://www.w3.org/2000/svg';

/**
 * Replaced before each benchmark, so helpers must read it when they are called and not keep it
 * from one benchmark to the next.
 */
let context: Context;

beforeEach(() => {
  const element = document.createElement('div');
  element.style.cssText = 'position: relative; width: 600px; height: 400px';
  document.body.replaceChildren(element);
  context = new Context(element);
});

/**
 * A hundred places to a row: number 250 lies at (300, 8), and the last of 10,000 at (594, 396),
 * just within the 600 by 400 of the host.
 */
const getPlace = (i: number) => ({ x: (i % 100) * 6, y: Math.floor(i / 100) * 4 });

/**
 * All circles share one stroke object. The group joins the stage only once it is full, so the
 * circles are not added to a live page one by one; the plain version keeps to the same order.
 */
function drawCircles(count: number): Circle[] {
  const group = new Container(context);
  const stroke = new Stroke('#ffffff', 1, 0.5);
  const circles = Array.from({ length: count }, (_, i) => {
    const { x, y } = getPlace(i);
    const circle = new Circle(context, x, y, 2);
    circle.setSolidFill('#0a6aa1');
    circle.setStroke(stroke);
    group.addChild(circle);
    return circle;
  });
  context.getStage().addChild(group);
  return circles;
}

function drawPlainCircles(count: number): SVGCircleElement[] {
  const group = document.createElementNS(SVG_NS, 'g');
  const circles = Array.from({ length: count }, (_, i) => {
    const { x, y } = getPlace(i);
    const circle = document.createElementNS(SVG_NS, 'circle');
    const attributes = { cx: x, cy: y, r: 2, fill: '#0a6aa1', stroke: '#ffffff', 'stroke-width': 0.5 };
    for (const [name, value] of Object.entries(attributes)) circle.setAttribute(name, String(value));
    group.append(circle);
    return circle;
  });
  // Goes straight into the SVG element and not onto the stage, so the toolkit's containers know
  // nothing of these circles.
  context.getSvgDocument().append(group);
  return circles;
}

/**
 * Reaches the group through the first circle, so the count must be at least 1. The group leaves
 * its parent before it is destroyed.
 */
function drawAndDestroy(count: number): void {
  const group = drawCircles(count)[0].getParent() as Container;
  group.removeFromParent();
  group.destroy();
}

it(`draws ${COUNT} circles and takes them away`, async () => {
  const drawPlain = () => drawPlainCircles(COUNT)[0].parentElement?.remove();
  expect(await measureRatio('drawing circles', () => drawAndDestroy(COUNT), drawPlain)).toBeLessThan(3);
  // Turns a count into the work for that count, here 1,000 and 10,000 circles.
  const prepare = (count: number) => () => drawAndDestroy(count);
  expect(await measureGrowth('drawing circles', [COUNT / 10, COUNT], prepare)).toBeLessThan(1.5);
});

it('leaves nothing of a drawing that the user has been in', async () => {
  const count = 1000;
  // Everything, the context included, is made inside and kept by no outer variable, so what
  // remains in memory after a run is held by the toolkit or the page. The host element stays until
  // the next run replaces it.
  const draw = () => {
    const element = document.createElement('div');
    document.body.replaceChildren(element);
    const drawing = new Context(element);
    const group = new Container(drawing);
    const manager = new EventManager(drawing);
    manager.addListeners(group);
    drawing.getStage().addChild(group);
    // One gradient serves all the markers, so a record that it kept of its users would show up in
    // the leak.
    const fill = new LinearGradientFill(0, ['red', 'blue']);
    for (let i = 0; i < count; i++) {
      const marker = new SimpleMarker(drawing, 'star', i, 10, 10, 10);
      marker.setFill(fill);
      manager.associate(marker, { getTooltip: () => `Marker ${i}` });
      group.addChild(marker);
    }
    // The event has to bubble from the marker up to the group that the listeners were added to,
    // and has to come before they are removed. It puts the manager into the state of having a
    // marker under the pointer.
    group.getElem().firstElementChild?.dispatchEvent(new MouseEvent('mousemove', { bubbles: true }));
    // Taken down from the outside in: first the listeners, while the group still exists, then the
    // manager, the shapes, and the context they were made with.
    manager.removeListeners(group);
    manager.destroy();
    group.destroy();
    drawing.destroy();
  };
  // Whatever a run leaves once, such as parts of the context, is spread over the markers too: the
  // limit of 50 bytes each allows 50,000 for the whole run.
  const leak = (await measureLeak(draw)) / count;
  console.log(`${leak.toFixed()} bytes left of each marker after its removal`);
  expect(leak).toBeLessThan(50);
});

it(`moves and recolours ${COUNT} circles`, async () => {
  const [circles, plain] = [drawCircles(COUNT), drawPlainCircles(COUNT)];
  // Counted up by both versions, so each call writes a translation that no circle has had before,
  // and a setter can't skip it as unchanged.
  let step = 0;
  const change = () => {
    step++;
    const color = step % 2 ? 'red' : 'blue';
    for (const circle of circles) {
      circle.setTranslate(step, step);
      circle.setSolidFill(color);
    }
  };
  const changePlain = () => {
    step++;
    const color = step % 2 ? 'red' : 'blue';
    for (const circle of plain) {
      circle.setAttribute('transform', `translate(${step},${step})`);
      circle.setAttribute('fill', color);
    }
  };
  expect(await measureRatio('moving and recolouring', change, changePlain)).toBeLessThan(3);
});

it(`follows a pointer over ${COUNT} circles`, async () => {
  const circles = drawCircles(COUNT);
  const manager = new EventManager(context);
  // The listeners sit on the stage alone, and each circle is merely associated with an object. The
  // plain version is built alike: one listener on the group, and a map from element to object.
  manager.addListeners(context.getStage());
  for (const circle of circles) manager.associate(circle, { getTooltip: () => null });
  const plain = drawPlainCircles(COUNT);
  const objects = new Map(plain.map((circle, i) => [circle, { name: `circle ${i}` }]));
  // Kept outside the listener so that the last check can prove that events did arrive and were
  // looked up. Otherwise a plain version that did nothing would pass as a very fast one.
  let name: string | undefined;
  plain[0].parentElement?.addEventListener('mousemove', ({ target }) => {
    name = objects.get(target as SVGCircleElement)?.name;
  });
  const follow = (elements: Element[]) => () => {
    // Steps of 7 make each move land on another circle, up to index 6,993, so at least 6,994
    // elements are needed. The target is the element that dispatches the event, whatever lies at
    // clientX.
    for (let i = 0; i < 1000; i++) {
      elements[i * 7].dispatchEvent(new MouseEvent('mousemove', { bubbles: true, clientX: i }));
    }
  };
  const elements = circles.map((circle) => circle.getElem());
  expect(await measureRatio('1,000 moves of the pointer', follow(elements), follow(plain))).toBeLessThan(6);
  expect(name).toBeDefined();
});

it('draws markers of a form of their own', async () => {
  // The group is never added to the stage, so this covers creating and destroying the markers
  // without laying them out in the page.
  const draw = (type: string) => () => {
    const group = new Container(context);
    for (let i = 0; i < 1000; i++) group.addChild(new SimpleMarker(context, type, i, i, 10, 10));
    group.destroy();
  };
  // The path runs right to (10,0), in to (5,5), out to (10,10) and back to (0,10): a square with a
  // notch in its right side.
  expect(
    await measureRatio('markers by path data, beside squares', draw('M0,0h10l-5,5 5,5h-10z'), draw('square')),
  ).toBeLessThan(4);
});

it('measures 1,000 texts', async () => {
  const texts = Array.from({ length: 1000 }, (_, i) => `Line ${i}: pieces`);
  const element = document.createElementNS(SVG_NS, 'text');
  context.getSvgDocument().append(element);
  // Writes a text and reads its length in turn, which forces a layout for each of the 1,000. The
  // toolkit gets the whole list in one call and has to stay below half of that time.
  const measurePlain = () =>
    texts.map((text) => {
      element.textContent = text;
      return element.getComputedTextLength();
    });
  const measure = () => TextUtils.getMaxTextStringWidth(context, texts);
  expect(await measureRatio('measuring texts', measure, measurePlain)).toBeLessThan(0.5);
});

it('fits 200 texts of one and of several lines', async () => {
  const text = 'The press brake stands still because the light curtain was interrupted';
  // Makes each text object anew in every run, since a fitted one may already have been changed to
  // suit its 120 by 60.
  const fit = (make: () => OutputText | MultilineText) => () => {
    const group = new Container(context);
    for (let i = 0; i < 200; i++) TextUtils.fitText(make(), 120, 60, group);
    group.destroy();
  };
  const fitLine = fit(() => new OutputText(context, text));
  const fitLines = fit(() => new MultilineText(context, text));
  expect(await measureRatio('several lines beside one', fitLines, fitLine)).toBeLessThan(10);
});

it('moves 1,000 shapes a frame', async () => {
  const [circles, plain] = [drawCircles(1000), drawPlainCircles(1000)];
  const animator = new Animator(context, 1000, 0, Easing.linear);
  for (const circle of circles) {
    // The getter and setter are passed as bare functions, with the circle beside them as the
    // object they belong to.
    animator.addProp(Animator.TYPE_NUMBER, circle, circle.getTranslateX, circle.setTranslateX, 100_000);
  }
  // From here on time is counted by hand, 16 ms to a frame, so each measured call is one frame
  // however long it really takes. Both versions advance the same clock.
  let now = performance.now();
  animator.play(true);
  const animate = () => {
    now += 16;
    animator.processTime(now);
  };
  const animatePlain = () => {
    now += 16;
    // Dividing by a million keeps the shift small, yet it differs in each frame, so the attribute
    // really changes.
    for (const circle of plain) circle.setAttribute('transform', `translate(${now / 1e6},0)`);
  };
  expect(await measureRatio('a frame of an animation', animate, animatePlain)).toBeLessThan(4);
  // Ends the playing that began above, so that the animation doesn't run on into later benchmarks.
  animator.stop();
});
