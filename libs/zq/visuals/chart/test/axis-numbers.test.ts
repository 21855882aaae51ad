/*
 * Checks how an axis of numbers picks its range, its steps and its label texts, and how it
 * converts between values and pixels. Options go through getNumbers to getInfo, and readLabels
 * turns the resulting info object into text. Unless a test says otherwise the axis stands upright
 * and is 300 pixels long, so expected coordinates follow from the range by plain arithmetic. Two
 * tests change the info object after creating it, so the order of their calls matters.
 */
import { describe, expect, it, test } from 'vitest';
import type { AxisOptions } from '../../axis/axis-options';
import type { LumoDataAxisInfo } from '../../axis/numeric-axis';
import { drawAxis, getInfo, readLabels } from './make-axis';

const UPRIGHT = { position: 'left' } as const;
const SUFFIXES = { labelScalingSuffixThousand: 'K', labelScalingSuffixMillion: 'M' };

function getNumbers(options: Partial<AxisOptions>, width = 60, height = 300): LumoDataAxisInfo {
  return getInfo<LumoDataAxisInfo>({ ...UPRIGHT, ...options }, width, height);
}

describe('an axis of numbers', () => {
  // Some cases list just the first labels, as the comparison stops at the length of the list.
  // Equal ends must still give a range: 7 to 7 starts at 6.2. The sum 0.1 + 0.2 is
  // 0.30000000000000004 in floating point, so it has to be treated like 0.3 and not be spread over
  // steps too small to show.
  test.each<[string, Partial<AxisOptions>, string[]]>([
    ['from 0', { dataMin: 12, dataMax: 41 }, ['0', '10', '20', '30', '40', '50']],
    [
      'near the least value',
      { dataMin: 21.3, dataMax: 22.8, baselineScaling: 'min' },
      ['21.0', '21.5', '22.0', '22.5', '23.0'],
    ],
    ['around a value that never changes', { dataMin: 7, dataMax: 7, baselineScaling: 'min' }, ['6.2', '6.4']],
    [
      'around a value that was calculated in two ways',
      { dataMin: 0.3, dataMax: 0.1 + 0.2, baselineScaling: 'min' },
      ['0.27', '0.28'],
    ],
    ['without values', {}, ['0.0', '0.2']],
    [
      'on both sides of 0',
      { dataMin: -0.3, dataMax: 0.1, baselineScaling: 'min' },
      ['-0.3', '-0.2', '-0.1', '0.0', '0.1'],
    ],
    [
      'between ends of the page',
      { dataMin: 40, dataMax: 60, min: 0, max: 100 },
      ['0', '20', '40', '60', '80', '100'],
    ],
    ['in steps of the page', { dataMin: 0, dataMax: 90, step: 45 }, ['0', '45', '90']],
    [
      'in other steps than the page wants if these are far too small',
      { max: 10, step: 1e-9 },
      ['0', '2', '4'],
    ],
    ['of large numbers', { dataMin: 0, dataMax: 39_000, translations: SUFFIXES }, ['0', '10K', '20K']],
    [
      'of large numbers that hardly differ',
      { dataMin: 1234567890123, dataMax: 1234567890127, baselineScaling: 'min' },
      [3, 4, 5, 6, 7].map((digit) => `1,234,567,890,12${digit}`),
    ],
    ['up to the greatest number that there is', { dataMin: 0, dataMax: Number.MAX_VALUE }, ['0', '2e+299']],
    ['of the least number that there is', { dataMin: 0, dataMax: Number.MIN_VALUE }, ['0.0', '0.2']],
    ['of powers of ten', { dataMin: 3, dataMax: 900, scale: 'log' }, ['1', '10', '100', '1,000']],
    [
      'of steps between two powers of ten',
      { dataMin: 3, dataMax: 900, scale: 'log', viewportMin: 180, viewportMax: 420 },
      ['200', '250', '300', '350', '400'],
    ],
    [
      'of powers of ten without values above 0',
      { dataMin: -5, dataMax: 0, scale: 'log' },
      ['1', '10', '100'],
    ],
  ])('has labels %s', (_, options, texts) => {
    expect(readLabels(getNumbers(options)).slice(0, texts.length)).toEqual(texts);
  });

  it('grows upwards beside the plot area, and with the reading direction below it', () => {
    const range = { min: 0, max: 100 };
    expect(getNumbers(range).getCoordAt(25)).toBe(225);
    const below = { ...range, position: 'bottom', leftBuffer: 50, rightBuffer: 50 } as const;
    // The buffers leave room for the end labels, so the axis keeps its whole 400 pixels: 25 lies
    // 100 from the left, or 100 from the right where reading starts there.
    expect([getInfo(below), getInfo(below, 400, 60, 'rtl')].map((info) => info.getCoordAt(25))).toEqual([
      100, 300,
    ]);
    const info = getNumbers(range);
    // A value beyond the range has three answers: null, the nearest end, or a place outside. One
    // unit is 3 pixels, so 110 lies 30 above the top.
    expect([info.getCoordAt(101), info.getBoundedCoordAt(101), info.getUnboundedCoordAt(110)]).toEqual([
      null,
      0,
      -30,
    ]);
    expect([info.getValAt(150), info.getValAt(-1), info.getValAt(0)]).toEqual([50, null, 100]);
    expect(info.getUnboundedValAt(-30)).toBeCloseTo(110);
  });

  it('is shorter than its room where labels need what is beyond its ends', () => {
    const info = getInfo({ min: 0, max: 1000, position: 'bottom', leftBuffer: 10, rightBuffer: 0 });
    expect(info.getLeftOverflow()).toBe(0);
    // Without a buffer at the right, the last label needs space there, and the axis gives up that
    // much of its 400 pixels.
    expect(info.getRightOverflow()).toBeGreaterThan(10);
    expect(info.getCoordAt(1000)).toBeCloseTo(400 - info.getRightOverflow());
  });

  it('keeps its labels where they are while the user moves along it', () => {
    const whole = { dataMin: 0, dataMax: 100, step: 10 };
    const info = getNumbers({ ...whole, viewportMin: 3, viewportMax: 97 });
    expect(info.getMinLabel()).toBe(10);
    // A min of 3 together with scaling from the minimum puts the first label at 3 itself. Without
    // that scaling, labels stay at multiples of 10.
    const ownStart = { min: 3, max: 97, step: 10 };
    expect(getNumbers({ ...ownStart, baselineScaling: 'min' }).getMinLabel()).toBe(3);
    expect(getNumbers(ownStart).getMinLabel()).toBe(10);
    const following = { ...whole, dataMin: 3, baselineScaling: 'min', _continuousExtent: 'on' } as const;
    expect(getNumbers(following).getMinLabel()).toBe(0);
  });

  it('has a gridline at each label, and leaves out the highest one if asked to', () => {
    const range = { min: 0, max: 100, step: 20 };
    expect(getNumbers(range).getMajorTickCoords()).toEqual([300, 240, 180, 120, 60, 0]);
    expect(getNumbers({ ...range, _skipHighestTick: true }).getMajorTickCoords()).toHaveLength(5);
    // In floating point 3 * 0.1 is slightly more than 0.3, and the highest of the four ticks must
    // still be recognised as such.
    expect(
      getNumbers({ min: 0, max: 0.3, step: 0.1, _skipHighestTick: true }).getMajorTickCoords(),
    ).toHaveLength(3);
  });

  it('has minor ticks between its labels, on a logarithmic scale at the multiples', () => {
    const info = getNumbers({ min: 0, max: 40, step: 10 });
    expect(info.getMinorTickCoords()).toEqual([262.5, 187.5, 112.5, 37.5]);
    const log = getNumbers({ min: 1, max: 1000, scale: 'log' });
    // Three powers of ten with the multiples 2 to 9 in each give 3 * 8 = 24 ticks. One power takes
    // 100 pixels.
    expect(log.getMinorTickCoords()).toHaveLength(24);
    expect(log.getMinorTickCoords()[0]).toBeCloseTo(300 - 100 * Math.log10(2));
  });

  it('takes over the steps of another axis, with values that read well', () => {
    const info = getNumbers({
      dataMin: 904,
      dataMax: 1290,
      baselineScaling: 'min',
      _majorTickCount: 4,
      _firstTickOffset: 0,
    });
    // The span of 386 over 4 steps comes to 96.5, and the labels use 100 instead, starting at 900
    // so that 904 is covered.
    expect(readLabels(info)).toEqual(['900', '1,000', '1,100', '1,200', '1,300']);
    // The other one has a cut step at its start and its end.
    const cut = getNumbers({ dataMin: 0, dataMax: 50, _majorTickCount: 4.5, _firstTickOffset: 0.25 });
    const [first, second] = cut.getMajorTickCoords();
    // 4.5 steps share 300 pixels, about 66.7 each. The first line lies a quarter step, about 16.7
    // pixels, above the bottom.
    expect(first).toBeCloseTo(300 * (1 - 0.25 / 4.5));
    expect(first - second).toBeCloseTo(300 / 4.5);
  });

  it('makes the steps of a logarithmic scale larger until they are few enough', () => {
    const info = getNumbers({ min: 1, max: 1e6, scale: 'log' });
    // Six steps of one power of ten are more than 3, so the step grows to two powers and 6 / 2 = 3
    // remain. The axis keeps this result, as its tick count shows. A count of 0 can't be reached
    // and leaves the step as given, and so does a linear axis.
    expect(info.alignLogScaleToTickCount(1, 3)).toBe(2);
    expect(info.getMajorTickCount()).toBe(3);
    expect(info.alignLogScaleToTickCount(2, 0)).toBe(2);
    expect(getNumbers({ max: 9 }).alignLogScaleToTickCount(1, 1)).toBe(1);
  });

  it('writes numbers as the application or the scale wants them, or else by its steps', () => {
    const converter = { format: (value: number) => `${value} °C` };
    expect(readLabels(getNumbers({ max: 0.3, step: 0.1, tickLabel: { converter } as never }))).toEqual([
      '0 °C',
      '0.1 °C',
      '0.2 °C',
      '0.3 °C',
    ]);
    const readLarge = (scaling?: 'thousand') =>
      readLabels(
        getNumbers({ max: 40_000, translations: SUFFIXES, tickLabel: { converter, scaling } as never }),
      );
    // With scaling, the converter receives 10 instead of 10000, and the suffix is added behind its
    // text.
    expect([readLarge()[1], readLarge('thousand')[1]]).toEqual(['10000 °C', '10 °CK']);
    const info = getNumbers({ min: 0, max: 1, step: 0.25 });
    expect(info._formatValue(0.25)).toBe('0.25');
    // Without a formatter, one decimal is kept and halves are rounded away from 0 on both sides.
    info._axisValueFormatter = null;
    expect([0.25, -0.25, 0.5].map((value) => info._formatValue(value))).toEqual(['0.3', '-0.3', '0.5']);
  });

  it('still knows its places when it is not drawn', () => {
    const axis = drawAxis({ rendered: 'off', position: 'left', min: 0, max: 10 }, 0, 100);
    expect([axis.getNumChildren(), axis.__getBounds(), axis.getInfo()?.getCoordAt(5)]).toEqual([0, null, 50]);
  });
});
