import type { CancelableAction, MetadataOf, PropertyChanged, Slot } from 'zqs/zqvcomponent';
import type { DrawerDisplay } from './display-modes';
import type { DrawerEdge } from './drawer-constants';

export interface DrawerLayoutProps {
  /** Whether each of the drawers is open. Default: false. */
  startOpened?: boolean;
  /** Whether the drawer at the end is open. Default: false. */
  endOpened?: boolean;
  /** Whether the drawer at the bottom is open. Default: false. */
  bottomOpened?: boolean;
  onStartOpenedChanged?: PropertyChanged<boolean>;
  onEndOpenedChanged?: PropertyChanged<boolean>;
  onBottomOpenedChanged?: PropertyChanged<boolean>;
  /** How each of the drawers shows. Default: "auto". */
  startDisplay?: DrawerDisplay;
  /** How the drawer at the end shows. Default: "auto". */
  endDisplay?: DrawerDisplay;
  /** How the drawer at the bottom shows. Default: "auto". */
  bottomDisplay?: DrawerDisplay;
  /** The content of the drawer at the start. */
  start?: Slot;
  /** The content of the drawer at the end. */
  end?: Slot;
  /** The content of the drawer at the bottom. */
  bottom?: Slot;
  /** The content. */
  children?: Slot;
  /** Raised before the user closes a drawer. A listener that cancels it keeps the drawer open. */
  onZqBeforeClose?: CancelableAction<{ edge: DrawerEdge }>;
}

declare global {
  interface TorvikComponents {
    /** A page with drawers at its edges, which push its content aside or cover it. */
    'zq-drawer-layout': { props: DrawerLayoutProps };
  }
}

const OPENED = { type: 'boolean', writeback: true } as const;
const DISPLAY: { type: 'string'; enumValues: DrawerDisplay[] } = {
  type: 'string',
  enumValues: ['auto', 'overlay', 'reflow'],
};

export const metadata: MetadataOf<DrawerLayoutProps> = {
  properties: {
    startOpened: OPENED,
    endOpened: OPENED,
    bottomOpened: OPENED,
    startDisplay: DISPLAY,
    endDisplay: DISPLAY,
    bottomDisplay: DISPLAY,
  },
  events: { zqBeforeClose: { cancelable: true } },
  slots: { '': {}, start: {}, end: {}, bottom: {} },
  extension: { _OBSERVED_GLOBAL_PROPS: ['role'] },
};
