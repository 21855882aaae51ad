/*
 * Hands the toolkit's base class a set of option values under the key of one skin, and names the
 * parts of the options to be left out of cloning. That second answer has the shape of the options
 * themselves, with true at what stays uncloned.
 */
import { BaseComponentDefaults, type Context, CSSStyle, type NoCloneMap } from 'zqs/zqlumo-toolkit';
import type { ThematicMapOptions } from './map-options';

const ITEMS = { areas: true, markers: true, links: true } as const;

/** How a map looks and behaves where the application says nothing. */
export class LumoThematicMapDefaults extends BaseComponentDefaults<ThematicMapOptions> {
  constructor(context: Context) {
    // The options parser turns the 500 milliseconds into 0.5 seconds. It takes panning, zooming
    // and initialZooming as on only for 'auto', so they are off here.
    const defaults = {
      basemap: null,
      mapProvider: null,
      areaLayers: [],
      pointDataLayers: [],
      animationDuration: 500,
      animationOnDisplay: 'none',
      animationOnDataChange: 'none',
      initialZooming: 'none',
      panning: 'none',
      zooming: 'none',
      hoverBehavior: 'none',
      highlightMatch: 'all',
      highlightedCategories: [],
      styleDefaults: {
        _areaStyle: { backgroundColor: '#dde3e8', borderColor: '#ffffff' },
        labelStyle: new CSSStyle(BaseComponentDefaults.FONT_FAMILY_BREVIN_12),
        dropTargetStyle: { backgroundColor: 'rgba(10, 106, 161, 0.25)', borderColor: '#0a6aa1' },
        dataAreaDefaults: {
          hoverColor: '#5c6872',
          selectedInnerColor: '#ffffff',
          selectedOuterColor: '#5a5a5a',
        },
        hoverBehaviorDelay: 200,
        _dataColor: '#0a6aa1',
        _linkColor: '#4d5a64',
      },
      tooltipDisplay: 'auto',
      touchResponse: 'auto',
      translations: {},
    };
    super({ [CSSStyle.SKIN_BREVIN]: defaults }, context);
  }

  /** Maps and items may be large, and nothing of them is changed. */
  override getNoCloneObject(): NoCloneMap {
    // An area layer holds its data layer one level further down, so its lists need the extra key.
    return { mapProvider: true, areaLayers: { areaDataLayer: ITEMS }, pointDataLayers: ITEMS };
  }
}
