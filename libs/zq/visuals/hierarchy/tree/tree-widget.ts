import { __registerWidget, Components, type SubIdLocator } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { KeySet } from 'zqs/zqkeyset';
import type { DataProviderConfigs, VisualEvent } from 'zqs/zqlumo-base';
import { type ItemNames, ItemWidget } from 'zqs/zqlumo-itemwidget';
import type { TreeNodeOptions } from './tree-options';
import type { DrillDetail } from './tree-props';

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

  /** The nodes whose children come along with them. */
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

  // Data

  override _GetSimpleDataProviderConfigs(): DataProviderConfigs {
    const { data } = super._GetSimpleDataProviderConfigs();
    const getExpanded = () => this._GetExpandedKeys();
    const getDepth = () => this._getFetchDepth();
    return {
      data: {
        ...data,
        get expandedKeySet() {
          return getExpanded();
        },
        get maxFetchDepth() {
          return getDepth();
        },
      },
    };
  }

  /** How many levels below the first are read. Nobody knows how deep the node lies that people have gone into. */
  _getFetchDepth(): number | undefined {
    const { displayLevels, rootNode } = this.options;
    return displayLevels === undefined || rootNode != null ? undefined : Math.max(displayLevels - 1, 0);
  }

  override _OptionChangeHandler(options: PlainRecord, isByUser: boolean): void {
    const isDeeper = this.options.displayLevels !== undefined && 'rootNode' in options;
    if ('displayLevels' in options || isDeeper) this._ClearDataProviderState('data');
    super._OptionChangeHandler(options, isByUser);
  }

  // Drilling

  override _HandleEvent(event: VisualEvent): void {
    if (event.type === 'drill') this._drill(event.id, event.data as TreeNodeOptions | null);
    else super._HandleEvent(event);
  }

  _drill(id: unknown, record: TreeNodeOptions | null): void {
    const detail = this._describeNode(id, record);
    if (!this._trigger('beforeDrill', null, detail)) return;
    this._UserOptionChange('rootNode', id);
    this._RequestRender();
    this._trigger('drill', null, detail);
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
