import { __registerWidget, Components, type SubIdLocator } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { KeySet } from 'zqs/zqkeyset';
import { Logger } from 'zqs/zqlogger';
import type { DataProviderConfig, DataProviderConfigs, VisualEvent } from 'zqs/zqlumo-base';
import { type ItemNames, ItemWidget } from 'zqs/zqlumo-itemwidget';
import ZqSet from 'zqs/zqset';
import type { TreeNodeOptions } from './tree-options';
import type { NodeWay } from './tree-place';
import type { DrillDetail } from './tree-props';
import type { LumoTreeView } from './tree-view';

/** What pages are told of a node. @param record as the view has it */
function describeNode(id: unknown, record: TreeNodeOptions | null): DrillDetail {
  const { _itemData: itemData, _noTemplate: isRow, ...data } = record ?? {};
  if (!record) return { id, data: null };
  return itemData === undefined ? { id, data } : { id, data: isRow ? itemData : data, itemData };
}

/** The widget of a tree whose nodes people go into. */
export abstract class TreeWidget extends ItemWidget {
  static override options: object = {};
  declare options: ItemWidget['options'] & { rootNode?: unknown; displayLevels?: number };

  /** The name of the kind, as it stands in style classes and names for tests. */
  abstract _GetKind(): string;

  /** The nodes that are open. */
  abstract _GetExpandedKeys(): KeySet | undefined;

  override _GetItemNames(): ItemNames {
    const kind = this._GetKind();
    return { locator: kind, element: `zq-${kind}-node`, option: 'nodes', slot: 'nodeTemplate' };
  }

  override _GetComponentStyleClasses(): string[] {
    return [...super._GetComponentStyleClasses(), `zq-${this._GetKind()}`];
  }

  override _GetChildStyleClasses() {
    const kind = `zq-${this._GetKind()}`;
    const toText = (name: string) => ({ path: `styleDefaults/${name}`, property: 'TEXT' });
    return {
      ...super._GetChildStyleClasses(),
      [`zq-lumobase ${kind}`]: { path: 'animationDuration', property: 'ANIM_DUR' },
      [`${kind}-attribute-type-text`]: toText('_attributeTypeTextStyle'),
      [`${kind}-attribute-value-text`]: toText('_attributeValueTextStyle'),
      [`${kind}-drill-text`]: toText('_drillTextStyle'),
      [`${kind}-current-drill-text`]: toText('_currentTextStyle'),
      [`${kind}-node`]: { path: 'nodeDefaults/labelStyle', property: 'TEXT' },
      [`${kind}-node zq-hover`]: { path: 'nodeDefaults/hoverColor', property: 'border-top-color' },
      [`${kind}-node zq-selected`]: [
        { path: 'nodeDefaults/selectedOuterColor', property: 'border-top-color' },
        { path: 'nodeDefaults/selectedInnerColor', property: 'border-bottom-color' },
      ],
    };
  }

  /** The component only reads the records of nodes, of which there may be thousands. */
  override _GetComponentNoClonePaths() {
    return { ...super._GetComponentNoClonePaths(), nodes: true as const };
  }

  override _KeepsOptionsOnResize(): boolean {
    return true;
  }

  /** People go on with the controls in nodes while the data change. */
  override _NeedsTrackableProperties(): boolean {
    return true;
  }

  /** Each node ends its content itself. */
  override _CleanOldContent(): void {}

  /** The content of nodes lies above the drawing, where another visualization draws itself. */
  override _GetLumoComponent(): null {
    return null;
  }

  override _RenderComponent(options: PlainRecord, isResize?: boolean): void {
    const _widgetConstructor = Components.__GetWidgetConstructor(this.element[0]);
    super._RenderComponent({ ...options, _widgetConstructor }, isResize);
  }

  /** Pages that let people choose the levels have null for all of them. */
  override _ProcessOptions(): void {
    super._ProcessOptions();
    const options = this.options as PlainRecord;
    for (const name of ['displayLevels', 'expanded']) {
      if (options[name] === null) options[name] = this._getOptionDefault(name);
    }
  }

  // Data

  override _GetSimpleDataProviderConfigs(): DataProviderConfigs {
    const { data } = super._GetSimpleDataProviderConfigs();
    const getKeys = () => this._getKeysToRead();
    const getDepth = () => this._getFetchDepth();
    return {
      data: {
        ...data,
        get expandedKeySet() {
          return getKeys();
        },
        get maxFetchDepth() {
          return getDepth();
        },
      },
    };
  }

  /** Where the node lies that people have gone into. Nobody knows that of one that hasn't been read. */
  _findWay(): NodeWay | null {
    const { rootNode } = this.options;
    if (rootNode == null) return { depth: 0, beside: [] };
    return (this._component as LumoTreeView | null)?.findWay(rootNode) ?? null;
  }

  /** How many levels below the first are read. */
  _getFetchDepth(): number | undefined {
    const { displayLevels } = this.options;
    const way = this._findWay();
    return displayLevels === undefined || !way ? undefined : way.depth + Math.max(displayLevels - 1, 0);
  }

  /** The nodes whose children come along. */
  _getKeysToRead(): DataProviderConfig['expandedKeySet'] {
    const expanded = this._GetExpandedKeys();
    const unseen = new ZqSet(this.options.displayLevels === undefined ? [] : this._findWay()?.beside);
    return { has: (key) => !unseen.has(key) && expanded?.has(key) === true };
  }

  override _OptionChangeHandler(options: PlainRecord, isByUser: boolean): void {
    // What the user goes into is read alone.
    const isElsewhere = 'rootNode' in options && !isByUser && this.options.displayLevels !== undefined;
    if ('displayLevels' in options || isElsewhere) this._readAnew('data');
    super._OptionChangeHandler(options, isByUser);
  }

  // Drilling

  override _HandleEvent(event: VisualEvent): void {
    if (event.type === 'drill') {
      this._drill(event.id, event.data as TreeNodeOptions | null);
      return;
    }
    super._HandleEvent(event);
    // The node is gone that people were in. More is to be seen around it than was read.
    const isOut = event.type === 'optionChange' && event.key === 'rootNode';
    if (!isOut || this.options.displayLevels === undefined) return;
    this._ClearDataProviderState('data');
    this._RequestRender();
  }

  _drill(id: unknown, record: TreeNodeOptions | null): void {
    const detail = this._describeNode(id, record);
    if (!this._trigger('beforeDrill', null, detail)) return;
    const { data, displayLevels } = this.options;
    if (data && displayLevels !== undefined) {
      this._readAndShow(id, data as DataProvider, displayLevels);
    } else {
      this._UserOptionChange('rootNode', id);
      this._RequestRender();
    }
    this._trigger('drill', null, detail);
  }

  /** Shows a node once those below it are there that haven't been read yet. */
  async _readAndShow(id: unknown, provider: DataProvider, levels: number): Promise<void> {
    const all = this._DataProviderHandler.getFetchedData('data')?.keys ?? [];
    const reading = this._readLevels(provider, id === null ? all : [{ value: id }], levels - 1);
    this._UserOptionChange('rootNode', id);
    if (!(await this._waitForOpening(id, reading))) return;
    this._TemplateHandler.clear('data');
    this._RequestRender();
  }

  /** Reads the children of nodes, and theirs. Those that can't be read cost nothing else. */
  async _readLevels(provider: DataProvider, nodes: readonly unknown[], levels: number): Promise<void> {
    if (levels <= 0) return;
    const expanded = this._GetExpandedKeys();
    const read = async (key: unknown) => {
      try {
        const children = await this._DataProviderHandler.fetchChildrenData('data', provider, key, expanded);
        await this._readLevels(provider, children.keys, levels - 1);
      } catch (error) {
        Logger.error('The children of %o could not be read: %o', key, error);
      }
    };
    const keys = (nodes as { value: unknown }[]).map(({ value }) => value);
    await Promise.all(keys.filter((key) => expanded?.has(key)).map(read));
  }

  /** What listeners are told of a node. Those of the older widgets also get the component. */
  _describeNode(id: unknown, record: TreeNodeOptions | null): object {
    const detail = describeNode(id, record);
    if (this._IsCustomElement()) return detail;
    return { ...detail, component: Components.__GetWidgetConstructor(this.element[0]) };
  }

  // For tests

  override _ConvertLocatorToSubId(locator: SubIdLocator): string {
    const { locator: name, element } = this._GetItemNames();
    if (locator.subId === `zq-${name}-tooltip`) return 'tooltip';
    if (locator.subId !== element) return locator.subId;
    return `node${this._GetStringFromIndexPath(locator.indexPath as number[])}`;
  }

  override _ConvertSubIdToLocator(subId: string): Partial<SubIdLocator> {
    const { locator: name, element } = this._GetItemNames();
    if (subId === 'tooltip') return { subId: `zq-${name}-tooltip` };
    return subId.startsWith('node') ? { subId: element, indexPath: this._GetIndexPath(subId) } : {};
  }
}

__registerWidget('zq.lumoTreeWidget', ItemWidget, TreeWidget, true);
