/*
 * Joins the Gantt drawing to the options, data providers and templates of the page. Records that
 * the providers deliver pass through `_ProcessTemplates`, where a `RowBuilder` makes them into the
 * rows that the drawing takes under `rows`, and the finished rows are kept for the next call. In
 * the other direction, `_HandleEvent` takes what the drawing reports and either writes an option,
 * opens or closes a row, or raises an event for the page. Changes of the scroll position take a
 * way of their own, which scrolls the existing drawing.
 */
import { Components, type OptionFlags, type SubIdLocator } from 'zqs/zqcomponentcore';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import type { PlainRecord } from 'zqs/zqcore-base';
import { KeySetImpl } from 'zqs/zqkeysetimpl';
import type { DataProviderConfig, DataProviderConfigs, PlacedValues, VisualEvent } from 'zqs/zqlumo-base';
import type { ComponentCallback, Context, NoCloneMap } from 'zqs/zqlumo-toolkit';
import { getAxisStyleClasses, LumoTimeComponent } from 'zqs/zqtime-base';
import { Gantt } from '../gantt';
import type { GanttProps } from './gantt-props';
import { RowBuilder } from './rows-from-data';

/**
 * Gives two classes, a common one and one for the picture: 'plus' becomes 'zq-fwk-icon
 * zq-fwk-icon-plus'.
 */
const getIcon = (name: string) => `zq-fwk-icon zq-fwk-icon-${name}`;

/** The theme's sizes and texts. */
const STYLE_CLASSES = {
  'zq-gantt-task-size': { path: '_resources/taskDefaults/height', property: 'height' },
  'zq-gantt-baseline-size': { path: '_resources/taskDefaults/baseline/height', property: 'height' },
  'zq-gantt-major-axis-size': { path: '_resources/majorAxis/height', property: 'height' },
  'zq-gantt-minor-axis-size': { path: '_resources/minorAxis/height', property: 'height' },
  'zq-gantt-task-label': { path: '_resources/taskLabelStyle', property: 'TEXT' },
  'zq-gantt-row-label': { path: '_resources/rowLabelStyle', property: 'TEXT' },
  'zq-lumobase zq-gantt': { path: '_resources/animationDuration', property: 'ANIM_DUR' },
};

/** The parts that tests know, by the names that they have in the drawing. */
const LOCATORS: Record<string, string> = {
  taskbar: 'zq-gantt-taskbar',
  rowLabel: 'zq-gantt-row-label',
  dependency: 'zq-gantt-dependency',
  tooltip: 'zq-gantt-tooltip',
};

/** @param getExpanded asked anew each time, since the user opens rows while others are being read */
function makeDataConfigs(getExpanded: () => DataProviderConfig['expandedKeySet']): DataProviderConfigs {
  // Both `taskData` and `rowData` write to `rows`, so a chart is filled from one of them.
  // `_getRowProperty` decides which one counts when the user opens a row.
  return {
    dependencyData: {
      templateName: 'dependencyTemplate',
      templateElementName: 'zq-gantt-dependency',
      resultPath: 'dependencies',
    },
    taskData: {
      templateName: 'taskTemplate',
      templateElementName: 'zq-gantt-task',
      derivedTemplates: ['rowTemplate'],
      resultPath: 'rows',
      // A getter, because the configs are made once and kept in `_dataConfigs`. A plain value
      // would stay at the key set of the first call, however many rows are opened later.
      get expandedKeySet() {
        return getExpanded();
      },
    },
    rowData: {
      templateName: 'rowMappingTemplate',
      templateElementName: 'zq-gantt-row',
      derivedTemplates: ['taskMappingTemplate', 'referenceObjectMappingTemplate'],
      resultPath: 'rows',
      get expandedKeySet() {
        return getExpanded();
      },
    },
  };
}

type RowProperty = 'rowData' | 'taskData';

/** The element's drawing: hands rows, tasks and their lines to the chart, and what the user does there to the page. */
export class ZqGantt extends LumoTimeComponent {
  static override options: object = {};
  /**
   * `declare` emits no field. A real one would be set up after the base constructor has run and
   * could wipe out what that has stored here.
   */
  declare options: LumoTimeComponent['options'] & Omit<GanttProps, keyof LumoTimeComponent['options']>;
  declare _component: Gantt | null;
  declare _dataConfigs?: DataProviderConfigs;

  override _CreateLumoComponent(context: Context, callback: ComponentCallback, callbackObj: unknown): Gantt {
    return new Gantt(context, callback, callbackObj);
  }

  override _GetComponentStyleClasses(): string[] {
    return [...super._GetComponentStyleClasses(), 'zq-gantt'];
  }

  override _GetChildStyleClasses() {
    return {
      ...super._GetChildStyleClasses(),
      ...getAxisStyleClasses('minorAxis/', 'majorAxis/'),
      ...STYLE_CLASSES,
    };
  }

  override _GetComponentRendererOptions() {
    return [
      { path: 'tooltip/renderer', slot: 'tooltipTemplate' },
      { path: 'rowAxis/label/renderer', slot: 'rowAxisLabelTemplate' },
      { path: 'taskContent/renderer', slot: 'taskContentTemplate' },
      { path: 'dependencyContent/renderer', slot: 'dependencyContentTemplate' },
    ];
  }

  /** Content goes on when it is drawn anew, and ends with the task that it belongs to. */
  override _NeedsTrackableProperties(): boolean {
    return true;
  }

  override _CleanOldContent(): void {}

  override _LoadResources(): void {
    super._LoadResources();
    // Runs after super, whose resources are spread in first and so stay unless a name is repeated
    // here. `zoomIn` and `zoomOut` end up as the classes of the buttons that `GanttFrame` draws.
    this.options._resources = {
      ...this.options._resources,
      zoomIn: getIcon('plus'),
      zoomOut: getIcon('minus'),
      closed: `${getIcon('caret-end')} zq-icon-directional`,
      open: getIcon('caret-s'),
      percentConverter: new IntlNumberConverter({ style: 'percent' }),
    };
  }

  override _GetComponentNoClonePaths(): NoCloneMap {
    const axis = { scale: true, zoomOrder: true, converter: true } as const;
    const resources = {
      converter: true,
      defaultDateConverter: true,
      defaultDateTimeConverter: true,
    } as const;
    // The spread is shallow, so `_resources` here replaces an inherited entry as a whole. A
    // converter that must not be cloned therefore has to be named in this map, even if the base
    // class names it too.
    return {
      ...super._GetComponentNoClonePaths(),
      majorAxis: axis,
      minorAxis: axis,
      valueFormats: true,
      _resources: { ...resources, percentConverter: true },
    };
  }

  /** In another size, the chart is drawn as the user has left it. */
  override _KeepsOptionsOnResize(): boolean {
    return true;
  }

  override _RenderComponent(options: PlainRecord, isResize?: boolean): void {
    // Goes along in a copy of the options, so `this.options` doesn't get the constructor as an
    // entry.
    const _widgetConstructor = Components.__GetWidgetConstructor(this.element[0]);
    super._RenderComponent({ ...options, _widgetConstructor }, isResize);
  }

  // Data

  override _GetSimpleDataProviderConfigs() {
    this._dataConfigs ??= makeDataConfigs(() => this.options.expanded);
    return this._dataConfigs;
  }

  /**
   * Turns the records of one provider into the values for the drawing. Dependencies and children
   * read later get the inherited treatment alone. For whole lists of rows or tasks, the first call
   * builds the rows and stores them with the template handler, and later calls return the stored
   * ones without running templates again.
   */
  override _ProcessTemplates(...args: Parameters<LumoTimeComponent['_ProcessTemplates']>): PlacedValues {
    const [dataProperty, , engine, , , isRoot = true] = args;
    // Children that have just been read are gone through with all others, when those are drawn.
    if (dataProperty === 'dependencyData' || !isRoot) return super._ProcessTemplates(...args);
    const known = this._TemplateHandler.getComponentResults(dataProperty) as PlacedValues | null;
    if (known) return known;
    const { paths, values } = super._ProcessTemplates(...args);
    const builder = new RowBuilder(this, engine);
    // Each config has one `resultPath`, so there is one list in `values`. The new rows go back in
    // the same form under the unchanged `paths`. From `taskData`, a record with the id 'A' and the
    // `rowId` 'R1' becomes a row 'R1' that holds this task and is expanded by the key 'A'.
    const [records] = values as [never[]];
    const rows = dataProperty === 'rowData' ? builder.completeRows(records) : builder.wrapTasks(records);
    const results = { paths, values: [rows] };
    this._TemplateHandler.setComponentResults(dataProperty, results);
    return results;
  }

  override _OptionChangeHandler(options: PlainRecord, isByUser: boolean): void {
    // The user opens one row after the other, whose children are read alone.
    if ('expanded' in options && !isByUser) {
      // Both providers are named, whichever the page has set, since the same `expanded` decides
      // for either which children are read.
      this._readAnew('taskData');
      this._readAnew('rowData');
    }
    super._OptionChangeHandler(options, isByUser);
  }

  /** Of a place that the user has scrolled to, the row would win over the height that the page sets. */
  override _setOptions(options: PlainRecord, flags: OptionFlags = {}): this {
    const { scrollPosition } = options as Pick<GanttProps, 'scrollPosition'>;
    // When the page sets `y` alone, the option arrives whole, with the old row still in it. If `y`
    // goes from 120 to 400, just { y: 400 } is passed on, so the old row can't decide the place.
    // With an unchanged `y`, the options pass as they came.
    const isNewHeight = flags.subkey === 'y' && scrollPosition?.y !== this.options.scrollPosition?.y;
    return super._setOptions(isNewHeight ? { scrollPosition: { y: scrollPosition?.y } } : options, flags);
  }

  /**
   * Takes the scroll position out before super sees the rest, and scrolls the existing drawing
   * instead. Undefined means that it isn't among the changes.
   */
  override _UpdateNoRenderOptions({ scrollPosition, ...others }: PlainRecord): void {
    super._UpdateNoRenderOptions(others);
    if (scrollPosition !== undefined) this._scroll();
  }

  /** New rows may come together with the place, or be on their way. The render that brings them goes there. */
  async _scroll(): Promise<void> {
    // The checks and the option are read after the wait, so they reflect what has changed
    // meanwhile, and of several calls in a row each scrolls to the latest place.
    await this._GetThrottlePromise();
    if (!this._isUpToDate() || this._DataProviderHandler.isReading()) return;
    this._component?.scroll(this.options.scrollPosition);
  }

  /** The selection is of tasks, so a row that is gone takes those out that it held. */
  override _RemoveKeys(removedKeys: unknown[], dataProperty: string): void {
    if (dataProperty === 'taskData') super._RemoveKeys(removedKeys, dataProperty);
    if (dataProperty !== 'rowData') return;
    // The keys of `rowData` name rows, while the selection holds ids of tasks. So the tasks are
    // looked up in the laid out rows: if a row with the tasks 'a' and 'b' goes, super gets ['a',
    // 'b']. Without a drawing, or with empty rows, super isn't called.
    const removed = new KeySetImpl(removedKeys);
    const rowObjs = this._component?.getDataLayoutManager().getRowObjs() ?? [];
    const tasks = rowObjs.filter(({ id }) => removed.has(id)).flatMap(({ taskObjs }) => taskObjs);
    if (tasks.length > 0) {
      super._RemoveKeys(
        tasks.map(({ id }) => id),
        dataProperty,
      );
    }
  }

  _getRowProperty(): RowProperty {
    // If the page sets both providers, `rowData` wins.
    return this.options.rowData ? 'rowData' : 'taskData';
  }

  // What the user does

  override _HandleEvent(event: VisualEvent): void {
    // The type is split off, so the detail holds just the data of the event. For a new scroll
    // position that detail becomes the value of the option. Moving and resizing write no option:
    // the page has to change its data.
    const { type, ...detail } = event;
    if (type === 'move' || type === 'resize') this._trigger(type, null, detail);
    else if (type === 'scrollPositionChange') this._UserOptionChange('scrollPosition', detail);
    else if (type === 'expand') this._openNode(this._getRowProperty(), event.id);
    else if (type === 'collapse') this._closeNode(event.id);
    else super._HandleEvent(event);
  }

  override _writeViewport(event: VisualEvent) {
    // The major scale is written only when the event has one, but the returned detail names it in
    // either case, so listeners can rely on the property being there.
    const detail = super._writeViewport(event);
    const majorAxisScale = event.majorAxisScale as string | null;
    if (majorAxisScale) this._writeScale('majorAxis', majorAxisScale);
    return { ...detail, majorAxisScale };
  }

  // For tests

  override _ConvertLocatorToSubId({ subId, rowIndex, index }: SubIdLocator): string {
    // Looks the name up from its locator; a locator that isn't in the table is returned unchanged.
    // Bars need two indexes, row first and then task, so row 2 and index 0 give 'taskbar' with the
    // path [2, 0]. Labels and dependencies need one, the tooltip none.
    const name = Object.keys(LOCATORS).find((candidate) => LOCATORS[candidate] === subId);
    if (!name) return subId;
    if (name === 'tooltip') return name;
    const path = name === 'taskbar' ? [rowIndex, index] : [index];
    return name + this._GetStringFromIndexPath(path as number[]);
  }

  override _ConvertSubIdToLocator(subId: string): Partial<SubIdLocator> {
    // The name ends at the first bracket; without one, as for the tooltip, the whole text is the
    // name. Unknown names give an empty locator.
    const [name] = subId.split('[');
    const locator = LOCATORS[name];
    if (!locator) return {};
    if (name === 'tooltip') return { subId: locator };
    const [first, second] = this._GetIndexPath(subId);
    return name === 'taskbar'
      ? { subId: locator, rowIndex: first, index: second }
      : { subId: locator, index: first };
  }
}
