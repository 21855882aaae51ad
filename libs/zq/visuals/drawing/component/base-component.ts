import type { PlainRecord } from 'zqs/zqcore-base';
import type { Playable } from '../animation/playable';
import type { Rectangle } from '../geometry/rectangle';
import { ComponentEventType, EventFactory } from '../input/component-events';
import { noteInterruption } from '../input/event-info';
import type { EventManager } from '../input/event-manager';
import type { LogicalObject } from '../input/logical-object';
import { TextObjPeer } from '../input/text-peer';
import { AriaUtils, ResourceUtils } from '../page/aria-text';
import { Container } from '../scene/container';
import { findDisplayable } from '../scene/element-owner';
import type { FiredEvent } from '../scene/listener-list';
import type { LumoContext } from '../scene/rendering-context';
import type { CSSStyle } from '../style/css-style';
import type { MultilineText } from '../text/multiline-text';
import { BaseComponentCache } from './component-cache';
import type { BaseComponentDefaults } from './component-defaults';
import { drawEmptyText } from './empty-text';
import { appendPageDefinition, releasePageDefinitions } from './page-definitions';
import { UserWatch } from './user-watch';

/** By this the keyboard handler finds the text in the options cache. */
const NO_DATA_PEER = 'noDataPeer';

/** Data that come faster than they can be animated are there at once, until none has come for so many milliseconds. */
const CALM_TIME = 1000;

/** @param source the component that sends the event */
export type ComponentCallback = (event: FiredEvent, source?: unknown) => void;

/**
 * The base of every visualization. Its host creates it with a context, puts it on the stage, and then lets it render
 * with options and a size. A component makes its defaults and its event manager in `Init`:
 *
 *     class Legend extends BaseComponent {
 *       override Init(context: Context) {
 *         super.Init(context);
 *         this.Defaults = new LegendDefaults(context);
 *       }
 *     }
 */
export abstract class BaseComponent<O extends object = PlainRecord> extends Container {
  declare Defaults: BaseComponentDefaults<O>;
  /** The merged options of the last render. There are none before the first. */
  declare Options: O;
  declare Width: number;
  declare Height: number;
  declare EventManager: EventManager | null;
  /** What plays for the render that is going on. Its end callback forgets it. */
  declare Animation: Playable | null;
  /** Keeps the end of an animation that was stopped from counting as the end of a render. */
  declare AnimationStopped: boolean;
  declare private optionsCache: BaseComponentCache;
  declare private cache: BaseComponentCache;
  declare private callback: ComponentCallback | null;
  declare private callbackObj: unknown;
  /** Whether new data come faster than they can be animated, and when they last did. */
  declare private isRushed: boolean;
  declare private rushTime: number;
  /** There from the first time on that `MayAnimate` is asked. */
  declare private userWatch: UserWatch | null;
  /** What the last `renderEmptyText` has drawn. */
  declare private emptyText: MultilineText | null;

  /** @param callback gets what happens in the component, and is called on `callbackObj` */
  constructor(context: LumoContext, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context);
    this.callback = callback ?? null;
    this.callbackObj = callbackObj;
  }

  override Init(context: LumoContext): void {
    super.Init(context);
    this.Width = 0;
    this.Height = 0;
    this.EventManager = null;
    this.Animation = null;
    this.AnimationStopped = false;
    this.optionsCache = new BaseComponentCache();
    this.cache = new BaseComponentCache();
    this.isRushed = false;
    this.rushTime = Number.NEGATIVE_INFINITY;
    this.userWatch = null;
    this.emptyText = null;
  }

  /** Draws the component anew, with the options it had if there are none. Ends with `RenderComplete`. */
  abstract render(options: Partial<O> | null | undefined, width: number, height: number): void;

  /** Dims all but the items of some categories, without a render. */
  highlight(_categories: readonly string[]): void {}

  /** Selects items by their ids, without a render. */
  select(_selection: readonly unknown[]): void {}

  /** The first step of every component's own: forgets what was worked out from earlier options. */
  SetOptions(options?: Partial<O> | null): void {
    if (options) this.optionsCache.clearCache();
  }

  GetDefaults(): O {
    return this.Defaults.getDefaults();
  }

  getOptions(): O {
    return this.Options;
  }

  getWidth(): number {
    return this.Width;
  }

  getHeight(): number {
    return this.Height;
  }

  getEventManager(): EventManager | null {
    return this.EventManager;
  }

  /** For what holds during one render. The component clears it. */
  getCache(): BaseComponentCache {
    return this.cache;
  }

  /** For what holds as long as the options do. */
  getOptionsCache(): BaseComponentCache {
    return this.optionsCache;
  }

  /** The item that the keyboard is at. */
  getKeyboardFocus(): LogicalObject | null {
    return this.EventManager?.getFocus() ?? null;
  }

  dispatchEvent(event: FiredEvent): void {
    this.callback?.call(this.callbackObj, event, this);
  }

  /** Takes an event of the event manager or of a component inside. Components follow it before they pass it on. */
  processEvent(event: FiredEvent, _source?: unknown): void {
    this.dispatchEvent(event);
  }

  /** Tells the host that the render is over, with its animation. */
  RenderComplete(): void {
    this.dispatchEvent(EventFactory.newEvent(ComponentEventType.READY));
  }

  /** @param jumpToEnd brings everything to where the animation leads */
  StopAnimation(jumpToEnd = false): void {
    if (!this.Animation) return;
    this.AnimationStopped = true;
    const now = performance.now();
    this.isRushed = now - this.rushTime < CALM_TIME;
    this.rushTime = now;
    this.Animation.stop(jumpToEnd);
  }

  /**
   * Whether a drawing may move to where it belongs. Under the hand of the user it is there at once, and with live data,
   * which would only jerk from one animation to the next. Ask it first, with the first render too: from then on it is
   * known what the user holds.
   */
  protected MayAnimate(): boolean {
    this.userWatch ??= new UserWatch(this.context.getContainer(), (event) => this.endAnimation(event));
    const now = performance.now();
    this.isRushed &&= now - this.rushTime < CALM_TIME;
    if (this.isRushed) this.rushTime = now;
    return (!this.isRushed || this.IsElsewhere()) && !this.userWatch.isPressing();
  }

  /** Whether the user has gone to another part of the data, which is shown as a way there also among live data. */
  protected IsElsewhere(): boolean {
    return false;
  }

  /**
   * Plays what leads to the new drawing. What the mouse shows waits until the end callback calls `ResumeListening`. A
   * press, a key or the wheel ends the animation, and then counts.
   */
  protected PlayAnimation(animation: Playable): void {
    this.EventManager?.pauseHover();
    this.Animation = animation;
    animation.play();
  }

  /** Called at the end of a render once the old drawing has gone, also when the next one has stopped its animation. */
  protected ResumeListening(): void {
    this.EventManager?.resumeHover();
  }

  /** Whether a finger that is held on an item asks for its menu. */
  hasContextMenu(): boolean {
    return this.context.hasContextMenu?.() ?? false;
  }

  /** Whether this is the component of its context, and no part of another one. */
  IsParentRoot(): boolean {
    return this.getParent() === this.context.getStage();
  }

  GetComponentDescription(): string {
    return this.getTranslation('componentName');
  }

  UpdateAriaAttributes(): void {
    if (!this.IsParentRoot()) return;
    this.context.setAriaRole('application');
    const description = AriaUtils.processAriaLabel(this.GetComponentDescription());
    const parts = [this.getTranslation('labelDataVisualization'), description];
    this.context.setAriaLabel(ResourceUtils.format(this.getTranslation('labelAndValue'), parts));
  }

  /** Puts a definition where all drawings of the page can refer to it, until the last of them ends. */
  appendSharedDefs<E extends Element>(element: E): E {
    return appendPageDefinition(element);
  }

  /** Draws what stands in place of missing data, where the keyboard reaches it. */
  renderEmptyText(
    container: Container,
    message: string,
    space: Rectangle,
    eventManager: EventManager,
    style?: CSSStyle | null,
  ): MultilineText {
    const text = drawEmptyText(container, message, space, style);
    const tooltip = text.isTruncated() ? text.getUntruncatedTextString() : null;
    const peer = new TextObjPeer(container, text, tooltip, null, null, { id: NO_DATA_PEER });
    this.optionsCache.putToCache(NO_DATA_PEER, peer);
    eventManager.associate(text, peer);
    this.emptyText = text;
    return text;
  }

  /** For components that keep what they have drawn when the data come. The keyboard no longer finds the message either. */
  removeEmptyText(): void {
    this.emptyText?.removeFromParent();
    this.emptyText?.destroy();
    this.emptyText = null;
    this.optionsCache.putToCache(NO_DATA_PEER, undefined);
  }

  override _release(): void {
    // An animation may still use the event manager.
    this.StopAnimation();
    this.userWatch?.stop();
    this.EventManager?.removeListeners(this);
    this.EventManager?.destroy();
    this.EventManager = null;
    releasePageDefinitions();
    super._release();
  }

  private endAnimation(event: Event): void {
    if (!this.Animation) return;
    noteInterruption(event);
    const displayable = findDisplayable(event.target);
    const object = this.EventManager?.GetLogicalObject(displayable);
    this.Animation.stop(true);
    // The last step may have drawn anew what the hand is on. It still stands for the same.
    const isGone = displayable?.getElem().isConnected === false;
    if (isGone && object) this.EventManager?.associate(displayable, object);
  }

  private getTranslation(name: string): string {
    const options = this.Options as { translations?: Record<string, string> } | undefined;
    return options?.translations?.[name] ?? '';
  }
}
