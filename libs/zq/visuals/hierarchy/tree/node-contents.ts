import { getFocusableElementsInNode } from 'zqs/zqkeyboardfocus-utils';
import type { ItemContext } from 'zqs/zqlumo-itemcontent';
import type { Context, Rectangle } from 'zqs/zqlumo-toolkit';
import ZqMap from 'zqs/zqmap';
import type { LumoTreeNode } from './tree-node';
import type { TreeNodeDataContext } from './tree-options';

/** What a renderer is told of the node in whose place it makes content. */
export interface NodeContentContext
  extends TreeNodeDataContext,
    Pick<ItemContext, '_contentCleanup' | '_followContext'> {
  /** The room for the content, in pixels. */
  width: number;
  height: number;
}

export type NodeContentRenderer = (context: NodeContentContext) => Node | readonly Node[] | null | undefined;

/** What is shown of a node. */
interface NodeContent {
  context: NodeContentContext;
  place: HTMLElement;
}

/** What can make a control of an element, or end that. */
const CONTROL_CHANGES = { childList: true, subtree: true, attributeFilter: ['disabled', 'href', 'tabindex'] };

/**
 * What the application shows in place of labels: elements of the page that lie above the drawing. People use the controls
 * there, and go on with that while the drawing is made anew. All else that they do happens to the nodes below.
 */
export class NodeContents {
  readonly #layer = document.createElement('div');
  /** Some controls are made later than the content around them. */
  readonly #observer = new MutationObserver(() => this.#leaveControls());
  /** With the ids of their nodes. */
  #contents: [id: unknown, content: NodeContent][] = [];
  /** Those of the last drawing that no node has taken over yet. */
  #earlier = new ZqMap<unknown, NodeContent>();

  constructor(private readonly context: Context) {
    this.#layer.className = 'zq-lumo-node-contents';
  }

  /** While nodes move, their contents would stay behind. They can't be seen until `show`. */
  hide(): void {
    this.#endEarlier();
    for (const [id, content] of this.#contents) {
      // Nobody can tell nodes of the same id apart.
      if (this.#earlier.has(id)) this.#end(content);
      else this.#earlier.set(id, content);
    }
    this.#contents = [];
    this.#layer.style.opacity = '0';
  }

  /** @returns whether there is any content */
  add(render: NodeContentRenderer, node: LumoTreeNode, { x, y, w, h }: Rectangle): boolean {
    const id = node.getId();
    const earlier = this.#earlier.get(id);
    const next = { ...node.getDataContext(), width: w, height: h };
    const fixed = (this.context.fixRendererContext?.(next) ?? next) as NodeContentContext;
    const context = earlier?.context._followContext?.(fixed) ? earlier.context : fixed;
    const isFollowed = context !== fixed;
    const content = render(context);
    if (!content && !isFollowed) return false;
    const place = earlier?.place ?? this.#layer.appendChild(document.createElement('div'));
    Object.assign(place.style, { left: `${x}px`, top: `${y}px`, width: `${w}px`, height: `${h}px` });
    if (content) place.replaceChildren(...([content].flat() as Node[]));
    if (!isFollowed) earlier?.context._contentCleanup?.();
    this.#earlier.delete(id);
    this.#contents.push([id, { context, place }]);
    return true;
  }

  show(): void {
    this.#endEarlier();
    this.#layer.style.opacity = '';
    if (this.#contents.length === 0) {
      this.#layer.remove();
    } else if (!this.#layer.isConnected) {
      this.#leaveControls();
      this.#observer.observe(this.#layer, CONTROL_CHANGES);
      this.context.getContainer().append(this.#layer);
    }
  }

  release(): void {
    this.hide();
    this.show();
    this.#observer.disconnect();
  }

  #endEarlier(): void {
    for (const content of this.#earlier.values()) this.#end(content);
    this.#earlier.clear();
  }

  #end({ context, place }: NodeContent): void {
    place.remove();
    context._contentCleanup?.();
  }

  /** Screen readers hear of all else from the nodes. */
  #leaveControls(): void {
    for (const place of this.#layer.children as HTMLCollectionOf<HTMLElement>) {
      place.inert = getFocusableElementsInNode(place, true).length === 0;
    }
  }
}
