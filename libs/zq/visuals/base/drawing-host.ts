import { Components } from 'zqs/zqcomponentcore';
import { type ComponentCallback, Context, type FiredEvent } from 'zqs/zqlumo-toolkit';
import { installServices } from './drawing-services';
import type { DataProviderConfigs } from './provider-config';
import { ReadinessWidget } from './readiness';
import type { VisualComponent } from './visual-component';

/** All visualizations have this class as long as their component lives. */
export const HOST_CLASS = 'zq-lumobase';

/** An element that holds another visualization for a drawing knows the context of that. */
export type ContextHolder = Element & { _lumocontext?: Context };

/** Has a drawing in its element, and the component that draws there. */
export abstract class DrawingHost extends ReadinessWidget {
  static override options: object = {};
  declare _context: Context | null;
  declare _component: VisualComponent | null;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    const [element] = this.element;
    element.classList.add(...this._GetComponentStyleClasses());
    const sharedContext = (element.parentElement as ContextHolder | null)?._lumocontext;
    const context = sharedContext ?? new Context(element);
    this._context = context;
    if (!sharedContext) installServices(context, this, Object.keys(this._GetSimpleDataProviderConfigs()));
    this._component = this._CreateLumoComponent(context, this._HandleEvent, this);
    if (!sharedContext) context.getStage().addChild(this._component);
  }

  /** Makes the component. It reports through the callback, which is called on the given object. */
  abstract _CreateLumoComponent(
    context: Context,
    callback: ComponentCallback,
    callbackObj: unknown,
  ): VisualComponent;

  /** Called by the component. */
  abstract _HandleEvent(event: FiredEvent): void;

  /** The classes of the element, which it loses with its component. */
  _GetComponentStyleClasses(): string[] {
    return [HOST_CLASS];
  }

  /** Tells of the options that take data providers. */
  _GetSimpleDataProviderConfigs(): DataProviderConfigs {
    return {};
  }

  /** The component of a visualization that is to be drawn in this one. */
  _GetLumoComponent(element: Element): VisualComponent | null {
    const widget = Components.__GetWidgetConstructor(element)?.('instance') as DrawingHost | undefined;
    return widget?._component ?? null;
  }

  override _destroy(): void {
    const [element] = this.element;
    const holder = element.parentElement as ContextHolder | null;
    const isShared = Boolean(holder?._lumocontext);
    if (holder && isShared) holder._lumocontext = undefined;
    this._component?.destroy();
    this._component = null;
    element.replaceChildren();
    for (const name of ['role', 'tabindex', 'aria-activedescendant']) element.removeAttribute(name);
    element.classList.remove(...this._GetComponentStyleClasses());
    super._destroy();
    if (!isShared) this._context?.destroy();
    this._context = null;
  }
}
