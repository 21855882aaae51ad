/*
 * Hands the tree defaults a squarified layout and the colours and label styles that group headers
 * start with.
 */
import { type Context, CSSStyle } from 'zqs/zqlumo-toolkit';
import { LumoTreeDefaults } from '../tree/tree-defaults';
import type { TreemapOptions } from './treemap-options';

/** What treemaps have otherwise than other trees. */
export class LumoTreemapDefaults extends LumoTreeDefaults<TreemapOptions> {
  constructor(context: Context) {
    // Each instance gets CSSStyle objects of its own. Headers merge labelStyle after the three
    // underscored styles, so what it sets wins over them.
    super(context, {
      layout: 'squarified',
      nodeDefaults: {
        header: {
          useNodeColor: 'off',
          labelStyle: new CSSStyle(),
          backgroundColor: '#ffffff',
          borderColor: '#c3ccd4',
          hoverBackgroundColor: '#eef3f7',
          selectedBackgroundColor: '#dbedf5',
          _labelStyle: new CSSStyle(),
          _selectedLabelStyle: new CSSStyle(),
          _drillableLabelStyle: new CSSStyle(),
        },
      },
    });
  }
}
