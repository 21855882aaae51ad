import { ElementUtils } from 'zqs/zqcustomelement-utils';
import type { Choice } from '../sources/choices';

/** Where a choice stands. */
interface Position {
  /** Among those of its level, from 0. */
  place: number;
  /** How many these are; -1 when nobody knows. */
  size: number;
  /** How many groups it is in. */
  depth: number;
}

/** Makes the item of a choice, or of a group with all that is in it, and has each item filled. */
export function makeItem(
  choice: Choice,
  { place, size, depth }: Position,
  fill: (item: HTMLElement, label: HTMLElement, choice: Choice) => void,
): HTMLElement {
  const { children, isDisabled, isPlaceholder } = choice;
  const item = document.createElement('li');
  const kind = children ? 'zq-listbox-result-with-children' : 'zq-listbox-result-selectable';
  item.className = `zq-listbox-result ${kind} zq-listbox-results-depth-${depth}`;
  item.setAttribute('role', 'presentation');
  const label = document.createElement('div');
  label.className = 'zq-listbox-result-label';
  label.id = ElementUtils.getUniqueId();
  label.setAttribute('role', children ? 'presentation' : 'option');
  item.append(label);
  fill(item, label, choice);
  if (children) {
    const group = document.createElement('ul');
    group.className = 'zq-listbox-result-sub';
    group.setAttribute('role', 'group');
    group.setAttribute('aria-labelledby', label.id);
    group.append(
      ...children.map((child, i) =>
        makeItem(child, { place: i, size: children.length, depth: depth + 1 }, fill),
      ),
    );
    item.append(group);
    return item;
  }
  // The list may hold more than is rendered.
  label.setAttribute('aria-posinset', String(place + 1));
  label.setAttribute('aria-setsize', String(size));
  if (isPlaceholder) item.classList.add('zq-listbox-placeholder');
  if (isDisabled) {
    item.classList.add('zq-disabled');
    label.setAttribute('aria-disabled', 'true');
  }
  return item;
}
