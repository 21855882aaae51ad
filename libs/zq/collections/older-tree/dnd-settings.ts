/** Where a drop would land, relative to the reference node. "first" is before the first child of an open one. */
export type DropPosition = 'before' | 'inside' | 'after' | 'first';

type DragCallback<D> = (event: DragEvent, details: D) => unknown;

export interface DropDetails {
  /** Null in an empty tree. */
  reference: JQuery | null;
  position: DropPosition;
  /** Whether the nodes come from this tree, which moves them itself unless the callback answers true. */
  reorder: boolean;
}

/** What a tree's option `dnd` says. */
export interface TreeDndOptions {
  /** Lets the user drag nodes out of the tree. */
  drag?: {
    /** The types under which the data of the nodes is offered, as JSON. */
    dataTypes?: string | string[];
    dragStart?: DragCallback<{ nodes: JQuery }>;
    drag?: DragCallback<{ nodes: JQuery }>;
    dragEnd?: DragCallback<{ nodes: JQuery }>;
  } | null;
  /** What may be dropped on the tree. */
  drop?: {
    /** The types that the tree takes in. */
    dataTypes?: string | string[];
    dragLeave?: DragCallback<{ item: JQuery | null }>;
    drop?: DragCallback<DropDetails>;
  } | null;
  /** Whether the user may put the nodes into another order. */
  reorder?: boolean;
  /** Milliseconds after which a closed node opens on which the drag rests. Without it none does. */
  openTimeout?: number;
}

/** What is dragged: nodes of this tree, a node of another one (1), something else (2), or nothing. */
type Dragged = JQuery | 1 | 2 | false;

/** The settings of a tree's drag and drop, and how things stand with a drag. */
export interface TreeDndState {
  readonly options: TreeDndOptions;
  readonly reorder: boolean;
  readonly dragFromEnabled: boolean;
  /** Whether nodes only change their places in this tree. */
  readonly pureReorder: boolean;
  readonly dragDataTypes: readonly string[];
  readonly openTimeoutMs: number;
  openTimerId: ReturnType<typeof setTimeout> | false;
  /** What is dragged, the reference node below it, the marker, and where a drop would land. */
  readonly vars: { o: Dragged; r: JQuery | false; m: HTMLElement; last_pos: DropPosition };
  /** Whether the drag has begun elsewhere. */
  foreign: boolean;
  /** Whether the reference is the temporary node of an empty tree. */
  bInternalNode: boolean;
  prepared: boolean;
  /** Where the pointer is, whether a drop is allowed there or not. */
  place: DropPosition;
  /** The place of the reference node in the document, in pixels. */
  off: { top: number; left: number; right?: number } | false;
  /** The width of the marker, in pixels. */
  targ_ml_width: number;
  before: boolean;
  after: boolean;
  inside: boolean;
  nodeDraggedId: string | null;
  nodeLastEnter: Element | null;
  nodeLastLeft: Element | null;
  dragStarted: boolean;
}

export function toList(types: string | readonly string[] | undefined): readonly string[] {
  return typeof types === 'string' ? [types] : (types ?? []);
}

export function readDndOptions(
  options: TreeDndOptions | null | undefined,
  marker: HTMLElement,
): TreeDndState {
  const { drag, reorder = false, openTimeout = 0 } = options ?? {};
  return {
    options: options ?? {},
    reorder,
    dragFromEnabled: Boolean(drag),
    pureReorder: reorder && !drag,
    dragDataTypes: toList(drag?.dataTypes),
    openTimeoutMs: openTimeout,
    openTimerId: false,
    vars: { o: false, r: false, m: marker, last_pos: 'inside' },
    foreign: false,
    bInternalNode: false,
    prepared: false,
    place: 'inside',
    off: false,
    targ_ml_width: 0,
    before: false,
    after: false,
    inside: false,
    nodeDraggedId: null,
    nodeLastEnter: null,
    nodeLastLeft: null,
    dragStarted: false,
  };
}
