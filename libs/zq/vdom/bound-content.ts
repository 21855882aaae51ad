import { getSlotName } from 'zqs/zqbindmarkup';

const RUN_START = /^\s*ko\b/;
const RUN_END = /^\s*\/ko\b/;

function isComment(node: Node, text: RegExp): boolean {
  return node.nodeType === Node.COMMENT_NODE && text.test(node.nodeValue ?? '');
}

/** A binding element leaves its name in a comment before the others. */
function findName({ previousSibling }: Node): ChildNode[] {
  return previousSibling && isComment(previousSibling, /^zq-bind-/) ? [previousSibling] : [];
}

/** The outermost runs of child nodes that a binding keeps between two comments, with the comments. */
function findBoundRuns(element: Element): ChildNode[][] {
  const runs: ChildNode[][] = [];
  let depth = 0;
  for (const node of element.childNodes) {
    if (isComment(node, RUN_START) && depth++ === 0) runs.push(findName(node));
    if (depth > 0) runs[runs.length - 1].push(node);
    if (isComment(node, RUN_END)) depth--;
  }
  return runs;
}

/**
 * Bindings that make and remove nodes, such as conditions and loops, work between two comments. Such a run goes
 * into a slot as one element without a box of its own, in which the binding can go on.
 */
export function wrapBoundContent(element: Element): void {
  for (const run of findBoundRuns(element)) {
    // Templates are read where they are, not shown.
    if (run.some((node) => node instanceof HTMLTemplateElement)) continue;
    const wrapper = document.createElement('span');
    wrapper.style.display = 'contents';
    const slot = getSlotName(run);
    if (slot) wrapper.slot = slot;
    run[0].before(wrapper);
    wrapper.append(...run);
  }
}
