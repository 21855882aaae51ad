import type { SubIdLocator } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { LumoBaseComponent, type PlacedValues, type VisualEvent } from 'zqs/zqlumo-base';
import type { ComponentCallback, Context, NoCloneMap } from 'zqs/zqlumo-toolkit';
import type { ChartAxisOptions, ChartOptions, ChosenAxis, ValueKind } from '../model/options';
import { Chart } from '../zqchart-toolkit';
import { convertLocatorToSubId, convertSubIdToLocator } from './chart-locators';
import type { ChartProps, ViewportDetail } from './chart-props';
import * as Records from './chart-records';
import { CHART_STYLE_CLASSES } from './chart-styles';
import { type ChartDataItem, createGroupsAndSeries } from './rows-to-series';

const FORMATS: readonly ValueKind[] = [
  'close',
  'high',
  'label',
  'low',
  'open',
  'q1',
  'q2',
  'q3',
  'targetValue',
  'value',
  'volume',
  'x',
  'y',
  'y2',
  'z',
];

/** The options by which rows are put into groups and series. */
const ROW_OPTIONS = ['seriesComparator', 'groupComparator', 'type'];

/** What the options of an axis say of the part in view, in a form that can be compared. */
function writeLimits(axis?: ChartAxisOptions | null): string {
  const { viewportMin, viewportMax, viewportStartGroup, viewportEndGroup } = axis ?? {};
  return JSON.stringify([viewportMin, viewportMax, viewportStartGroup, viewportEndGroup]);
}

/** The element's drawing: hands its options to the chart, and what the user does in the chart to the page. */
export class ZqChart extends LumoBaseComponent {
  static override options: object = {};
  declare options: LumoBaseComponent['options'] &
    Partial<Omit<ChartOptions, keyof LumoBaseComponent['options']>> &
    Pick<ChartProps, 'groupComparator' | 'seriesComparator'>;
  declare _component: Chart | null;
  /**
   * What the page wanted to be seen when the user chose something else. That stays while data comes in, until the page
   * says what is to be seen or begins anew.
   */
  declare _replacedLimits: Partial<Record<ChosenAxis, string>>;

  override _ComponentCreate(): void {
    this._replacedLimits = {};
    super._ComponentCreate();
  }

  override _CreateLumoComponent(context: Context, callback: ComponentCallback, callbackObj: unknown): Chart {
    return new Chart(context, callback, callbackObj);
  }

  override _GetComponentStyleClasses(): string[] {
    return [...super._GetComponentStyleClasses(), 'zq-chart'];
  }

  override _GetChildStyleClasses() {
    return { ...super._GetChildStyleClasses(), ...CHART_STYLE_CLASSES };
  }

  override _LoadResources(): void {
    const getClasses = (icon: string) => `zq-fwk-icon zq-fwk-icon-${icon}`;
    this.options._resources = {
      ...this.options._resources,
      overviewGrippy: getClasses('drag-horizontal'),
      pan: getClasses('pan'),
      select: getClasses('marquee'),
      zoom: getClasses('magnifier'),
    };
  }

  /** The chart makes a copy of its own of the data, which would take as long once more. */
  override _GetComponentNoClonePaths(): NoCloneMap {
    const axis = { tickLabel: { converter: true } } as const;
    return {
      ...super._GetComponentNoClonePaths(),
      series: true,
      groups: true,
      pieCenter: { converter: true },
      xAxis: axis,
      yAxis: axis,
      y2Axis: axis,
      valueFormats: Object.fromEntries(FORMATS.map((kind) => [kind, { converter: true }])),
    };
  }

  override _ProcessOptions(): void {
    super._ProcessOptions();
    const { pieCenter, selection, data } = this.options;
    if (typeof pieCenter?._renderer === 'function') {
      const template = pieCenter._renderer as Parameters<this['_GetTemplateRenderer']>[0];
      const renderer = this._GetTemplateRenderer(template, 'center');
      this.options.pieCenter = { ...pieCenter, _renderer: undefined, renderer };
    }
    // Without a provider, items are known by plain ids alone.
    const hasRecords = typeof selection?.[0] === 'object' && selection[0] !== null;
    if (this._IsCustomElement() && hasRecords && !data) this.options.selection = undefined;
  }

  // Rows

  override _GetSimpleDataProviderConfigs() {
    return {
      data: {
        templateName: 'itemTemplate',
        templateElementName: 'zq-chart-item',
        derivedTemplates: ['seriesTemplate', 'groupTemplate'],
        resultPath: 'series',
      },
    };
  }

  override _ProcessTemplates(...args: Parameters<LumoBaseComponent['_ProcessTemplates']>): PlacedValues {
    const [dataProperty, , templateEngine, , , isRoot = true] = args;
    const known = isRoot && (this._TemplateHandler.getComponentResults(dataProperty) as PlacedValues | null);
    if (known) return known;
    const items = super._ProcessTemplates(...args).values[0] as ChartDataItem[];
    const { series, groups } = createGroupsAndSeries(this, templateEngine, items, dataProperty);
    const results = { paths: ['series', 'groups'], values: [series, groups] };
    if (isRoot) this._TemplateHandler.setComponentResults(dataProperty, results);
    return results;
  }

  // What is to be seen

  override _OptionChangeHandler(options: PlainRecord, isByUser: boolean): void {
    const isEmptied = 'series' in options && !(options.series as unknown[] | null)?.length;
    if (isEmptied || 'data' in options || 'type' in options) this._replacedLimits = {};
    for (const name of ['xAxis', 'yAxis'] as const) {
      const hasNewLimits = writeLimits(this.options[name]) !== this._replacedLimits[name];
      if (name in options && hasNewLimits) delete this._replacedLimits[name];
    }
    if (ROW_OPTIONS.some((name) => name in options)) this._TemplateHandler.clear('data');
    super._OptionChangeHandler(options, isByUser);
  }

  /** In another size, the chart is drawn as the user has left it. */
  override _KeepsOptionsOnResize(): boolean {
    return true;
  }

  override _RenderComponent(options: PlainRecord, isResize?: boolean): void {
    super._RenderComponent({ ...options, _chosenAxes: Object.keys(this._replacedLimits) }, isResize);
  }

  // What the user does

  override _HandleEvent(event: VisualEvent): void {
    const { type, complete, ...detail } = event;
    if (type === 'chartDrill') this._reportDrill(detail);
    else if (type === 'viewportChange')
      this._reportViewport(detail as unknown as ViewportDetail, complete === true);
    else if (type === 'selection' && complete === false) {
      this._trigger('selectInput', null, { items: event.selection });
    } else super._HandleEvent(event);
  }

  _reportDrill({ subType, ...detail }: PlainRecord): void {
    this._trigger('drill', null, detail);
    this._trigger(`${subType}Drill`, null, detail);
  }

  _reportViewport(detail: ViewportDetail, isComplete: boolean): void {
    if (detail.xMin != null) this._replacedLimits.xAxis = writeLimits(this.options.xAxis);
    if (detail.yMin != null) this._replacedLimits.yAxis = writeLimits(this.options.yAxis);
    this._trigger(isComplete ? 'viewportChange' : 'viewportChangeInput', null, detail);
  }

  // For tests and pages

  /** Finds the parts of the drawing by their names, such as "dataItem[0][2]". */
  getAutomation(): ReturnType<Chart['getAutomation']> | null {
    return this._component?.getAutomation() ?? null;
  }

  /** What is shown of an item. */
  getDataItem(seriesIndex: number, itemIndex: number): Records.DataItemRecord | null {
    return this._component && Records.describeItem(this._component, seriesIndex, itemIndex);
  }

  /** What is shown of a series. */
  getSeries(seriesIndex: number): Records.SeriesRecord | null {
    return this._component && Records.describeSeries(this._component, seriesIndex);
  }

  /** How many series there are. */
  getSeriesCount(): number {
    return this._component ? Records.getSeriesCount(this._component) : 0;
  }

  /** The name of a group, or the names that lead to it. */
  getGroup(groupIndex: number): unknown {
    return this._component && Records.getGroup(this._component, groupIndex);
  }

  /** How many groups there are. */
  getGroupCount(): number {
    return this._component ? Records.getGroupCount(this._component) : 0;
  }

  /** What is shown of the legend. */
  getLegend() {
    return this._component?.getAutomation().getLegend() ?? null;
  }

  /** What is shown of the plot area. */
  getPlotArea(): Records.AreaRecord | null {
    return this._component && Records.describePlotArea(this._component);
  }

  /** What is shown of the x axis. */
  getXAxis(): Records.AxisRecord | null {
    return this._component && Records.describeAxis(this._component, 'xAxis');
  }

  /** What is shown of the y axis. */
  getYAxis(): Records.AxisRecord | null {
    return this._component && Records.describeAxis(this._component, 'yAxis');
  }

  /** What is shown of the second y axis. */
  getY2Axis(): Records.AxisRecord | null {
    return this._component && Records.describeAxis(this._component, 'y2Axis');
  }

  /** The values of the axes at a point of the element, in pixels. */
  getValuesAt(x: number, y: number) {
    return this._component?.getValsAt(x, y) ?? null;
  }

  /** Tells what a node of the drawing stands for. */
  getContextByNode(node: Node): SubIdLocator | null {
    const locator = this.getSubIdByNode(node);
    return locator?.subId && locator.subId !== 'zq-chart-tooltip' ? locator : null;
  }

  override _ConvertLocatorToSubId(locator: SubIdLocator): string {
    return convertLocatorToSubId(locator);
  }

  override _ConvertSubIdToLocator(subId: string): Partial<SubIdLocator> {
    return convertSubIdToLocator(subId);
  }
}
