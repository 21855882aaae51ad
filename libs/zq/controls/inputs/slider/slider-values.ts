/** The values of the thumbs; null for an end that isn't set. A single thumb has the first. */
export type ThumbValues = readonly (number | null)[];

/** How the application sees the values of the thumbs. */
interface ValueForm {
  read(value: unknown): ThumbValues;
  write(values: ThumbValues): unknown;
}

/** The two ends of a range; null for one that isn't set. */
export interface SliderRange {
  start: number | null;
  end: number | null;
}

/** The browser's own fields write texts into the observable that they share with a slider. */
function toNumber(value: unknown): number | null {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && !Number.isNaN(number) ? number : null;
}

export const VALUE_FORMS = {
  number: {
    read: (value) => [toNumber(value)],
    write: ([value]) => value,
  },
  array: {
    read: (value) => [0, 1].map((index) => toNumber(Object(value)[index])),
    write: (values) => [...values],
  },
  record: {
    read: (value) => ['start', 'end'].map((name) => toNumber(Object(value)[name])),
    write: ([start, end]): SliderRange => ({ start, end }),
  },
} satisfies Record<string, ValueForm>;
