import type { Matrix } from '../geometry/matrix';
import { Point } from '../geometry/point';
import type { Rectangle } from '../geometry/rectangle';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { Animator } from './animator';
import { Easing, type EasingFunction } from './easing';
import { Playable } from './playable';

/** What is animated: one object, or a list of which absent ones are left out. */
export type AnimatedObjects<T> = T | readonly (T | null | undefined)[] | null | undefined;

const EASINGS = new Map<string, EasingFunction>([
  ['linear', Easing.linear],
  ['quadraticIn', Easing.quadraticIn],
  ['quadraticOut', Easing.quadraticOut],
  ['quadraticInOut', Easing.quadraticInOut],
  ['cubicIn', Easing.cubicIn],
  ['cubicOut', Easing.cubicOut],
  ['bounceIn', Easing.backIn],
  ['bounceOut', Easing.backOut],
  ['elasticIn', Easing.elasticIn],
  ['elasticOut', Easing.elasticOut],
]);

/** Where each direction lies in a box: parts of its width and height. */
const COMPASS = new Map<string, [across: number, down: number]>([
  ['n', [0.5, 0]],
  ['ne', [1, 0]],
  ['e', [1, 0.5]],
  ['se', [1, 1]],
  ['s', [0.5, 1]],
  ['sw', [0, 1]],
  ['w', [0, 0.5]],
  ['nw', [0, 0]],
]);
const CENTER: [number, number] = [0.5, 0.5];

/**
 * Animates objects in a way that its subclasses know. They tell how each object ends, and then put it into the state
 * from which it starts.
 */
export abstract class BaseAnimation<T extends object = Displayable> extends Playable {
  static readonly EASING_LINEAR = 'linear';
  static readonly EASING_QUADRATIC_IN = 'quadraticIn';
  static readonly EASING_QUADRATIC_OUT = 'quadraticOut';
  static readonly EASING_QUADRATIC_IN_OUT = 'quadraticInOut';
  static readonly EASING_CUBIC_IN = 'cubicIn';
  static readonly EASING_CUBIC_OUT = 'cubicOut';
  static readonly EASING_CUBIC_IN_OUT = 'cubicInOut';
  static readonly EASING_BOUNCE_IN = 'bounceIn';
  static readonly EASING_BOUNCE_OUT = 'bounceOut';
  static readonly EASING_ELASTIC_IN = 'elasticIn';
  static readonly EASING_ELASTIC_OUT = 'elasticOut';

  static readonly DIR_N = 'n';
  static readonly DIR_NE = 'ne';
  static readonly DIR_E = 'e';
  static readonly DIR_SE = 'se';
  static readonly DIR_S = 's';
  static readonly DIR_SW = 'sw';
  static readonly DIR_W = 'w';
  static readonly DIR_NW = 'nw';
  static readonly DIR_C = 'c';

  protected readonly objects: readonly T[];
  /** Hides the objects when the animation has ended. */
  protected hidesObjectsOnEnd = false;
  /** Gives the objects the transforms back that they had before their start states. */
  protected savesMatrices = false;
  readonly #animator: Animator;
  #matrices: Matrix[] = [];
  #isInitialized = false;

  /**
   * @param duration seconds. Default: 0.5.
   * @param delay seconds before anything moves
   */
  constructor(
    context: LumoContext,
    objects?: AnimatedObjects<T>,
    duration?: number | null,
    delay?: number | null,
  ) {
    super(context);
    this.objects = [objects].flat().filter((object) => object != null) as T[];
    const easing = BaseAnimation.GetEasingFunction(BaseAnimation.EASING_CUBIC_IN_OUT);
    this.#animator = new Animator(context, duration, delay, easing);
    this.#animator.setOnEnd(this.OnAnimEnd, this);
  }

  static GetEasingFunction(easing: string): EasingFunction {
    return EASINGS.get(easing) ?? Easing.cubicInOut;
  }

  /** The point of a box that lies in a direction from its centre. */
  static GetCompassPoint({ x, y, w, h }: Rectangle, direction: string): Point {
    const [across, down] = COMPASS.get(direction) ?? CENTER;
    return new Point(x + across * w, y + down * h);
  }

  /** The top left corner of an object that stands inside a box, close to the side or corner in a direction. */
  static GetAlignCompassPoint(object: Rectangle, bounds: Rectangle, direction: string): Point {
    const [across, down] = COMPASS.get(direction) ?? CENTER;
    const { x, y } = BaseAnimation.GetCompassPoint(bounds, direction);
    return new Point(x - across * object.w, y - down * object.h);
  }

  getAnimator(): Animator {
    return this.#animator;
  }

  override getDuration(): number {
    return this.#animator.getDuration();
  }

  override initialize(): void {
    this.#animator.initialize();
    if (this.#isInitialized) return;
    this.#isInitialized = true;
    // An end state may depend on what the start state is about to change.
    for (const object of this.objects) this.InitEndState(object);
    for (const object of this.objects) {
      if (this.savesMatrices) this.#matrices.push((object as unknown as Displayable).getMatrix());
      this.InitStartState(object);
    }
    this.InitializePlay();
  }

  override play(immediate = false): void {
    this.initialize();
    this.#animator.play(immediate);
  }

  override stop(jumpToEnd = false): void {
    this.#animator.stop(jumpToEnd);
  }

  /** Tells the animator where an object ends. */
  protected InitEndState(_object: T): void {}

  /** Puts an object to where it starts. */
  protected InitStartState(_object: T): void {}

  /** Runs once, when all objects stand in their start states. */
  protected InitializePlay(): void {}

  protected OnAnimEnd(): void {
    if (this.hidesObjectsOnEnd) this.SetObjectsVisible(false);
    if (this.savesMatrices) this.RestoreOriginalMatrices();
    this.CallOnEnd();
  }

  protected SetObjectsVisible(visible: boolean): void {
    for (const object of this.objects) (object as unknown as Displayable).setVisible(visible);
  }

  protected RestoreOriginalMatrices(): void {
    this.#matrices.forEach((matrix, i) => {
      (this.objects[i] as unknown as Displayable).setMatrix(matrix);
    });
  }
}
