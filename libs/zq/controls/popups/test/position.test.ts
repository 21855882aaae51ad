/*
 * Checks how a popup position is read and then turned into coordinates. The first tests feed
 * strings, JSON and objects to the pure helpers and compare the results. The later ones lay out a
 * target and a popup in the document and measure where `placePopup` puts the popup, so they need
 * real layout. The expected numbers follow from the boxes set up before each of those tests.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type AnyPosition, PositionUtils, placePopup } from 'zqs/zqpopupcore';
import { find } from './fixtures';

const { coerceToTorvik, normalizeHorizontalAlignment } = PositionUtils;

it.each([
  [false, 'left top', 'right+5 bottom', 'right'],
  [true, 'right top', 'left-5 bottom', 'left'],
])('names sides by the reading direction, right to left: %s', (isRtl, my, at, end) => {
  // The offset after ">" follows the reading direction: "end>5" becomes "right+5" from left to
  // right and "left-5" from right to left.
  const position = { my: 'start top', at: 'end>5 bottom' };
  expect(normalizeHorizontalAlignment(position, isRtl)).toEqual({ my, at });
  expect(position.my).toBe('start top');
  const record = normalizeHorizontalAlignment({ my: { horizontal: 'end', vertical: 'top' } }, isRtl);
  expect(record.my).toEqual({ horizontal: end, vertical: 'top' });
});

it('keeps a position in one form, whatever it was given in', () => {
  const defaults = { my: 'center bottom', collision: 'flip', using: () => {} };
  // The offsets in `my` and `at` are added to the explicit one: x is 10 - 3 + 1 = 8. "right-3"
  // names no vertical side, so that becomes "center". `collision` comes from the defaults, but
  // `using` does not.
  const position = coerceToTorvik('{"my":"left+10 top","at":"right-3","offset":{"x":1,"y":2}}', defaults);
  expect(position).toEqual({
    my: { horizontal: 'left', vertical: 'top' },
    at: { horizontal: 'right', vertical: 'center' },
    offset: { x: 8, y: 2 },
    collision: 'flip',
    of: undefined,
    using: undefined,
  });
});

it('takes a word that the page leaves open from the defaults', () => {
  const position = { my: { horizontal: undefined, vertical: 'top' } } as const;
  expect(coerceToTorvik(position, { my: 'end bottom' }).my).toEqual({ horizontal: 'end', vertical: 'top' });
  expect(normalizeHorizontalAlignment(position, true)).toEqual(position);
});

it.each<[string, unknown, unknown]>([
  ['the window', window, 'window'],
  ['a mouse event', new MouseEvent('click', { clientX: 3, clientY: 4 }), { x: 3, y: 4 }],
  ['style lengths', { x: '10px', y: 20 }, { x: 10, y: 20 }],
  ['nothing useful', 7, 'window'],
])('takes for a target %s', (_name, of, expected) => {
  expect(coerceToTorvik({ of }, { of: 'window' }).of).toEqual(expected);
});

describe('a popup', () => {
  beforeEach(() => {
    document.body.innerHTML = `
      <i id="a.b" style="position: absolute; left: 100px; top: 60px; width: 40px; height: 20px"></i>
      <div style="position: absolute; width: 60px; height: 30px"></div>`;
  });
  // The direction is set on the root element, which the new body markup does not reset.
  afterEach(() => {
    document.documentElement.dir = '';
  });

  function getPlace(position: AnyPosition): [left: number, top: number] {
    const popup = find('div');
    expect(placePopup(popup, position)).toBe(true);
    const { left, top } = popup.getBoundingClientRect();
    return [left, top];
  }

  it('stands at its target', () => {
    const of = coerceToTorvik({ of: document.getElementById('a.b') }).of;
    expect(of).toBe('#a\\.b');
    // The target spans 100 to 140 across and 60 to 80 down. Left edges meet at 100; from right to
    // left the right edges meet, so the popup starts at 140 - 60 = 80.
    const position: AnyPosition = { my: 'start top', at: 'start bottom', of, collision: 'none' };
    expect(getPlace(position)).toEqual([100, 80]);
    document.documentElement.dir = 'rtl';
    expect(getPlace(position)).toEqual([80, 80]);
  });

  // Without correction the popup starts at 20 - 60 = -40 and 10 - 30 = -20. "fit" pushes it to the
  // window's edge; "flip" moves it past the far corner, to 20 + 40 = 60 and 10 + 20 = 30.
  it.each([
    ['none', [-40, -20]],
    ['fit', [0, 0]],
    ['flip', [60, 30]],
    ['flipcenter', [60, 30]],
  ])('has no room before and above its target: collision "%s"', (collision, place) => {
    const target = find('i');
    Object.assign(target.style, { left: '20px', top: '10px' });
    expect(getPlace({ my: 'right bottom', at: 'left top', of: target, collision })).toEqual(place);
  });

  it('stands there in the end when it is placed while it comes in', () => {
    const { style } = find('div');
    const position: AnyPosition = { my: 'left top', at: 'left bottom', of: find('i'), collision: 'none' };
    style.transform = 'translate(0px, 16px) scale(0.5)';
    style.translate = '3px';
    // The result is ignored because the box is still transformed: halving it about its centre and
    // shifting it displaces its corner by 18 and 23.5 pixels. None of that may end up in the final
    // place.
    getPlace(position);
    style.transform = style.translate = '';
    const { left, top } = find('div').getBoundingClientRect();
    expect([left, top]).toEqual([100, 80]);
  });

  it('stays where it is when the page has no such target', () => {
    expect(placePopup(find('div'), { of: '#missing' })).toBe(false);
  });
});
