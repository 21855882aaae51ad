import {
  __registerWidget,
  CustomElementBridge,
  createDynamicPropertyGetter,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import { getSectionIcons, type LegendSection, LumoLegendUtils } from 'zqs/zqlegend-toolkit';
import { type RowContext, VISUAL_METHODS, type VisualMethods } from 'zqs/zqlumo-base';
import { ITEM_VISUAL_PROPERTIES, type ItemVisualProps, ItemWidget } from 'zqs/zqlumo-itemwidget';
import type { ComponentCallback, Context, DragSourceOptions } from 'zqs/zqlumo-toolkit';
import { TagCloud, type TagCloudOptions, type TagContext, type TagItem } from './zqtagcloud-toolkit';

export interface TagCloudProps extends ItemVisualProps {
  /** The tags. Those of the lowest values are left out where there isn't room for all. */
  items?: TagItem[];
  /**
   * Gives the tags, in place of `items`. The template "itemTemplate" says what becomes of a row; without it, rows are
   * taken as they are. Tags may also stand in the element as `zq-tag-cloud-item`.
   */
  data?: DataProvider;
  /** "rectangular" writes the tags in lines, "cloud" puts them around the largest one. Default: "rectangular". */
  layout?: 'rectangular' | 'cloud';
  /** Below the tags, says what their colours mean. */
  legend?: { sections?: LegendSection[] };
  /** What stands there without tags. Default: a text in the user's language. */
  emptyText?: string;
  /** Whether a click in the legend hides the tags of a category and shows them again. Default: "off". */
  hideAndShowBehavior?: 'on' | 'off';
  /** The look of all tags. */
  styleDefaults?: {
    /** Milliseconds. Default: 500. */
    animationDuration?: number;
    /** Milliseconds for which the pointer rests before the first tag stands out. Default: 200. */
    hoverBehaviorDelay?: number;
    /** The font and the colour, by the names of style properties. */
    svgStyle?: object;
  };
  /** Makes the content of a tag's tip. The template "tooltipTemplate" can do so too. Default: its `shortDesc`. */
  tooltip?: {
    renderer?: ((context: TagContext) => { insert?: Element | string; preventDefault?: boolean }) | null;
  };
  /** Lets tags be dragged out that can be selected. */
  dnd?: { drag?: { items?: DragSourceOptions } };
  /** When a finger begins to act on tags, and no longer scrolls the page. Default: "auto". */
  touchResponse?: 'touchStart' | 'auto';
}

export interface TagCloudItemProps {
  /** By these the tag is hidden and highlighted. Default: its id. */
  categories?: string[];
  /** Of the text. */
  color?: string;
  /** The word. */
  label?: string;
  /** What screen readers say instead of the label, and the tip shows. */
  shortDesc?: string | ((context: TagContext) => string);
  /** A style class for the text. */
  svgClassName?: string;
  /** The look of the text, by the names of style properties. Its size comes from the value. */
  svgStyle?: object;
  /** The address that a click on the tag opens in a new window. */
  url?: string;
  /** The higher it is, the larger is the text. */
  value?: number;
}

class ZqTagCloud extends ItemWidget {
  static override options: object = {};
  declare options: ItemWidget['options'] & Partial<TagCloudOptions>;
  /** Of the legend whose items have already said what is hidden at first. */
  declare _knownSections?: LegendSection[] | null;

  override _CreateLumoComponent(
    context: Context,
    callback: ComponentCallback,
    callbackObj: unknown,
  ): TagCloud {
    return new TagCloud(context, callback, callbackObj);
  }

  override _GetComponentStyleClasses(): string[] {
    return [...super._GetComponentStyleClasses(), 'zq-tagcloud'];
  }

  override _LoadResources(): void {
    this.options._resources = getSectionIcons(this._GetReadingDirection());
  }

  override _RenderComponent(options: PlainRecord, isResize?: boolean): void {
    const { hiddenCategories: known, legend } = this.options;
    if (legend?.sections !== this._knownSections) {
      this._knownSections = legend?.sections;
      const hidden = LumoLegendUtils.addHiddenAtFirst(known, legend?.sections);
      options.hiddenCategories = hidden;
      if (hidden.length > (known?.length ?? 0)) this._UserOptionChange('hiddenCategories', hidden);
    }
    super._RenderComponent(options, isResize);
  }

  override _GetItemNames() {
    return { locator: 'tagcloud', element: 'zq-tag-cloud-item' };
  }
}

__registerWidget('zq.zqTagCloud', ItemWidget, ZqTagCloud);
setDefaultOptions({
  zqTagCloud: {
    styleDefaults: createDynamicPropertyGetter(({ isCustomElement }) =>
      isCustomElement ? { svgStyle: {} } : {},
    ),
  },
});

declare global {
  interface TorvikComponents {
    /** Words as large as their values are. */
    'zq-tag-cloud': { props: TagCloudProps; methods: VisualMethods };
    /** A tag: in a tag cloud, or in its template "itemTemplate" for each row. */
    'zq-tag-cloud-item': { props: TagCloudItemProps };
  }
}

CustomElementBridge.register('zq-tag-cloud', {
  metadata: {
    properties: {
      ...ITEM_VISUAL_PROPERTIES,
      items: { type: 'Array<object>' },
      data: { type: 'object' },
      layout: { type: 'string', enumValues: ['rectangular', 'cloud'] },
      legend: { type: 'object', properties: { sections: { type: 'Array<object>' } } },
      emptyText: { type: 'string' },
      hideAndShowBehavior: { type: 'string', enumValues: ['on', 'off'] },
      styleDefaults: {
        type: 'object',
        properties: {
          animationDuration: { type: 'number' },
          hoverBehaviorDelay: { type: 'number' },
          svgStyle: { type: 'object' },
        },
      },
      tooltip: { type: 'object', properties: { renderer: { type: 'function' } } },
      dnd: { type: 'object', properties: { drag: { type: 'object' } } },
      touchResponse: { type: 'string', enumValues: ['touchStart', 'auto'] },
    },
    methods: VISUAL_METHODS,
    slots: {
      /** Makes a tag of each row: it holds a `zq-tag-cloud-item`. */
      itemTemplate: { data: {} as RowContext },
      /** Makes what tips show. */
      tooltipTemplate: { data: {} as TagContext },
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqTagCloud', _TRACK_CHILDREN: 'immediate' },
  },
});

CustomElementBridge.register('zq-tag-cloud-item', {
  metadata: {
    properties: {
      categories: { type: 'Array<string>', value: [] },
      color: { type: 'string', value: '' },
      label: { type: 'string', value: '' },
      shortDesc: { type: 'string|function', value: '' },
      svgClassName: { type: 'string', value: '' },
      svgStyle: { type: 'object', value: {} },
      url: { type: 'string', value: '' },
      value: { type: 'number' },
    },
    // Only its properties are read.
    extension: { _CONSTRUCTOR: class {} },
  },
});
