/** `zq-film-strip`: items in a row or a column, one page of them at a time. */
import { __registerWidget, BaseComponent, CustomElementBridge } from 'zqs/zqcomponentcore';
import type { FilmStripProps } from './film-strip-props';
import { FilmStripWidget } from './film-strip-widget';

export type { CurrentItem, CurrentItemValue } from './current-item';
export { type FilmStripPageChange, FilmStripPagingModel, type LoopDirection } from './paging-model';
export { type FilmStripProps, FilmStripWidget };

// Importing this module has side effects: the widget is registered here and the custom element
// below, so a type-only import, which is erased, would do neither.
__registerWidget('zq.zqFilmStrip', BaseComponent, FilmStripWidget);

/**
 * Merges into the global interface for type checking alone and leaves nothing at run time, so the
 * registration below has to repeat the names.
 */
declare global {
  interface TorvikComponents {
    /** Shows its children page by page. */
    'zq-film-strip': {
      props: FilmStripProps;
      /**
       * These four names also stand under `methods` in the metadata below; a change to one list
       * needs the same change in the other.
       */
      methods: Pick<FilmStripWidget, 'getNodeBySubId' | 'getPagingModel' | 'getSubIdByNode' | 'refresh'>;
    };
  }
}

// `_WIDGET_NAME` repeats the part after the dot in 'zq.zqFilmStrip', so the two have to be renamed
// together. Of the properties, only `currentItem` is marked for writeback.
CustomElementBridge.register('zq-film-strip', {
  metadata: {
    properties: {
      orientation: { type: 'string', enumValues: ['horizontal', 'vertical'] },
      maxItemsPerPage: { type: 'number' },
      looping: { type: 'string', enumValues: ['off', 'page'] },
      arrowPlacement: { type: 'string', enumValues: ['adjacent', 'overlay'] },
      arrowVisibility: { type: 'string', enumValues: ['auto', 'visible', 'hidden', 'hover'] },
      currentItem: { type: 'object|number|string|null', writeback: true },
      translations: { type: 'object', value: {} },
    },
    methods: { getNodeBySubId: {}, getPagingModel: {}, getSubIdByNode: {}, refresh: {} },
    slots: {
      /** The items of the strip. */
      '': {},
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqFilmStrip', _TAKES_IN_CHILDREN: true },
  },
});
