/*
 * Turns a click, a tap or Enter on a link into a DRILL event with its id, and lets Tab move the
 * keyboard from link to link. Links are read from the breadcrumbs at each event, because a render
 * replaces them, and the current one is found by the focus effect it shows.
 */
import { isEnterPress } from 'zqs/zqlumo-items';
import {
  type ComponentCallback,
  ComponentEventType,
  type ComponentTouchEvent,
  EventFactory,
  EventManager,
  KeyboardHandler,
  type LogicalObject,
  LumoKeyboardEvent,
  type LumoMouseEvent,
} from 'zqs/zqlumo-toolkit';
import type { LumoBreadcrumbs } from './breadcrumbs';

/**
 * Where Tab leads among links.
 * @param previous the index of the link that has the keyboard; -1 when it comes from outside
 * @returns -1 when it leaves them
 */
export function getUpdatedCrumbIndex(previous: number, isForward: boolean, count: number): number {
  // Without links both directions give -1, as count - 1 is then -1.
  if (previous < 0) return isForward ? Math.min(0, count - 1) : count - 1;
  const next = previous + (isForward ? 1 : -1);
  // Of three links, forward from 2 gives 3 and so -1; back from 0 is -1 already.
  return next < count ? next : -1;
}

/** Leads back by a click, a tap or Enter. */
export class LumoBreadcrumbsEventManager extends EventManager {
  constructor(
    private readonly _breadcrumbs: LumoBreadcrumbs,
    callback: ComponentCallback,
    callbackObj: unknown,
  ) {
    super(_breadcrumbs.getCtx(), callback, callbackObj);
    this.setKeyboardHandler(new KeyboardHandler(this));
  }

  override OnClick(event: LumoMouseEvent): void {
    super.OnClick(event);
    this.#drill(this.GetLogicalObject(event.target));
  }

  override HandleTouchClickInternal(event: ComponentTouchEvent): boolean {
    return this.#drill(this.GetLogicalObject(event.target));
  }

  override ProcessKeyboardEvent(event: LumoKeyboardEvent): boolean {
    const links = this._breadcrumbs.getLinks();
    const current = links.findIndex((link) => link.isShowingKeyboardFocusEffect());
    // If no link shows focus, links[-1] is undefined, so nothing fires and Enter stays unconsumed.
    if (isEnterPress(event) && this.#drill(links[current])) {
      EventManager.consumeEvent(event);
      return true;
    }
    if (event.keyCode !== LumoKeyboardEvent.TAB) return false;
    const next = links[getUpdatedCrumbIndex(current, !event.shiftKey, links.length)];
    // Past either end Tab stays unconsumed, so that it can leave the row.
    if (!next) return false;
    EventManager.consumeEvent(event);
    this.setFocusObj(next);
    this.ShowFocusEffect(event, next);
    return true;
  }

  #drill(object?: LogicalObject): boolean {
    // The last crumb is no link, so it finds nothing here.
    const link = this._breadcrumbs.getLinks().find((candidate) => candidate === object);
    if (link) this.FireEvent(EventFactory.newEvent(ComponentEventType.DRILL, link.getId() ?? null));
    return link !== undefined;
  }
}
