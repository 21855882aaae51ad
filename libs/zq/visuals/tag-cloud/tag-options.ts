import type { PageData } from 'zqs/zqcore-base';
import type { LegendOptions } from 'zqs/zqlegend-toolkit';
import type { ItemOptions } from 'zqs/zqlumo-items';
import type { CSSStyle, ShortDesc, TipDataContext, TipRenderer } from 'zqs/zqlumo-toolkit';

/** What functions of the application are told of a tag. */
export interface TagContext extends TipDataContext {
  id: PageData;
  label: string;
  value: number | null;
  color: string;
  /** The row that the tag comes from, if there is one. */
  itemData?: PageData;
}

export interface TagItem {
  /** Default: the label. */
  id?: unknown;
  label?: string | null;
  value?: number | null;
  color?: string | null;
  categories?: string[] | null;
  shortDesc?: ShortDesc<TagContext>;
  url?: string | null;
  svgStyle?: object | null;
  svgClassName?: string | null;
  _itemData?: unknown;
}

export interface TagCloudOptions extends ItemOptions {
  items?: TagItem[] | null;
  layout: 'rectangular' | 'cloud';
  legend?: Partial<LegendOptions> | null;
  hideAndShowBehavior: 'on' | 'off' | 'none';
  emptyText?: string | null;
  _statusMessageStyle: CSSStyle;
  styleDefaults: {
    /** Milliseconds, or a time as styles have it. */
    animationDuration: number | string;
    hoverBehaviorDelay: number | string;
    _style: CSSStyle;
    svgStyle?: object | null;
  };
  /** The icons of the legend. */
  _resources?: LegendOptions['_resources'];
  tooltip?: { renderer?: TipRenderer<TagContext> | null } | null;
}

/** By this the selection knows a tag. */
export function getTagId({ id, label }: TagItem): unknown {
  return id ?? label;
}
