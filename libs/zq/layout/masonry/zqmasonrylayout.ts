/** `zq-masonry-layout`: tiles of several sizes in a grid, which the user can put in another order. */
import { __registerWidget, BaseComponent, CustomElementBridge } from 'zqs/zqcomponentcore';
import type { MasonryLayoutProps, ReorderDetail } from './masonry-props';
import { MasonryLayoutWidget } from './masonry-widget';

export { type MasonryLayoutProps, MasonryLayoutWidget, type ReorderDetail };

__registerWidget('zq.zqMasonryLayout', BaseComponent, MasonryLayoutWidget);

declare global {
  interface TorvikComponents {
    /**
     * Arranges tiles of several sizes without gaps. People may move them.
     * @zqmetadata styleClasses [
     *   { name: 'zq-masonrylayout-tile-2x1', description: 'On a tile: makes it 2 columns wide and 1 row high. Any other numbers do so as well.' },
     * ]
     */
    'zq-masonry-layout': {
      props: MasonryLayoutProps;
      methods: Pick<
        MasonryLayoutWidget,
        'getNodeBySubId' | 'getSubIdByNode' | 'insertTile' | 'refresh' | 'removeTile' | 'resizeTile'
      >;
    };
  }
}

CustomElementBridge.register('zq-masonry-layout', {
  metadata: {
    properties: {
      reorderHandle: { type: 'string|null' },
      disabled: { type: 'boolean' },
      translations: { type: 'object', value: {} },
    },
    events: {
      zqBeforeRemove: { cancelable: true },
      zqRemove: {},
      zqInsert: {},
      zqResize: {},
      zqBeforeReorder: { cancelable: true },
      zqReorder: {},
      zqAnimateStart: { cancelable: true },
      zqAnimateEnd: {},
    },
    methods: {
      getNodeBySubId: {},
      getSubIdByNode: {},
      insertTile: {},
      refresh: {},
      removeTile: {},
      resizeTile: {},
    },
    slots: {
      /** The tiles, with a class for their size. */
      '': {},
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqMasonryLayout' },
  },
});
