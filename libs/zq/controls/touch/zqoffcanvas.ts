/** Panels of a page's own that wait beyond an edge of their container until they are wanted. */
import { Context } from 'zqs/zqcontext';
import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import $ from 'zqs/zqjquery';
import { getLogicalChildPopup } from 'zqs/zqkeyboardfocus-utils';
import { TouchGestures } from 'zqs/zqtouchgestures';
import {
  getDisplay,
  getDrawer,
  getEdge,
  getOuterWrapper,
  getSide,
  type OffcanvasDisplay,
  type OffcanvasEdge,
  type OffcanvasRecord,
} from './offcanvas-record';
import { PanToReveal } from './pan-to-reveal';
import { whenTransitionEnds } from './transition-end';

export type { OffcanvasDisplay, OffcanvasEdge, OffcanvasRecord };

const OPEN_CLASS = 'zq-offcanvas-open';
const TRANSITION_CLASS = 'zq-offcanvas-transition';

/** What an open drawer has taken of the page. */
interface OpenDrawer {
  record: OffcanvasRecord;
  /** Gives it back. */
  release(): void;
  /** Brings content back that a finger has moved aside. */
  hide?(): Promise<void>;
}

const openDrawers = new WeakMap<HTMLElement, OpenDrawer>();
const pans = new WeakMap<HTMLElement, PanToReveal>();
const responsive = new WeakMap<HTMLElement, AbortController>();

export class OffcanvasUtils {
  static readonly EDGE_START = 'start';
  static readonly EDGE_END = 'end';
  static readonly EDGE_TOP = 'top';
  static readonly EDGE_BOTTOM = 'bottom';
  static readonly DISPLAY_MODE_OVERLAY = 'overlay';
  static readonly DISPLAY_MODE_PUSH = 'push';
  static readonly DISPLAY_MODE_REFLOW = 'reflow';

  /** Opens a drawer. Resolves when it is there. */
  static async open(record: OffcanvasRecord): Promise<void> {
    const drawer = getDrawer(record);
    if (openDrawers.has(drawer)) return;
    const edge = getEdge(record, drawer);
    const display = getDisplay(record);
    const restorePage = record.modality === 'modal' ? coverContent(drawer, record) : undefined;
    const shift = showShift(drawer, edge, display);
    drawer.classList.add(OPEN_CLASS);
    const restoreFocus = takeFocus(drawer);
    const stopListening = listenWhileOpen(drawer, record, edge);
    openDrawers.set(drawer, {
      record,
      release() {
        stopListening();
        restoreFocus();
        shift.end();
        restorePage?.();
      },
    });
    await settle(drawer, shift.element, record, 'open');
  }

  /**
   * Closes a drawer, which needs nothing but its `selector`. Resolves when it has gone, and rejects when a handler for
   * "zqbeforeclose" keeps it open.
   */
  static async close(record: OffcanvasRecord): Promise<boolean> {
    const drawer = getDrawer(record);
    const open = openDrawers.get(drawer);
    if (!open) return true;
    if (!raise(drawer, 'zqbeforeclose')) throw new Error('The drawer stays open.');
    const wrapper = getOuterWrapper(drawer);
    drawer.classList.remove(OPEN_CLASS);
    wrapper?.classList.remove(
      ...[...wrapper.classList].filter((name) => name.startsWith('zq-offcanvas-shift-')),
    );
    if (open.hide) await open.hide();
    else await settle(drawer, drawer, { ...open.record, _animate: record._animate }, 'close');
    // It may have been opened anew meanwhile.
    if (openDrawers.get(drawer) !== open) return true;
    openDrawers.delete(drawer);
    open.release();
    raise(drawer, 'zqclose', open.record);
    return true;
  }

  static toggle(record: OffcanvasRecord): Promise<unknown> {
    return openDrawers.has(getDrawer(record)) ? OffcanvasUtils.close(record) : OffcanvasUtils.open(record);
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
      if (query.matches && openDrawers.has(drawer)) {
        OffcanvasUtils.close({ selector: drawer, _animate: false }).catch(() => {});
      }
      drawer.classList.toggle(edgeClass, !query.matches);
    };
    query.addEventListener('change', follow, { signal: listening.signal });
    follow();
  }

  static tearDownResponsive(record: OffcanvasRecord): void {
    const drawer = getDrawer(record);
    responsive.get(drawer)?.abort();
    responsive.delete(drawer);
  }

  /** Lets a finger move the content aside, with the drawer behind it. */
  static setupPanToReveal(record: OffcanvasRecord): void {
    const drawer = getDrawer(record);
    OffcanvasUtils.tearDownPanToReveal(record);
    const pan = new PanToReveal(drawer, getEdge(record, drawer), record.size, () => {
      const stopListening = listenWhileOpen(drawer, record, pan.edge);
      drawer.classList.add(OPEN_CLASS);
      openDrawers.set(drawer, { record, release: stopListening, hide: () => pan.hide() });
    });
    pans.set(drawer, pan);
  }

  static tearDownPanToReveal(record: OffcanvasRecord): void {
    const drawer = getDrawer(record);
    pans.get(drawer)?.destroy();
    pans.delete(drawer);
  }

  static _getOuterWrapper(drawer: HTMLElement): JQuery<HTMLElement> {
    return $(getOuterWrapper(drawer) ?? []) as JQuery<HTMLElement>;
  }
}

/** Raises an event of the DOM utility library. False when a handler refuses. */
function raise(drawer: HTMLElement, type: string, ...details: unknown[]): boolean {
  const event = $.Event(type);
  $(drawer).trigger(event, details);
  return !event.isDefaultPrevented();
}

/** Tells the style sheet what moves, and by how much. */
function showShift(drawer: HTMLElement, edge: OffcanvasEdge, display: OffcanvasDisplay) {
  const wrapper = getOuterWrapper(drawer);
  const classes = [`zq-offcanvas-shift-${edge}`, `zq-offcanvas-${display}`];
  const isUpright = edge === 'top' || edge === 'bottom';
  const size = isUpright ? drawer.offsetHeight : drawer.offsetWidth;
  wrapper?.style.setProperty('--zq-offcanvas-size', `${size}px`);
  wrapper?.classList.add(...classes);
  return {
    element: display === 'overlay' || !drawer.parentElement ? drawer : drawer.parentElement,
    end() {
      wrapper?.classList.remove(...classes);
      wrapper?.style.removeProperty('--zq-offcanvas-size');
    },
  };
}

async function settle(drawer: HTMLElement, moving: HTMLElement, record: OffcanvasRecord, action: string) {
  if (record._animate !== undefined) return;
  const endBusyState = Context.getContext(drawer)
    .getBusyContext()
    .addBusyState({ description: `A drawer is about to ${action}` });
  const wrapper = getOuterWrapper(drawer);
  wrapper?.classList.add(TRANSITION_CLASS);
  await whenTransitionEnds(moving);
  wrapper?.classList.remove(TRANSITION_CLASS);
  endBusyState();
}

function takeFocus(drawer: HTMLElement): () => void {
  const target = drawer.querySelector<HTMLElement>('[autofocus]') ?? FocusUtils.getFirstTabStop(drawer);
  if (target) {
    target.focus({ preventScroll: true });
    return () => {};
  }
  const tabIndex = drawer.getAttribute('tabindex');
  drawer.tabIndex = -1;
  DomUtils.makeFocusable({ element: $(drawer), applyHighlight: true });
  drawer.focus({ preventScroll: true });
  return () => {
    DomUtils.makeFocusable({ element: $(drawer), remove: true });
    if (tabIndex === null) drawer.removeAttribute('tabindex');
    else drawer.setAttribute('tabindex', tabIndex);
  };
}

/** Puts a pane over the content, below the drawer. */
function coverContent(drawer: HTMLElement, { content }: OffcanvasRecord): () => void {
  const main = content ? $(document).find(content) : $();
  const pane = document.createElement('div');
  pane.className = 'zq-offcanvas-glasspane';
  pane.setAttribute('role', 'presentation');
  drawer.before(pane);
  main.attr('aria-hidden', 'true');
  return () => {
    pane.remove();
    main.removeAttr('aria-hidden');
  };
}

/** The user may go on elsewhere, or push the drawer back to its edge. */
function listenWhileOpen(drawer: HTMLElement, record: OffcanvasRecord, edge: OffcanvasEdge): () => void {
  const listening = new AbortController();
  const close = () => OffcanvasUtils.close({ selector: drawer }).catch(() => {});
  if (record.autoDismiss !== 'none') {
    const options = { capture: true, passive: true, signal: listening.signal };
    const dismiss = ({ target }: Event) => {
      const isInside = drawer.contains(target as Node) || getLogicalChildPopup(drawer);
      if (!isInside && target !== document && target !== document.body) close();
    };
    for (const type of ['mousedown', 'focus', 'touchstart'])
      document.addEventListener(type, dismiss, options);
  }
  const side = getSide(edge);
  const gestures = DomUtils.isTouchSupported() ? new TouchGestures(drawer, { swipe: side }) : undefined;
  gestures?.on(`swipe${side}`, close);
  return () => {
    listening.abort();
    gestures?.destroy();
  };
}
