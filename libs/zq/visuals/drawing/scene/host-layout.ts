import { DomUtils } from 'zqs/zqdomutils';
import { Point } from '../geometry/point';
import { Agent } from '../page/agent';
import { createElement } from '../page/svg-elements';

/** Whether an element is on the page and shown, so that what is drawn in it can be measured. */
export function isShown(element: HTMLElement): boolean {
  if (element.offsetParent) return true;
  const { position, display } = getComputedStyle(element);
  return position === 'fixed' && display !== 'none';
}

/** Whether a drawing lies wholly outside of the window. */
export function isOutOfView(root: Element): boolean {
  if (!root.isConnected) return true;
  const { top, right, bottom, left } = root.getBoundingClientRect();
  return bottom < 0 || right < 0 || top > window.innerHeight || left > window.innerWidth;
}

/** How large a pixel of a drawing is on the page, where that is zoomed or drawn smaller. */
export function getDrawingScale(root: SVGSVGElement): number {
  if (Agent.browser !== 'safari') return root.getScreenCTM()?.a || 1;
  // There the matrix leaves out transforms of the page. Elements know their own width in whole pixels only.
  const host = root.parentElement as HTMLElement;
  const { width } = host.getBoundingClientRect();
  const isScaled = Math.abs(width - host.offsetWidth) >= 1;
  return (isScaled && width / host.offsetWidth) || 1;
}

/** Where on the page a drawing begins: inside the border and the padding of the element around it. */
export function getDrawingPosition(root: SVGSVGElement): Point {
  const { x, y } = Agent.getElementPosition(root);
  const { paddingLeft, paddingTop } = getComputedStyle(root);
  const [left, top] = [paddingLeft, paddingTop].map(DomUtils.getCSSLengthAsFloat);
  // Most have none, and browsers take long to tell the scale.
  const scale = left || top ? getDrawingScale(root) : 1;
  return new Point(x + left * scale, y + top * scale);
}

/**
 * On some engines an element loses its height in flexible layouts when it holds only a drawing in percent of that
 * height. There an empty drawing keeps the room, over which the real one lies.
 */
export function addSizingSvg(container: Element, root: SVGSVGElement): SVGSVGElement | null {
  if (Agent.engine !== 'blink' && Agent.browser !== 'safari') return null;
  Object.assign(root.style, { position: 'absolute', left: '0px', top: '0px', padding: 'inherit' });
  const sizingSvg = createElement('svg');
  Object.assign(sizingSvg.style, { width: '100%', height: '100%' });
  container.append(sizingSvg);
  return sizingSvg;
}

export function removeSizingSvg(sizingSvg: Element, root: SVGSVGElement): void {
  for (const name of ['position', 'left', 'top', 'padding']) root.style.removeProperty(name);
  sizingSvg.remove();
}
