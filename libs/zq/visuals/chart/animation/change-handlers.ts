import {
  type AnimatedItem,
  Animator,
  AnimFadeIn,
  AnimFadeOut,
  Container,
  CustomAnimation,
  type DataAnimationHandler,
  type Displayable,
  Matrix,
  type Playable,
  Shape,
  SimpleMarker,
} from 'zqs/zqlumo-toolkit';
import type { LumoChartObjPeer } from '../interaction/object-peer';
import type { LumoChartBar } from '../shapes/bar';
import type { LumoChartBoxAndWhisker } from '../shapes/box-and-whisker';
import type { LumoChartCandlestick } from '../shapes/candlestick';
import type { LumoChartRangeMarker } from '../shapes/range-marker';
import { type AnimatedShape, addParams, animateParams } from '../shapes/shape-animations';
import { createIndicator } from './change-indicators';

/** The order in which the parts of a change are played. They overlap. */
export const DELETE_PHASE = 0;
export const UPDATE_PHASE = 1;
export const INSERT_PHASE = 2;

/** What shapes may know of coming and going. Those that don't fade. */
interface ItemShape extends Displayable {
  getInsertAnim?(duration: number): Playable;
  getDeleteAnim?(duration: number): Playable;
}

/** Lets a drawn item come, change or go with a change of data. */
export abstract class LumoChartDataChangeHandler<S extends ItemShape = ItemShape> implements AnimatedItem {
  readonly _shape: S;
  // In seconds.
  readonly _insertDuration: number;
  readonly _updateDuration: number;
  readonly _deleteDuration: number;

  /**
   * @param duration seconds that the whole change lasts
   * @param id by its value items are found again
   * @param _getValue the value of the series in a group, if changes are to be marked
   */
  constructor(
    readonly _peer: LumoChartObjPeer,
    duration: number,
    private readonly id: unknown = null,
    readonly _getValue: ((groupIndex: number) => number | null) | null = null,
  ) {
    this._shape = _peer.getDisplayables()[0] as S;
    this._insertDuration = this._updateDuration = this._deleteDuration = duration / 2;
  }

  getId(): unknown {
    return this.id;
  }

  animateInsert(handler: DataAnimationHandler): void {
    const { _shape: shape, _insertDuration: duration } = this;
    const animation = shape.getInsertAnim?.(duration) ?? startFadeIn(shape, duration);
    handler.add(animation, INSERT_PHASE);
  }

  animateDelete(handler: DataAnimationHandler, deleteContainer: Container): void {
    const { _shape: shape, _deleteDuration: duration } = this;
    moveTo(deleteContainer, shape);
    const animation = shape.getDeleteAnim?.(duration) ?? new AnimFadeOut(shape.getCtx(), shape, duration);
    handler.add(animation, DELETE_PHASE);
  }

  animateUpdate(handler: DataAnimationHandler, oldHandler: AnimatedItem): void {
    const item = oldHandler as LumoChartDataChangeHandler<S>;
    handler.add(this.createUpdateAnim(item._shape, item), UPDATE_PHASE);
  }

  /** Whether a value has grown; nothing for one that is as before, or isn't to be marked. */
  protected compareTo(
    oldHandler: LumoChartDataChangeHandler<S>,
    groupIndex: number,
    oldGroupIndex: number,
  ): boolean | null {
    const value = this._getValue?.(groupIndex) ?? null;
    const oldValue = oldHandler._getValue?.(oldGroupIndex) ?? null;
    return value === null || oldValue === null || value === oldValue ? null : value > oldValue;
  }

  /** Takes the shape from where the old one was to its own place. */
  protected abstract createUpdateAnim(oldShape: S, oldHandler: LumoChartDataChangeHandler<S>): Playable;
}

/** Moves a shape into another container and leaves it where it is seen, also if it was turned. */
function moveTo(container: Container, shape: Displayable): void {
  let place = new Matrix();
  for (let parent = shape.getParent(); parent; parent = parent.getParent())
    place = place.concat(parent.getMatrix());
  place = place.translate(-container.getTranslateX(), -container.getTranslateY());
  if (place.equals(new Matrix())) {
    container.addChild(shape);
    return;
  }
  const holder = new Container(shape.getCtx());
  holder.setMatrix(place);
  holder.addChild(shape);
  container.addChild(holder);
}

function startFadeIn(shape: Displayable, duration: number): Playable {
  shape.setAlpha(0);
  return new AnimFadeIn(shape.getCtx(), shape, duration);
}

/** Lets a colour run into another one. */
export function addFillChange(animation: CustomAnimation, shape: Displayable, oldShape: Displayable): void {
  if (!(shape instanceof Shape && oldShape instanceof Shape)) return;
  const [oldFill, fill] = [oldShape.getFill(), shape.getFill()];
  if (!fill || !oldFill || fill.equals(oldFill)) return;
  animation.getAnimator().addProp(Animator.TYPE_FILL, shape, shape.getFill, shape.setFill, fill);
  shape.setFill(oldFill);
}

/** For shapes that a list of numbers describes. */
export class ParamsChangeHandler extends LumoChartDataChangeHandler<AnimatedShape> {
  protected override createUpdateAnim(oldShape: AnimatedShape): Playable {
    const { _shape: shape } = this;
    const animation = animateParams(
      shape,
      this._updateDuration,
      oldShape.getAnimParams(),
      shape.getAnimParams(),
    );
    addFillChange(animation, shape, oldShape);
    return animation;
  }
}

/** Lets a bar grow or shrink, with a mark at its end that tells which. */
export class BarChangeHandler extends LumoChartDataChangeHandler<LumoChartBar> {
  protected override createUpdateAnim(oldShape: LumoChartBar, oldHandler: BarChangeHandler): Playable {
    const { _shape: bar, _updateDuration: duration } = this;
    const animation = new CustomAnimation(bar.getCtx(), bar, duration);
    const isUp = this.compareTo(oldHandler, this._peer.getGroupIndex(), oldHandler._peer.getGroupIndex());
    const indicator = isUp === null ? null : createIndicator(bar, isUp, animation);
    const setParams = (params: readonly number[]) => bar.setAnimParams(params, indicator);
    const { TYPE_NUMBER_ARRAY } = Animator;
    animation
      .getAnimator()
      .addProp(TYPE_NUMBER_ARRAY, bar, bar.getAnimParams, setParams, bar.getAnimParams());
    const isTurned = oldShape._bHoriz !== bar._bHoriz;
    bar.setAnimParams(oldShape.getAnimParams(isTurned));
    addFillChange(animation, bar, oldShape);
    return animation;
  }
}

export class LumoChartDataChangeRangeMarker extends LumoChartDataChangeHandler<LumoChartRangeMarker> {
  protected override createUpdateAnim(oldShape: LumoChartRangeMarker): Playable {
    const { _shape: shape } = this;
    return animateParams(shape, this._updateDuration, oldShape.getAnimParams(), shape.getAnimParams());
  }
}

export class BoxChangeHandler extends LumoChartDataChangeHandler<LumoChartBoxAndWhisker> {
  protected override createUpdateAnim(oldShape: LumoChartBoxAndWhisker): Playable {
    return this._shape.getUpdateAnim(this._updateDuration, oldShape);
  }
}

export class CandlestickChangeHandler extends LumoChartDataChangeHandler<LumoChartCandlestick> {
  protected override createUpdateAnim(oldShape: LumoChartCandlestick): Playable {
    const { _shape: shape } = this;
    const animation = new CustomAnimation(shape.getCtx(), shape, this._updateDuration);
    const bars = [
      [shape._changeShape, oldShape._changeShape],
      [shape._rangeShape, oldShape._rangeShape],
    ];
    for (const [bar, oldBar] of bars) {
      if (!bar || !oldBar) continue;
      addParams(animation, bar, bar.getAnimParams());
      bar.setAnimParams(oldBar.getAnimParams());
      addFillChange(animation, bar, oldBar);
    }
    return animation;
  }
}

function getPlace(this: SimpleMarker): readonly number[] {
  return [this.getCx(), this.getCy(), this.getWidth()];
}
function setPlace(this: SimpleMarker, [cx, cy, size]: readonly number[]): void {
  this.setCx(cx).setCy(cy).setWidth(size).setHeight(size);
}

export class MarkerChangeHandler extends LumoChartDataChangeHandler {
  protected override createUpdateAnim(oldShape: ItemShape): Playable {
    const { _shape: shape } = this;
    const animation = new CustomAnimation(shape.getCtx(), shape, this._updateDuration);
    if (!(shape instanceof SimpleMarker && oldShape instanceof SimpleMarker)) return animation;
    const { TYPE_NUMBER_ARRAY } = Animator;
    animation.getAnimator().addProp(TYPE_NUMBER_ARRAY, shape, getPlace, setPlace, getPlace.call(shape));
    setPlace.call(shape, getPlace.call(oldShape));
    addFillChange(animation, shape, oldShape);
    return animation;
  }
}
