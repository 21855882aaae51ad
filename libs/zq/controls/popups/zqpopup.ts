/** `zq-popup`: content that floats above the page, beside what opened it. */
import type { AnimationDetail } from 'zqs/zqanimation';
import {
  __registerWidget,
  type Action,
  BaseComponent,
  CustomElementBridge,
  createDynamicPropertyGetter,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import { ThemeUtils } from 'zqs/zqthemeutils';
import type { InitialFocus } from './popup-focus';
import type { PopupAnimation } from './popup-frame';
import type { Modality } from './popup-options';
import { PopupWidget } from './popup-widget';
import type { PopupPosition } from './position/position';
import { POSITION_METADATA } from './position/position-metadata';
import './zqpopupcore';

export type { PopupAnimation, PopupWidgetOptions } from './popup-frame';
export { PopupWidget };

export interface PopupProps {
  /** The effects with which the popup comes and goes. Null for none. Default: those of the theme. */
  animation?: PopupAnimation | null;
  /** "focusLoss" closes the popup when the user presses or focuses something outside. Default: "focusLoss". */
  autoDismiss?: 'focusLoss' | 'none';
  /** "none" leaves out the frame around the content. Default: "default". */
  chrome?: 'default' | 'none';
  /**
   * Where the focus goes when the popup has opened: its first control ("firstFocusable"), the popup itself ("popup"),
   * or nowhere ("none"). By default ("auto") it goes only into modal popups.
   */
  initialFocus?: InitialFocus;
  /** "modal" covers the page while the popup is open. Default: "modeless". */
  modality?: Modality;
  /** Where the popup stands. Default: below its launcher, or where there is room. */
  position?: PopupPosition;
  /** "simple" points at the launcher with a tip. Default: "none". */
  tail?: 'none' | 'simple';
  /** Raised when the popup has opened, before the focus goes into it. */
  onZqOpen?: Action;
  /** Raised before the popup closes. A listener that cancels it keeps the popup open. */
  onZqBeforeClose?: Action;
  /** Raised when the popup has closed. A listener also hears the menus in it, so compare `event.target`. */
  onZqClose?: Action;
  /** Raised before an animation. A listener that cancels it runs its own, and calls `endCallback` afterwards. */
  onZqAnimateStart?: Action<AnimationDetail>;
  /** Raised after an animation. A listener that cancels it runs its own, and calls `endCallback` afterwards. */
  onZqAnimateEnd?: Action<AnimationDetail>;
}

declare global {
  interface TorvikComponents {
    /** Floats beside another element until it is closed or somebody turns to something else. */
    'zq-popup': {
      props: PopupProps;
      methods: Pick<
        PopupWidget,
        'open' | 'close' | 'isOpen' | 'refresh' | 'getNodeBySubId' | 'getSubIdByNode'
      >;
    };
  }
}

__registerWidget('zq.zqPopup', BaseComponent, PopupWidget);
setDefaultOptions({
  zqPopup: {
    animation: createDynamicPropertyGetter(
      () => ThemeUtils.parseJSONFromFontFamily('zq-popup-option-defaults')?.animation,
    ),
  },
});

CustomElementBridge.register('zq-popup', {
  metadata: {
    properties: {
      animation: {
        type: 'object',
        properties: {
          actionPrefix: { type: 'string' },
          close: { type: 'string|object|Array<object>' },
          open: { type: 'string|object|Array<object>' },
        },
      },
      autoDismiss: { type: 'string', enumValues: ['focusLoss', 'none'] },
      chrome: { type: 'string', enumValues: ['default', 'none'] },
      initialFocus: { type: 'string', enumValues: ['auto', 'firstFocusable', 'none', 'popup'] },
      modality: { type: 'string', enumValues: ['modal', 'modeless'] },
      position: POSITION_METADATA,
      tail: { type: 'string', enumValues: ['none', 'simple'] },
    },
    events: {
      zqOpen: {},
      zqBeforeClose: { cancelable: true },
      zqClose: {},
      zqAnimateStart: { cancelable: true },
      zqAnimateEnd: {},
    },
    methods: { open: {}, close: {}, isOpen: {}, refresh: {}, getNodeBySubId: {}, getSubIdByNode: {} },
    slots: {
      /** What the popup shows. */
      '': {},
      contextMenu: {},
    },
    extension: { _WIDGET_NAME: 'zqPopup', _CONTROLS_SUBTREE_HIDDEN: true, _TAKES_IN_CHILDREN: true },
  },
});
