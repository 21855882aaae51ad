import type { LumoContext } from '../scene/rendering-context';
import type { EasingFunction } from './easing';
import { type AnimatedTypes, LumoInterpolator } from './interpolator';
import { type CallbackPair, Playable, type PlayableCallback } from './playable';
import type { LumoScheduler } from './scheduler';

type Kind = keyof AnimatedTypes;
type Value = AnimatedTypes[Kind];

interface Tween {
  readonly type: Kind;
  readonly getter: () => Value;
  readonly setter: (value: Value) => void;
  readonly end: Value;
  /** Read when the animator starts, so that the object can be put into its start state until then. */
  start?: Value;
}

/** In seconds. */
const DEFAULT_DURATION = 0.5;

/** Whether the user has asked for less motion. Then everything is at its end at once. */
const reducedMotion = window.matchMedia('(prefers-reduced-motion: reduce)');

/** Changes properties of objects over time, from what they are when it starts to what they shall be. */
export class Animator extends Playable {
  static readonly TYPE_COLOR = 'color';
  static readonly TYPE_COLOR_ARRAY = 'colorArray';
  static readonly TYPE_FILL = 'fill';
  static readonly TYPE_GROW_POLYLINE = 'growPolyline';
  static readonly TYPE_MATRIX = 'matrix';
  static readonly TYPE_NUMBER = 'number';
  static readonly TYPE_NUMBER_ARRAY = 'numberArray';
  static readonly TYPE_PATH = 'path';
  static readonly TYPE_POLYLINE = 'polyline';
  static readonly TYPE_RECTANGLE = 'rectangle';
  static readonly TYPE_STROKE = 'stroke';

  readonly #scheduler: LumoScheduler;
  readonly #tweens = new Map<object, Tween[]>();
  readonly #duration: number;
  readonly #delay: number;
  #easing?: EasingFunction | null;
  #onInit: CallbackPair = [null, null];
  /** Whether the start values have been read. */
  #isInitialized = false;
  /** Whether the objects stand in their start state and wait for the first frame. */
  #isPrepared = false;
  #isRunning = false;
  /** The frame that it waits for to start. */
  #frame: number | null = null;
  /** Milliseconds of a clock that nobody can set back. */
  #startTime = 0;
  /** From 0 to 1, with the delay. Playing once more goes on from there. */
  #progress = 0;

  /**
   * @param duration seconds. Default: 0.5.
   * @param delay seconds before anything changes
   */
  constructor(
    context: LumoContext,
    duration?: number | null,
    delay?: number | null,
    easing?: EasingFunction | null,
  ) {
    super(context);
    this.#scheduler = context.getScheduler();
    this.#duration = duration || DEFAULT_DURATION;
    this.#delay = delay || 0;
    this.#easing = easing;
  }

  /** Has a property of an object end at a value. Naming the same property again replaces that value. */
  addProp<K extends Kind, O extends object>(
    type: K,
    object: O,
    getter: (this: O) => AnimatedTypes[K],
    setter: (this: O, value: AnimatedTypes[K]) => unknown,
    end: AnimatedTypes[K],
  ): void {
    const tween = { type, getter, setter, end } as unknown as Tween;
    if (this.#isInitialized) tween.start = getter.call(object);
    const tweens = this.#tweens.get(object);
    const index = tweens?.findIndex((other) => other.getter === tween.getter) ?? -1;
    if (!tweens) this.#tweens.set(object, [tween]);
    else if (index < 0) tweens.push(tween);
    else tweens[index] = tween;
  }

  /** Where a property of an object will end; nothing for one that isn't animated. */
  getDestVal<T>(object: object, getter: () => T): T | undefined {
    return this.#tweens.get(object)?.find((tween) => tween.getter === (getter as unknown))?.end as
      | T
      | undefined;
  }

  setEasing(easing?: EasingFunction | null): void {
    this.#easing = easing;
  }

  getOnInit(): CallbackPair {
    return this.#onInit;
  }

  /** Replaces what is called just before the start values are read. */
  setOnInit(callback: PlayableCallback | null, receiver?: unknown): void {
    this.#onInit = [callback, receiver];
  }

  override getDuration(): number {
    return this.#duration;
  }

  _getTotalDuration(): number {
    return this.#duration + this.#delay;
  }

  isRunning(): boolean {
    return this.#isRunning;
  }

  override initialize(): void {
    this.#isPrepared = true;
  }

  override play(immediate = false): void {
    if (immediate) this._processPlay();
    else this.#frame ??= requestAnimationFrame(() => this._processPlay());
  }

  override stop(jumpToEnd = false): void {
    const isWaiting = this.#frame !== null || (this.#isPrepared && jumpToEnd);
    if (!this.#isRunning && !isWaiting) return;
    if (jumpToEnd) {
      this._processInitialize();
      this._processStep(1);
    }
    this._processEnd();
  }

  /** Called by the scheduler on each frame, with the time of the clock. */
  processTime(time: number): void {
    if (!this.#isRunning) return;
    const progress = (time - this.#startTime) / (this._getTotalDuration() * 1000);
    const isOver = progress >= 1 || reducedMotion.matches;
    this._processStep(isOver ? 1 : progress);
    if (isOver) this._processEnd();
  }

  _processPlay(): void {
    this.#stopWaiting();
    this._processInitialize();
    this.#startTime = performance.now() - this.#progress * this._getTotalDuration() * 1000;
    this.#isRunning = true;
    this.#scheduler.addScheduled(this);
    this.#scheduler.play();
  }

  _processInitialize(): void {
    if (this.#isInitialized) return;
    const [callback, receiver] = this.#onInit;
    callback?.call(receiver);
    for (const [object, tweens] of this.#tweens) {
      for (const tween of tweens) tween.start = tween.getter.call(object);
    }
    this.#isInitialized = true;
  }

  /** @param progress from 0 to 1, with the delay */
  _processStep(progress: number): void {
    this.#progress = progress;
    const delay = this.#delay / this._getTotalDuration();
    const moved = (progress - delay) / (1 - delay);
    if (moved < 0) return;
    const isOver = progress === 1;
    const eased = this.#easing?.(moved) ?? moved;
    for (const [object, tweens] of this.#tweens) {
      for (const { type, setter, start, end } of tweens) {
        const value = isOver
          ? end
          : LumoInterpolator.interpolate(this.context, type, start as Value, end, eased);
        setter.call(object, value);
      }
    }
  }

  _processEnd(): void {
    this.#stopWaiting();
    this.#isRunning = false;
    // Before the call: it may play this animator again.
    this.#scheduler.removeScheduled(this);
    this.CallOnEnd();
  }

  #stopWaiting(): void {
    if (this.#frame !== null) cancelAnimationFrame(this.#frame);
    this.#frame = null;
    this.#isPrepared = false;
  }
}
