/*
 * Adapts the toolkit's drag and drop to a diagram, where a node can be dragged itself or by a port
 * from which a link is drawn. PrepareDrag notes the port under the pointer, and the type, data and
 * feedback of the drag depend on that note, so it has to come first. On the other side,
 * GetDropTargetType notes the object and port under the pointer, which the payload and the drop
 * effect then read. Offsets are divided by the zoom, so that they hold at any zoom.
 */
import {
  EventManager,
  type LogicalObject,
  type LumoMouseEvent,
  type LumoTouchEvent,
  Point,
  type Rectangle,
  ToolkitUtils,
} from 'zqs/zqlumo-toolkit';
import type { Diagram } from '../diagram';
import type { DiagramDataContext } from '../diagram-options';
import { LumoDiagramLink } from '../links/diagram-link';
import { LumoDiagramNode } from '../nodes/diagram-node';

const ACTIVE_DROP = 'zq-active-drop';
const INVALID_DROP = 'zq-invalid-drop';

type DropTarget = 'background' | 'nodes' | 'ports' | 'links';

/** What a drag tells of a node: also where it stands among all that are dragged, in pixels of the natural size. */
type DraggedNode = DiagramDataContext & { nodeOffset: Point };

/** The part of a node that the application's selector names, at or around an element. */
function findPort(
  target: EventTarget | null,
  node: LumoDiagramNode,
  selector?: string | null,
): Element | null {
  if (!selector || !(target instanceof Element)) return null;
  try {
    const port = target.closest(selector);
    // The search upwards can leave the node and match something around it, which is no port of
    // this node. The node's own element does count.
    return port && node.getElem().contains(port) ? port : null;
  } catch {
    // The application's selector can't be read.
    return null;
  }
}

/**
 * The left and top edges may come from different boxes: for boxes at (10, 40) and (30, 20) the
 * corner is (10, 20).
 */
function getCorner(boxes: readonly Rectangle[]): Point {
  return new Point(Math.min(...boxes.map(({ x }) => x)), Math.min(...boxes.map(({ y }) => y)));
}

/** Lets nodes and their ports be dragged out of a diagram, and anything be dropped on its parts. */
export abstract class DiagramDragAndDrop extends EventManager {
  /** Where a drag would begin, or has begun, if that is a port. */
  #dragPort: Element | null = null;
  /**
   * Set together with the object below by GetDropTargetType, and valid only for the event it was
   * last called with.
   */
  #dropPort: Element | null = null;
  #dropObject: LogicalObject | null = null;
  /** What shows whether something can be dropped there. The pointer may have gone on. */
  #marked: Element | LogicalObject | null = null;

  constructor(protected readonly diagram: Diagram) {
    super(diagram.getCtx(), diagram.processEvent, diagram, diagram);
  }

  /** Whether a drag means a new link, and not the node. */
  get LinkCreationStarted(): boolean {
    return this.#dragPort !== null;
  }

  /** Whether the canvas follows the pointer, as far as the page lets it. */
  letCanvasMove(isFree: boolean): void {
    // Both must agree, so freeing the canvas after a drag doesn't turn on panning in a diagram
    // that has it off.
    this.diagram.getPanZoomCanvas()?.setPanningEnabled(isFree && this.diagram.IsPanningEnabled());
  }

  // Dragging

  override PrepareDrag(event: LumoMouseEvent | LumoTouchEvent): void {
    const object = this.GetLogicalObject(event.target);
    const selector = this.diagram.getOptions().dnd.drag?.ports?.selector;
    const { target } = event.getNativeEvent();
    // Written at each press, also with null, so that a port from an earlier drag doesn't turn this
    // one into a link. It is set before the base class goes on, which may already ask for it.
    this.#dragPort = object instanceof LumoDiagramNode ? findPort(target, object, selector) : null;
    super.PrepareDrag(event);
  }

  /**
   * Either kind of drag is enough here. Which of the two it becomes is told by GetDragSourceType.
   */
  override IsDragCandidate(object?: LogicalObject): boolean {
    if (!(object instanceof LumoDiagramNode)) return false;
    return this.IsDragSupported('nodes') || this.IsDragSupported('ports');
  }

  override GetDragSourceType(_event: LumoMouseEvent): 'nodes' | 'ports' | null {
    if (!(this.DragSource?.getDragObject() instanceof LumoDiagramNode)) return null;
    return this.#dragPort ? 'ports' : 'nodes';
  }

  override GetDragDataContexts(isSanitized = false): unknown {
    const node = this.DragSource?.getDragObject();
    if (!(node instanceof LumoDiagramNode)) return [];
    // Cleans only on request; otherwise the context is handed on as it is.
    const clean = <T extends object>(context: T) =>
      isSanitized ? ToolkitUtils.cleanDragDataContext(context) : context;
    if (this.#dragPort) {
      const dataContext = clean(node.getDataContext());
      // A port gives a single object, while dragged nodes give a list. The element of the port is
      // left out of the sanitized form.
      return isSanitized ? { dataContext } : { dataContext, portElement: this.#dragPort };
    }
    const nodes = this.diagram.getDragged(node);
    const boxes = nodes.map((each) => each.getKeyboardBoundingBox());
    const corner = getCorner(boxes);
    return nodes.map((each, i): DraggedNode => {
      // With corners at x 100 and 160 and a zoom of 0.5, the offsets are 0 and 120.
      const nodeOffset = this.#toContent(boxes[i].x - corner.x, boxes[i].y - corner.y);
      return clean({ ...each.getDataContext(), nodeOffset });
    });
  }

  /** To the corner around all that is dragged. */
  override GetDropOffset({ pageX, pageY }: LumoMouseEvent): Point | null {
    const node = this.DragSource?.getDragObject();
    if (!(node instanceof LumoDiagramNode)) return null;
    const corner = getCorner(this.diagram.getDragged(node).map((each) => each.getKeyboardBoundingBox()));
    const pointer = this.getCtx().pageToStageCoords(pageX, pageY);
    // Negative where the pointer is right of or below the corner: a corner at x 100 and a pointer
    // at 130 give -15 at a zoom of 2.
    return this.#toContent(corner.x - pointer.x, corner.y - pointer.y);
  }

  override OnDndDragStart(event: LumoMouseEvent): void {
    super.OnDndDragStart(event);
    // Read after the base class has run, so that a refusal made during its call counts and no
    // feedback for a link appears.
    const isRefused = event.getNativeEvent().defaultPrevented;
    if (this.#dragPort && !isRefused) this.diagram.showLinkCreationFeedback(this.#dragPort);
  }

  /**
   * Undoes what a drag of either kind may have left: the feedback for a link, a begun move of the
   * canvas and the lock on panning.
   */
  override OnDndDragEnd(event: LumoMouseEvent): void {
    super.OnDndDragEnd(event);
    this.diagram.HideLinkCreationFeedback();
    this.diagram.getPanZoomCanvas()?.panZoomEnd();
    this.letCanvasMove(true);
  }

  // Dropping

  override GetDropTargetType(event: LumoMouseEvent): DropTarget | null {
    const object = this.GetLogicalObject(event.target) ?? null;
    this.#dropObject = object;
    // Cleared before the early returns, or a port from the last event would still count over a
    // link or the background.
    this.#dropPort = null;
    if (!object) return 'background';
    if (object instanceof LumoDiagramLink) return 'links';
    // An object that is neither a link nor a node is no target, unlike empty ground, which has no
    // object at all.
    if (!(object instanceof LumoDiagramNode)) return null;
    const selector = this.diagram.getOptions().dnd.drop?.ports?.selector;
    this.#dropPort = findPort(event.getNativeEvent().target, object, selector);
    return this.#dropPort ? 'ports' : 'nodes';
  }

  /** Where in the layout something is dropped, and on what. */
  override GetDropEventPayload(event: LumoMouseEvent): unknown {
    const canvas = this.diagram.getPanZoomCanvas();
    const pointer = this.getCtx().pageToStageCoords(event.pageX, event.pageY);
    // From the stage to the layout, which undoes the panning and zoom of the content. Without a
    // canvas the point on the stage is used.
    const { x, y } = canvas?.getContentPane().stageToLocal(pointer) ?? pointer;
    const offset = this.GetTransferredDropOffset(event);
    // The offset leads from the pointer to the corner of what is dragged, so the place is that
    // corner: a pointer at x 200 with an offset of -15 gives 185.
    const place = { x: x + offset.x, y: y + offset.y };
    const object = this.#dropObject;
    if (!(object instanceof LumoDiagramNode || object instanceof LumoDiagramLink)) return place;
    const dataContext = object.getDataContext();
    // Relies on GetDropTargetType having run for this same event, as the object and the port come
    // from there.
    return this.#dropPort
      ? { ...place, dataContext, portElement: this.#dropPort }
      : { ...place, dataContext };
  }

  override ShowDropEffect(event: LumoMouseEvent): void {
    this.#showEffect(event, ACTIVE_DROP);
  }

  override ShowRejectedDropEffect(event: LumoMouseEvent): void {
    this.#showEffect(event, INVALID_DROP);
  }

  override ClearDropEffect(): void {
    // Done whatever is marked, because for the background there is no object and #marked stays
    // null.
    this.diagram.getPanZoomCanvas()?.getBackgroundPane().setClassName(null);
    const marked = this.#marked;
    this.#marked = null;
    // Which of the two classes was added isn't noted, so both are removed.
    if (marked instanceof Element) marked.classList.remove(ACTIVE_DROP, INVALID_DROP);
    else if (marked instanceof LumoDiagramNode || marked instanceof LumoDiagramLink) marked.ClearDropEffect();
  }

  #showEffect(event: LumoMouseEvent, styleClass: string): void {
    // Has to come before the target is read anew, while #marked still names the old one; otherwise
    // its mark would stay when the pointer moves on.
    this.ClearDropEffect();
    const type = this.GetDropTargetType(event);
    const object = this.#dropObject;
    // A port goes before its node, so that the mark is later taken off the element that got the
    // class.
    this.#marked = this.#dropPort ?? object;
    if (type === 'background') this.diagram.getPanZoomCanvas()?.getBackgroundPane().setClassName(styleClass);
    else if (type === 'ports') this.#dropPort?.classList.add(styleClass);
    else if (object instanceof LumoDiagramNode || object instanceof LumoDiagramLink) {
      object._createDropEffect(styleClass);
    }
  }

  /**
   * Turns a distance on the stage into one in the layout. It only scales, so it fits differences
   * between points and not the points themselves, which would need the panning too.
   */
  #toContent(x: number, y: number): Point {
    const zoom = this.diagram.getZoom();
    return new Point(x / zoom, y / zoom);
  }
}
