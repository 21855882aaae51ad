import { __registerWidget, BaseComponent } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { OptionChangesWidget } from './option-changes';
import type { TemplateFunction } from './template-functions';
import { getPropertyNames } from './template-properties';
import { unwatchView } from './view-watch';

/** Options that visualizations have in common. Each offers those that make sense for it. */
export interface VisualOptions {
  /** "off" for a drawing that keeps its size. */
  trackResize?: 'on' | 'off';
  /** The ids of the selected items. */
  selection?: unknown[];
  hiddenCategories?: string[];
  highlightedCategories?: string[];
  tooltip?: PlainRecord | null;
  /** What the component needs of the page, such as the classes of its icons. */
  _resources?: PlainRecord;
}

/**
 * The widget of every visualization. It has a component of the drawing toolkit draw what its options say, and writes
 * back what the user changes in the drawing. Each visualization says which component that is, and what is particular
 * to it:
 *
 *     class ZqLegend extends LumoBaseComponent {
 *       override _CreateLumoComponent(context: Context, callback: ComponentCallback, callbackObj: unknown) {
 *         return new Legend(context, callback, callbackObj);
 *       }
 *     }
 *     __registerWidget('zq.zqLegend', LumoBaseComponent, ZqLegend);
 *
 * It stands on ten classes, of which each extends the one before:
 *
 * 1. `ReadinessWidget` keeps the page busy until the drawing shows what it was told to.
 * 2. `DrawingHost` has the drawing in the element, and the component that draws there.
 * 3. `RenderPassWidget` prepares the options that the component gets.
 * 4. `RenderScheduleWidget` decides when the component draws.
 * 5. `ContentWidget` lets templates and functions of the application make content in the drawing.
 * 6. `TemplateFunctionWidget` lets the component call templates.
 * 7. `ProvidedDataWidget` reads the rows of data providers.
 * 8. `ComponentEventsWidget` writes back what the user changes, and opens the context menu.
 * 9. `LocatorWidget` finds the parts of the drawing for automated tests.
 * 10. `OptionChangesWidget` brings changed options into the drawing, in the cheapest way.
 */
export abstract class LumoBaseComponent extends OptionChangesWidget {
  static override options: object = {};
  declare options: OptionChangesWidget['options'] & VisualOptions;

  override _AfterCreate(): void {
    super._AfterCreate();
    this._ProcessOptions();
    this._Render();
  }

  override _SetupResources(): void {
    super._SetupResources();
    this._watchView();
    if (this._renderNeeded) this._Render();
    else this._followSize();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._renderNeeded = true;
    this._isRenderRequested = false;
    this._openings.clear();
    this._forgetPass();
    this._context?.hideTooltips();
    this._context?.releaseTooltipResources();
    this._removeResizeListener();
    unwatchView(this.element[0]);
    this._isFarAway = false;
    this._CleanAllTemplates();
    this._MakeReady();
    this._DataProviderHandler.release();
    this._TemplateHandler.release();
  }

  override _NotifyShown(): void {
    super._NotifyShown();
    if (this._renderNeeded) this._Render();
  }

  override refresh(): void {
    super.refresh();
    this._styleProcessor = undefined;
    this._context?.setReadingDirection(this._GetReadingDirection());
    this._Render();
  }

  /** The properties of an element in a template that make a record, without those for event listeners. */
  getElementPropertyNames(elementName: string): Set<string> {
    return getPropertyNames(elementName);
  }

  override _ProcessOptions(): void {
    const { tooltip } = this.options;
    if (typeof tooltip?._renderer !== 'function') return;
    const renderer = this._GetTemplateRenderer(tooltip._renderer as TemplateFunction, 'tooltip');
    this.options.tooltip = { renderer };
  }
}

__registerWidget('zq.lumoBaseComponent', BaseComponent, LumoBaseComponent, true);
