/** Tells to which slots the children of an element go, also those that bindings make and take away. */
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';

/** The slots that binding elements stand in. Their content tells, but it comes and goes. */
const slotNames = new WeakMap<Node, string>();
/** Those that the page has written on them. */
const ownSlotNames = new WeakMap<Node, string>();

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
export function keepSlotName(element: Element | undefined, marker: Node): void {
  slotNames.set(marker, element ? findSlotName(element) : '');
  ownSlotNames.set(marker, element?.slot ?? '');
}

/** Notes the slots of what the library's own bindings hold in an element, before an `if` or `foreach` takes it out. */
export function keepContentSlots(element: Element): void {
  for (const run of getRuns(element.childNodes)) {
    // Templates are read where they are, not shown.
    if (!isStart(run[0]) || run.some((node) => node instanceof HTMLTemplateElement)) continue;
    const content = run.filter(CustomElementUtils.isSlotable);
    const slots = new Set(content.map((node) => (node instanceof Element ? findSlotName(node) : '')));
    // A header, a text and a footer that come together stay together.
    if (slots.size === 1) slotNames.set(run[0], [...slots][0]);
  }
}

function isStart(node: Node): boolean {
  return node instanceof Comment && /^\s*ko\b/.test(node.data);
}

function isEnd(node: Node): boolean {
  return node instanceof Comment && /^\s*\/ko\b/.test(node.data);
}

/**
 * Groups sibling nodes by what belongs together: a node alone, or what a binding such as `zq-bind-for-each` keeps
 * between two comments, with the element's name before it.
 */
export function getRuns(siblings: Iterable<ChildNode>): ChildNode[][] {
  const runs: ChildNode[][] = [];
  let run: ChildNode[] = [];
  let depth = 0;
  for (const node of siblings) {
    const text = node instanceof Comment ? node.data : '';
    if (run.length === 0) runs.push(run);
    run.push(node);
    if (isStart(node)) depth++;
    else if (isEnd(node)) depth--;
    if (depth === 0 && !text.startsWith('zq-bind-')) run = [];
  }
  return runs;
}

/** The slot that nodes which belong together go to: a single one, or the content of a binding element. */
export function getSlotName(run: Node[]): string {
  const element = run.find((node) => node instanceof Element);
  return slotNames.get(run[0]) ?? (element ? findSlotName(element) : '');
}

/**
 * The child nodes of an element that go to a slot. What a binding such as `zq-bind-if` makes and takes away comes with
 * its comments, so that the binding can go on wherever the nodes are moved.
 */
export function getSlotNodes(element: Element, slot: string): ChildNode[] {
  return getRuns(element.childNodes)
    .filter((run) => getSlotName(run) === slot)
    .flat();
}

/**
 * The child elements, each with the slot that it names, or else the outermost binding element around it that names one:
 * what comes through the slot of an outer composite names a slot of that one.
 */
export function getElementSlots(parent: Element): Map<Element, string> {
  const slots = new Map<Element, string>();
  const around = [''];
  for (const node of parent.childNodes) {
    if (isStart(node)) around.unshift(around[0] || (ownSlotNames.get(node.previousSibling!) ?? ''));
    else if (isEnd(node)) around.shift();
    else if (node instanceof Element) slots.set(node, node.slot || around[0]);
  }
  return slots;
}
