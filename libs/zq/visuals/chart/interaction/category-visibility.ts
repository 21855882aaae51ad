import type { Chart } from '../chart';
import { getHiddenCategories } from '../model/data';
import { getRefObj } from '../plot/reference-objects';

/** Hides a category or shows it again, and tells whether the items of the application's own legend know of it. */
export function setVisibility(chart: Chart, category: unknown, visibility: 'visible' | 'hidden'): boolean {
  const refObj = getRefObj(chart, category);
  if (refObj) refObj.visibility = visibility;
  const hidden = getHiddenCategories(chart);
  const index = hidden.indexOf(category);
  if (visibility === 'hidden' && index < 0) hidden.push(category);
  if (visibility === 'visible' && index >= 0) hidden.splice(index, 1);
  const { sections } = chart.Options.legend;
  for (const item of sections?.flatMap(({ items }) => items ?? []) ?? []) {
    const isMeant = item.id === category || item.categories?.includes(category as string);
    if (isMeant) item.categoryVisibility = visibility;
  }
  return Boolean(sections);
}
