/*
 * Passes a component's lifecycle calls, focus, node lookups and context menu gestures on to its
 * list engine. In setup, release, attaching, detaching, showing and refreshing the base class goes
 * first and the engine second; destruction runs the other way round. Except in `widget`, the
 * engine is used without a check, so it must be set before those calls come.
 */
import { BaseComponent, type Menu, type SubIdLocator } from 'zqs/zqcomponentcore';
import type { ContextMenuGesture } from 'zqs/zqgestureutils';
import $ from 'zqs/zqjquery';
import type { _zqListView } from './engine/list-engine';

/** A component whose items a list engine shows. It makes the engine when it is created. */
export class EngineWidget extends BaseComponent {
  /**
   * `declare` creates no field, so an engine assigned while the base constructor runs isn't reset
   * to undefined afterwards.
   */
  declare engine: _zqListView;

  override _SetupResources(): void {
    super._SetupResources();
    this.engine.setupResources();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this.engine.releaseResources();
  }

  /** A list that only moves keeps its items. */
  override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  /** Browsers put a list that moves back to its top. */
  override __handleConnected(): void {
    super.__handleConnected();
    this.engine.notifyAttached();
  }

  override _destroy(): void {
    // The engine calls into its component, so it ends before the base class does.
    this.engine.destroy();
    super._destroy();
  }

  override widget(): JQuery<HTMLElement> {
    // Without an engine yet, the base class answers.
    return this.engine ? $(this.engine.container) : super.widget();
  }

  override GetFocusElement(): HTMLElement {
    return this.engine.GetFocusElement();
  }

  override refresh(): void {
    super.refresh();
    if (this.engine.isAvailable()) this.engine.refresh();
  }

  override getNodeBySubId(locator: SubIdLocator | null): Element | null {
    return this.engine.getNodeBySubId(locator);
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    return this.engine.getSubIdByNode(node);
  }

  override _NotifyAttached(): void {
    super._NotifyAttached();
    this.engine.notifyAttached();
  }

  override _NotifyDetached(): void {
    super._NotifyDetached();
    this.engine.notifyDetached();
  }

  override _NotifyShown(): void {
    super._NotifyShown();
    this.engine.notifyShown();
  }

  override _NotifyContextMenuGesture(menu: Menu, event: Event, gesture: ContextMenuGesture): void {
    this.engine.notifyContextMenuGesture(menu, event, gesture);
  }
}
