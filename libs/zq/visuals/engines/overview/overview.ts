import type {
  ComponentCallback,
  Context,
  Displayable,
  LumoMouseEvent,
  LumoTouchEvent,
  Point,
} from 'zqs/zqlumo-toolkit';
import { LumoOverviewEventManager } from './overview-events';
import { OverviewKeys } from './overview-keys';
import { type GivenOverviewOptions, LumoOverviewDefaults, type OverviewOptions } from './overview-options';
import { OverviewParser } from './overview-parser';
import { findDrawable, isOwnPart } from './overview-parts';
import { LumoOverviewRenderer } from './overview-renderer';

/**
 * Shows all of a range at a small scale, with a window over the part that its owner has in view. People drag the window
 * to scroll the main view, and its edges to change how much of it they see.
 *
 *     const overview = new Overview(context, this.processEvent, this);
 *     this.addChild(overview);
 *     overview.render({ xMin: 0, xMax: 24, x1: 6, x2: 8 }, width, 40);
 *
 * Owners draw what is in the range in `renderData` of a class of their own. They get events of the type "overview".
 */
export class Overview extends OverviewKeys {
  EventManager: LumoOverviewEventManager | null = null;
  readonly Defaults = new LumoOverviewDefaults();
  /** What the last render has drawn. What the owner had added before stays. */
  #drawn: Displayable[] = [];

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    if (!this.isInteractive()) return;
    this.EventManager = new LumoOverviewEventManager(this, context, callback, callbackObj);
    this.EventManager.addListeners(this);
  }

  /** @param options what is missing comes from the defaults */
  render(options: GivenOverviewOptions, width: number, height: number): void {
    this.cancelAnimation();
    this.#clear();
    this.Options = this.Defaults.calcOptions(options as Partial<OverviewOptions>);
    const parsed = new OverviewParser(this.context).parse(this.Options);
    this.setGeometry(parsed, width, height);
    const count = this.getNumChildren();
    LumoOverviewRenderer.renderOverview(this, parsed);
    for (let i = count; i < this.getNumChildren(); i++) this.#drawn.push(this.getChildAt(i)!);
    this.EventManager?.followRender(this.#drawn);
  }

  /** Draws what is in the range, below the border of the window. */
  renderData(_width: number, _height: number): void {}

  /** Whether the overview has a ground of its own. */
  isBackgroundRendered(): boolean {
    return true;
  }

  /** Gives what the owner has drawn under the pointer, if that is on such a thing. */
  HandleShapeMouseOver(event: LumoMouseEvent): Displayable | null {
    return this.#findOwners(event.target);
  }

  /** Gives what the pointer has left. */
  HandleShapeMouseOut(event: LumoMouseEvent): Displayable | null {
    return this.#findOwners(event.target);
  }

  /** Brings the window to a click beside it, unless that is on something that the owner has drawn: it gets that. */
  HandleShapeClick(event: LumoMouseEvent | LumoTouchEvent, pageX: number, pageY: number): Displayable | null {
    const owners = this.#findOwners(event.target);
    if (!owners) this.#bringWindow(this.stageToLocal(this.context.pageToStageCoords(pageX, pageY)));
    return owners;
  }

  override _release(): void {
    this.EventManager?.removeListeners(this);
    this.EventManager?.destroy();
    this.EventManager = null;
    super._release();
  }

  #clear(): void {
    this.EventManager?.releaseTip();
    for (const drawable of this.#drawn) {
      drawable.removeFromParent();
      drawable.destroy();
    }
    this.#drawn = [];
  }

  #findOwners(target: Displayable | null): Displayable | null {
    const drawable = findDrawable(this, target);
    return drawable && drawable !== this && !isOwnPart(drawable) ? drawable : null;
  }

  #bringWindow({ x, y }: Point): void {
    const window = this.getSlidingWindow();
    if (!window || this.isInWindow(x, y)) return;
    this.animateSlidingWindow(x - window.getWidth() / 2, y - window.getHeight() / 2);
  }
}
