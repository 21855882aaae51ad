/*
 * Checks how a numeric axis turns values into places, works out its ticks and writes its labels. A
 * small axis class is filled with plain fields, so that a case names just the fields in which it
 * differs from a range of 0 to 10 drawn from 100 to 300. Texts are tested apart from that class,
 * on formatters built from a range and a step.
 */
import { describe, expect, it, test } from 'vitest';
import { switchLocale } from '../../../test/page';
import { BaseAxisInfo, DataAxisInfoMixin, LinearScaleAxisValueFormatter } from '../zqlumo-axis';

class PlainAxisInfo extends BaseAxisInfo {
  override getBoundedCoordAt(value: number | null): number | null {
    return value === null ? null : Math.min(Math.max(value, 0), 100);
  }
}

class TestAxisInfo extends DataAxisInfoMixin(PlainAxisInfo) {
  constructor(values: Partial<TestAxisInfo> = {}) {
    super();
    const defaults = {
      IsLog: false,
      MinCoord: 100,
      MaxCoord: 300,
      LinearMinValue: 0,
      LinearMaxValue: 10,
      MAJOR_TICK_INCREMENT_BUFFER: 1e-9,
      MINOR_TICK_COUNT: 2,
      _minMajorIncrement: 0,
    };
    // Later sources win, so the values of a case replace the defaults.
    Object.assign(this, defaults, values);
  }
}

describe('an axis of numbers', () => {
  it('leads from values to places and back, also beyond its ends', () => {
    const axis = new TestAxisInfo();
    expect([0, 5, 20, null].map((value) => axis.getUnboundedCoordAt(value))).toEqual([100, 200, 500, null]);
    expect(axis.getUnboundedValAt(500)).toBe(20);
    // The ratio would be 5001, but places end at 1000 lengths of the axis from its start.
    expect(axis.getUnboundedCoordAt(50_010)).toBe(100 + 1000 * 200);
    // A range without length puts every value at the start instead of dividing by 0.
    expect(new TestAxisInfo({ LinearMaxValue: 0 }).getUnboundedCoordAt(7)).toBe(100);
  });

  it('shows powers of ten at equal distances when it is logarithmic', () => {
    // The ends are exponents: 1 to 3 stands for 10 to 1000, so 100 lies halfway, at 200.
    const axis = new TestAxisInfo({ IsLog: true, LinearMinValue: 1, LinearMaxValue: 3 });
    expect([10, 100, 0, -1].map((value) => axis.getUnboundedCoordAt(value))).toEqual([100, 200, null, null]);
    expect(axis.getUnboundedValAt(100)).toBe(10);
    expect(axis.getBaselineCoord()).toBe(100);
  });

  // 0.3 / 0.1 is slightly less than 3 in floating point, yet must count as 3 steps, while 5 / 2
  // stays 2.5.
  test.each<[Partial<TestAxisInfo>, number, number[]]>([
    [{}, 2, [2, 5, 1, 2]],
    [{ MajorTickCount: 4 }, 2, [2.5, 4, 1.25, 2]],
    [{ LinearMaxValue: 0.3 }, 0.1, [0.1, 3, 0.05, 2]],
    [{ LinearMaxValue: 5 }, 2, [2, 2.5, 1, 2]],
    [{ MinorIncrement: 0.5 }, 2, [2, 5, 0.5, 4]],
    [{ IsLog: true, LinearMaxValue: 3 }, 1, [1, 3, 1, 1]],
    [{ _minMajorIncrement: 5 }, 2, [5, 2, 2.5, 2]],
  ])('works out the ticks that aren’t given: %o in steps of %d', (values, unit, expected) => {
    const axis = new TestAxisInfo(values);
    axis.CalcMajorMinorIncr(unit);
    const { MajorIncrement, MajorTickCount, MinorIncrement, MinorTickCount } = axis;
    expect([MajorIncrement, MajorTickCount, MinorIncrement, MinorTickCount]).toEqual(expected);
  });
});

describe('values', () => {
  const TEXTS = { labelScalingSuffixThousand: 'K', labelScalingSuffixMillion: 'M' };

  // With precision "on", the step sets the decimals: 500 is 0.5K, hence "2.0K". "constructor" is a
  // name that plain objects inherit, and mustn't be found as a scale.
  test.each<[number[], string | null, string | null, number, string]>([
    [[0, 1, 0.1], 'auto', 'on', 0.1 + 0.2, '0.3'],
    [[0, 1, 0.25], 'auto', 'on', 0.5, '0.50'],
    [[0, 100, 1], 'auto', 'on', 42.4, '42'],
    [[0, 5000, 500], 'auto', 'on', 2000, '2.0K'],
    [[-3_000_000, 0, 1_000_000], null, null, -2_000_000, '-2M'],
    [[0, 5000, 500], 'none', 'on', 2000, '2,000'],
    [[0, 900, 100], 'thousand', 'on', 300, '0.3K'],
    [[0, 5000, 500], 'auto', 'off', 1234, '1.234K'],
    [[0, 1, 1 / 3], 'auto', 'on', 1 / 3, '0.333'],
    [[0, 1e-8, 1e-9], 'auto', 'on', 3 * 1e-9, '3e-9'],
    [[0, 900, 100], 'constructor', 'on', 300, '300'],
  ])(
    'between %o with scale %s and precision %s: %d is written as %s',
    (range, scale, precision, value, text) => {
      const [min, max, step] = range;
      const formatter = new LinearScaleAxisValueFormatter(min, max, step, scale, precision, TEXTS);
      expect(formatter.format(value)).toBe(text);
    },
  );

  it('are written as the locale or the application does', async () => {
    await switchLocale('de');
    const formatter = new LinearScaleAxisValueFormatter(0, 5000, 500, 'auto', 'on', TEXTS);
    expect(formatter.format(1500)).toBe('1,5K');
    // The converter gets the scaled but unrounded 1.234, and the suffix follows its text; null
    // leaves out both.
    expect(formatter.format(1234, { format: (value) => `~${value}` })).toBe('~1.234K');
    expect(formatter.format(1234, { format: () => null })).toBe('');
  });
});
