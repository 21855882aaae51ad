/*
 * Makes the tree view available as a widget and as the `zq-tree-view` element. The widget holds
 * the options and leaves the work on items to a `TreeEngine`, which is made once the options are
 * checked and complete. Later changes pass through the engine twice, before and after they are
 * stored. Key collections are compared by content, so an equal one in a new object counts as the
 * same value.
 */
import { __registerWidget, BaseComponent, CustomElementBridge, type OptionFlags } from 'zqs/zqcomponentcore';
import { ZqObject } from 'zqs/zqcore-base';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { areKeyArraysEqual, type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { EngineWidget } from 'zqs/zqlistview';
import { TreeEngine } from './tree-engine';
import {
  TREE_METADATA,
  type TreeViewMethods,
  type TreeViewOptions,
  type TreeViewProps,
} from './tree-options';

const SELECTION_MODES: unknown[] = TREE_METADATA.properties.selectionMode.enumValues ?? [];

function checkMode({ selectionMode }: Partial<TreeViewOptions>): void {
  // A change of other options has no mode in it and passes: `{ currentItem: 5 }` is fine, `{
  // selectionMode: 'leaves' }` throws.
  if (selectionMode === undefined || SELECTION_MODES.includes(selectionMode)) return;
  throw new Error(`Invalid value: ${selectionMode} for key: selectionMode`);
}

/** Shows a hierarchy as nested lists, whose levels the user opens and closes. */
class TreeViewWidget extends EngineWidget implements TreeViewMethods {
  static override options: Partial<TreeViewOptions> = {
    data: null,
    expanded: new KeySetImpl(),
    groupHeaderPosition: 'static',
    scrollPolicy: 'loadAll',
    scrollToKey: 'auto',
    selectionMode: 'none',
    selected: new KeySetImpl(),
  };
  declare options: TreeViewOptions;
  declare engine: TreeEngine;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    checkMode(this.options);
    // A default of the class would be the same array for all trees.
    this.options.selection ??= [];
    this.engine = new TreeEngine(this);
    this.engine.init();
  }

  override _setOptions(options: Partial<TreeViewOptions>, flags: OptionFlags = {}): this {
    // Throws before anything is stored, so a wrong mode leaves all options as they were.
    checkMode(options);
    const { engine } = this;
    if (!engine.isAvailable()) return super._setOptions(options, flags);
    // The engine and the base class get the same copy: what the engine alters in it is what gets
    // stored, and the caller's object keeps its properties.
    const changes = { ...options } as Parameters<TreeEngine['setOptions']>[0];
    const needsRefresh = engine.setOptions(changes);
    super._setOptions(changes, flags);
    // Comes after the storing, so that the engine finds the new values in the options.
    if (needsRefresh) engine.refresh();
    else engine.showOptions(changes);
    return this;
  }

  override _CompareOptionValues(option: string, value1: unknown, value2: unknown): boolean {
    if (option === 'selection') return areKeyArraysEqual(value1 as unknown[], value2 as unknown[]);
    // If either is null or undefined, the comparison is left to the base class.
    if (option === 'selected' && value1 && value2) {
      return DataCollectionUtils.areKeySetsEqual(value1 as KeySet, value2 as KeySet);
    }
    if (option === 'currentItem' || option === 'scrollPolicyOptions') {
      return ZqObject.compareValues(value1, value2);
    }
    return super._CompareOptionValues(option, value1, value2);
  }

  getContextByNode(node: Node) {
    return this.engine.getItemContext(node);
  }
}

declare global {
  interface TorvikComponents {
    /**
     * Shows a hierarchy as nested lists, whose levels the user opens and closes.
     * @zqmetadata styleClasses [
     *   { name: 'zq-listview-drag-handle', description: 'On a part of an item: people can drag the item only by it.' },
     * ]
     */
    'zq-tree-view': { props: TreeViewProps; methods: TreeViewMethods };
  }
}

__registerWidget('zq.zqTreeView', BaseComponent, TreeViewWidget);
CustomElementBridge.register('zq-tree-view', { metadata: TREE_METADATA });
