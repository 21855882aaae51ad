/** The slots that binding elements stand in. Their content tells, but it comes and goes. */
const slotNames = new WeakMap<Node, string>();

function findSlotName(element: Element): string {
  const name = element.getAttribute('slot');
  if (name !== null || !element.localName.startsWith('zq-bind-')) return name ?? '';
  // What comes through the slot of an outer composite names a slot of that one.
  if (element.localName === 'zq-bind-slot') return '';
  const [content] = element.children;
  const isRepeated = element.localName === 'zq-bind-for-each' && content instanceof HTMLTemplateElement;
  const first = isRepeated ? content.content.firstElementChild : content;
  return first ? findSlotName(first) : '';
}

/** Notes the slot of a binding element for the node that takes the element's place. */
export function keepSlotName(element: Element, marker: Node): void {
  slotNames.set(marker, findSlotName(element));
}

/** The slot that nodes which belong together go to: a single one, or the content of a binding element. */
export function getSlotName(run: Node[]): string {
  const element = run.find((node) => node instanceof Element);
  return slotNames.get(run[0]) ?? element?.getAttribute('slot') ?? '';
}
