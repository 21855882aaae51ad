/*
 * Builds SVG texts for floor plans and for the symbols of machine kinds; both go through makeSvg,
 * which adds the root element.
 */
import type { FloorPlan } from '../www/services/records';

/**
 * The ampersand has to go first, or the one in "&lt;" would be escaped again. Quotes stay, so the
 * result suits element text but not attribute values.
 */
function escapeText(text: string): string {
  return text.replace(/&/g, '&amp;').replace(/</g, '&lt;');
}

/**
 * The content is inserted as markup, so texts in it must be escaped beforehand.
 */
export function makeSvg(width: number, height: number, content: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" font-family="sans-serif">${content}</svg>`;
}

/** A hall with its walls, aisles and columns. */
export function drawFloorPlan({ name, width, height }: FloorPlan): string {
  const columns = [];
  // A hall of 1200 by 800 gets columns at x = 150 to 1050 and y = 200 to 600: 7 × 3 = 21.
  for (let x = 150; x < width; x += 150) {
    for (let y = 200; y < height; y += 200) {
      columns.push(`<rect x="${x - 6}" y="${y - 6}" width="12" height="12" fill="#8895a0"/>`);
    }
  }
  return makeSvg(
    width,
    height,
    `<rect x="10" y="10" width="${width - 20}" height="${height - 20}" fill="#f7f9fa" stroke="#44525d" stroke-width="12"/>
    <rect x="16" y="${height / 2 - 45}" width="${width - 32}" height="90" fill="#e8ecf0"/>
    <path d="M16 ${height / 2 - 45}H${width - 16}M16 ${height / 2 + 45}H${width - 16}" stroke="#d9a400" stroke-width="4"/>
    ${columns.join('')}
    <text x="44" y="74" font-size="36" fill="#44525d">${escapeText(name)}</text>`,
  );
}

/** The kind's initials, which tell the kinds apart on the map. */
export function drawMachineKind(name: string): string {
  // "Milling centre" gives "MC" and "Press" gives "P".
  const initials = name.split(' ').map((word) => word[0].toUpperCase());
  return makeSvg(
    48,
    48,
    `<text x="24" y="32" font-size="22" font-weight="600" text-anchor="middle" fill="#0b5471">${initials.join('')}</text>`,
  );
}
