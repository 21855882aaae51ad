import type { Legend } from 'zqs/zqlegend-toolkit';
import { ItemComponent, placeKeyboardFocus } from 'zqs/zqlumo-items';
import {
  type ComponentCallback,
  ComponentEventType,
  type Container,
  type Context,
  CSSStyle,
  EventFactory,
  type FiredEvent,
  Rectangle,
} from 'zqs/zqlumo-toolkit';
import { LumoTagCloudDefaults } from './tag-defaults';
import { LumoTagCloudRenderer } from './tag-drawing';
import { LumoTagCloudEventManager } from './tag-events';
import type { LumoTagCloudItem } from './tag-item';
import { LumoTagCloudKeyboardHandler } from './tag-keyboard';
import { updateLegend } from './tag-legend';
import type { TagCloudOptions } from './tag-options';
import { LumoTagCloudObjPeer } from './tag-peer';

interface CategoryToggle extends FiredEvent {
  category: string;
}

interface LegendOptionChange extends FiredEvent {
  key: string;
  value: unknown;
}

function isCategoryToggle(event: FiredEvent): event is CategoryToggle {
  return event.type === ComponentEventType.CATEGORY_HIDE || event.type === ComponentEventType.CATEGORY_SHOW;
}

/** Shows words, the larger the higher their values are. A legend below may say what their colours mean. */
export class TagCloud extends ItemComponent<TagCloudOptions> {
  /** The legend of the last render. */
  legend: Legend | null = null;
  _items: LumoTagCloudItem[] = [];
  /** In the order in which people read the tags. */
  _peers: LumoTagCloudObjPeer[] = [];
  /** Whether the legend brings about a render, and so shows already what has changed. */
  #isLegendUpToDate = false;

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    // Texts of many sizes keep the widths that they were measured with.
    context.getSvgDocument().setAttribute('text-rendering', 'geometricPrecision');
    const manager = new LumoTagCloudEventManager(this);
    manager.addListeners(this);
    manager.setKeyboardHandler(new LumoTagCloudKeyboardHandler(manager));
    this.EventManager = manager;
    this.Defaults = new LumoTagCloudDefaults(context);
  }

  override render(options?: Partial<TagCloudOptions> | null, width?: number, height?: number): void {
    this.StopAnimation(true);
    this.getCache().clearCache();
    this.SetOptions(options);
    this.Width = width ?? this.Width;
    this.Height = height ?? this.Height;
    const draw = (container: Container) => {
      this._items = [];
      this._peers = [];
      const space = new Rectangle(0, 0, this.Width, this.Height);
      LumoTagCloudRenderer.render(this, container, space);
    };
    this.Redraw(`${this.Width}x${this.Height}`, draw, this.OnRenderEnd);
  }

  OnRenderEnd(): void {
    this.RemoveOldDrawing();
    placeKeyboardFocus(this.EventManager, this._peers);
    const { highlightedCategories } = this.Options;
    if (highlightedCategories?.length) this.highlight(highlightedCategories);
    this.ReportRenderEnd();
  }

  override highlight(categories?: readonly string[] | null): void {
    super.highlight(categories);
    this.legend?.highlight(categories);
  }

  /** Follows what happens to the tags and in the legend, and passes it on. */
  override processEvent(event: FiredEvent, source?: unknown): void {
    const isOwn = source === this;
    // The host waits for the end of this component's render.
    if (!isOwn && event.type === ComponentEventType.READY) return;
    if (!isOwn && event.type !== ComponentEventType.CATEGORY_HIGHLIGHT) this.#followIntoLegend();
    if (event.type === ComponentEventType.OPTION_CHANGE) {
      this.#keepLegendOption(event as LegendOptionChange);
      return;
    }
    if (isCategoryToggle(event)) this.#toggleCategory(event);
    if (isOwn) this.legend?.processEvent(event, source);
    super.processEvent(event, source);
  }

  getObjects(): readonly LumoTagCloudObjPeer[] {
    return this._peers;
  }

  /** Takes in tags that have been drawn. */
  registerItems(items: readonly LumoTagCloudItem[]): void {
    for (const item of items) {
      const peer = new LumoTagCloudObjPeer(this, item, item.getItem());
      peer.setSelectable(this.SelectionHandler !== null);
      this.EventManager?.associate(item, peer);
      this._items.push(item);
      this._peers.push(peer);
    }
  }

  /** Draws the legend anew, if there is one, and takes its room off the space. */
  renderLegend(space: Rectangle): void {
    const previous = this.legend;
    this.legend = updateLegend(this, space, this.#isLegendUpToDate);
    if (this.legend === previous) return;
    this.EventManager?.removeComponentKeyboardHandler(previous?.getEventManager());
    previous?.removeFromParent();
    previous?.destroy();
    const manager = this.legend?.getEventManager();
    if (manager) this.EventManager?.addComponentKeyboardHandlerAt(manager, 1);
  }

  override GetAnimatedItems(): readonly LumoTagCloudItem[] {
    return this._items;
  }

  override GetAnimationDuration(): number {
    return CSSStyle.getTimeMilliseconds(this.Options.styleDefaults.animationDuration);
  }

  override GetHoverDelay(): number {
    return CSSStyle.getTimeMilliseconds(this.Options.styleDefaults.hoverBehaviorDelay);
  }

  /** Sections of the legend open and close, which changes the room that it takes. */
  #keepLegendOption({ key, value }: LegendOptionChange): void {
    this.Options.legend = { ...this.Options.legend, [key]: value };
    this.render();
    this.dispatchEvent(EventFactory.newOptionChangeEvent(`legend.${key}`, value));
  }

  #toggleCategory({ type, category }: CategoryToggle): void {
    const others = this.Options.hiddenCategories.filter((hidden) => hidden !== category);
    const isHidden = type === ComponentEventType.CATEGORY_HIDE;
    this.Options.hiddenCategories = isHidden ? [...others, category] : others;
    this.#isLegendUpToDate = true;
    this.render();
    this.#isLegendUpToDate = false;
  }

  /** The user goes on with the keys where he has just clicked. */
  #followIntoLegend(): void {
    const manager = this.legend?.getEventManager();
    if (manager) this.EventManager?.setCurrentKeyboardHandler(manager);
  }
}
