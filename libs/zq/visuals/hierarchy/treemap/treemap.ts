import { KeyUtils } from 'zqs/zqcore-base';
import {
  Agent,
  type ComponentCallback,
  type Container,
  type Context,
  Matrix,
  type Playable,
  Rectangle,
} from 'zqs/zqlumo-toolkit';
import { NodeContents } from '../tree/node-contents';
import type { LumoTreeAnimationHandler } from '../tree/tree-animation';
import { LumoTreeEventManager } from '../tree/tree-events';
import { LumoTreeNode } from '../tree/tree-node';
import { LumoTreeView } from '../tree/tree-view';
import { calcMaxDepth } from '../tree/tree-walks';
import { LumoTreemapDefaults } from './treemap-defaults';
import { getDivision } from './treemap-layout';
import { LumoTreemapNode } from './treemap-node';
import type { TreemapNodeOptions, TreemapOptions } from './treemap-options';

/** Edges on whole pixels are sharp, and neighbours still share theirs. */
function snap({ x, y, w, h }: Rectangle): Rectangle {
  const [left, top] = [Math.round(x), Math.round(y)];
  return new Rectangle(left, top, Math.round(x + w) - left, Math.round(y + h) - top);
}

/** What puts one space where another is. */
function fit(from: Rectangle, to: Rectangle): Matrix {
  const [sx, sy] = [to.w / Math.max(from.w, 1), to.h / Math.max(from.h, 1)];
  return new Matrix(sx, 0, 0, sy, to.x - sx * from.x, to.y - sy * from.y);
}

/** Draws each node as a rectangle as large as its value, inside that of the node above. One can fill the view. */
export class Treemap extends LumoTreeView<LumoTreemapNode, TreemapOptions> {
  /** Those that fill the view or will do so again, the present one last. */
  #isolatedNodes: LumoTreemapNode[] = [];
  #maxDepth = 0;
  readonly #contents = new NodeContents(this.context);

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.Defaults = new LumoTreemapDefaults(context);
  }

  override OnAnimationEnd(): void {
    this.#contents.show();
    super.OnAnimationEnd();
  }

  override GetShownRoot(): LumoTreemapNode | null {
    return this.getIsolatedNode() ?? this.getRootNode();
  }

  /** How many levels there are below the root. */
  __getMaxDepth(): number {
    return this.#maxDepth;
  }

  /** Shows what the application has for a node. False if that is nothing. */
  drawContent(node: LumoTreemapNode, box: Rectangle): boolean {
    const renderer = this.Options.nodeContent?.renderer;
    return Boolean(renderer) && !node.hasChildren() && this.#contents.add(renderer!, node, box);
  }

  override _release(): void {
    this.#contents.release();
    super._release();
  }

  protected override CreateNode(record: TreemapNodeOptions, index: number): LumoTreemapNode {
    return new LumoTreemapNode(this, record, index);
  }

  protected override CreateEventManager(): LumoTreeEventManager<Treemap> {
    return new LumoTreeEventManager(this);
  }

  protected override MakeTree(): LumoTreemapNode | null {
    this.#contents.hide();
    const root = super.MakeTree();
    this.#maxDepth = root ? calcMaxDepth(root) : 0;
    this.#isolatedNodes = this.#findIsolatedNodes(root);
    return root;
  }

  protected override LayoutNodes(root: LumoTreemapNode, space: Rectangle): void {
    // Nobody needs to be told where he is, unless that is all there is.
    const isShown =
      root === this.getIsolatedNode() || !root.getChildNodes().some((node) => node.getSize() > 0);
    this.#layout(root, snap(space), isShown && !root.isArtificialRoot());
  }

  protected override GetDisplayAnimation(type: string, content: Container): Playable | null {
    return super.GetDisplayAnimation(type === 'auto' ? 'alphaFade' : type, content);
  }

  /** Moves people closer to a node that they go into, or away from one that they come out of. */
  protected override AnimateItems(
    handler: LumoTreeAnimationHandler,
    before: readonly LumoTreemapNode[],
  ): void {
    const [from, to] = this.#findMovedNode(before[0] ?? null);
    if (!from || !to || !this.Stage || !this.PreviousStage) {
      super.AnimateItems(handler, before);
      return;
    }
    const [start, end] = [from.getSpace(), to.getSpace()];
    handler.getDeleteContainer().addChild(this.PreviousStage);
    handler.zoom(this.PreviousStage, new Matrix(), fit(start, end), 0);
    handler.zoom(this.Stage, fit(end, start), new Matrix(), 1);
  }

  /** The node that people go into or come out of, as it was drawn before and as it is now. */
  #findMovedNode(before: LumoTreemapNode | null): (LumoTreemapNode | null)[] {
    const root = this.GetShownRoot();
    if (!this.IsElsewhere() || !before || !root) return [];
    const inner = LumoTreeNode.getNodeById(before, root.getId());
    return inner ? [inner, root] : [before, LumoTreeNode.getNodeById(root, before.getId())];
  }

  #layout(node: LumoTreemapNode, space: Rectangle, isShown = true): void {
    const inner = node.setBounds(space, isShown);
    const children = node.getChildNodes();
    const divide = getDivision(this.Options.layout, node.GetDepth());
    const places = divide(
      children.map((child) => child.getSize()),
      inner,
    );
    const isRtl = Agent.isRightToLeft(this.context);
    for (const [i, place] of places.entries()) {
      if (isRtl) place.x = 2 * inner.x + inner.w - place.x - place.w;
      this.#layout(children[i], snap(place));
    }
  }

  // Nodes that fill the view

  getIsolatedNode(): LumoTreemapNode | null {
    return this.#isolatedNodes.at(-1) ?? null;
  }

  __isolate(node: LumoTreemapNode): void {
    this.#isolate([...this.#isolatedNodes, node]);
  }

  /** Goes back to what was there before the present node. */
  __restore(): void {
    this.#isolate(this.#isolatedNodes.slice(0, -1));
  }

  #isolate(nodes: readonly LumoTreemapNode[]): void {
    this.#changeOptions(nodes);
    this.RequestRender();
  }

  #changeOptions(nodes: readonly LumoTreemapNode[]): void {
    const ids = nodes.map((node) => node.getId());
    this.ChangeOption('_isolatedNodes', ids);
    this.ChangeOption('isolatedNode', ids.at(-1) ?? null);
  }

  /** Nodes leave the list when they are gone, and not all others too. One that the page has chosen may still come. */
  #findIsolatedNodes(root: LumoTreemapNode | null): LumoTreemapNode[] {
    const { isolatedNode = null, _isolatedNodes, nodes: records } = this.Options;
    const isOurs = KeyUtils.equals(_isolatedNodes?.at(-1) ?? null, isolatedNode);
    const chosen = isolatedNode === null ? [] : [isolatedNode];
    const ids = (isOurs && _isolatedNodes) || chosen;
    const nodes = ids.flatMap((id) => LumoTreeNode.getNodeById(root, id) ?? []);
    const wasThere = (id: unknown) => this.#isolatedNodes.some((node) => KeyUtils.equals(node.getId(), id));
    if (records?.length && nodes.length < ids.length && ids.some(wasThere)) this.#changeOptions(nodes);
    return nodes;
  }
}
