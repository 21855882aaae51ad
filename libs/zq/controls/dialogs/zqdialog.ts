/** `zq-dialog`: a window of the page's own, with a title, content and buttons. */
import type { AnimationDetail } from 'zqs/zqanimation';
import {
  __registerWidget,
  type Action,
  BaseComponent,
  CustomElementBridge,
  createDynamicPropertyGetter,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import { POSITION_METADATA, type PopupPosition } from 'zqs/zqpopupcore';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { DialogWidget } from './dialog-widget';
import type { ResizeDetail } from './resizable';

export { type ResizableOptions, type ResizeDetail, zqResizable } from './resizable';
export { DialogWidget };

interface Point {
  left: number;
  top: number;
}

/** Where a dragged dialog is: in its layer, and in the page. */
export interface DragDetail {
  position: Point;
  offset: Point;
}

export interface DialogProps {
  /**
   * How the user leaves the dialog without its buttons: by an icon in the title bar and by Escape ("icon"), by Escape
   * alone ("escape"), or not at all ("none"). Default: "icon".
   */
  cancelBehavior?: 'icon' | 'escape' | 'none';
  /** The text of the title bar. A header of the page's own, in the slot "header", takes its place. */
  dialogTitle?: string | null;
  /** Whether the user can move the dialog by its title bar. Default: "title-bar". */
  dragAffordance?: 'title-bar' | 'none';
  /** "show" opens the dialog as soon as it is in the page. Default: "hide". */
  initialVisibility?: 'show' | 'hide';
  /** "modal", the default, covers the page while the dialog is open. */
  modality?: 'modal' | 'modeless';
  /** Where the dialog stands. Default: in the middle of the window. */
  position?: PopupPosition | null;
  /** Whether the user can resize the dialog. Default: "none". */
  resizeBehavior?: 'resizable' | 'none';
  /** Raised before the dialog opens. A listener that cancels it keeps the dialog closed. */
  onZqBeforeOpen?: Action;
  /** Raised when the dialog has opened, before the focus goes into it. */
  onZqOpen?: Action;
  /** Raised when the focus has gone into the dialog. */
  onZqFocus?: Action;
  /** Raised before the dialog closes. A listener that cancels it keeps the dialog open. */
  onZqBeforeClose?: Action;
  /** Raised when the dialog has closed. A listener also hears the menus in it, so compare `event.target`. */
  onZqClose?: Action;
  /** The user begins to move the dialog. */
  onZqDragStart?: Action<DragDetail>;
  /** The user moves the dialog. */
  onZqDrag?: Action<DragDetail>;
  /** The user has moved the dialog. */
  onZqDragStop?: Action<DragDetail>;
  /** The user begins to resize the dialog. */
  onZqResizeStart?: Action<ResizeDetail>;
  /** The user resizes the dialog. */
  onZqResize?: Action<ResizeDetail>;
  /** The user has resized the dialog. */
  onZqResizeStop?: Action<ResizeDetail>;
  /** Raised before an animation. A listener that cancels it runs its own, and calls `endCallback` afterwards. */
  onZqAnimateStart?: Action<AnimationDetail>;
  /** Raised after an animation. A listener that cancels it runs its own, and calls `endCallback` afterwards. */
  onZqAnimateEnd?: Action<AnimationDetail>;
}

declare global {
  interface TorvikComponents {
    /** A window above the page, modal or not, which people can move and resize. */
    'zq-dialog': {
      props: DialogProps;
      methods: Pick<
        DialogWidget,
        'open' | 'close' | 'isOpen' | 'refresh' | 'getNodeBySubId' | 'getSubIdByNode'
      >;
    };
  }
}

__registerWidget('zq.zqDialog', BaseComponent, DialogWidget);

const getThemeDefault = (name: string) =>
  createDynamicPropertyGetter(() => ThemeUtils.parseJSONFromFontFamily('zq-dialog-option-defaults')?.[name]);

setDefaultOptions({
  zqDialog: {
    cancelBehavior: getThemeDefault('cancelBehavior'),
    dragAffordance: getThemeDefault('dragAffordance'),
    resizeBehavior: getThemeDefault('resizeBehavior'),
  },
});

CustomElementBridge.register('zq-dialog', {
  metadata: {
    properties: {
      cancelBehavior: { type: 'string', enumValues: ['icon', 'escape', 'none'] },
      dialogTitle: { type: 'string|null' },
      dragAffordance: { type: 'string', enumValues: ['title-bar', 'none'] },
      initialVisibility: { type: 'string', enumValues: ['show', 'hide'] },
      modality: { type: 'string', enumValues: ['modal', 'modeless'] },
      position: POSITION_METADATA,
      resizeBehavior: { type: 'string', enumValues: ['resizable', 'none'] },
    },
    events: {
      zqBeforeOpen: { cancelable: true },
      zqOpen: {},
      zqFocus: {},
      zqBeforeClose: { cancelable: true },
      zqClose: {},
      zqDragStart: {},
      zqDrag: {},
      zqDragStop: {},
      zqResizeStart: {},
      zqResize: {},
      zqResizeStop: {},
      zqAnimateStart: { cancelable: true },
      zqAnimateEnd: {},
    },
    methods: { open: {}, close: {}, isOpen: {}, refresh: {}, getNodeBySubId: {}, getSubIdByNode: {} },
    slots: {
      /** What the dialog shows. */
      '': {},
      /** Stands above the content, in place of the title. */
      header: {},
      /** Stands below the content, such as the buttons that end the dialog. */
      footer: {},
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqDialog', _CONTROLS_SUBTREE_HIDDEN: true, _TAKES_IN_CHILDREN: true },
  },
});
