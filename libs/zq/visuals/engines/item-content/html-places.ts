import { Agent, type Container, type Context, Rectangle } from 'zqs/zqlumo-toolkit';
import { HtmlHolder } from './html-holder';

/*
 * Safari draws HTML that has a position, an opacity or the like as if the groups around its `foreignObject` neither moved
 * nor enlarged nor clipped it, and gives it the presses there. It heeds only what the `foreignObject` itself says, and the
 * styles of the HTML and of the whole drawing. So there these do what the groups would.
 */

/** Groups that let only a part of what is in them be seen. */
const CLIPPED = `[clip-path^='url("#']`;
const CLIP = '--zq-drawing-clip';

const holders = new WeakMap<Element, HtmlHolder>();
const followed = new WeakSet<Context>();

const round = (pixels: number) => Math.round(pixels * 1000) / 1000;

function release(element: Element): void {
  holders.get(element)?.release();
  holders.delete(element);
}

/** What a drawing does to the coordinates of an element. */
function getMatrix(context: Context, element: Element): DOMMatrix {
  const [stage, own] = [context.getStage().getElem(), element].map((each) =>
    (each as SVGGraphicsElement).getScreenCTM(),
  );
  return stage && own ? stage.inverse().multiply(own) : new DOMMatrix();
}

/** Where a box is drawn that an element names by its attributes. */
function toStage({ a, e, f }: DOMMatrix, element: SVGForeignObjectElement | SVGRectElement): Rectangle {
  const { x, y, width, height } = element;
  const [left, top, w, h] = [x, y, width, height].map(({ baseVal }) => a * baseVal.value);
  return new Rectangle(e + left, f + top, w, h);
}

/** What the groups around some HTML let be seen of it, as a style. */
function getClip(context: Context, element: Element, box: Rectangle, scale: number): string {
  const { clientWidth, clientHeight } = context.getContainer();
  const whole = box.getIntersection(new Rectangle(0, 0, clientWidth, clientHeight));
  let seen = whole;
  for (let group = element.closest(CLIPPED); group; group = group.parentElement!.closest(CLIPPED)) {
    const id = group.getAttribute('clip-path')!.slice(5, -2);
    const shape = context.getDefs().querySelector<SVGRectElement>(`${id} > rect`);
    if (shape) seen = seen?.getIntersection(toStage(getMatrix(context, group), shape)) ?? null;
  }
  if (!whole || (seen && whole.w - seen.w + whole.h - seen.h < 1)) return 'none';
  const { x, y, w, h } = seen ?? new Rectangle();
  const [left, top, right, bottom] = [x - box.x, y - box.y, x - box.x + w, y - box.y + h].map(
    (pixels) => `${round(pixels / scale)}px`,
  );
  return `polygon(${left} ${top}, ${right} ${top}, ${right} ${bottom}, ${left} ${bottom})`;
}

/** Enlarges the whole drawing by a style, and makes what is in it smaller by as much. */
function enlarge(context: Context, scale: number): void {
  const isEnlarged = Math.abs(scale - 1) > 0.001;
  const { style } = context.getSvgDocument();
  style.width = style.height = isEnlarged ? `${100 / scale}%` : '';
  style.transform = isEnlarged ? `scale(${scale})` : '';
  context.getStage().getElem().style.transform = isEnlarged ? `scale(${1 / scale})` : '';
}

function placeAll(context: Context): void {
  const elements = [
    ...context
      .getSvgDocument()
      .querySelectorAll<SVGForeignObjectElement>(':scope foreignObject:not(:scope foreignObject *)'),
  ];
  if (elements.length === 0) return;
  for (const element of elements) if (holders.get(element)?.isOutdated()) release(element);
  const boxes = elements.map((element) => toStage(getMatrix(context, element), element));
  const scale = getMatrix(context, elements[0].parentElement!).a || 1;
  const clips = elements.map((element, i) => getClip(context, element, boxes[i], scale));
  // Safari tells the size that a `foreignObject` has on the screen, where the zoom of the page counts, too.
  const width = context.stageToPageCoords(boxes[0].w, 0).x - context.stageToPageCoords(0, 0).x;
  const zoom = round(elements[0].getBoundingClientRect().width / width) || 1;
  enlarge(context, scale);
  for (const [i, element] of elements.entries()) {
    if (holders.get(element)?.zoom !== zoom) release(element);
    if (!holders.has(element)) holders.set(element, new HtmlHolder(element, zoom));
    holders.get(element)?.moveTo(round(boxes[i].x / scale), round(boxes[i].y / scale));
    if (element.style.getPropertyValue(CLIP) !== clips[i]) element.style.setProperty(CLIP, clips[i]);
  }
}

/** Has all drawings look again, since the page may have been zoomed. */
function lookAgain(): void {
  for (const element of document.querySelectorAll('foreignObject[x]'))
    if (holders.has(element)) element.setAttribute('x', element.getAttribute('x')!);
}

/**
 * To be called before the page changes its HTML in a drawing, which may then be measured at once. From then on the HTML
 * follows what is done to the drawing.
 */
export function releaseHtml(content: Container): void {
  if (Agent.browser !== 'safari') return;
  for (const element of content.getContainerElem().querySelectorAll('foreignObject')) release(element);
  const context = content.getCtx();
  if (followed.has(context)) return;
  followed.add(context);
  const root = context.getSvgDocument();
  const { paddingLeft: left, paddingTop: top } = getComputedStyle(root);
  Object.assign(root.style, { left, top, padding: '0', clipPath: 'inset(0)', transformOrigin: '0 0' });
  const observer = new MutationObserver(() => {
    placeAll(context);
    observer.takeRecords();
  });
  const attributeFilter = ['x', 'y', 'width', 'height', 'transform'];
  observer.observe(root, { subtree: true, childList: true, attributes: true, attributeFilter });
  window.addEventListener('resize', lookAgain);
}
