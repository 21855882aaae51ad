import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import { watchDismissals } from './dismissal';
import { getDefaultLayer, preOrderVisit, VISIT_RESULT } from './layers/layer-tree';
import {
  addToAncestorLayer,
  applyEvents,
  getEvents,
  getOpenPopupLayer,
  getPlaceholder,
  removeFromAncestorLayer,
} from './layers/layers';
import { watchLostFocus } from './layers/lost-focus';
import { applyModality, FOCUS_WITHIN_CLASS } from './layers/modality';
import {
  type ElementOrCollection,
  EVENT,
  LAYER_LEVEL,
  MODALITY,
  OPTION,
  type PopupEvents,
  type PopupOptions,
  toElement,
} from './popup-options';
import { getStatus, STATUS, setStatus } from './popup-status';
import { MovementWatch } from './position/movement-watch';
import { placePopup } from './position/place-popup';
import { PresenceWatch } from './presence';

/** What the page tells while popups are open. */
interface PageWatch {
  movements: MovementWatch;
  stop(): void;
}

/**
 * Opens and closes all that floats above the page. A popup stands in a layer of its own while it is open, and goes
 * back to its place in the page when it closes. The record given to `open` or `close` reaches the callbacks as it is.
 */
export class PopupServiceImpl {
  /** On the top-level layer that has the focus in it. */
  static readonly _FOCUS_WITHIN_SELECTOR = FOCUS_WITHIN_CLASS;
  /** Milliseconds in which a burst of scrolling gives one refresh. */
  static readonly _REFRESH_DELAY = 10;

  /** By layer, what ends the watch over its popup and its launcher. */
  readonly #watches = new Map<HTMLElement, () => void>();
  #page?: PageWatch;

  /** Moves the popup into a layer and has it shown there. */
  open(options: PopupOptions): void {
    const popup = toElement(options.popup);
    const launcher = toElement(options.launcher);
    const layer = addToAncestorLayer(options);
    setStatus(popup, STATUS.OPENING);
    applyEvents(layer, options.events ?? {});
    DomUtils.setLogicalParent($(popup), launcher && $(launcher));
    this.#watch(popup, layer, launcher);
    const events = getEvents(layer);
    whenDone(
      () => (events.beforeOpen ? events.beforeOpen(options) : showPopup(options)),
      () => {
        // A popup that was closed at once, or even opened anew, has nothing to do with this opening any more.
        if (getOpenPopupLayer(popup) !== layer || getStatus(popup) !== STATUS.OPENING) return;
        setStatus(popup, STATUS.OPEN);
        getEvents(layer).afterOpen?.(options);
      },
    );
  }

  /** Has the popup hidden and brings it back to its place. Does nothing unless the popup is open. */
  close(options: PopupOptions): void {
    const popup = toElement(options.popup);
    const layer = getOpenPopupLayer(popup);
    const status = getStatus(popup);
    if (!layer || (status !== STATUS.OPEN && status !== STATUS.BEFORE_CLOSE)) return;
    setStatus(popup, STATUS.CLOSING);
    whenDone(
      () => getEvents(layer).beforeClose?.(options),
      () => this.#finishClose(popup, layer, options),
    );
  }

  /**
   * Closes the popup at once, also while it opens or closes: nothing waits for its animations. For popups whose
   * surroundings or owners are going.
   */
  closeImplicitly(options: PopupOptions): void {
    const popup = toElement(options.popup);
    const layer = getOpenPopupLayer(popup);
    if (!layer) return;
    if (getStatus(popup) !== STATUS.CLOSING) {
      setStatus(popup, STATUS.CLOSING);
      contain(() => getEvents(layer).beforeClose?.(options));
    }
    this.#finishClose(popup, layer, options);
  }

  /** Gives an open popup other callbacks, another modality or other classes for its layer. */
  changeOptions(options: PopupOptions): void {
    const popup = toElement(options.popup);
    const layer = getOpenPopupLayer(popup);
    if (!layer || getStatus(popup) !== STATUS.OPEN) return;
    if (options.events) applyEvents(layer, options.events);
    if (options.modality) applyModality(layer, options.modality);
    if (options.layerSelectors) {
      const hasFocus = layer.classList.contains(FOCUS_WITHIN_CLASS);
      layer.className = options.layerSelectors;
      layer.classList.toggle(FOCUS_WITHIN_CLASS, hasFocus);
    }
  }

  /** Calls the owners of the popups that were opened from inside this one. They pass on what concerns theirs. */
  triggerOnDescendents(popup: ElementOrCollection, event: keyof PopupEvents, args: unknown[] = []): void {
    const layer = getOpenPopupLayer(toElement(popup));
    if (layer) forEachLayerIn(layer, (nested) => callBack(nested, event, args));
  }

  #finishClose(popup: HTMLElement, layer: HTMLElement, options: PopupOptions): void {
    forEachLayerIn(layer, (nested) => this.#end(nested.firstElementChild as HTMLElement, nested, 'close'));
    if (getOpenPopupLayer(popup) !== layer) return;
    this.#unwatch(layer);
    removeFromAncestorLayer(popup);
    DomUtils.setLogicalParent($(popup));
    setStatus(popup, STATUS.CLOSE);
    getEvents(layer).afterClose?.(options);
  }

  /** Has its owner close a popup at once. Where the owner doesn't, nothing of the popup may stay all the same. */
  #end(popup: HTMLElement, layer: HTMLElement, reason: 'close' | 'remove'): void {
    contain(() => getEvents(layer)[reason]?.());
    if (getOpenPopupLayer(popup) === layer) this.closeImplicitly({ popup });
  }

  /** Renderers and pages may take away an open popup, the place it belongs to, or all that is around them. */
  #watch(popup: HTMLElement, layer: HTMLElement, launcher?: HTMLElement): void {
    const placeholder = getPlaceholder(popup);
    const presence = new PresenceWatch(placeholder ? [popup, placeholder] : [popup], () => {
      const isGone = popup.parentElement !== layer || !popup.isConnected;
      if (!isGone && placeholder?.isConnected !== false) return false;
      this.#end(popup, layer, isGone ? 'close' : 'remove');
      return true;
    });
    this.#page ??= this.#listen();
    const stopFollowing = launcher && this.#page.movements.follow(launcher);
    this.#watches.set(layer, () => {
      presence.stop();
      stopFollowing?.();
    });
  }

  #unwatch(layer: HTMLElement): void {
    this.#watches.get(layer)?.();
    this.#watches.delete(layer);
    if (this.#watches.size > 0) return;
    this.#page?.stop();
    this.#page = undefined;
  }

  #listen(): PageWatch {
    const refresh = () => forEachLayerIn(getDefaultLayer(), (layer) => callBack(layer, 'refresh'));
    const movements = new MovementWatch(refresh, PopupServiceImpl._REFRESH_DELAY);
    const stops = [watchDismissals(), watchLostFocus(), () => movements.stop()];
    const stop = () => {
      for (const end of stops) end();
    };
    return { movements, stop };
  }
}

let instance: PopupServiceImpl | undefined;

/** The one service for all that floats, and the words of its records. */
export const PopupService = {
  OPTION,
  EVENT,
  MODALITY,
  LAYER_LEVEL,
  getInstance(): PopupServiceImpl {
    instance ??= new PopupServiceImpl();
    return instance;
  },
};

function showPopup({ popup, position }: PopupOptions): void {
  toElement(popup).style.display = '';
  if (position) placePopup(popup, position);
}

function callBack(layer: Element, event: keyof PopupEvents, args: unknown[] = []): void {
  (getEvents(layer)[event] as ((...args: unknown[]) => void) | undefined)?.(...args);
}

/** Calls back for the layers directly inside a layer, from the top down. */
function forEachLayerIn(layer: HTMLElement, callback: (layer: HTMLElement) => void): void {
  preOrderVisit(layer, (nested, level) => {
    if (level > 0) return VISIT_RESULT.REJECT;
    callback(nested);
    return VISIT_RESULT.ACCEPT;
  });
}

/** Runs a callback whose failure must not leave a popup half open. */
function contain<T>(callback: () => T): T | undefined {
  try {
    return callback();
  } catch (error) {
    Logger.error('A popup callback failed: %o', error);
    return undefined;
  }
}

/** Goes on at once, or when the promise that the first step gives has settled. */
function whenDone(first: () => unknown, next: () => void): void {
  const result = contain(first);
  if (!(result instanceof Promise)) {
    next();
    return;
  }
  result.catch((error) => Logger.error('A popup animation failed: %o', error)).then(next);
}
