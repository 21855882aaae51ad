import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import type { Point } from './position';

type Length = string | number;

/** What names a point of the page: a mouse event, a touch, or a record of style lengths. */
interface PointSource {
  pageX?: number;
  pageY?: number;
  x?: Length;
  y?: Length;
  /** The fingers of a touch event, which has no point of its own. */
  changedTouches?: ArrayLike<PointSource>;
}

/** The value of a JSON text; nothing for any other text. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The target of a position as components keep it. An element goes by its id and gets one if it has none. */
export function coerceTarget(target: unknown): string | Point | undefined {
  if (typeof target === 'string') return coerceTarget(parseJson(target)) ?? target;
  if (target === window) return 'window';
  const element = target instanceof $ ? (target as JQuery)[0] : target;
  if (!(element instanceof Element)) return getPoint(element);
  element.id = ElementUtils.getUniqueId(element.id);
  return `#${CSS.escape(element.id)}`;
}

/** The target as the position utility takes it; nothing where no such element shows in the page. */
export function findTarget(target: unknown): object | undefined {
  if (target === 'window' || target === window) return window;
  const place = typeof target === 'string' ? $(document).find(target) : target;
  const element = place instanceof $ ? (place as JQuery)[0] : place;
  if (element instanceof Element) {
    if (element.getClientRects().length === 0) return undefined;
    return element instanceof SVGElement ? getFrame(element) : element;
  }
  const point = getPoint(element);
  // The utility takes for an event whatever has this method.
  return point && { preventDefault() {}, pageX: point.x, pageY: point.y };
}

/** The utility finds no size in a part of a drawing, so it gets that as if from a window. */
function getFrame(part: SVGElement): object {
  const { left, top, width, height } = part.getBoundingClientRect();
  const document = { documentElement: { clientWidth: width, clientHeight: height } };
  const frame = { document, pageXOffset: left + window.scrollX, pageYOffset: top + window.scrollY };
  return Object.assign(frame, { window: frame });
}

function getPoint(target: unknown): Required<Point> | undefined {
  if (!(target instanceof Object)) return undefined;
  const source: PointSource = (target as PointSource).changedTouches?.[0] ?? target;
  const { pageX = source.x, pageY = source.y } = source;
  if (pageX === undefined && pageY === undefined) return undefined;
  return { x: DomUtils.getCSSLengthAsFloat(pageX), y: DomUtils.getCSSLengthAsFloat(pageY) };
}
