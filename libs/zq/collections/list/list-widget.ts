import { __registerWidget, BaseComponent, CustomElementBridge, type OptionFlags } from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import { areKeyArraysEqual, KeySetImpl } from 'zqs/zqkeyset';
import { _zqListViewExpandedKeySet } from './engine/expansion';
import { _zqListView } from './engine/list-engine';
import { EngineWidget } from './engine-widget';
import { LIST_METADATA } from './list-metadata';
import type { ListOptions, ListViewMethods, ListViewProps } from './list-options';

/** The values that options may have. */
const VALUES: Partial<Record<keyof ListOptions, string[]>> = {
  selectionMode: ['none', 'single', 'multiple'],
  drillMode: ['collapsible', 'none'],
  scrollPolicy: ['auto', 'loadMoreOnScroll', 'loadAll'],
  groupHeaderPosition: ['static', 'sticky'],
};

function checkOption(name: string, value: unknown): void {
  const values = VALUES[name as keyof ListOptions];
  const isValid = name !== 'firstSelectedItem' && (!values || values.includes(value as string));
  if (!isValid) throw new Error(`Invalid value: ${value} for key: ${name}`);
}

/** Shows rows of data, or of its own markup, below each other or as cards. */
class ListViewWidget extends EngineWidget implements ListViewMethods {
  static override options: Partial<ListOptions> = {
    data: null,
    display: 'list',
    drillMode: 'collapsible',
    expanded: new _zqListViewExpandedKeySet(),
    groupHeaderPosition: 'sticky',
    scrollPolicy: 'auto',
    scrollToKey: 'auto',
    selectionMode: 'none',
    selected: new KeySetImpl(),
    selectionRequired: false,
    firstSelectedItem: { key: null, data: null },
  };
  declare options: ListOptions;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    const { firstSelectedItem: _, ...options } = this.options;
    for (const [name, value] of Object.entries(options)) checkOption(name, value);
    // A default of the class would be the same array for all lists.
    this.options.selection ??= [];
    this.engine = new _zqListView(this);
    this.engine.init();
  }

  /** The items follow their options only while the list is in the page. Before, it still has to make them. */
  override _setOptions(options: Partial<ListOptions>, flags: OptionFlags = {}): this {
    for (const [name, value] of Object.entries(options)) checkOption(name, value);
    const { engine } = this;
    if (!engine.isAvailable()) return super._setOptions(options, flags);
    const changes = { ...options };
    const needsRefresh = engine.setOptions(changes);
    super._setOptions(changes, flags);
    if (!needsRefresh) {
      engine.showOptions(changes);
      return this;
    }
    if (changes.data && !changes.scrollPosition) engine.adjustScrollPositionValueOnFetch();
    engine.refresh();
    return this;
  }

  /** Those who hear of a new selection or current item also get its elements. */
  override _setOption(name: string, value: unknown, flags: OptionFlags = {}): this {
    const extraData = this.engine?.isAvailable() ? this.engine.getItemsOf(name, value) : undefined;
    if (!extraData) return super._setOption(name, value, flags);
    const _context = { ...flags._context, extraData: { ...extraData, ...flags._context?.extraData } };
    return super._setOption(name, value, { ...flags, _context });
  }

  override _CompareOptionValues(option: string, value1: unknown, value2: unknown): boolean {
    if (option === 'currentItem' || option === 'scrollPolicyOptions') {
      return ZqObject.compareValues(value1, value2);
    }
    if (option === 'selection') return areKeyArraysEqual(value1 as unknown[], value2 as unknown[]);
    return super._CompareOptionValues(option, value1, value2);
  }

  scrollToItem(item: { key?: unknown }): void {
    this.engine.scrollToItem(item);
  }

  getContextByNode(node: Node) {
    return this.engine.getContextByNode(node);
  }

  getDataForVisibleItem(place: { key?: unknown; index?: number; parent?: Element }): unknown {
    return this.engine.getDataForVisibleItem(place);
  }
}

declare global {
  interface TorvikComponents {
    /**
     * Shows rows, or the groups and rows of a tree, as a list or as cards. Long ones are read while somebody
     * scrolls.
     * @zqmetadata styleClasses [
     *   { name: 'zq-listview-drag-handle', description: 'On a part of an item: people can drag the item only by it.' },
     * ]
     */
    'zq-list-view': { props: ListViewProps; methods: ListViewMethods };
  }
}

__registerWidget('zq.zqListView', BaseComponent, ListViewWidget);
CustomElementBridge.register('zq-list-view', { metadata: LIST_METADATA });
