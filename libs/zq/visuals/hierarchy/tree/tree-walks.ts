/** Anything that has children of its own kind. */
interface Parent {
  getChildNodes(): readonly this[];
}

/** A node and all below it, each before its children. */
export function getAllNodes<N extends Parent>(root: N | null): N[] {
  const nodes: N[] = [];
  const visit = (node: N) => {
    nodes.push(node);
    for (const child of node.getChildNodes()) visit(child);
  };
  if (root) visit(root);
  return nodes;
}

/** How many levels there are below a node. */
export function calcMaxDepth<N extends Parent>(root: N): number {
  return root.getChildNodes().reduce((depth, child) => Math.max(depth, calcMaxDepth(child) + 1), 0);
}
