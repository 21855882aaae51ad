/*
 * Joins the timeline drawing to the component framework: page options go in, and what the user
 * does there comes back as events and written options. Rows from a data provider become items
 * through the base class, then series, and the finished series are kept under their data property
 * so that later root passes reuse them. Rendering adds the drag settings the drawing needs to the
 * options before the base class renders. Events return through one handler, which deals with
 * viewport changes, moves and resizes and leaves other kinds to the base class. Items can also be
 * found by sub-id, in a text form with two indexes.
 */
import type { SubIdLocator } from 'zqs/zqcomponentcore';
import { Components } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { AllKeySetImpl } from 'zqs/zqkeyset';
import type { PlacedValues, VisualEvent } from 'zqs/zqlumo-base';
import type { ComponentCallback, Context, NoCloneMap } from 'zqs/zqlumo-toolkit';
import { getAxisStyleClasses, getVerticalConverters, LumoTimeComponent } from 'zqs/zqtime-base';
import { Timeline } from '../timeline';
import type { TimelineItem, TimelineOptions } from '../timeline-options';
import { makeSeries } from './rows-to-series';
import type { TimelineElementOptions } from './timeline-props';

/** By this kind of data a timeline knows that its own items are dragged over it. */
const ITEM_DATA_TYPE = 'text/_zqtimeline-item';
/**
 * These serve as keys of `options.dnd.drag`, each of which gets the same data type in
 * `_RenderComponent`.
 */
const DRAG_TYPES = ['move', 'resizeStart', 'resizeEnd'];
const ALL_KEYS = new AllKeySetImpl();

/** The element's drawing: hands its options to the timeline, and what the user does there to the page. */
export class ZqTimeline extends LumoTimeComponent {
  static override options: object = {};
  /**
   * With `declare` the field has a type but no code of its own. A plain field would be set to
   * undefined after the base constructor has run, and what that had stored would be lost.
   */
  declare options: LumoTimeComponent['options'] & TimelineElementOptions & { data?: unknown };
  declare _component: Timeline | null;

  override _CreateLumoComponent(
    context: Context,
    callback: ComponentCallback,
    callbackObj: unknown,
  ): Timeline {
    return new Timeline(context, callback, callbackObj);
  }

  override _GetComponentStyleClasses(): string[] {
    return [...super._GetComponentStyleClasses(), 'zq-timeline'];
  }

  /**
   * Ties style classes to option paths, so that a stylesheet can supply values for options. The
   * base entries and those of the axes are spread first, so an entry below wins where a class name
   * is the same.
   */
  override _GetChildStyleClasses() {
    const item = (name: string, property: string) => ({ path: `styleDefaults/item/${name}`, property });
    return {
      ...super._GetChildStyleClasses(),
      ...getAxisStyleClasses('majorAxis/', 'minorAxis/'),
      'zq-lumobase zq-timeline': { path: 'styleDefaults/animationDuration', property: 'ANIM_DUR' },
      'zq-timeline-item': [
        item('backgroundColor', 'background-color'),
        item('borderColor', 'border-top-color'),
        item('padding', 'padding-top'),
        item('_borderRadius', 'border-top-left-radius'),
      ],
      'zq-timeline-item-title': item('titleStyle', 'TEXT'),
      'zq-timeline-item-description': item('descriptionStyle', 'TEXT'),
      'zq-timeline-series': { path: 'seriesStyleDefaults/backgroundColor', property: 'background-color' },
      'zq-timeline-series-label': { path: 'styleDefaults/series/labelStyle', property: 'TEXT' },
      'zq-timeline-separator': { path: 'axisStyleDefaults/separatorColor', property: 'color' },
      'zq-timeline-reference': { path: 'styleDefaults/referenceObject/color', property: 'color' },
      'zq-timeline-status': { path: '_emptyTextStyle', property: 'TEXT' },
      'zq-lumo-color-ramp': { path: 'styleDefaults/series/colors', property: 'color' },
    };
  }

  override _LoadResources(): void {
    super._LoadResources();
    const getClasses = (icon: string) => `zq-fwk-icon zq-fwk-icon-${icon}`;
    // Adds to the resources in place, so the base call has to come first: `Object.assign` throws
    // if its target is undefined. The drawing looks these up by name, for instance `prevVert` for
    // its page arrows.
    Object.assign(this.options._resources as PlainRecord, {
      converterVert: getVerticalConverters(),
      zoomIn: getClasses('plus'),
      zoomOut: getClasses('minus'),
      overviewHandleHor: getClasses('drag-horizontal'),
      overviewHandleVert: getClasses('drag-vertical'),
      prev: getClasses('caret-start'),
      next: getClasses('caret-end'),
      prevVert: getClasses('caret-n'),
      nextVert: getClasses('caret-s'),
    });
  }

  /** The items are only read, so nobody needs a copy of them. */
  override _GetComponentNoClonePaths(): NoCloneMap {
    const paths = super._GetComponentNoClonePaths();
    const format = { converter: true } as const;
    // `Object.assign` below replaces `_resources` as a whole. The entries of the base class are
    // therefore spread into the new object, or they would be lost.
    const resources = paths._resources as NoCloneMap;
    return Object.assign(paths, {
      series: true,
      majorAxis: { converter: true, scale: true },
      minorAxis: { converter: true, scale: true, zoomOrder: true },
      valueFormats: { date: format, end: format, start: format },
      _resources: { ...resources, converterVert: true },
    });
  }

  override _GetComponentRendererOptions() {
    return [
      { path: 'itemBubbleContentRenderer', slot: 'itemBubbleContentTemplate' },
      { path: 'tooltip/renderer', slot: 'tooltipTemplate' },
    ];
  }

  /** What an item shows follows its state. */
  override _NeedsTrackableProperties(): boolean {
    return true;
  }

  /** Each item ends its content itself. */
  override _CleanOldContent(): void {}

  override _OptionChangeHandler(options: PlainRecord, isByUser: boolean): void {
    super._OptionChangeHandler(options, isByUser);
    // Asks whether the option was named, not what it holds, so bubbles are also forgotten when the
    // renderer is set to null.
    if ('itemBubbleContentRenderer' in options) this._component?.forgetBubbles();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._component?.forgetBubbles();
  }

  override _KeepsOptionsOnResize(): boolean {
    return true;
  }

  // Rows

  override _GetSimpleDataProviderConfigs() {
    return {
      data: {
        templateName: 'itemTemplate',
        templateElementName: 'zq-timeline-item',
        resultPath: 'series',
        derivedTemplates: ['seriesTemplate'],
        // A row's template says `label` where the drawing reads `title`. Other elements, such as
        // those of series, get no aliases.
        getAliasedPropertyNames: (name: string): Record<string, string> =>
          name === 'zq-timeline-item' ? { label: 'title' } : {},
        expandedKeySet: ALL_KEYS,
      },
    };
  }

  /**
   * Turns rows into items with the base class, groups these by the series they name, and answers
   * with one value for the path `series`. A root call first looks for a stored result and stores
   * what it makes; a nested call does neither, so its partial rows can't pass for the whole data.
   */
  override _ProcessTemplates(...args: Parameters<LumoTimeComponent['_ProcessTemplates']>): PlacedValues {
    const [dataProperty, , engine, , , isRoot = true] = args;
    const handler = this._TemplateHandler;
    // This is false for a nested call and null where nothing is stored; both lead on to the work
    // below.
    const known = isRoot && (handler.getComponentResults(dataProperty) as PlacedValues | null);
    if (known) return known;
    const items = super._ProcessTemplates(...args).values[0] as TimelineItem[];
    const template = handler.getTemplate('seriesTemplate');
    // The callback runs once for each series. Without a template or an engine it gives null, which
    // spreads to nothing, so the series has just its id and items.
    const series = makeSeries(items, this._getRootElement(), (context) =>
      template && engine
        ? handler.processNodeTemplate(
            dataProperty,
            engine,
            template,
            'zq-timeline-series',
            context as unknown as PlainRecord,
            context.id,
          )
        : null,
    );
    // Paths and values belong together by position.
    const results = { paths: ['series'], values: [series] };
    if (isRoot) handler.setComponentResults(dataProperty, results);
    return results;
  }

  // Drags

  _IsDraggable(): boolean {
    // Either option is enough, since resizing an item is a drag as well.
    const { dnd, itemDefaults } = this.options;
    return dnd?.move?.items === 'enabled' || itemDefaults?.resizable === 'enabled';
  }

  override _RenderComponent(options: PlainRecord, isResize?: boolean): void {
    const { dnd } = options as Pick<TimelineOptions, 'dnd'>;
    if (this._IsDraggable()) {
      const own = { dataTypes: [ITEM_DATA_TYPE] };
      const drag = Object.fromEntries(DRAG_TYPES.map((type) => [type, own]));
      // The three own types come after the page's, so they replace entries of the same name while
      // other drag types stay. `drop` is replaced as a whole. A missing `dnd` or `drag` spreads to
      // nothing.
      options.dnd = { ...dnd, drag: { ...(dnd?.drag as object), ...drag }, drop: { items: own } };
    }
    const [element] = this.element;
    const _widgetConstructor = Components.__GetWidgetConstructor(element);
    super._RenderComponent({ ...options, _widgetConstructor }, isResize);
  }

  override _HandleEvent(event: VisualEvent): void {
    const { type, itemContexts, value, start, end, typeDetail } = event;
    const detail = { itemContexts, value, start, end };
    if (type === 'viewportChange') {
      // The event names a major scale only at times; otherwise the one in the options is reported.
      // Just a scale from the event is written back.
      const majorAxisScale = event.majorAxisScale ?? this._getMajorScaleName();
      if (event.majorAxisScale) this._writeScale('majorAxis', event.majorAxisScale as string);
      // The arguments are worked out first, so `_writeViewport` has run by the time the page hears
      // of the change.
      this._trigger('viewportChange', null, { ...this._writeViewport(event), majorAxisScale });
    } else if (type === 'move') this._trigger('move', null, detail);
    else if (type === 'resize') this._trigger('resize', null, { ...detail, typeDetail });
    else super._HandleEvent(event);
  }

  _getMajorScaleName(): string | undefined {
    const scale = this.options.majorAxis?.scale;
    // A scale is either a name or an object that bears one. Without a major axis the result is
    // undefined.
    return typeof scale === 'string' ? scale : scale?.name;
  }

  // For tests and pages

  getContextByNode(node: Node): SubIdLocator | null {
    const locator = this.getSubIdByNode(node);
    return locator?.subId === 'zq-timeline-item' ? locator : null;
  }

  override _ConvertLocatorToSubId({ subId, seriesIndex, itemIndex }: SubIdLocator): string {
    // The fourth item of the first series becomes `timelineItem[0][3]`. `_ConvertSubIdToLocator`
    // reads the same form, so the two must change together.
    if (subId === 'zq-timeline-item') return `timelineItem[${seriesIndex}][${itemIndex}]`;
    return subId === 'zq-timeline-tooltip' ? 'tooltip' : subId;
  }

  override _ConvertSubIdToLocator(subId: string): Partial<SubIdLocator> {
    if (subId === 'tooltip') return { subId: 'zq-timeline-tooltip' };
    // An unknown sub-id gives an empty locator instead of an error.
    if (!subId.startsWith('timelineItem')) return {};
    const [seriesIndex, itemIndex] = this._GetIndexPath(subId);
    return { subId: 'zq-timeline-item', seriesIndex, itemIndex };
  }
}
