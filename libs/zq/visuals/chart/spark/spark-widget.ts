/*
 * Puts a spark chart into a page element. One hook creates the component, another maps the rows of
 * a data provider to `items`, and a pair starts and ends the watch on the title. At a render the
 * title moves from the element into its data and from there into `shortDesc`, which feeds the tip
 * and the spoken label.
 */
import { LumoBaseComponent } from 'zqs/zqlumo-base';
import type { ComponentCallback, Context } from 'zqs/zqlumo-toolkit';
import { SparkChart } from '../zqchart-toolkit';
import type { SparkItemRecord } from './spark-automation';
import type { SparkOptions } from './spark-options';

export class ZqSparkChart extends LumoBaseComponent {
  static override options: object = {};
  declare options: LumoBaseComponent['options'] & Partial<SparkOptions>;
  declare _component: SparkChart | null;
  declare _titleObserver?: MutationObserver;

  override _CreateLumoComponent(
    context: Context,
    callback: ComponentCallback,
    callbackObj: unknown,
  ): SparkChart {
    return new SparkChart(context, callback, callbackObj);
  }

  override _GetComponentStyleClasses(): string[] {
    return [...super._GetComponentStyleClasses(), 'zq-sparkchart'];
  }

  override _SetupResources(): void {
    super._SetupResources();
    const [element] = this.element;
    // The page may describe later data by another title.
    this._titleObserver = new MutationObserver(() => element.hasAttribute('title') && this._RequestRender());
    // Removing the title in _Render also wakes the observer, but the attribute is gone by then, so
    // no endless round of renders begins.
    this._titleObserver.observe(element, { attributeFilter: ['title'] });
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    // Without this, a later change of the title would still ask a released widget to render.
    this._titleObserver?.disconnect();
  }

  override _GetSimpleDataProviderConfigs() {
    return {
      data: {
        templateName: 'itemTemplate',
        templateElementName: 'zq-spark-chart-item',
        resultPath: 'items',
      },
    };
  }

  /** The browser would show the title as a tip of its own over that of the drawing. */
  override _Render(isResize?: boolean): void {
    const [element] = this.element;
    const title = element.getAttribute('title');
    if (title !== null) {
      // The text is kept here because the next render no longer finds the attribute.
      this.element.data('title', title);
      element.removeAttribute('title');
    }
    const known = this.element.data('title') as string | undefined;
    // This has to come before the base class renders, since the drawing reads the description from
    // the options.
    if (known) this.options.shortDesc = known;
    super._Render(isResize);
  }

  /** What is shown of an item. */
  getDataItem(itemIndex: number): SparkItemRecord | null {
    // The result is null both before the component exists and for an index without an item.
    return this._component?.getAutomation().getDataItem(itemIndex) ?? null;
  }
}
