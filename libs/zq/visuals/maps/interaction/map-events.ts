import {
  type Context,
  CSSStyle,
  EventFactory,
  EventManager,
  type InputEvent,
  type LogicalObject,
  type LumoMouseEvent,
  type LumoTouchEvent,
  type SelectionEvent,
  type SelectionHandler,
  TouchResponse,
} from 'zqs/zqlumo-toolkit';
import type { DropSite, LumoMapAreaLayer } from '../layers/area-layer';
import type { LumoMapDataLayer } from '../layers/data-layer';
import { LumoMapArea } from '../layers/map-area';
import type { ThematicMap } from '../thematic-map';
import { LumoMapAreaPeer } from './area-object';
import { LumoMapLinkPeer } from './link-object';
import { LumoMapObjPeer } from './map-object';

/** The selection of one data layer. */
export interface MapSelectionEvent extends SelectionEvent {
  clientId?: string;
}

/** The kinds of what can be dragged, as options name them. */
function getKind(object: LumoMapObjPeer): string {
  if (object instanceof LumoMapAreaPeer) return 'areas';
  return object instanceof LumoMapLinkPeer ? 'links' : 'markers';
}

/** Of what something is dragged over. */
function getAreaId(object?: LogicalObject | null): string | null {
  if (object instanceof LumoMapArea) return String(object.getId());
  return object instanceof LumoMapAreaPeer ? object.getLocation() : null;
}

/** Follows the user on the map. Each data layer has a selection of its own. */
export class LumoThematicMapEventManager extends EventManager {
  constructor(
    context: Context,
    private readonly _tmap: ThematicMap,
  ) {
    super(context, _tmap.processEvent, _tmap, _tmap);
  }

  /** Without an object, that of a data layer in which something is selected. */
  override getSelectionHandler(object?: LogicalObject | null): SelectionHandler | null {
    if (object instanceof LumoMapObjPeer) return object.getDataLayer()._selectionHandler;
    if (object) return null;
    const handlers = this._tmap.getLayers().dataLayers.map(({ _selectionHandler }) => _selectionHandler);
    return handlers.find((handler) => handler?.getSelectedCount()) ?? null;
  }

  /** Tells the host which data layer the selection is of. */
  override fireSelectionEvent(object?: LogicalObject | null): void {
    if (!(object instanceof LumoMapObjPeer)) return;
    this.SetClickInfo(object);
    this.#fireSelection(object.getDataLayer());
  }

  /** Notes which data layer people work with. */
  SetClickInfo(object?: LogicalObject | null): void {
    this._tmap.setClickInfo(object instanceof LumoMapObjPeer ? object.getDataLayer() : null);
  }

  override OnClickInternal(event: LumoMouseEvent): void {
    const object = this.GetLogicalObject(event.target);
    this.SetClickInfo(object);
    if (!object?.isSelectable?.()) this.#clearSelections(event.ctrlKey);
  }

  /** A tap beside all items clears the selections. */
  override _processTouchSelectionClear(object?: LogicalObject): void {
    this.SetClickInfo(object);
    if (!object?.isSelectable?.()) this.#clearSelections(false);
  }

  override ProcessRolloverEvent(_event: InputEvent | null, object: LogicalObject, isOver: boolean): void {
    const options = this._tmap.getOptions();
    if (options.hoverBehavior !== 'dim' || !(object instanceof LumoMapObjPeer)) return;
    const categories = object.getCategories();
    options.highlightedCategories = isOver ? (categories as string[]) : null;
    this.RolloverHandler.processEvent(
      EventFactory.newCategoryHighlightEvent(options.highlightedCategories, isOver),
      this._tmap.getLayers().getNavigables(),
      CSSStyle.getTimeMilliseconds(options.styleDefaults.hoverBehaviorDelay),
      options.highlightMatch === 'any',
    );
  }

  /** A finger that moves the map must not select as well. */
  override GetTouchResponse(): string {
    const { panning, zooming, touchResponse } = this._tmap.getOptions();
    if (panning !== 'none' || zooming !== 'none') return TouchResponse.TOUCH_HOLD;
    return touchResponse === TouchResponse.TOUCH_START ? touchResponse : TouchResponse.AUTO;
  }

  // Dragging

  override IsDragCandidate(object?: LogicalObject): boolean {
    const isItem = object instanceof LumoMapObjPeer && object.isSelectable();
    return isItem && this.IsDragSupported(getKind(object));
  }

  /** The mouse takes along what can be dragged, not the map. */
  override PrepareDrag(event: LumoMouseEvent | LumoTouchEvent): void {
    super.PrepareDrag(event);
    const isDrag = !('touches' in event) && this.DragSource?.getDragCandidate();
    if (isDrag) this._tmap.getPanZoomCanvas()?.panZoomEnd();
  }

  override GetDragSourceType(): string | null {
    const object = this.DragSource?.getDragObject();
    return object instanceof LumoMapObjPeer ? getKind(object) : null;
  }

  override GetDragDataContexts(): unknown {
    const handler = this.getSelectionHandler(this.DragSource?.getDragObject());
    return (handler?.getSelection() ?? []).map((object) => (object as LumoMapObjPeer).getShortDescContext());
  }

  // Dropping

  override GetDropTargetType(event: LumoMouseEvent): string | null {
    return getAreaId(this.GetLogicalObject(event.target)) === null ? null : 'areas';
  }

  override GetDropEventPayload(event: LumoMouseEvent): unknown {
    return { location: getAreaId(this.GetLogicalObject(event.target)) };
  }

  override ShowDropEffect(event: LumoMouseEvent): void {
    this.#getAreaLayer()?.__showDropSiteFeedback(this.GetLogicalObject(event.target) as DropSite);
  }

  override ShowRejectedDropEffect(): void {
    this.ClearDropEffect();
  }

  override ClearDropEffect(): void {
    this.#getAreaLayer()?.__showDropSiteFeedback(null);
  }

  #getAreaLayer(): LumoMapAreaLayer | undefined {
    return this._tmap.getLayers().areaLayers[0];
  }

  #fireSelection(dataLayer: LumoMapDataLayer): void {
    dataLayer.raiseSelected();
    const ids = dataLayer._selectionHandler?.getSelectedIds() ?? [];
    // For when the same options are drawn again.
    dataLayer.getOptions().selection = ids;
    const event: MapSelectionEvent = EventFactory.newSelectionEvent(ids);
    event.clientId = dataLayer.getClientId();
    this.FireEvent(event);
  }

  /** @param isAdding whether the user holds the key with which several items are selected */
  #clearSelections(isAdding: boolean): void {
    const dataLayers = this._tmap.getLayers().dataLayers;
    const changed = dataLayers.filter(({ _selectionHandler }) =>
      _selectionHandler?.processClick(null, isAdding),
    );
    for (const dataLayer of changed) this.#fireSelection(dataLayer);
  }
}
