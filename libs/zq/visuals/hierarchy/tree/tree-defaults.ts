import {
  BaseComponentDefaults,
  type Context,
  CSSStyle,
  JsonUtils,
  type NoCloneMap,
} from 'zqs/zqlumo-toolkit';
import type { TreeViewOptions } from './tree-options';

const TEXT = new CSSStyle(BaseComponentDefaults.FONT_FAMILY_BREVIN_12);

const TREE_DEFAULTS = {
  animationDuration: 500,
  animationOnDataChange: 'none',
  animationOnDisplay: 'none',
  displayLevels: Number.MAX_SAFE_INTEGER,
  drilling: 'off',
  emptyText: null,
  hiddenCategories: [],
  highlightedCategories: [],
  highlightMatch: 'all',
  hoverBehavior: 'none',
  hoverBehaviorDelay: 200,
  selection: [],
  selectionMode: 'none',
  _statusMessageStyle: TEXT,
  nodeDefaults: {
    // The colour of a label follows that of its node.
    labelStyle: new CSSStyle(BaseComponentDefaults.FONT_FAMILY_BREVIN_12),
    hoverColor: '#ffffff',
    selectedInnerColor: '#ffffff',
    selectedOuterColor: '#000000',
  },
  styleDefaults: {
    _attributeTypeTextStyle: TEXT,
    _attributeValueTextStyle: TEXT,
    _drillTextStyle: TEXT,
    _currentTextStyle: TEXT,
    _dropSiteFillColor: '#0a506b',
    _dropSiteOpacity: 0.3,
    _dropSiteBorderColor: '#0a506b',
  },
};

/** How trees look and behave where the application says nothing. */
export class LumoTreeDefaults<O extends TreeViewOptions = TreeViewOptions> extends BaseComponentDefaults<O> {
  /** @param differences what a kind of tree has otherwise */
  constructor(context: Context, differences: object) {
    super({ [CSSStyle.SKIN_BREVIN]: JsonUtils.merge(differences, TREE_DEFAULTS) }, context);
  }

  /** Nothing here changes the records of nodes, of which there may be thousands. */
  override getNoCloneObject(): NoCloneMap {
    return { nodes: true };
  }
}
