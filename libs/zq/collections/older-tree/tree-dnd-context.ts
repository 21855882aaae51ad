import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import {
  type DropPosition,
  readDndOptions,
  type TreeDndOptions,
  type TreeDndState,
  toList,
} from './dnd-settings';

/** The older tree, as far as its drag and drop needs it. Nodes are list items with the class "zq-tree-node". */
export interface TreeDndHost {
  readonly options: { dnd?: TreeDndOptions | null };
  readonly _$container_ul: JQuery;
  _getContainer(): JQuery;
  _getContainerList(): JQuery;
  getChildren(node: JQuery): JQuery | null | undefined;
  getSelected(): JQuery;
  /** @param isFully also shows the node and tells the page */
  _select(node: JQuery, isFully?: boolean): void;
  expand(node: JQuery): void;
  /** Pixels. */
  _getNodeHeight(): number;
  _isRtl(): boolean;
  _isLoaded(node: JQuery): boolean;
  _isTheme(): boolean;
  _getTheme(): string;
  __getJson(nodes: JQuery): unknown;
  /** Prepares a move, about which `_checkMove` then tells whether it is allowed. */
  _prepare_move(nodes: JQuery, reference: JQuery, position: 'before' | 'after' | 'inside'): void;
  _checkMove(): boolean;
  _moveNode(nodes: JQuery, reference: JQuery, position: DropPosition, isMetaKeyPressed: boolean): void;
}

const NODE_CLASS = 'zq-tree-node';
/** The id and class of the node that stands in an empty tree while something is dragged over it. */
export const _ZQ_TEMPNODE = 'zq-tree-tempnode';
export const _ZQ_COLLAPSED = 'zq-collapsed';
export const _ZQ_EXPANDED = 'zq-expanded';
export const _ZQ_SELECTED = 'zq-selected';
/** Pixels that the icon and the spacing of a node take at the right, beside its label. */
const RIGHT_INSET = 30;

/**
 * Lets people drag the nodes of an older tree to other places in it and out of it, and drop other things on it. The tree
 * makes one for itself, and calls `initDnD` again when it has got further nodes.
 */
export class TreeDndContext {
  static readonly _ZQ_DRAGGABLE = 'zq-draggable';
  static readonly _ZQ_DRAG = 'zq-drag';
  static readonly _ZQ_VALID_DROP = 'zq-valid-drop';
  /** On every drag of nodes. Names of data types are in lower case. */
  static readonly _DND_INTERNAL_DT = 'text/zq-tree-node';
  static readonly _DND_INTERNAL_DT_REORDER = 'text/zq-tree-reorder';

  _dnd: TreeDndState;
  _internalNode?: JQuery;
  _dragImg: HTMLElement | null = null;
  /** What takes no text selection while nodes are dragged. */
  #unselectable?: HTMLElement;

  readonly #handlers: [string, (event: DragEvent) => unknown][] = [
    ['dragstart', (event) => this.#handleDragStart(event)],
    ['drag', (event) => this._dnd.options.drag?.drag?.(event, { nodes: this.#getDragged() })],
    ['dragend', (event) => this.#handleDragEnd(event)],
    ['dragenter', (event) => this.#handleDragOver(event, true)],
    ['dragover', (event) => this.#handleDragOver(event, false)],
    ['dragleave', (event) => this._dragLeave(event)],
    ['drop', (event) => this._dragDrop(event)],
  ];

  constructor(readonly component: TreeDndHost) {
    this._dnd = readDndOptions(component.options.dnd, makeMarker());
    this.initDnD();
  }

  /** Marks the nodes that may be dragged, and listens to drags. */
  initDnD(): void {
    const { reorder, dragFromEnabled, options } = this._dnd;
    if (!reorder && !dragFromEnabled && !options.drop) return;
    const [container] = this.component._getContainer();
    for (const [type, handler] of this.#handlers) container.addEventListener(type, handler as EventListener);
    if (reorder || dragFromEnabled)
      this.#getNodes().addClass(TreeDndContext._ZQ_DRAGGABLE).attr('draggable', 'true');
  }

  /** Takes in what the tree's option says now. */
  handleDnDOptionChange(): void {
    const { reorder, dragFromEnabled } = this._dnd;
    // The user may be dragging.
    this._dndStopDrag();
    this._dndCleanAll();
    this._dnd = readDndOptions(this.component.options.dnd, this._dnd.vars.m);
    const isOff = !this._dnd.reorder && !this._dnd.dragFromEnabled;
    if (isOff && (reorder || dragFromEnabled)) {
      const { _ZQ_DRAGGABLE, _ZQ_DRAG, _ZQ_VALID_DROP } = TreeDndContext;
      this.#getNodes().removeClass([_ZQ_DRAGGABLE, _ZQ_DRAG, _ZQ_VALID_DROP]).removeAttr('draggable');
    }
    this.initDnD();
  }

  #getNodes(): JQuery {
    return this.component._getContainerList().find(`li.${NODE_CLASS}`);
  }

  // Dragging out

  #handleDragStart(event: DragEvent): void {
    const node = findNode(event.target);
    const { reorder, dragFromEnabled, options } = this._dnd;
    if (!node || !event.dataTransfer || !(reorder || dragFromEnabled)) return;
    const selected = this.component.getSelected();
    const nodes = selected.is(node) ? selected : $(node);
    options.drag?.dragStart?.(event, { nodes });
    if (event.defaultPrevented) return;
    this._setDataTypes(event.dataTransfer, nodes);
    this._setDragImage(event.dataTransfer, nodes);
    this._dndStartDrag(nodes, $(node), event);
  }

  #handleDragEnd(event: DragEvent): void {
    const nodes = this.#getDragged();
    this._dndStopDrag();
    this._dndClean();
    this._dnd.options.drag?.dragEnd?.(event, { nodes });
  }

  #getDragged(): JQuery {
    const { o } = this._dnd.vars;
    return typeof o === 'object' ? o : $();
  }

  _dndStartDrag(nodes: JQuery, node: JQuery, event: DragEvent): void {
    const { component } = this;
    const { vars } = this._dnd;
    vars.o = nodes;
    nodes.addClass(TreeDndContext._ZQ_DRAG);
    this._dnd.nodeDraggedId = node.attr('id') ?? null;
    this.#unselectable = event.currentTarget as HTMLElement;
    this.#unselectable.style.webkitUserSelect = 'none';
    if (component._isTheme()) vars.m.classList.add(`zq-tree-${component._getTheme()}`);
    this._dnd.dragStarted = true;
  }

  /** Ends a drag that has begun in this tree. */
  _dndStopDrag(): void {
    const { vars } = this._dnd;
    if (vars.r) this._clearDropClasses(vars.r);
    this.#getDragged().removeClass(TreeDndContext._ZQ_DRAG);
    this.#unselectable?.style.removeProperty('-webkit-user-select');
    this.#unselectable = undefined;
    this._dragImg?.remove();
    this._dragImg = null;
    this._dnd.dragStarted = false;
  }

  _setDataTypes(dataTransfer: DataTransfer, nodes: JQuery): void {
    const { dragDataTypes, pureReorder } = this._dnd;
    const json = JSON.stringify(this.component.__getJson(nodes));
    for (const type of dragDataTypes) dataTransfer.setData(type, json);
    dataTransfer.setData(TreeDndContext._DND_INTERNAL_DT, '0');
    if (pureReorder) dataTransfer.setData(TreeDndContext._DND_INTERNAL_DT_REORDER, '0');
  }

  /** The browser shows a single node by itself. */
  _setDragImage(dataTransfer: DataTransfer, nodes: JQuery): void {
    this._dragImg = null;
    if (nodes.length === 1) return;
    const list = document.createElement('ul');
    list.style.cssText = 'margin: 0; padding: 0';
    for (const node of nodes) {
      const copy = node.cloneNode(true) as HTMLElement;
      copy.style.marginLeft = '0';
      copy.style.paddingLeft = '0';
      list.append(copy);
    }
    const image = document.createElement('div');
    image.append(list);
    document.body.append(image);
    image.style.cssText = `position: absolute; right: 0; top: ${-2 * image.offsetHeight}px`;
    this._dragImg = image;
    dataTransfer.setDragImage(image, 0, 0);
  }

  // Dropping

  /** Whether a drag carries more than what trees say to each other. */
  _checkAddedDataTypes({ types }: DataTransfer): boolean {
    const internal: string[] = [TreeDndContext._DND_INTERNAL_DT, TreeDndContext._DND_INTERNAL_DT_REORDER];
    return types.some((type) => !internal.includes(type));
  }

  /** @param isEntering whether the drag has come to another element */
  #handleDragOver(event: DragEvent, isEntering: boolean): void {
    const dnd = this._dnd;
    if (!dnd.dragStarted && !this.#noteForeignDrag(event)) return;
    const isEmpty = this.#getNodes().not(`.${_ZQ_TEMPNODE}`).length === 0;
    if (isEmpty && !dnd.bInternalNode) this._addInternalNode();
    dnd.bInternalNode = isEmpty;
    const node = isEmpty ? this._internalNode : $(findNode(event.target) ?? []);
    if (!node?.length) return;
    const isNew = !dnd.vars.r || dnd.vars.r[0] !== node[0];
    if (dnd.vars.r && isNew) this._clearDropClasses(dnd.vars.r);
    dnd.vars.r = node;
    const { place } = dnd;
    this._dndPlacement(event, node);
    if (isEntering || isNew) dnd.nodeLastEnter = node[0];
    const isShown = isNew
      ? this._dndEnter()
      : place !== dnd.place || !dnd.prepared
        ? this._dndPrepare()
        : this.#mayDrop();
    if (isShown) event.preventDefault();
  }

  /** Whether the tree takes in what comes from elsewhere. */
  #noteForeignDrag({ dataTransfer }: DragEvent): boolean {
    const dnd = this._dnd;
    if (!dataTransfer || !this._checkAddedDataTypes(dataTransfer)) return false;
    const accepted = toList(dnd.options.drop?.dataTypes).map((type) => type.toLowerCase());
    if (!dataTransfer.types.some((type) => accepted.includes(type))) return false;
    dnd.foreign = true;
    dnd.vars.o = dataTransfer.types.includes(TreeDndContext._DND_INTERNAL_DT) ? 1 : 2;
    return true;
  }

  /** Something must be there on which a drop can land. */
  _addInternalNode(): void {
    this._internalNode ??= $(makeTemporaryNode());
    this.component._$container_ul.append(this._internalNode);
  }

  _dndPlacement(event: DragEvent, node: JQuery): void {
    const dnd = this._dnd;
    if (node.length === 0) return;
    if (node.is(this._internalNode ?? [])) {
      dnd.place = 'after';
      return;
    }
    dnd.off = node.offset() ?? false;
    const distance = (event.pageY || 0) - (dnd.off ? dnd.off.top : 0);
    if (distance < 0) dnd.place = 'before';
    else if (distance < this.component._getNodeHeight()) dnd.place = 'inside';
    else dnd.place = node.hasClass(_ZQ_EXPANDED) ? 'first' : 'after';
  }

  /** Works out where a drop may land near a new reference node. Gives whether it may anywhere. */
  _dndEnter(): boolean {
    const dnd = this._dnd;
    dnd.prepared = false;
    const result = this._dndPrepare();
    if (dnd.openTimeoutMs > 0) {
      if (dnd.openTimerId) clearTimeout(dnd.openTimerId);
      const isClosed = dnd.vars.r !== false && dnd.vars.r.hasClass(_ZQ_COLLAPSED);
      dnd.openTimerId = isClosed ? setTimeout(() => this._dndOpen(), dnd.openTimeoutMs) : false;
    }
    return result !== false;
  }

  /** Gives the position that the marker shows. */
  _dndPrepare(): DropPosition | false {
    const { component } = this;
    const dnd = this._dnd;
    const { o, r } = dnd.vars;
    if (!r || r.length === 0 || o === false) return false;
    dnd.foreign = typeof o === 'number';
    const { top, left } = r.offset() ?? { top: 0, left: 0 };
    dnd.off = { top, left };
    if (component._isRtl()) {
      const labelWidth = r.children('a').first().width() ?? 0;
      dnd.off.right = left + (r.width() ?? 0) - labelWidth - RIGHT_INSET;
    }
    dnd.targ_ml_width = r.find('a').first().width() ?? 0;
    if (typeof o === 'number') {
      for (const position of ['before', 'after', 'inside'] as const) dnd[position] = dnd.place === position;
    } else {
      const isAllowed = (position: 'before' | 'after' | 'inside') => {
        component._prepare_move(o, r, position);
        return component._checkMove();
      };
      dnd.before = isAllowed('before');
      dnd.after = isAllowed('after');
      dnd.inside = component._isLoaded(r) && isAllowed('inside');
    }
    dnd.prepared = true;
    return this._dndShowMarker();
  }

  /** Before its first child is inside a node. */
  #mayDrop(): boolean {
    const { place, foreign, ...allowed } = this._dnd;
    return place === 'first' ? foreign || allowed.inside : allowed[place];
  }

  /** Shows where a drop would land, by a line or on the node itself. Gives false where it may not. */
  _dndShowMarker(): DropPosition | false {
    const { vars, place, off, targ_ml_width } = this._dnd;
    this._dndHideMarker();
    if (!this.#mayDrop() || !vars.r || !off) return false;
    vars.last_pos = place;
    vars.r.addClass(TreeDndContext._ZQ_VALID_DROP);
    if (place === 'inside') return place;
    const top = off.top + (place === 'before' ? 0 : this.component._getNodeHeight());
    const left = off.right ?? off.left;
    vars.m.style.cssText = `position: absolute; top: ${top}px; left: ${left}px; width: ${targ_ml_width}px`;
    document.body.append(vars.m);
    return place;
  }

  _dndHideMarker(): void {
    this._dnd.vars.m.remove();
  }

  _dndOpen(): void {
    const { vars } = this._dnd;
    this._dnd.openTimerId = false;
    if (vars.r !== false && vars.r.hasClass(_ZQ_COLLAPSED)) this.component.expand(vars.r);
  }

  _clearDropClasses(node: JQuery): void {
    node.removeClass(TreeDndContext._ZQ_VALID_DROP);
  }

  _dragLeave(event: DragEvent): void {
    const { options, bInternalNode, vars } = this._dnd;
    const node = findNode(event.target);
    options.drop?.dragLeave?.(event, { item: node && !bInternalNode ? $(node) : null });
    // The drag has come to the next element before it leaves this one.
    if (vars.r && vars.r[0] !== findNode(event.relatedTarget)) this._clearDropClasses(vars.r);
    const isAtRoot = (event.target as Element).classList.contains('zq-tree');
    if (isAtRoot || !node || event.dataTransfer?.dropEffect === 'none') this._dndLeave();
    else this._dnd.nodeLastLeft = node;
  }

  /** The drag has left the tree. It may come back: what is dragged of its own nodes stays known. */
  _dndLeave(): void {
    const { o } = this._dnd.vars;
    this._dndClean();
    if (typeof o === 'object') this._dnd.vars.o = o;
  }

  /** Gives what the page's callback answers. */
  _dragDrop(event: DragEvent): unknown {
    const dnd = this._dnd;
    const { drop } = dnd.options.drop ?? {};
    const reference = dnd.vars.r;
    let result: unknown;
    let isRefused = false;
    if (reference) {
      if (drop) {
        result = drop(event, {
          reference: dnd.bInternalNode ? null : reference,
          position: dnd.bInternalNode ? 'first' : dnd.vars.last_pos,
          reorder: !dnd.foreign && dnd.reorder,
        });
      } else {
        isRefused = dnd.foreign || !dnd.reorder;
      }
      if (!isRefused && (!result || event.defaultPrevented)) this._dndFinishReorder(event);
      this._clearDropClasses(reference);
    }
    // The end of the drag is told to where it began.
    if (dnd.foreign) this._dndClean();
    if (!isRefused) {
      event.preventDefault();
      event.stopPropagation();
    }
    dnd.nodeLastLeft = null;
    return result;
  }

  /** The tree moves its own nodes. */
  _dndFinishReorder(event: DragEvent): void {
    const { dragStarted, reorder, vars } = this._dnd;
    const nodes = this.#getDragged();
    if (!dragStarted || !reorder || nodes.length === 0 || !vars.r) return;
    nodes.removeClass(TreeDndContext._ZQ_DRAG);
    this.component._moveNode(nodes, vars.r, vars.last_pos, DomUtils.isMetaKeyPressed(event));
    for (const node of nodes) this._dndFinishSelection($(node));
    vars.o = false;
  }

  /** Selects the nodes that were selected before they moved. */
  _dndFinishSelection(node: JQuery): void {
    if (node.hasClass(_ZQ_SELECTED)) {
      node.removeClass(_ZQ_SELECTED);
      this.component._select(node, true);
    }
    for (const child of this.component.getChildren(node) ?? []) this._dndFinishSelection($(child));
  }

  // Ending

  _dndClean(): void {
    const dnd = this._dnd;
    this._dndHideMarker();
    this._internalNode?.detach();
    if (dnd.openTimerId) clearTimeout(dnd.openTimerId);
    Object.assign(dnd.vars, { o: false, r: false });
    Object.assign(dnd, { nodeDraggedId: null, nodeLastEnter: null, nodeLastLeft: null });
    Object.assign(dnd, { foreign: false, after: false, before: false, inside: false, off: false });
    Object.assign(dnd, { prepared: false, openTimerId: false, bInternalNode: false });
  }

  _dndCleanAll(): void {
    const [container] = this.component._getContainer();
    for (const [type, handler] of this.#handlers) {
      container.removeEventListener(type, handler as EventListener);
    }
    this._dndClean();
  }
}

function findNode(target: EventTarget | null): HTMLElement | null {
  const item = target instanceof Element ? target.closest<HTMLElement>('li') : null;
  return item?.classList.contains(NODE_CLASS) ? item : null;
}

function makeMarker(): HTMLElement {
  const marker = document.createElement('div');
  marker.className = 'zq-tree-marker';
  return marker;
}

function makeTemporaryNode(): HTMLElement {
  const node = document.createElement('li');
  node.id = _ZQ_TEMPNODE;
  node.className = `${_ZQ_TEMPNODE} ${NODE_CLASS} zq-tree-leaf zq-valid-drop`;
  const makeIcon = () => Object.assign(document.createElement('ins'), { className: 'zq-tree-icon' });
  const link = Object.assign(document.createElement('a'), { href: '#' });
  link.append(makeIcon(), Object.assign(document.createElement('span'), { className: 'zq-tree-title' }));
  node.append(makeIcon(), link);
  return node;
}
