import type { OptionElement } from 'zqs/zqoption';
import type { Choice } from './choices';

const ENTRIES = ':scope > :is(zq-option, zq-optgroup, option, optgroup, li)';
const GROUPS = 'zq-optgroup, optgroup';

/**
 * Reads the choices that a page has written as elements: `zq-option` in `zq-optgroup`, native options, or the items
 * of nested lists. The elements stay where they are.
 */
export function readChoices(container: Element): Choice[] {
  const entries = [...container.querySelectorAll<HTMLElement>(ENTRIES)];
  // A native control keeps its placeholder there.
  if (entries[0]?.getAttribute('value') === '') entries.shift();
  return entries.map((element) => {
    const group = element.matches(GROUPS) ? element : element.querySelector(':scope > ul');
    return {
      option: { value: getValue(element), label: getLabel(element) },
      item: element,
      isDisabled: isDisabled(element),
      ...(group && { children: readChoices(group) }),
    };
  });
}

/** A list item names its value in an attribute of its own. */
function getValue(element: HTMLElement): unknown {
  return element.localName === 'li'
    ? element.getAttribute('zq-data-value')
    : (element as OptionElement | HTMLOptionElement).value;
}

function isDisabled(element: HTMLElement): boolean {
  return element.localName === 'li'
    ? element.classList.contains('zq-disabled')
    : Boolean((element as OptionElement | HTMLOptionElement).disabled);
}

/** The element's own text, or else its label. The attribute of a group may hold an expression. */
function getLabel(element: HTMLElement): string {
  const text = getOwnNodes(element).map(({ textContent }) => textContent);
  const label = 'label' in element ? element.label : element.getAttribute('label');
  return text.join('').trim().replace(/\s+/g, ' ') || String(label ?? '');
}

/** What shows of an option or names a group: everything in it but the choices of the group, and no comments. */
export function getOwnNodes(element: HTMLElement): ChildNode[] {
  const choices = new Set<Node>(element.querySelectorAll(`${ENTRIES}, :scope > ul`));
  return [...element.childNodes].filter((node) => !choices.has(node) && node.nodeType !== Node.COMMENT_NODE);
}
