import {
  __registerWidget,
  BaseComponent,
  CustomElementBridge,
  createDynamicPropertyGetter,
  type OptionFlags,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import { _zqListViewExpandedKeySet, EngineWidget } from 'zqs/zqlistview';
import {
  APPLICATION_LEVEL_CLASS,
  ICON_ONLY_CLASS,
  PAGE_LEVEL_CLASS,
  STACKED_CLASS,
} from './navigation-classes';
import { NavigationListEngine } from './navigation-list-engine';
import {
  checkCombination,
  checkValues,
  NAVIGATION_LIST_METADATA,
  type NavigationListMethods,
  type NavigationListOptions,
  type NavigationListProps,
  TAB_BAR_METADATA,
  type TabBarProps,
} from './navigation-list-options';
import { readMenuThreshold } from './navigation-theme';

/** Options whose change makes the items anew. */
const REFRESHING = ['data', 'item', 'drillMode', 'edge', 'layout', 'translations'];
/** Options that say how the items fit, or what stands around them. */
const REARRANGING = ['display', 'overflow', 'truncation', 'hierarchyMenuDisplayThresholdLevel'];

/** Options of the list underneath that a navigation list leaves as they are. */
const LIST_OPTIONS = { scrollPolicy: 'loadAll', scrollToKey: 'auto', selectionMode: 'single' };

/** Leads people to the places of an application. */
class NavigationListWidget extends EngineWidget implements NavigationListMethods {
  static override options: Partial<NavigationListOptions> = {
    ...LIST_OPTIONS,
    data: null,
    display: 'all',
    drillMode: 'none',
    layout: 'stretch',
    overflow: 'popup',
    truncation: 'progressive',
    expanded: new _zqListViewExpandedKeySet(),
    selection: null,
  };
  declare options: NavigationListOptions;
  declare engine: NavigationListEngine;
  /** Whether the component has put the class for stacked icons on its root, and not the page. */
  declare isStackedIconClassAdded: boolean;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this.engine = new NavigationListEngine(this);
    checkValues(this.options, this.engine.isTabBar());
    checkCombination(this.options);
    this.engine.init();
    this.isStackedIconClassAdded = false;
    this._showLook();
  }

  override _setOptions(options: Partial<NavigationListOptions>, flags: OptionFlags = {}): this {
    const { engine } = this;
    const next = { ...this.options, ...options };
    checkValues(next, engine.isTabBar());
    // Bindings and rendered pages set one option after the other, and they fit only once all are set.
    if (Object.keys(options).length === 1) queueMicrotask(() => checkCombination(this.options));
    else checkCombination(next);
    const changes = { ...options };
    if (!engine.isAvailable()) {
      super._setOptions(changes, flags);
      this._showLook();
      return this;
    }
    if (engine.isExpandedEcho(changes.expanded)) delete changes.expanded;
    if ('selection' in changes && !engine.acceptSelection(changes.selection)) delete changes.selection;
    super._setOptions(changes, flags);
    this._showLook();
    if (REFRESHING.some((name) => name in changes)) engine.refresh();
    else engine.showOptions({ ...pick(changes, 'expanded'), ...pick(changes, 'currentItem') });
    if (REARRANGING.some((name) => name in changes)) engine.rearrange();
    if ('selection' in changes) engine.showNewSelection();
    return this;
  }

  /** Those who hear of a new selection or current item also get its element. */
  override _setOption(name: string, value: unknown, flags: OptionFlags = {}): this {
    const isOfItem = name === 'selection' || name === 'currentItem';
    if (!isOfItem || !this.engine?.isAvailable()) return super._setOption(name, value, flags);
    const extraData = { ...this.engine.getItemsOf('currentItem', value), ...flags._context?.extraData };
    return super._setOption(name, value, { ...flags, _context: { ...flags._context, extraData } });
  }

  _showLook(): void {
    const { classList } = this.engine.GetRootElement();
    const { display, drillMode, navigationLevel } = this.options;
    const level = drillMode === 'none' && navigationLevel;
    classList.toggle(PAGE_LEVEL_CLASS, level === 'page');
    classList.toggle(APPLICATION_LEVEL_CLASS, level === 'application');
    classList.toggle(ICON_ONLY_CLASS, display === 'icons');
    if (display === 'stacked' && !classList.contains(STACKED_CLASS)) {
      classList.add(STACKED_CLASS);
      this.isStackedIconClassAdded = true;
    } else if (display !== 'stacked' && this.isStackedIconClassAdded) {
      classList.remove(STACKED_CLASS);
      this.isStackedIconClassAdded = false;
    }
  }
}

function pick<T extends object, K extends keyof T>(record: T, key: K): Partial<Pick<T, K>> {
  return key in record ? ({ [key]: record[key] } as Pick<T, K>) : {};
}

/** The default of an option in which tab bars differ from other navigation lists. */
function makeDefault(value: string, tabBarValue: string) {
  return createDynamicPropertyGetter(({ customElement }) =>
    customElement?.localName === 'zq-tab-bar' ? tabBarValue : value,
  );
}

declare global {
  interface TorvikComponents {
    /**
     * Links to the parts of an application, in groups that open and close.
     * @zqmetadata styleClasses [
     *   { name: 'zq-navigationlist-stack-icon-label', description: 'Puts icons above their labels.' },
     * ]
     */
    'zq-navigation-list': { props: NavigationListProps; methods: NavigationListMethods };
    /**
     * Tabs, which people may reorder and close where the page allows it.
     * @zqmetadata styleClasses [
     *   { name: 'zq-navigationlist-stack-icon-label', description: 'Puts icons above their labels.' },
     *   { name: 'zq-removable', description: 'On the item of a tab: lets people close it.' },
     * ]
     */
    'zq-tab-bar': { props: TabBarProps; methods: NavigationListMethods };
  }
}

__registerWidget('zq.zqNavigationList', BaseComponent, NavigationListWidget);
setDefaultOptions({
  zqNavigationList: {
    edge: makeDefault('start', 'top'),
    navigationLevel: makeDefault('application', 'page'),
    hierarchyMenuDisplayThresholdLevel: createDynamicPropertyGetter(readMenuThreshold),
  },
});
CustomElementBridge.register('zq-navigation-list', { metadata: NAVIGATION_LIST_METADATA });
CustomElementBridge.register('zq-tab-bar', { metadata: TAB_BAR_METADATA });
