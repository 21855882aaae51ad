import {
  Animator,
  AnimFadeIn,
  CustomAnimation,
  type DataAnimationHandler,
  type Displayable,
  KeyboardHandler,
  type LumoKeyboardEvent,
  type Matrix,
  type Path,
  type Point,
  type Rectangle,
} from 'zqs/zqlumo-toolkit';
import type { LumoMapDataLayer } from '../layers/data-layer';
import { FocusOutline } from '../layers/focus-outline';
import type { LabelPlace } from '../layers/map-label';
import type { LumoSelectablePath } from '../layers/selectable-path';
import type { MapArea } from '../map-options';
import { isAhead } from './map-navigation';
import { AnimationPhase, LumoMapObjPeer } from './map-object';

/** By this it is known whether what was drawn of an area can stay. Only its colour can be another one. */
export function getAreaLook({ location, label, svgStyle, svgClassName }: MapArea): string {
  return JSON.stringify([String(location ?? ''), label, svgStyle, svgClassName]);
}

/** An area that the application gives a colour. */
export class LumoMapAreaPeer extends LumoMapObjPeer {
  /** As it was drawn. Applications may change their records. */
  readonly look: string;
  /** As large as the map makes it, so that it is measured only once. */
  #bounds: Rectangle | null = null;

  constructor(
    data: MapArea,
    dataLayer: LumoMapDataLayer,
    readonly path: LumoSelectablePath,
    readonly areaLabel: LabelPlace | null,
    center: Point,
    locationName: string | null,
  ) {
    super(data, dataLayer, path, center, locationName);
    this.look = getAreaLook(data);
  }

  override getLabelText(): string | null {
    return this.areaLabel?.getText() ?? super.getLabelText();
  }

  override GetNavigables(): readonly LumoMapObjPeer[] {
    return this._view.getLayers().getNavigableAreas();
  }

  /** An area that touches this one, or else the nearest across the water. */
  override findNeighbour(event: LumoKeyboardEvent): LumoMapObjPeer | null {
    // The boxes around neighbours may begin at the same place, whichever of them comes first.
    const areas = this.GetNavigables().filter((area) => isAhead(event, this.getCenter(), area.getCenter()));
    return (
      KeyboardHandler.getNextAdjacentNavigable<LumoMapObjPeer>(this, event, areas) ??
      KeyboardHandler.getNextNavigable<LumoMapObjPeer>(this, event, areas)
    );
  }

  override getMapBounds(): Rectangle {
    this.#bounds ??= this.path.getDimensions();
    return this.#bounds;
  }

  override getKeyboardBoundingBox(target?: Displayable | null): Rectangle {
    const stage = this._view.getCtx().getStage();
    return this.path.ConvertCoordSpaceRect(this.getMapBounds(), target ?? stage);
  }

  getDropSiteFeedback(): Path {
    return this.path.copyShape();
  }

  override HandleZoomEvent(matrix: Matrix): void {
    this.areaLabel?.update(matrix);
  }

  protected override makeFocusEffect(): FocusOutline {
    return new FocusOutline(this._dataLayer._dataAreaLayer, this.path.getCmds());
  }

  override animateInsert(handler: DataAnimationHandler): void {
    const fadeIn = new AnimFadeIn(this._view.getCtx(), this.path, this.getDuration());
    handler.add(fadeIn, AnimationPhase.INSERT);
  }

  /** Passes from one colour to the other. */
  override animateUpdate(handler: DataAnimationHandler, old: LumoMapObjPeer): void {
    old.hide();
    const fill = this.path.getFill();
    if (!(old instanceof LumoMapAreaPeer) || old.getDatatipColor() === this.getDatatipColor() || !fill)
      return;
    const change = new CustomAnimation(this._view.getCtx(), this.path, this.getDuration());
    this.path.setFill(old.path.getFill());
    change.getAnimator().addProp(Animator.TYPE_FILL, this.path, this.path.getFill, this.path.setFill, fill);
    handler.add(change, AnimationPhase.UPDATE);
  }

  /** Stands for the same outline now, over which the pointer may be. */
  override takeOver(previous: LumoMapAreaPeer): void {
    this.#bounds = previous.#bounds;
    this.state = { hovered: previous.isHovered(), selected: false, focused: false };
    this.path.setSelected(false);
  }

  remove(): void {
    this.areaLabel?.reset();
    this.path.removeFromParent();
    this.path.destroy();
  }

  override hide(): void {
    super.hide();
    this.areaLabel?.reset();
  }
}
