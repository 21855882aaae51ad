import { type Context, Rectangle, SimpleMarker } from 'zqs/zqlumo-toolkit';

/** What is drawn for the names that differ from those of markers. The arrow points up. */
const OUTLINES = new Map([
  ['triangle', SimpleMarker.TRIANGLE_UP],
  ['arrow', 'M50,0L100,50L72,50L72,100L28,100L28,50L0,50Z'],
  ['dot', SimpleMarker.CIRCLE],
]);

/** Where there is room for texts: parts of the form's width and height from its top left. */
const TEXT_ROOMS = new Map([
  ['circle', [0.15, 0.2, 0.7, 0.6]],
  ['diamond', [0.25, 0.3, 0.5, 0.4]],
  ['triangle', [0.27, 0.55, 0.46, 0.4]],
  ['star', [0.3, 0.38, 0.4, 0.3]],
  ['arrow', [0.3, 0.3, 0.4, 0.6]],
  ['human', [0.2, 0.22, 0.6, 0.3]],
  ['dot', [0, 0, 0, 0]],
]);
const WHOLE = [0.08, 0.08, 0.84, 0.84];

/** A dot marks the place of a form in a quarter of its size. */
const DOT_SIZE = 0.25;
const CORNER_RADIUS = '10%';

/** @param form a name, or the path of a form of one's own */
export function createLedShape(context: Context, form: string, { x, y, w, h }: Rectangle): SimpleMarker {
  const scale = form === 'dot' ? DOT_SIZE : 1;
  const outline = OUTLINES.get(form) ?? form;
  return new SimpleMarker(context, outline, x + w / 2, y + h / 2, w * scale, h * scale, CORNER_RADIUS);
}

/** The part of a drawn form that texts may cover. */
export function getTextRoom(form: string, { x, y, w, h }: Rectangle): Rectangle {
  const [left, top, width, height] = TEXT_ROOMS.get(form) ?? WHOLE;
  return new Rectangle(x + left * w, y + top * h, width * w, height * h);
}
