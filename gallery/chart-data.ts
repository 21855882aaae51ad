/** Data for every type of chart, ordinary and odd. */
import { makeRandom } from './sensor-data';

export const DATA_KINDS = [
  'Ordinary',
  'One item',
  'None',
  'Gaps',
  'Negative',
  'Huge',
  'Long names',
  'Many',
] as const;
export type DataKind = (typeof DATA_KINDS)[number];

/**
 * As many names as the default number of groups. Larger data gets numbers instead.
 */
const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug'];
/**
 * No shape may have more series than there are names here, or the rest would be named undefined.
 */
const MACHINES = ['Press', 'Paint shop', 'Assembly'];
const SLICES = ['Scratches', 'Dents', 'Wrong colour', 'Missing parts', 'Leaks', 'Other faults'];

interface Shape {
  seriesCount: number;
  groupCount: number;
}

/**
 * Kinds that aren't listed get three series of eight groups.
 */
const SHAPES: Partial<Record<DataKind, Shape>> = {
  'One item': { seriesCount: 1, groupCount: 1 },
  None: { seriesCount: 0, groupCount: 0 },
  Many: { seriesCount: 3, groupCount: 700 },
};

function makeValue(kind: DataKind, random: () => number): number | null {
  // With random numbers from 0 to 1 this gives 20 to 80 with one decimal: 0.5 becomes 50.
  const value = Math.round((20 + random() * 60) * 10) / 10;
  // Only 'Gaps' draws a second number, and about three in ten of its values are missing.
  if (kind === 'Gaps' && random() < 0.3) return null;
  // Moves the range to -30 to 30, so that both signs occur.
  if (kind === 'Negative') return value - 50;
  return kind === 'Huge' ? value * 1e9 : value;
}

function toName(kind: DataKind, name: string): string {
  return kind === 'Long names' ? `${name} of the northern hall, second floor` : name;
}

/** Series over groups. @param makeItem makes more of the value of an item */
export function makeGroupedData(
  kind: DataKind,
  makeItem: (value: number, random: () => number) => unknown = (value) => value,
) {
  const { seriesCount, groupCount } = SHAPES[kind] ?? { seriesCount: 3, groupCount: 8 };
  const random = makeRandom(42);
  // 'Many' has 700 groups, more than there are months, so they are called "1" to "700".
  const groups = Array.from({ length: groupCount }, (_, i) =>
    toName(kind, groupCount > MONTHS.length ? `${i + 1}` : MONTHS[i]),
  );
  const series = Array.from({ length: seriesCount }, (_, i) => ({
    name: toName(kind, MACHINES[i]),
    items: groups.map(() => {
      // Gaps stay null and never reach makeItem, which can thus count on a number.
      const value = makeValue(kind, random);
      return value === null ? null : makeItem(value, random);
    }),
  }));
  return { series, groups };
}

/** Points by x and y values, with sizes for bubbles. */
export function makePoints(kind: DataKind) {
  const { series } = makeGroupedData(kind, (value, random) => ({
    x: value * (0.4 + random()),
    y: value,
    z: random() * 10,
  }));
  return { series };
}

/** One value in each series. */
export function makeShares(kind: DataKind) {
  // The 0 of 'None' is kept, as ?? replaces only a missing shape. 'Many' gives three shares here,
  // and kinds without a shape give all six.
  const count = SHAPES[kind]?.seriesCount ?? SLICES.length;
  const random = makeRandom(3);
  const series = SLICES.slice(0, count).map((name) => ({
    name: toName(kind, name),
    items: [makeValue(kind, random)],
  }));
  return { series, groups: count > 0 ? ['March'] : [] };
}

/** The values of a share on each day, or what readings are spread over. */
export const makePrice = (value: number, random: () => number) => {
  // The absolute value keeps the size positive for negative values too. For 50 it is 5, so close
  // lies between 45 and 55.
  const size = Math.abs(value) / 10;
  const [open, close] = [value, value + (random() - 0.5) * 2 * size];
  // Starting from the smaller and the larger of the two keeps open and close within low and high.
  const [low, high] = [Math.min(open, close) - random() * size, Math.max(open, close) + random() * size];
  return { open, close, low, high, volume: Math.round(random() * 5000) };
};

export const makeSpread = (value: number, random: () => number) => {
  const size = Math.abs(value) / 5;
  // Keeps low, q1, q2, q3 and high in rising order. For 50 with both draws at 0.5, size is 10, the
  // quartiles are 45 and 55, and the ends 35 and 65. The single items, if there are some, lie
  // beyond the ends, at 75 and 27.
  const [q1, q3] = [value - random() * size, value + random() * size];
  return {
    low: q1 - size,
    q1,
    q2: value,
    q3,
    high: q3 + size,
    items: random() > 0.6 ? [q3 + 2 * size, q1 - 1.8 * size] : [],
  };
};

export const makeRange = (value: number, random: () => number) => {
  // For 40 the size is 10: low falls between 30 and 40, high between 45 and 55. The extra half
  // keeps the two apart unless the value is 0.
  const size = Math.abs(value) / 4;
  return { low: value - random() * size, high: value + size / 2 + random() * size };
};
