import { createDynamicPropertyGetter, setDefaultOptions } from 'zqs/zqcomponentcore';
import type { KeySet } from 'zqs/zqkeyset';

/**
 * Says which nodes the elements of a widget open unless the page says otherwise, at first and whenever it takes its own
 * `expanded` away. All of them share the set: one that is made for each look at the option would always seem to be new.
 */
export function setExpandedDefault(widgetName: string, expanded: KeySet): void {
  setDefaultOptions({ [widgetName]: { expanded: createDynamicPropertyGetter(() => expanded) } });
}
