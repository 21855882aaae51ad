import { Agent, BaseComponent, Container, type Playable } from 'zqs/zqlumo-toolkit';
import {
  type AnimatableShape,
  animateChange,
  animateDisplay,
  animateExchange,
  getDuration,
} from './gauge-animation';
import { compareThresholds } from './gauge-data';
import type { GaugeOptions } from './gauge-options';

/** Draws a gauge anew as a whole, and lets each drawing take the place of the one before. */
export abstract class DrawnGauge<O extends GaugeOptions = GaugeOptions> extends BaseComponent<O> {
  /** Those of the drawing that move when the value changes. Drawings add theirs. */
  _shapes: AnimatableShape[] = [];
  #oldShapes: AnimatableShape[] = [];
  #container: Container | null = null;
  /** The drawing before, while it still goes. */
  #oldContainer: Container | null = null;
  #isResize = false;
  /** Whether the drawing appears as a whole. Half of the way, there may be nothing to see of it. */
  #appearsWhole = false;

  /** @returns whether the drawing is complete. Otherwise there is nothing to animate. */
  abstract Render(container: Container, width: number, height: number): boolean;

  /** Whether the user is just changing the value. */
  abstract isEditing(): boolean;

  /** Called when a drawing stands, before it is animated. */
  protected abstract followRender(): void;

  /** @param options complete, since each kind has merged them with its defaults */
  override SetOptions(options?: Partial<O> | null): void {
    super.SetOptions(options);
    this.Options = (options ?? this.GetDefaults()) as O;
    const { className, style } = this.Options;
    if (className) this.Options.svgClassName = className;
    if (style) this.Options.svgStyle = style;
    if (Agent.isEnvironmentTest()) {
      Object.assign(this.Options, { animationOnDisplay: 'none', animationOnDataChange: 'none' });
    }
  }

  /** Without options, the gauge shows again what it has. */
  override render(options?: Partial<O> | null, width?: number, height?: number): void {
    this.StopAnimation(this.#appearsWhole);
    if (options || !this.Options) this.SetOptions(options);
    else this.getOptionsCache().clearCache();
    this.Options.thresholds?.sort(compareThresholds);
    this.#takeSize(width, height);
    this.#oldShapes = this._shapes;
    this._shapes = [];
    this.#removeOldContainer();
    this.#oldContainer = this.#container;
    const container = new Container(this.context);
    this.#container = container;
    this.addChildAt(container, 0);
    const isComplete = this.Render(container, this.Width, this.Height);
    this.followRender();
    if (isComplete) this.PostRender(options, container);
    else this._onAnimEnd();
  }

  /** Shows a value that the user is just choosing. */
  renderUpdate(): void {
    this.render();
  }

  /** Animates the drawing if it shows something new, and ends the render. */
  PostRender(options: Partial<O> | null | undefined, container: Container): void {
    const { animationOnDisplay, animationOnDataChange } = this.Options;
    const hasAnimation = [animationOnDisplay, animationOnDataChange].some((type) => type !== 'none');
    // The parts of a rating have none, and so follow no hands.
    const mayAnimate = hasAnimation && this.MayAnimate() && !this.#isResize && !this.isEditing();
    const hasRoom = this.Width > 0 && this.Height > 0;
    const animation = options && mayAnimate && hasRoom ? this.#makeAnimation(container) : null;
    if (!animation) {
      this._onAnimEnd();
      return;
    }
    this.Animation = animation;
    animation.setOnEnd(this._onAnimEnd, this);
    animation.play();
  }

  /** @param duration in seconds */
  CreateAnimOnDataChange(
    oldShapes: readonly AnimatableShape[],
    newShapes: readonly AnimatableShape[],
    _animationType: string,
    duration: number,
  ): Playable {
    return animateChange(this.context, oldShapes, newShapes, duration);
  }

  _onAnimEnd(): void {
    this.#removeOldContainer();
    if (!this.AnimationStopped) this.RenderComplete();
    this.Animation = null;
    this.AnimationStopped = false;
  }

  #takeSize(width?: number, height?: number): void {
    if (!Number.isFinite(width) || !Number.isFinite(height)) return;
    const hasChanged = (old: number, size: unknown) => old !== 0 && old !== size;
    this.#isResize = hasChanged(this.Width, width) || hasChanged(this.Height, height);
    this.Width = width as number;
    this.Height = height as number;
  }

  #makeAnimation(container: Container): Playable | null {
    const oldContainer = this.#oldContainer;
    const { animationOnDisplay, animationOnDataChange: type } = this.Options;
    this.#appearsWhole = (oldContainer ? type : animationOnDisplay) !== 'auto';
    if (!oldContainer) return animateDisplay(this, container, this._shapes);
    const exchange = animateExchange(this, oldContainer, container);
    if (exchange || type !== 'auto') return exchange;
    this.#removeOldContainer();
    return this.CreateAnimOnDataChange(this.#oldShapes, this._shapes, type, getDuration(this));
  }

  #removeOldContainer(): void {
    this.#oldContainer?.removeFromParent();
    this.#oldContainer?.destroy();
    this.#oldContainer = null;
  }
}
