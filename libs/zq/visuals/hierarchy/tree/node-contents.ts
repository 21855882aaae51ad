import type { ItemContext } from 'zqs/zqlumo-itemcontent';
import type { Context, Rectangle } from 'zqs/zqlumo-toolkit';
import type { LumoTreeNode } from './tree-node';
import type { TreeNodeDataContext } from './tree-options';

/** What a renderer is told of the node in whose place it makes content. */
export interface NodeContentContext extends TreeNodeDataContext, Pick<ItemContext, '_contentCleanup'> {
  /** The room for the content, in pixels. */
  width: number;
  height: number;
}

export type NodeContentRenderer = (context: NodeContentContext) => Node | readonly Node[] | null | undefined;

/**
 * What the application shows in place of labels: elements of the page that lie above the drawing. All that people do
 * there happens to the nodes below.
 */
export class NodeContents {
  readonly #layer = document.createElement('div');
  #cleanUps: (() => void)[] = [];

  constructor(private readonly context: Context) {
    this.#layer.className = 'zq-lumo-node-contents';
    this.#layer.inert = true;
  }

  /** @returns whether there is any content */
  add(render: NodeContentRenderer, node: LumoTreeNode, { x, y, w, h }: Rectangle): boolean {
    const context = { ...node.getDataContext(), width: w, height: h };
    const fixed = (this.context.fixRendererContext?.(context) ?? context) as NodeContentContext;
    const content = render(fixed);
    if (fixed._contentCleanup) this.#cleanUps.push(fixed._contentCleanup);
    if (!content) return false;
    const place = document.createElement('div');
    Object.assign(place.style, { left: `${x}px`, top: `${y}px`, width: `${w}px`, height: `${h}px` });
    place.append(...([content].flat() as Node[]));
    this.#layer.append(place);
    return true;
  }

  /** While nodes move, their contents would stay behind. */
  show(): void {
    if (this.#layer.hasChildNodes()) this.context.getContainer().append(this.#layer);
  }

  clear(): void {
    this.#layer.remove();
    this.#layer.replaceChildren();
    for (const cleanUp of this.#cleanUps) cleanUp();
    this.#cleanUps = [];
  }
}
