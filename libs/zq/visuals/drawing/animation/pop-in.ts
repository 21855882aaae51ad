import { Point } from '../geometry/point';
import { Container } from '../scene/container';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { Animator } from './animator';
import { type AnimatedObjects, BaseAnimation } from './base-animation';

/** Not 0, at which an object would lose its rotation. */
const START_SCALE = 0.01;

/** Stands in an object's place while that grows, so that it can do so about its own centre. */
interface TempContainer {
  container: Container;
  object: Displayable;
  /** Where the object stood in its parent. */
  translation: Point;
}

/** Lets objects grow from nothing to their size. */
export class AnimPopIn extends BaseAnimation {
  #tempContainers: TempContainer[] = [];

  /** @param isCentered grows them about their centres, not their origins */
  constructor(
    context: LumoContext,
    objects: AnimatedObjects<Displayable>,
    private readonly isCentered: boolean,
    duration?: number | null,
    delay?: number | null,
  ) {
    super(context, objects, duration, delay);
  }

  protected override InitEndState(object: Displayable): void {
    let grown = object;
    if (this.isCentered) {
      const container = new Container(this.context);
      const translation = new Point(object.getTranslateX(), object.getTranslateY());
      this.#tempContainers.push({ container, object, translation });
      grown = container;
    }
    const animator = this.getAnimator();
    animator.addProp(Animator.TYPE_NUMBER, grown, grown.getScaleX, grown.setScaleX, 1);
    animator.addProp(Animator.TYPE_NUMBER, grown, grown.getScaleY, grown.setScaleY, 1);
  }

  protected override InitStartState(object: Displayable): void {
    const temp = this.#tempContainers.find((candidate) => candidate.object === object);
    if (temp) this.#wrap(temp);
    (temp?.container ?? object).setScale(START_SCALE, START_SCALE);
  }

  protected override OnAnimEnd(): void {
    this.RemoveTempContainers();
    super.OnAnimEnd();
  }

  protected RemoveTempContainers(): void {
    for (const { container, object, translation } of this.#tempContainers) {
      const parent = container.getParent();
      // The object may have been taken out meanwhile.
      if (container.contains(object)) {
        object.setTranslate(translation.x, translation.y);
        parent?.addChildAt(object, parent.getChildIndex(container));
      }
      container.removeFromParent();
    }
    this.#tempContainers = [];
  }

  /** Puts the container into the object's place, with its origin at the object's centre. */
  #wrap({ container, object, translation }: TempContainer): void {
    const parent = object.getParent();
    const { x, y } = object.getMatrix().transformPoint(object.getDimensions().getCenter());
    parent?.addChildAt(container, parent.getChildIndex(object));
    container.addChild(object);
    container.setTranslate(x, y);
    object.setTranslate(translation.x - x, translation.y - y);
  }
}
