import { DomUtils } from 'zqs/zqdomutils';
import type { Alignment, AnyPosition, Collision, Point, PopupPosition, StringPosition } from './position';
import { coerceTarget, parseJson } from './position-target';

/** A word of an alignment: its name, and the sign and the pixels of an offset. */
const _STRING_FORM_MNEMONIC_GRP_REGX = /^([a-z]*)(?:([-+<>])(\d+))?/;
const HORIZONTAL = /^(start|end|left|center|right)$/;
const VERTICAL = /^(top|center|bottom)$/;
const COLLISIONS = ['none', 'flip', 'fit', 'flipfit', 'flipcenter'];
const CENTER: Alignment = { horizontal: 'center', vertical: 'center' };

/** A copy of the position that names sides and signs in place of "start", "end", "<" and ">". */
export function normalizeHorizontalAlignment<T extends AnyPosition>(position: T, isRtl: boolean): T {
  const [start, end, back, forth] = isRtl ? ['right', 'left', '+', '-'] : ['left', 'right', '-', '+'];
  const resolve = (word: string) =>
    word.replace('start', start).replace('end', end).replace('<', back).replace('>', forth);
  const resolveAll = (alignment: string | Alignment) =>
    typeof alignment === 'string'
      ? resolve(alignment)
      : Object.fromEntries(Object.entries(alignment).map(([name, word]) => [name, word && resolve(word)]));
  const { my, at } = position;
  return { ...position, ...(my && { my: resolveAll(my) }), ...(at && { at: resolveAll(at) }) };
}

/**
 * The position as components keep it.
 * @param source a position in either form, or its JSON text
 * @param defaults what the source leaves out
 */
export function coerceToTorvik(
  source?: AnyPosition | string | null,
  defaults?: AnyPosition | string | null,
): PopupPosition {
  const given = readPosition(source);
  const fallback = readPosition(defaults);
  const my = parseAlignment(given.my, fallback.my);
  const at = parseAlignment(given.at, fallback.at);
  const { x = 0, y = 0 } = given.offset ?? fallback.offset ?? {};
  const collision = [given.collision, fallback.collision].find((name) => name && COLLISIONS.includes(name));
  return {
    my: my.alignment,
    at: at.alignment,
    offset: { x: x + my.x + at.x, y: y + my.y + at.y },
    collision: collision as Collision | undefined,
    of: coerceTarget(given.of) ?? coerceTarget(fallback.of),
    using: typeof given.using === 'function' ? given.using : undefined,
  };
}

/** The position in the words that the position utility reads. */
export function coerceToStringForm({ my, at, offset, ...others }: PopupPosition): StringPosition {
  const withOffset = (word = 'center', pixels = 0) => `${word}${pixels < 0 ? '' : '+'}${pixels}`;
  return {
    ...others,
    my: `${withOffset(my?.horizontal, offset?.x)} ${withOffset(my?.vertical, offset?.y)}`,
    at: `${at?.horizontal ?? 'center'} ${at?.vertical ?? 'center'}`,
  };
}

function readPosition(source?: AnyPosition | string | null): AnyPosition {
  const position = typeof source === 'string' ? parseJson(source) : source;
  return position instanceof Object ? position : {};
}

/** The alignment that the words say, and the sum of their offsets. What they don't say comes from the fallback. */
function parseAlignment(
  source?: string | Alignment,
  fallback?: string | Alignment,
): Required<Point> & { alignment: Alignment } {
  const defaults = fallback ? parseAlignment(fallback).alignment : CENTER;
  if (typeof source !== 'string') {
    const { horizontal = defaults.horizontal, vertical = defaults.vertical } = source ?? {};
    return { alignment: { horizontal, vertical }, x: 0, y: 0 };
  }
  const [first, second] = source.trim().split(/\s+/);
  // A single word may stand for either direction.
  const isVertical = second === undefined && /^(top|bottom)/.test(first);
  const [horizontal, x] = parseWord(isVertical ? '' : first, HORIZONTAL);
  const [vertical, y] = parseWord(isVertical ? first : second, VERTICAL);
  const alignment = {
    horizontal: horizontal ?? defaults.horizontal,
    vertical: vertical ?? defaults.vertical,
  } as Alignment;
  return { alignment, x, y };
}

/** The name, where it is valid, and the pixels of the offset. */
function parseWord(word = '', valid: RegExp): [name: string | undefined, offset: number] {
  const [, name, sign, pixels = '0'] = _STRING_FORM_MNEMONIC_GRP_REGX.exec(word) as RegExpExecArray;
  const isBackwards = sign === '-' || sign === (DomUtils.getReadingDirection() === 'rtl' ? '>' : '<');
  return [valid.test(name) ? name : undefined, isBackwards ? -Number(pixels) : Number(pixels)];
}
