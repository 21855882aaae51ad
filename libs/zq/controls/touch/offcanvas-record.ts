import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { OUTER_WRAPPER } from './offcanvas-names';

export type OffcanvasEdge = 'start' | 'end' | 'top' | 'bottom';
export type OffcanvasDisplay = 'overlay' | 'push' | 'reflow';

/** Names a drawer of the page and says how it opens. */
export interface OffcanvasRecord {
  /** The drawer. */
  selector: string | HTMLElement | JQuery<HTMLElement>;
  /** Where it waits. Default: what its class says, such as "zq-offcanvas-end", else the start. */
  edge?: OffcanvasEdge | '';
  /** Over the content, pushing it aside, or taking room from it. Default: the theme's. */
  displayMode?: OffcanvasDisplay;
  /** The class of the element around the drawer that gives way to it. Default: the drawer's parent gives way. */
  animateWrapper?: string;
  /** A selector of the main content, which assistive technology leaves alone while a modal drawer is open. */
  content?: string;
  /** A modal drawer covers the content. Default: "modeless". */
  modality?: 'modal' | 'modeless';
  /** "none" keeps the drawer open when the user goes on elsewhere. Default: "focusLoss". */
  autoDismiss?: 'focusLoss' | 'none';
  /** Any value lets the drawer come and go without a transition. */
  noAnimation?: unknown;
  /** For `setupResponsive`: while this media query matches, the drawer is part of the page. Default: wide windows. */
  query?: string;
  /** For `setupPanToReveal`: the width that stays revealed, as a style length. Default: that of the content. */
  size?: string;
}

const EDGES: OffcanvasEdge[] = ['start', 'end', 'top', 'bottom'];
const DISPLAY_MODES: unknown[] = ['overlay', 'push', 'reflow'] satisfies OffcanvasDisplay[];

export function findDrawer({ selector }: OffcanvasRecord): HTMLElement | undefined {
  const [drawer] = typeof selector === 'string' ? $(document).find(selector) : $(selector as HTMLElement);
  return drawer as HTMLElement | undefined;
}

export function getDrawer(record: OffcanvasRecord): HTMLElement {
  const drawer = findDrawer(record);
  if (!drawer) throw new Error(`The page has no drawer ${record.selector}.`);
  return drawer;
}

export function getOuterWrapper(drawer: HTMLElement): HTMLElement | null {
  return drawer.closest<HTMLElement>(`.${OUTER_WRAPPER}`);
}

/** What changes its position when the drawer comes and goes. */
export function getAnimateWrapper(
  drawer: HTMLElement,
  { animateWrapper }: OffcanvasRecord,
  display: OffcanvasDisplay,
): HTMLElement {
  const parent = drawer.parentElement;
  if (display === 'overlay' || !parent?.classList.contains('zq-offcanvas-inner-wrapper')) return drawer;
  return (animateWrapper && drawer.closest<HTMLElement>(`.${CSS.escape(animateWrapper)}`)) || parent;
}

export function getEdge({ edge }: OffcanvasRecord, drawer: HTMLElement): OffcanvasEdge {
  return edge || EDGES.find((name) => drawer.classList.contains(`zq-offcanvas-${name}`)) || 'start';
}

export function getDisplay({ displayMode }: OffcanvasRecord): OffcanvasDisplay {
  if (displayMode && DISPLAY_MODES.includes(displayMode)) return displayMode;
  const [value] = ThemeUtils.getCachedCSSVarValues(['--zq-private-off-canvas-global-display-mode-default']);
  return DISPLAY_MODES.includes(value) ? (value as OffcanvasDisplay) : 'overlay';
}

/** The side of the screen that an edge is at. */
export function getSide(edge: OffcanvasEdge): 'left' | 'right' | 'up' | 'down' {
  if (edge === 'top') return 'up';
  if (edge === 'bottom') return 'down';
  return (edge === 'start') === (DomUtils.getReadingDirection() === 'ltr') ? 'left' : 'right';
}
