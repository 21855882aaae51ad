import {
  __registerWidget,
  type Action,
  CustomElementBridge,
  type PropertyChanged,
  type SubIdLocator,
} from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import { AllKeySetImpl, type KeySet } from 'zqs/zqkeyset';
import LumoAttributeUtils, {
  LumoBaseComponent,
  type PlacedValues,
  type RowContext,
  setExpandedDefault,
  VISUAL_METHODS,
  type VisualEvent,
  type VisualMethods,
} from 'zqs/zqlumo-base';
import {
  ArrayUtils,
  type ComponentCallback,
  type Context,
  type DragSourceOptions,
  type DropTargetOptions,
  JsonUtils,
} from 'zqs/zqlumo-toolkit';
import { toSections } from './legend-records';
import {
  getSectionIcons,
  Legend,
  type LegendItem,
  type LegendOptions,
  type LegendSection,
} from './zqlegend-toolkit';

type ItemProps = Omit<LegendItem, 'id' | 'style' | 'className' | '_boxPlot' | '_getDataContext'>;

export interface LegendProps {
  /** Stands over the sections. */
  legendTitle?: string;
  /** The sections to show, in their order. The items of a section may also be a promise. */
  sections?: LegendSection[];
  /**
   * Gives the items. Rows of a tree that have others below them become sections. The template "itemTemplate" says what
   * becomes of a row; without it, rows are taken as they are.
   */
  data?: DataProvider;
  /** Whether items follow each other in rows or in columns. Default: "vertical". */
  orientation?: 'horizontal' | 'vertical';
  /** Where the content stands in a wider element. Default: "start". */
  halign?: 'start' | 'center' | 'end';
  /** Gaps between the parts, in pixels. */
  layout?: Partial<LegendOptions['layout']>;
  /** The ground of the legend. Default: none. */
  backgroundColor?: string;
  /** The line around the legend. Default: none. */
  borderColor?: string;
  /** The look of names, by the names of style properties. */
  textStyle?: object;
  /** In pixels. Default: 12. */
  symbolWidth?: number;
  /** In pixels. Default: 12. */
  symbolHeight?: number;
  /** Whether a click on an item hides its category and shows it again. Default: "off". */
  hideAndShowBehavior?: 'on' | 'off';
  /** The categories that are hidden. */
  hiddenCategories?: string[];
  onHiddenCategoriesChanged?: PropertyChanged<string[]>;
  /** "dim" lets the item under the pointer stand out, here and in what follows `highlightedCategories`. Default: "none". */
  hoverBehavior?: 'dim' | 'none';
  /** Milliseconds for which the pointer rests before the first item stands out. Default: 200. */
  hoverBehaviorDelay?: number;
  /** The categories that stand out. */
  highlightedCategories?: string[];
  onHighlightedCategoriesChanged?: PropertyChanged<string[]>;
  /** The collapsible sections that are open, by `id` or else `title`. Default: all. */
  expanded?: KeySet;
  onExpandedChanged?: PropertyChanged<KeySet>;
  /** Whether items lead to more. Items can say so themselves. Default: "off". */
  drilling?: 'on' | 'off';
  /** Lets items be dragged out as "series", which tell their records, and other things be dropped on the legend. */
  dnd?: { drag?: { series?: DragSourceOptions }; drop?: { legend?: DropTargetOptions } };
  /** "off" for a drawing that keeps its size when the element has another one. Default: "on". */
  trackResize?: 'on' | 'off';
  /** The user asks for what lies behind an item. Raises "zqDrill". */
  onZqDrill?: Action<{ id: string }>;
}

interface LegendMethods extends VisualMethods {
  /** A section by the indexes that lead to it, for tests. */
  getSection(path: number[]): ReturnType<ZqLegend['getSection']>;
  /** The size that the legend needs of a given one, in pixels. */
  getPreferredSize(width: number, height: number): { width: number; height: number };
}

class ZqLegend extends LumoBaseComponent {
  static override options: object = {};
  declare options: LumoBaseComponent['options'] & Partial<LegendOptions> & { data?: unknown };
  declare _component: Legend | null;
  /** Whether the application's last word on which categories are hidden at first has been heard. */
  declare _isVisibilityKnown: boolean;

  override _ComponentCreate(): void {
    this._isVisibilityKnown = false;
    super._ComponentCreate();
  }

  override _CreateLumoComponent(context: Context, callback: ComponentCallback, callbackObj: unknown): Legend {
    return new Legend(context, callback, callbackObj);
  }

  override _GetComponentStyleClasses(): string[] {
    return [...super._GetComponentStyleClasses(), 'zq-legend'];
  }

  override _GetChildStyleClasses() {
    return {
      ...super._GetChildStyleClasses(),
      'zq-legend': { path: 'textStyle', property: 'TEXT' },
      'zq-legend-section-title': { path: '_sectionTitleStyle', property: 'TEXT' },
      'zq-legend-hover': { path: '_hoverBorderRadius', property: 'border-radius' },
    };
  }

  override _LoadResources(): void {
    this.options._resources = getSectionIcons(this._GetReadingDirection());
  }

  override _GetComponentDeferredDataPaths() {
    return { sections: ['items'] };
  }

  // Rows

  override _GetSimpleDataProviderConfigs() {
    return {
      data: {
        templateName: 'itemTemplate',
        templateElementName: 'zq-legend-item',
        resultPath: 'sections',
        expandedKeySet: new AllKeySetImpl(),
      },
    };
  }

  override _ProcessTemplates(...args: Parameters<LumoBaseComponent['_ProcessTemplates']>): PlacedValues {
    const { paths, values } = super._ProcessTemplates(...args);
    const [, , , isTree] = args;
    const items = values[0] as LegendItem[];
    return { paths, values: [isTree ? toSections(items) : [{ items }]] };
  }

  // Categories

  override _OptionChangeHandler(options: PlainRecord, isByUser: boolean): void {
    if ('sections' in options || 'data' in options) this._isVisibilityKnown = false;
    super._OptionChangeHandler(options, isByUser);
  }

  override _RenderComponent(options: PlainRecord, isResize?: boolean): void {
    const { _isVisibilityKnown } = this;
    this._isVisibilityKnown = true;
    super._RenderComponent({ ...options, _isVisibilityKnown }, isResize);
    const hidden = this._component?.getOptions()?.hiddenCategories;
    if (_isVisibilityKnown || ArrayUtils.equals(hidden, this.options.hiddenCategories ?? [])) return;
    this._UserOptionChange('hiddenCategories', hidden);
  }

  override _HandleEvent(event: VisualEvent): void {
    if (event.type === 'drill') this._trigger('drill', null, { id: event.id });
    else super._HandleEvent(event);
  }

  // For tests and pages

  getSection(path: number[]) {
    const section = this._component?.getAutomation().getSection(path);
    if (!section) return null;
    return {
      ...section,
      getSection: (index: number) => section.sections?.[index] ?? null,
      getItem: (index: number) => section.items?.[index] ?? null,
    };
  }

  getPreferredSize(width: number, height: number): { width: number; height: number } {
    const { data, sections } = this.options;
    const isPending = Boolean(data) || sections?.some(({ items }) => items && 'then' in items);
    const options = isPending ? null : JsonUtils.clone(this.options as PlainRecord);
    if (options) this._ProcessStyles(options);
    const size = this._component?.getPreferredSize(options, width, height);
    return { width: size?.w ?? 0, height: size?.h ?? 0 };
  }

  override _ConvertLocatorToSubId({ subId, sectionIndexPath, itemIndex }: SubIdLocator): string {
    if (subId === 'zq-legend-tooltip') return 'tooltip';
    if (subId !== 'zq-legend-item') return subId;
    return `section${this._GetStringFromIndexPath(sectionIndexPath as number[])}:item[${itemIndex}]`;
  }

  override _ConvertSubIdToLocator(subId: string): Partial<SubIdLocator> {
    if (subId === 'tooltip') return { subId: 'zq-legend-tooltip' };
    const [sections, item] = subId.split(':item');
    if (item === undefined) return {};
    const sectionIndexPath = this._GetIndexPath(sections);
    return { subId: 'zq-legend-item', sectionIndexPath, itemIndex: this._GetFirstIndex(`:item${item}`) };
  }
}

__registerWidget('zq.zqLegend', LumoBaseComponent, ZqLegend);
setExpandedDefault('zqLegend', new AllKeySetImpl());

declare global {
  interface TorvikComponents {
    /** Explains the colours and markers of drawings, and lets people hide and highlight categories. */
    'zq-legend': { props: LegendProps; methods: LegendMethods };
    /** Says in the template "itemTemplate" of a legend what becomes of a row. */
    'zq-legend-item': { props: ItemProps };
  }
}

CustomElementBridge.register('zq-legend', {
  metadata: {
    properties: {
      legendTitle: { type: 'string' },
      sections: { type: 'Array<object>' },
      data: { type: 'object' },
      orientation: { type: 'string', enumValues: ['horizontal', 'vertical'] },
      halign: { type: 'string', enumValues: ['start', 'center', 'end'] },
      layout: {
        type: 'object',
        properties: {
          titleGapHeight: { type: 'number' },
          symbolGapWidth: { type: 'number' },
          symbolGapHeight: { type: 'number' },
          rowGap: { type: 'number' },
          columnGap: { type: 'number' },
          sectionGapHeight: { type: 'number' },
          sectionIndent: { type: 'number' },
        },
      },
      backgroundColor: { type: 'string' },
      borderColor: { type: 'string' },
      textStyle: { type: 'object' },
      symbolWidth: { type: 'number' },
      symbolHeight: { type: 'number' },
      hideAndShowBehavior: { type: 'string', enumValues: ['on', 'off'] },
      hiddenCategories: { type: 'Array<string>', writeback: true },
      hoverBehavior: { type: 'string', enumValues: ['dim', 'none'] },
      hoverBehaviorDelay: { type: 'number' },
      highlightedCategories: { type: 'Array<string>', writeback: true },
      expanded: { type: 'object', writeback: true },
      drilling: { type: 'string', enumValues: ['on', 'off'] },
      dnd: { type: 'object', properties: { drag: { type: 'object' }, drop: { type: 'object' } } },
      trackResize: { type: 'string', enumValues: ['on', 'off'] },
    },
    events: { zqDrill: {} },
    methods: {
      getSection: {},
      getPreferredSize: {},
      ...VISUAL_METHODS,
    },
    slots: {
      /** Makes an item of each row: it holds a `zq-legend-item`. */
      itemTemplate: { data: {} as RowContext },
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqLegend', _ALIASED_PROPS: { legendTitle: 'title' } },
  },
});

CustomElementBridge.register('zq-legend-item', {
  metadata: {
    properties: {
      text: { type: 'string' },
      categories: { type: 'Array<string>' },
      categoryVisibility: { type: 'string', enumValues: ['visible', 'hidden'] },
      shortDesc: { type: 'string' },
      symbolType: { type: 'string' },
      color: { type: 'string' },
      borderColor: { type: 'string' },
      markerShape: { type: 'string' },
      markerColor: { type: 'string' },
      pattern: { type: 'string' },
      lineStyle: { type: 'string', enumValues: ['solid', 'dashed', 'dotted'] },
      lineWidth: { type: 'number' },
      source: { type: 'string' },
      svgClassName: { type: 'string' },
      svgStyle: { type: 'object' },
      drilling: { type: 'string', enumValues: ['on', 'off', 'inherit'] },
    },
    // Only its properties are read.
    extension: { _CONSTRUCTOR: class {} },
  },
  parseFunction: LumoAttributeUtils.shapeParseFunction({ 'marker-shape': true }),
});
