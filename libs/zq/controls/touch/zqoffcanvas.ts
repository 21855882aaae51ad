/** Panels of a page's own that wait beyond an edge of their container until they are wanted. */
import $ from 'zqs/zqjquery';
import { tellEntryInside } from 'zqs/zqpopupcore';
import { GlassPane } from './glass-pane';
import { watchDismissals } from './offcanvas-dismissal';
import { raise } from './offcanvas-events';
import { moveFocusInto } from './offcanvas-focus';
import {
  GLASSPANE_DIM_SELECTOR,
  GLASSPANE_SELECTOR,
  OPEN_SELECTOR,
  REFLOW_TRANSITION_SELECTOR,
  REFLOW_WRAPPER_SELECTOR,
  SURROGATE_ATTR,
  TRANSITION_SELECTOR,
} from './offcanvas-names';
import {
  findDrawer,
  getDrawer,
  getEdge,
  getOuterWrapper,
  type OffcanvasDisplay,
  type OffcanvasEdge,
  type OffcanvasRecord,
} from './offcanvas-record';
import { OffcanvasSlide } from './offcanvas-slide';
import { PanToReveal } from './pan-to-reveal';

export type { OffcanvasDisplay, OffcanvasEdge, OffcanvasRecord };

/** What an open drawer has taken of the page. */
interface OpenDrawer {
  record: OffcanvasRecord;
  /** Brings the drawer out of sight. */
  leave(isAnimated: boolean): Promise<void>;
  /** Gives back everything else. */
  release(): void;
  closing?: Promise<boolean>;
}

const openDrawers = new WeakMap<HTMLElement, OpenDrawer>();
const pans = new WeakMap<HTMLElement, PanToReveal>();
const responsive = new WeakMap<HTMLElement, AbortController>();

export class OffcanvasUtils {
  /** The members of an `OffcanvasRecord`. */
  static readonly SELECTOR_KEY = 'selector';
  static readonly DISPLAY_MODE_KEY = 'displayMode';
  static readonly ANIMATE_KEY = 'noAnimation';
  static readonly ANIMATE_WRAPPER_KEY = 'animateWrapper';
  static readonly CONTENT_KEY = 'content';

  static readonly EDGE_START = 'start';
  static readonly EDGE_END = 'end';
  static readonly EDGE_TOP = 'top';
  static readonly EDGE_BOTTOM = 'bottom';
  static readonly DISPLAY_MODE_OVERLAY = 'overlay';
  static readonly DISPLAY_MODE_PUSH = 'push';
  static readonly DISPLAY_MODE_REFLOW = 'reflow';

  static readonly OPEN_SELECTOR = OPEN_SELECTOR;
  static readonly TRANSITION_SELECTOR = TRANSITION_SELECTOR;
  static readonly REFLOW_TRANSITION_SELECTOR = REFLOW_TRANSITION_SELECTOR;
  static readonly REFLOW_WRAPPER_SELECTOR = REFLOW_WRAPPER_SELECTOR;
  static readonly GLASSPANE_SELECTOR = GLASSPANE_SELECTOR;
  static readonly GLASSPANE_DIM_SELECTOR = GLASSPANE_DIM_SELECTOR;
  static readonly SURROGATE_ATTR = SURROGATE_ATTR;

  /** Opens a drawer. Resolves when it is there. */
  static async open(record: OffcanvasRecord): Promise<void> {
    const drawer = getDrawer(record);
    const closing = openDrawers.get(drawer)?.closing;
    // What is on its way out comes back after that.
    if (closing) await closing;
    if (openDrawers.has(drawer)) return;
    const opener = document.activeElement;
    const pane = record.modality === 'modal' ? new GlassPane(drawer, record.content) : undefined;
    const slide = new OffcanvasSlide(drawer, record);
    const entrance = slide.enter(record.noAnimation === undefined);
    const giveFocusBack = moveFocusInto(drawer);
    const stopWatching = watchDismissals(drawer, record, opener, pans.has(drawer), () => dismiss(drawer));
    openDrawers.set(drawer, {
      record,
      leave(isAnimated) {
        pane?.clear();
        return slide.leave(isAnimated);
      },
      release() {
        stopWatching();
        giveFocusBack();
        slide.end();
        pane?.remove();
      },
    });
    await entrance;
  }

  /**
   * Closes the drawer that the record's `selector` names. Resolves to true when it has gone, and rejects when a handler
   * for "zqbeforeclose" keeps it open.
   */
  static async close(record: OffcanvasRecord): Promise<boolean> {
    const drawer = findDrawer(record);
    const open = drawer && openDrawers.get(drawer);
    if (!open) return true;
    // The page may close the drawer in answer to the entry.
    tellEntryInside(drawer);
    if (!open.closing) {
      if (!raise(drawer, 'zqbeforeclose')) throw new Error('The drawer stays open.');
      open.closing = finishClose(drawer, open, record.noAnimation === undefined);
    }
    return open.closing;
  }

  static toggle(record: OffcanvasRecord): Promise<unknown> {
    const open = openDrawers.get(getDrawer(record));
    return open && !open.closing ? OffcanvasUtils.close(record) : OffcanvasUtils.open(record);
  }

  /** Makes the drawer a part of the page while the record's media query matches. */
  static setupResponsive(record: OffcanvasRecord): void {
    const drawer = getDrawer(record);
    OffcanvasUtils.tearDownResponsive(record);
    const listening = new AbortController();
    responsive.set(drawer, listening);
    const edgeClass = `zq-offcanvas-${getEdge(record, drawer)}`;
    const query = matchMedia(record.query ?? '(min-width: 1024px)');
    const follow = () => {
      if (query.matches) dismiss(drawer, false);
      drawer.classList.toggle(edgeClass, !query.matches);
    };
    query.addEventListener('change', follow, { signal: listening.signal });
    follow();
  }

  static tearDownResponsive(record: OffcanvasRecord): void {
    const drawer = findDrawer(record);
    if (!drawer) return;
    responsive.get(drawer)?.abort();
    responsive.delete(drawer);
  }

  /** Lets a finger move the content aside, with the drawer behind it. */
  static setupPanToReveal(record: OffcanvasRecord): void {
    const drawer = getDrawer(record);
    OffcanvasUtils.tearDownPanToReveal(record);
    const close = () => dismiss(drawer);
    const handleRevealed = () => {
      const release = watchDismissals(drawer, record, null, true, close);
      openDrawers.set(drawer, { record, release, leave: (isAnimated) => pan.cover(isAnimated) });
    };
    const pan = new PanToReveal(drawer, record, handleRevealed, close);
    pans.set(drawer, pan);
  }

  static tearDownPanToReveal(record: OffcanvasRecord): void {
    const drawer = findDrawer(record);
    if (!drawer) return;
    pans.get(drawer)?.destroy();
    pans.delete(drawer);
    const open = openDrawers.get(drawer);
    if (open) finishClose(drawer, open, false);
  }

  static _getOuterWrapper(drawer: HTMLElement): JQuery<HTMLElement> {
    return $(getOuterWrapper(drawer) ?? []) as JQuery<HTMLElement>;
  }
}

/** Closes a drawer for a user who may be refused. */
function dismiss(drawer: HTMLElement, isAnimated = true): void {
  const record = { selector: drawer, ...(!isAnimated && { noAnimation: true }) };
  OffcanvasUtils.close(record).catch(() => {});
}

async function finishClose(drawer: HTMLElement, open: OpenDrawer, isAnimated: boolean): Promise<boolean> {
  await open.leave(isAnimated);
  openDrawers.delete(drawer);
  open.release();
  raise(drawer, 'zqclose', open.record);
  return true;
}
