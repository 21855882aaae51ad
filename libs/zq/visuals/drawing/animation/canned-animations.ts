import { Point } from '../geometry/point';
import { Rectangle } from '../geometry/rectangle';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { Animator } from './animator';
import { type AnimatedObjects, BaseAnimation } from './base-animation';

/** Anything that can fade. */
export interface Fadable {
  getAlpha(): number;
  setAlpha(alpha: number): void;
}

/** A point for each object, of which the last goes on for the rest, or one for all. */
export type ObjectPoints = Point | readonly Point[] | null;

/** Lasts its time and changes what its caller tells its animator to. */
export class CustomAnimation<T extends object = object> extends BaseAnimation<T> {}

export class AnimFadeIn<T extends Fadable = Fadable> extends BaseAnimation<T> {
  protected override InitEndState(object: T): void {
    this.getAnimator().addProp(Animator.TYPE_NUMBER, object, object.getAlpha, object.setAlpha, 1);
  }

  protected override InitStartState(object: T): void {
    object.setAlpha(0);
  }
}

export class AnimFadeOut extends BaseAnimation<Fadable> {
  protected override InitEndState(object: Fadable): void {
    this.getAnimator().addProp(Animator.TYPE_NUMBER, object, object.getAlpha, object.setAlpha, 0);
  }
}

/** Gives each object a point of its own. */
abstract class PointAnimation extends BaseAnimation {
  readonly #points: readonly Point[];
  #next = 0;

  constructor(
    context: LumoContext,
    objects: AnimatedObjects<Displayable>,
    points?: ObjectPoints,
    duration?: number | null,
    delay?: number | null,
  ) {
    super(context, objects, duration, delay);
    this.#points = [points ?? []].flat() as Point[];
  }

  protected takePoint(): Point | undefined {
    return this.#points[Math.min(this.#next++, this.#points.length - 1)];
  }
}

// Both coordinates at once, or each frame would write the transform twice.
function getPlace(this: Displayable): readonly number[] {
  return [this.getTranslateX(), this.getTranslateY()];
}
function setPlace(this: Displayable, [x, y]: readonly number[]): void {
  this.setTranslate(x, y);
}
function getScale(this: Displayable): readonly number[] {
  return [this.getScaleX(), this.getScaleY()];
}
function setScale(this: Displayable, [x, y]: readonly number[]): void {
  this.setScale(x, y);
}

/** Moves each object by an offset. */
export class AnimMoveBy extends PointAnimation {
  protected override InitEndState(object: Displayable): void {
    const { x, y } = this.takePoint() ?? new Point();
    const end = [object.getTranslateX() + x, object.getTranslateY() + y];
    this.getAnimator().addProp(Animator.TYPE_NUMBER_ARRAY, object, getPlace, setPlace, end);
  }
}

/** Moves each object to a place. */
export class AnimMoveTo extends PointAnimation {
  protected override InitEndState(object: Displayable): void {
    const { x, y } = this.takePoint() ?? new Point();
    this.getAnimator().addProp(Animator.TYPE_NUMBER_ARRAY, object, getPlace, setPlace, [x, y]);
  }
}

/** Brings each object to a scale. */
export class AnimScaleTo extends PointAnimation {
  protected override InitEndState(object: Displayable): void {
    const { x, y } = this.takePoint() ?? new Point(1, 1);
    this.getAnimator().addProp(Animator.TYPE_NUMBER_ARRAY, object, getScale, setScale, [x, y]);
  }
}

/** Lets objects grow out of one side, corner or the centre of a box while they fade in. */
export class AnimScaleFadeIn extends AnimFadeIn<Displayable> {
  protected override savesMatrices = true;
  readonly #minScale: number;

  /** @param minScale how large they start, as a part of their size. Default: 0.5. */
  constructor(
    context: LumoContext,
    objects: AnimatedObjects<Displayable>,
    private readonly bounds: Rectangle,
    private readonly direction: string = BaseAnimation.DIR_NW,
    minScale?: number | null,
    duration?: number | null,
    delay?: number | null,
  ) {
    super(context, objects, duration, delay);
    this.#minScale = minScale || 0.5;
  }

  protected override InitEndState(object: Displayable): void {
    super.InitEndState(object);
    this.getAnimator().addProp(
      Animator.TYPE_MATRIX,
      object,
      object.getMatrix,
      object.setMatrix,
      object.getMatrix(),
    );
  }

  protected override InitStartState(object: Displayable): void {
    super.InitStartState(object);
    const scaleX = object.getScaleX() * this.#minScale;
    const scaleY = object.getScaleY() * this.#minScale;
    const { x, y, w, h } = object.getDimensions();
    const size = new Rectangle(0, 0, scaleX * w, scaleY * h);
    const corner = BaseAnimation.GetAlignCompassPoint(size, this.bounds, this.direction);
    // What it draws may begin beside its own origin.
    object._modifyMatrix(scaleX, scaleY, corner.x - x * scaleX, corner.y - y * scaleY);
  }
}
