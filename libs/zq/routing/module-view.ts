import ko from 'knockout';

/** Marks the first of the nodes that were given as a view, with the view that was made of them. */
const USED = Symbol('view shown once');

/** In pixels. */
interface ScrollPosition {
  left: number;
  top: number;
}

type GivenNode = Node & { readonly [USED]?: ModuleView };

/** What fragments and lists held when they were given. They are empty once that is shown. */
const givenNodes = new WeakMap<object, Node[]>();

/** Makes the nodes of a view from its markup, a fragment or a list of nodes. */
export function toNodes(content: unknown): Node[] {
  if (typeof content === 'string') return ko.utils.parseHtmlFragment(content);
  if (Array.isArray(content)) return [...content];
  if (content instanceof DocumentFragment || content instanceof NodeList) {
    const nodes = [...(content instanceof NodeList ? content : content.childNodes)];
    if (nodes.length > 0) givenNodes.set(content, nodes);
    return givenNodes.get(content) ?? nodes;
  }
  throw new Error(`The View (${content}) has an unsupported type`);
}

/**
 * The nodes of one view, wherever they are. They stand between two comments, since bindings add and remove nodes
 * also at the top of a view.
 */
export class ModuleView {
  readonly #start = document.createComment(' view ');
  readonly #end = document.createComment(' /view ');
  /** How far the region was scrolled that the view filled last. */
  regionScroll: ScrollPosition = { left: 0, top: 0 };
  /** What was scrolled in the view when it was last seen. */
  #scrolled: (ScrollPosition & { element: Element })[] = [];

  constructor(nodes: Node[]) {
    const holder = document.createDocumentFragment();
    holder.append(this.#start, ...nodes, this.#end);
  }

  /**
   * The view of nodes that were given from outside. Those that are shown again with their bindings alive are still
   * the same view; undefined stands for nodes that were cleaned since, which can't be bound again.
   */
  static take(nodes: GivenNode[], viewModel: unknown): ModuleView | undefined {
    const [first] = nodes;
    const used = first?.[USED];
    if (used) return used.isBoundTo(viewModel) ? used : undefined;
    const view = new ModuleView(nodes);
    if (first) Object.defineProperty(first, USED, { value: view });
    return view;
  }

  /** Moves the view into a parent, before one of its children or at its end. What is scrolled in it stays so. */
  place(parent: Node, before: Node | null): void {
    const nodes = this.getNodes();
    // Out of sight, as in a cache, nothing is scrolled.
    if (this.#start.parentElement?.checkVisibility()) this.#scrolled = findScrolled(nodes);
    const fragment = document.createDocumentFragment();
    fragment.append(this.#start, ...nodes, this.#end);
    parent.insertBefore(fragment, before);
    for (const { element, ...position } of this.#scrolled) scrollAtOnce(element, position);
  }

  getNodes(): Node[] {
    const nodes: Node[] = [];
    for (let node = this.#start.nextSibling; node && node !== this.#end; node = node.nextSibling)
      nodes.push(node);
    return nodes;
  }

  bind(context: ko.BindingContext): void {
    // The binding library preprocesses only what lies below the node that it is given.
    const provider = ko.bindingProvider.instance as { preprocessNode?(node: Node): unknown };
    for (const node of this.#getBindableNodes()) provider.preprocessNode?.(node);
    for (const node of this.#getBindableNodes()) ko.applyBindings(context, node);
  }

  isBoundTo(viewModel: unknown): boolean {
    const context = this.getNodes()
      .map((node) => ko.contextFor(node) as { $module?: unknown } | undefined)
      .find(Boolean);
    return context !== undefined && context.$module === viewModel;
  }

  /** @param clean ends the bindings of the view, which can never be shown again then */
  remove(clean = true): void {
    if (clean)
      for (const node of [this.#start, ...this.getNodes(), this.#end]) ko.removeNode(node as Element);
    else this.place(document.createDocumentFragment(), null);
  }

  /** The elements and comments at the top of the view; what lies between a binding's two comments is below it. */
  #getBindableNodes(): Node[] {
    const nodes: Node[] = [];
    let node = this.#start.nextSibling;
    while (node && node !== this.#end) {
      if (node instanceof Element || node instanceof Comment) nodes.push(node);
      node = ko.virtualElements.nextSibling(node) as ChildNode | null;
    }
    return nodes;
  }
}

export function getScrollPosition({ scrollLeft, scrollTop }: Element): ScrollPosition {
  return { left: scrollLeft, top: scrollTop };
}

export function scrollAtOnce(element: Element, position: ScrollPosition): void {
  element.scrollTo({ ...position, behavior: 'instant' });
}

function findScrolled(nodes: Node[]) {
  return nodes
    .filter((node) => node instanceof Element)
    .flatMap((root) => [root, ...root.querySelectorAll('*')])
    .map((element) => ({ element, ...getScrollPosition(element) }))
    .filter(({ left, top }) => left !== 0 || top !== 0);
}
