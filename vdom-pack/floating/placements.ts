/**
 * Where a floating panel stands at its anchor. The pack names places by the reading direction and knows corners; the
 * library that computes positions names them by the window.
 */
import type { Placement as LibraryPlacement, OffsetOptions } from '@floating-ui/dom';

export type Direction = 'ltr' | 'rtl';

const PLAIN_PLACEMENTS = [
  'top',
  'top-start',
  'top-end',
  'bottom',
  'bottom-start',
  'bottom-end',
  'start',
  'start-top',
  'start-bottom',
  'end',
  'end-top',
  'end-bottom',
] as const;

type PlainPlacement = (typeof PLAIN_PLACEMENTS)[number];
type AlignedPlacement = Extract<PlainPlacement, `${string}-${string}`>;

/**
 * A side, such as "top"; a side and the edge of the anchor with which the panel is in line, such as "top-start"; or
 * diagonally beyond a corner of the anchor, such as "top-start-corner".
 */
export type Placement = PlainPlacement | `${AlignedPlacement}-corner`;

/** Pixels between the anchor and the panel, and along the anchor's side. */
export interface OffsetValue {
  mainAxis: number;
  crossAxis: number;
}

const LIBRARY_SIDES = {
  ltr: { top: 'top', bottom: 'bottom', start: 'left', end: 'right' },
  rtl: { top: 'top', bottom: 'bottom', start: 'right', end: 'left' },
} as const;

const LIBRARY_ALIGNMENTS = { top: 'start', bottom: 'end', start: 'start', end: 'end' } as const;

/** The library's placements by those of the pack. */
const TRANSLATIONS = { ltr: translateAll('ltr'), rtl: translateAll('rtl') };

function translateAll(direction: Direction): ReadonlyMap<string, LibraryPlacement> {
  const translate = (placement: PlainPlacement) => {
    const [side, alignment] = placement.split('-') as ['top', 'start'?];
    const words = [LIBRARY_SIDES[direction][side], alignment && LIBRARY_ALIGNMENTS[alignment]];
    return words.filter(Boolean).join('-') as LibraryPlacement;
  };
  return new Map(PLAIN_PLACEMENTS.map((placement) => [placement, translate(placement)]));
}

const CORNER = /-corner$/;

export function isCorner(placement: string): boolean {
  return CORNER.test(placement);
}

export function isOfPlacementType(value: unknown): value is Placement {
  if (typeof value !== 'string') return false;
  const plain = value.replace(CORNER, '');
  return TRANSLATIONS.ltr.has(plain) && (!isCorner(value) || plain.includes('-'));
}

/** The library's word for a placement. A corner is translated like the edge that it belongs to. */
export function logicalSide(placement: string, direction: Direction): LibraryPlacement {
  return TRANSLATIONS[direction].get(placement.replace(CORNER, '')) ?? 'bottom';
}

/** The pack's word for one of the library's placements. */
export function reverseLogicalSide(placement: string, direction: Direction): PlainPlacement {
  const match = PLAIN_PLACEMENTS.find((plain) => TRANSLATIONS[direction].get(plain) === placement);
  return match ?? 'bottom';
}

/** The plain placement for a corner, and how far the panel is moved along the anchor's side to stand beyond it. */
export function cornerPlacement(
  placement: Placement,
  panel: { width: number; height: number },
): { placement: PlainPlacement; offset?: Pick<OffsetValue, 'crossAxis'> } {
  const plain = placement.replace(CORNER, '') as PlainPlacement;
  if (plain === placement) return { placement: plain };
  const [side, alignment] = plain.split('-');
  const size = side === 'top' || side === 'bottom' ? panel.width : panel.height;
  const isBefore = alignment === 'start' || alignment === 'top';
  return { placement: plain, offset: { crossAxis: isBefore ? -size : size } };
}

/**
 * The distances for the library's offset step. It asks again whenever the panel changes its size or side, so that the
 * panel never covers its anchor.
 */
export function makeOffset(placement: Placement, { mainAxis, crossAxis }: OffsetValue, direction: Direction) {
  if (!isCorner(placement)) return { mainAxis, crossAxis } satisfies OffsetOptions;
  return (({ placement: current, rects }) => {
    const corner = `${reverseLogicalSide(current, direction)}-corner` as Placement;
    const shift = cornerPlacement(corner, rects.floating).offset?.crossAxis ?? 0;
    return { mainAxis, crossAxis: crossAxis + shift };
  }) satisfies OffsetOptions;
}

const TOOLTIP_CORNERS = ['top-start', 'top-end', 'bottom-start', 'bottom-end'];
const SIDES = ['top', 'bottom', 'start', 'end'];

/** Where the tip for a position stands. */
export function positionToPlacement(position: string): Placement {
  if (TOOLTIP_CORNERS.includes(position)) return `${position}-corner` as Placement;
  return SIDES.includes(position) ? (position as Placement) : 'bottom';
}
