import type { NBoxNode, NBoxOptions } from './n-box-options';

type Categorized = Pick<NBoxNode, 'categories'>;
type HighlightOptions = Pick<NBoxOptions, 'highlightedCategories' | 'highlightMatch'>;

/** By cell index. */
export interface CellCounts {
  total: number[];
  /** Only while categories are highlighted. */
  highlighted?: number[];
}

/** A node without categories is always there. */
export function makeHiddenTest({ hiddenCategories }: Pick<NBoxOptions, 'hiddenCategories'>) {
  const hidden = new Set(hiddenCategories);
  return ({ categories }: Categorized) => categories?.some((category) => hidden.has(category)) === true;
}

/** Nothing while no categories are highlighted. */
export function makeHighlightTest({ highlightedCategories, highlightMatch }: HighlightOptions) {
  if (!highlightedCategories?.length) return null;
  const highlighted = [...new Set(highlightedCategories)];
  return ({ categories }: Categorized) => {
    const has = (category: string) => categories?.includes(category) === true;
    return highlightMatch === 'all' ? highlighted.every(has) : highlighted.some(has);
  };
}

/**
 * How many nodes can be seen in each cell.
 * @param cellIndexes of each node; -1 for those that are in no cell or hidden
 */
export function countNodes(
  nodes: readonly Categorized[],
  cellIndexes: readonly number[],
  cellCount: number,
  options: HighlightOptions,
): CellCounts {
  const isHighlighted = makeHighlightTest(options);
  const makeZeros = () => new Array<number>(cellCount).fill(0);
  const total = makeZeros();
  const highlighted = isHighlighted ? makeZeros() : undefined;
  cellIndexes.forEach((cellIndex, i) => {
    if (cellIndex < 0) return;
    total[cellIndex] += 1;
    if (highlighted && isHighlighted?.(nodes[i])) highlighted[cellIndex] += 1;
  });
  return highlighted ? { total, highlighted } : { total };
}
