import type { ElementDescriptor } from 'zqs/zqcustomelement-registry';

const SHAPES = ['circle', 'square', 'diamond', 'triangle', 'human', 'star'];

/** The names that each attribute accepts besides paths. */
const SHAPES_BY_ATTRIBUTE = new Map([
  ['changed-state.shape', SHAPES],
  ['hover-state.shape', SHAPES],
  ['selected-state.shape', SHAPES],
  ['unselected-state.shape', [...SHAPES, 'dot', 'none']],
]);

/** Refuses shapes that a rating can't draw. */
export const parseRatingAttribute: NonNullable<ElementDescriptor['parseFunction']> = (
  value,
  name,
  _metadata,
  parse,
) => {
  const shapes = SHAPES_BY_ATTRIBUTE.get(name);
  if (!shapes) return parse(value);
  // Paths have numbers in them, names don't.
  if (/\d/.test(value) || shapes.includes(value)) return value;
  throw new Error(`Found: ${value}. Expected: ${shapes.join(',')}`);
};
