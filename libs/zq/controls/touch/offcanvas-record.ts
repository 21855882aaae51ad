import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { ThemeUtils } from 'zqs/zqthemeutils';

export type OffcanvasEdge = 'start' | 'end' | 'top' | 'bottom';
export type OffcanvasDisplay = 'overlay' | 'push' | 'reflow';

/** Names a drawer of the page and says how it opens. */
export interface OffcanvasRecord {
  /** The drawer. */
  selector: string | HTMLElement | JQuery<HTMLElement>;
  /** Where it waits. Default: what its class says, such as "zq-offcanvas-end", else the start. */
  edge?: OffcanvasEdge;
  /** Over the content, pushing it aside, or taking room from it. Default: the theme's. */
  displayMode?: OffcanvasDisplay;
  /** The main content, which assistive technology leaves alone while a modal drawer is open. */
  content?: string;
  /** A modal drawer covers the content. Default: "modeless". */
  modality?: 'modal' | 'modeless';
  /** "none" keeps the drawer open when the user goes on elsewhere. Default: "focusLoss". */
  autoDismiss?: 'focusLoss' | 'none';
  /** Any value lets the drawer come and go without a transition. */
  _animate?: unknown;
  /** For `setupResponsive`: while this media query matches, the drawer is part of the page. */
  query?: string;
  /** For `setupPanToReveal`: the width that stays revealed. Default: that of the drawer's content. */
  size?: string;
}

const EDGES: OffcanvasEdge[] = ['start', 'end', 'top', 'bottom'];
const OUTER_WRAPPER_CLASS = 'zq-offcanvas-outer-wrapper';

export function getDrawer({ selector }: Pick<OffcanvasRecord, 'selector'>): HTMLElement {
  const [drawer] = typeof selector === 'string' ? $(document).find(selector) : $(selector as HTMLElement);
  if (!drawer) throw new Error(`The page has no drawer ${selector}.`);
  return drawer as HTMLElement;
}

export function getOuterWrapper(drawer: HTMLElement): HTMLElement | null {
  return drawer.closest<HTMLElement>(`.${OUTER_WRAPPER_CLASS}`);
}

export function getEdge(record: OffcanvasRecord, drawer: HTMLElement): OffcanvasEdge {
  const ownEdge = EDGES.find((edge) => drawer.classList.contains(`zq-offcanvas-${edge}`));
  return record.edge || ownEdge || 'start';
}

export function getDisplay({ displayMode }: OffcanvasRecord): OffcanvasDisplay {
  if (displayMode === 'overlay' || displayMode === 'push' || displayMode === 'reflow') return displayMode;
  const [value] = ThemeUtils.getCachedCSSVarValues(['--zq-private-off-canvas-global-display-mode-default']);
  return (value as OffcanvasDisplay) || 'overlay';
}

/** The side of the screen that an edge is at. */
export function getSide(edge: OffcanvasEdge): 'left' | 'right' | 'up' | 'down' {
  if (edge === 'top') return 'up';
  if (edge === 'bottom') return 'down';
  return (edge === 'start') === (DomUtils.getReadingDirection() === 'ltr') ? 'left' : 'right';
}
