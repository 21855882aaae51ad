const LEAF_LABELS = '.zq-listbox-result-selectable:not(.zq-selected) > .zq-listbox-result-label';
const GROUP = '.zq-listbox-result-sub';

/**
 * Lets screen readers say the groups of a choice where the user comes into a group: at its first and at its last
 * choice. In between the choice alone says enough.
 */
export function nameGroupEnds(list: Element): void {
  const groups = [...list.querySelectorAll(GROUP)];
  if (groups.length === 0) return;
  for (const label of list.querySelectorAll(LEAF_LABELS)) label.removeAttribute('aria-labelledby');
  for (const group of groups) {
    const labels = group.querySelectorAll(LEAF_LABELS);
    for (const label of new Set([labels[0], labels[labels.length - 1]])) {
      label?.setAttribute('aria-labelledby', [...getGroupLabelIds(label), label.id].join(' '));
    }
  }
}

/** From the outermost group inwards. */
function getGroupLabelIds(label: Element): string[] {
  const group = label.closest(GROUP);
  const groupLabel = group?.previousElementSibling;
  return groupLabel ? [...getGroupLabelIds(groupLabel), groupLabel.id] : [];
}
