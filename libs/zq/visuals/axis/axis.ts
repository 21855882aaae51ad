import {
  Agent,
  BaseComponent,
  type ComponentCallback,
  type Context,
  CSSStyle,
  type Dimension,
  type LogicalObject,
  Obj,
  Rectangle,
} from 'zqs/zqlumo-toolkit';
import { LumoAxisAutomation } from './axis-automation';
import { LumoAxisDefaults } from './axis-defaults';
import { findPlaces, getPreferredSize, render } from './axis-drawing';
import { LumoAxisEventManager, LumoAxisKeyboardHandler } from './axis-events';
import type { LumoAxisInfo } from './axis-info';
import type { AxisOptions } from './axis-options';
import type { LumoAxisObjPeer } from './axis-peer';

/** Draws the title and the labels of an axis. Lines and ticks belong to the plot area. */
export class LumoAxis extends BaseComponent<AxisOptions> {
  #info: LumoAxisInfo | null = null;
  #bounds: Rectangle | null = null;
  #peers: LumoAxisObjPeer[] = [];
  #automation?: LumoAxisAutomation;

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    this.Defaults = new LumoAxisDefaults(context);
    const events = new LumoAxisEventManager(this);
    events.addListeners(this);
    events.setKeyboardHandler(new LumoAxisKeyboardHandler(events, this));
    this.EventManager = events;
  }

  static getDefaults(skin?: string): AxisOptions {
    return new LumoAxisDefaults().getDefaults(skin);
  }

  /** An axis that isn't drawn needs no defaults: it only tells which value stands where. */
  override SetOptions(options?: Partial<AxisOptions> | null): void {
    super.SetOptions(options);
    if (options?.rendered === 'off') {
      const { tickLabel } = options;
      const style = new CSSStyle(tickLabel?.style);
      options.tickLabel = { ...tickLabel, rotation: tickLabel?.rotation ?? 'none', rendered: 'off', style };
      options.titleStyle = new CSSStyle(options.titleStyle);
      this.Options = options as AxisOptions;
    } else if (options) {
      this.Options = this.Defaults.calcOptions(options);
    } else {
      this.Options ??= this.GetDefaults();
    }
    this.Options.isRTL = Agent.isRightToLeft(this.context);
  }

  /** The room that the axis needs of what it is offered. @param isRendered whether it counts as drawn in any case */
  getPreferredSize(
    options: Partial<AxisOptions> | null,
    maxWidth: number,
    maxHeight: number,
    isRendered = false,
  ): Dimension {
    this.SetOptions(options);
    return getPreferredSize(this, maxWidth, maxHeight, isRendered);
  }

  /** Tells `getInfo` of an axis of some size, without measuring any labels. */
  __findPlaces(options: Partial<AxisOptions>, width: number, height: number): void {
    this.SetOptions(options);
    findPlaces(this, new Rectangle(0, 0, width, height));
  }

  override render(options?: Partial<AxisOptions> | null, width = 0, height = 0, x = 0, y = 0): void {
    this.getCache().clearCache();
    this.SetOptions(options);
    this.#peers = [];
    this.Width = width;
    this.Height = height;
    while (this.getNumChildren() > 0) {
      const child = this.getChildAt(0);
      child?.removeFromParent();
      child?.destroy();
    }
    render(this, new Rectangle(x, y, width, height));
  }

  /** Where each value stands since the axis was measured or drawn last. */
  getInfo(): LumoAxisInfo | null {
    return this.#info;
  }

  __setInfo(info: LumoAxisInfo): void {
    this.#info = info;
  }

  /** What the last render has covered, or null where the axis isn't shown. */
  __getBounds(): Rectangle | null {
    return this.#bounds;
  }

  __setBounds(bounds: Rectangle): void {
    this.#bounds = bounds;
  }

  __registerObject(peer: LumoAxisObjPeer): void {
    this.#peers.push(peer);
  }

  /** The labels that the keyboard can reach. */
  __getKeyboardObjects(): readonly LumoAxisObjPeer[] {
    return this.#peers;
  }

  /** Moves the keyboard to the label with the same id, after a render has replaced it. */
  setKeyboardFocus(navigable: LogicalObject, isShown = false): void {
    const { EventManager } = this;
    if (!EventManager) return;
    const id = navigable.getId?.();
    const peer =
      this.#peers.find((other) => Obj.compareValues(this.context, other.getId(), id)) ??
      new LumoAxisKeyboardHandler(EventManager as LumoAxisEventManager, this).getDefaultNavigable(
        this.#peers,
      );
    EventManager.setFocusObj(peer);
    if (!peer) return;
    if (isShown) peer.showKeyboardFocusEffect();
    const displayable = peer.getDisplayable();
    displayable.setAriaProperty('label', peer.getAriaLabel());
    this.context.setActiveElement(displayable);
  }

  getAutomation(): LumoAxisAutomation {
    this.#automation ??= new LumoAxisAutomation(this);
    return this.#automation;
  }
}
