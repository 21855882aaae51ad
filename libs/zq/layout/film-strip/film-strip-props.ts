import type { PropertyChanged } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { CurrentItemValue } from './current-item';

export interface FilmStripProps {
  /** Whether the items stand in a row or in a column, which needs a height. Default: "horizontal". */
  orientation?: 'horizontal' | 'vertical';
  /** The most items on a page; 0, the default, for as many as fit. */
  maxItemsPerPage?: number;
  /** "page" lets the last page lead to the first one and back. Default: "off". */
  looping?: 'off' | 'page';
  /** Whether the arrows stand beside the items or lie over them. Default: "adjacent". */
  arrowPlacement?: 'adjacent' | 'overlay';
  /**
   * When the arrows show that lead somewhere: always ("visible" and "auto"), never ("hidden"), or while the pointer is
   * over the strip ("hover"), which means always on devices whose pointer can't rest there. Default: "auto".
   */
  arrowVisibility?: 'auto' | 'visible' | 'hidden' | 'hover';
  /** The item whose page shows, by its place, its id or both. The strip gives the first one of the page. Default: 0. */
  currentItem?: CurrentItemValue;
  onCurrentItemChanged?: PropertyChanged<CurrentItemValue>;
  /** Texts for the strip and its arrows. */
  translations?: PlainRecord;
}
