import type { ClusterFigures, Ring } from '../../services/KPIs/baseKPI';
import { createSvg, getTruncatedText } from './svg';

/** What each drawing function draws from, by the function's name. */
export interface Drawings {
  cluster: ClusterFigures & Ring;
  asset: Ring & {
    /** The address of an image of the asset's type. */
    image?: string;
    /** What screen readers say. */
    name?: string;
  };
  pin: Ring & { title?: string };
  position: { title?: string };
}

const WIDEST_TITLE = 160;
/** The height of a pin; its tip is at the bottom. */
const PIN_HEIGHT = 65;

function startDrawing(width: number, height: number, name: string): SVGSVGElement {
  const attributes = { class: 'map-drawing', width, height, viewBox: `0 0 ${width} ${height}`, role: 'img' };
  return createSvg('svg', { ...attributes, 'aria-label': name });
}

/**
 * A ring around a white ground, split between the KPI's colour and black. One that is all black is broken, and thinner
 * than those that people look for.
 */
function drawRing(
  x: number,
  y: number,
  radius: number,
  width: number,
  { data, ringColor }: Ring,
): SVGElement[] {
  const share = data[0] / (data[0] + data[1] || 1);
  const place = { cx: x, cy: y, r: radius, 'stroke-width': share > 0 ? width : width / 2 };
  const colored = {
    ...place,
    fill: 'none',
    stroke: ringColor,
    pathLength: 1,
    'stroke-dasharray': `${share} 1`,
    // Begins at the top.
    transform: `rotate(-90 ${x} ${y})`,
  };
  return [
    createSvg('circle', { ...place, class: share > 0 ? 'map-ring' : 'map-ring map-ring-broken' }),
    ...(share > 0 ? [createSvg('circle', colored)] : []),
  ];
}

function drawText(x: number, y: number, className: string, ...texts: string[]): SVGTextElement {
  return createSvg('text', { x, y, class: className }, ...texts);
}

/** The number or share of the assets that count, and of how many. */
export function drawCluster(figures: Drawings['cluster']): SVGSVGElement {
  const { label, unit, text, label2, unit2 } = figures;
  const all = text === null ? '' : `${text}${label2 ?? ''}${unit2 ?? ''}`;
  const drawing = startDrawing(80, 80, `${label}${unit} ${all}`.trim());
  drawing.append(
    ...drawRing(40, 40, 30, 8, figures),
    drawText(40, all ? 40 : 46, 'map-figure', `${label}${unit}`),
    ...(all ? [drawText(40, 54, 'map-total', all)] : []),
  );
  return drawing;
}

export function drawAsset({ image, name = '', ...ring }: Drawings['asset']): SVGSVGElement {
  const drawing = startDrawing(48, 48, name);
  drawing.append(...drawRing(24, 24, 18, 5, ring));
  if (image) drawing.append(createSvg('image', { href: image, x: 12, y: 12, width: 24, height: 24 }));
  return drawing;
}

/** An asset with its name above and a tip that stands on its place. */
export function drawPin({ title = '', ...ring }: Drawings['pin']): SVGSVGElement {
  const { text, width: textWidth } = getTruncatedText(title, WIDEST_TITLE, 'map-title');
  const width = Math.max(Math.ceil(textWidth) + 16, 40);
  const middle = width / 2;
  const drawing = startDrawing(width, PIN_HEIGHT, title);
  drawing.append(
    createSvg('rect', { width, height: 24, rx: 6, class: 'map-title-ground' }),
    drawText(middle, 17, 'map-title', text),
    createSvg('path', { d: `M${middle - 7} 52h14L${middle} ${PIN_HEIGHT}z`, fill: ring.ringColor }),
    ...drawRing(middle, 42, 11, 5, ring),
  );
  return drawing;
}

/** Where the phone is. Its tip, too, stands on the place. */
export function drawPosition({ title = '' }: Drawings['position']): SVGSVGElement {
  const drawing = startDrawing(32, PIN_HEIGHT + 16, title);
  drawing.append(
    createSvg('circle', { cx: 16, cy: PIN_HEIGHT, r: 15, class: 'map-position-halo' }),
    createSvg('circle', { cx: 16, cy: PIN_HEIGHT, r: 7, class: 'map-position' }),
  );
  return drawing;
}
