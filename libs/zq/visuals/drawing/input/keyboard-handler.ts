import { LumoKeyboardEvent } from '../events/event-wrappers';
import { Agent } from '../page/agent';
import type { EventManager } from './event-manager';
import { KeyboardEvents, type NavigationHandler } from './keyboard-events';
import type { LogicalObject, LumoKeyboardNavigable } from './logical-object';
import {
  areAnglesEqual,
  areEqual,
  findNearest,
  getWeightedDistance,
  isHorizontallyAligned,
  isInBounds,
  isInContact,
  isValidDestination,
  isVerticallyAligned,
} from './nearest-neighbour';
import { NO_DATA_ID } from './selection-events';

const ARROWS = new Set<number>([
  LumoKeyboardEvent.UP_ARROW,
  LumoKeyboardEvent.DOWN_ARROW,
  LumoKeyboardEvent.LEFT_ARROW,
  LumoKeyboardEvent.RIGHT_ARROW,
]);

/** The codes of F1 to F12. */
const FUNCTION_KEYS = { first: 112, last: 123 };

/** Where there is no data, people try to load the page anew. */
function isForBrowser({ keyCode, ctrlKey, altKey }: LumoKeyboardEvent): boolean {
  return ctrlKey || altKey || (keyCode >= FUNCTION_KEYS.first && keyCode <= FUNCTION_KEYS.last);
}

/** Decides where the keys lead in a component. Components derive their own for the keys that only they have. */
export class KeyboardHandler implements NavigationHandler {
  static readonly _anglesAreEqualWithinTolerance = areAnglesEqual;
  static readonly _areEqualWithinTolerance = areEqual;
  static readonly _calcDistanceAngleWeighted = getWeightedDistance;
  static readonly _calcInContact = isInContact;
  static readonly _isHorizontallyAligned = isHorizontallyAligned;
  static readonly _isInBounds = isInBounds;
  static readonly _isValidDestination = isValidDestination;
  static readonly _isVerticallyAligned = isVerticallyAligned;

  constructor(protected readonly _eventManager: EventManager) {}

  /** The nearest object in the direction of an arrow key, or nothing. */
  static getNextNavigable<T extends LumoKeyboardNavigable>(
    current: T,
    { keyCode }: Pick<LumoKeyboardEvent, 'keyCode'>,
    objects: readonly T[],
  ): T | null {
    return findNearest(current, keyCode, objects, (candidate) =>
      isValidDestination(candidate, current, keyCode, true),
    );
  }

  /** As `getNextNavigable`, among those that touch the current object, such as the areas of a map. */
  static getNextAdjacentNavigable<T extends LumoKeyboardNavigable>(
    current: T,
    { keyCode }: Pick<LumoKeyboardEvent, 'keyCode'>,
    objects: readonly T[],
  ): T | null {
    return findNearest(
      current,
      keyCode,
      objects,
      (candidate) =>
        isValidDestination(candidate, current, keyCode, false) && isInContact(candidate, current, keyCode),
    );
  }

  /** The object that a key leads to. Keys that lead nowhere stay with the page. */
  processKeyDown(event: LumoKeyboardEvent): LogicalObject | null {
    const cache = this._eventManager.getComponent()?.getOptionsCache?.();
    const noDataPeer = cache?.getFromCache(NO_DATA_ID) as LogicalObject | undefined;
    if (noDataPeer) {
      if (!isForBrowser(event)) KeyboardEvents.consumeEvent(event);
      return noDataPeer;
    }
    const focus = this._eventManager.getFocus();
    if (!focus || !(this.isNavigationEvent(event) || this.isMultiSelectEvent(event))) return null;
    KeyboardEvents.consumeEvent(event);
    return focus.getNextNavigable?.(event) ?? null;
  }

  /** Where the keyboard starts: at the top of the side on which people begin to read. */
  getDefaultNavigable<T extends LumoKeyboardNavigable>(objects?: readonly T[] | null): T | null {
    const isRtl = Agent.isRightToLeft(this._eventManager.getCtx());
    let first: T | null = null;
    let firstPlace = { start: 0, y: 0 };
    for (const object of objects ?? []) {
      const { x, y, w } = object.getKeyboardBoundingBox();
      const place = { start: isRtl ? -(x + w) : x, y };
      const isBefore =
        place.start < firstPlace.start || (place.start === firstPlace.start && place.y < firstPlace.y);
      if (first && !isBefore) continue;
      first = object;
      firstPlace = place;
    }
    return first;
  }

  isNavigationEvent(event: LumoKeyboardEvent): boolean {
    return ARROWS.has(event.keyCode);
  }

  /** The selection follows the keyboard, unless the user holds Control. */
  isSelectionEvent(event: LumoKeyboardEvent): boolean {
    return this.isNavigationEvent(event) && !event.ctrlKey;
  }

  isMultiSelectEvent(event: LumoKeyboardEvent): boolean {
    return event.keyCode === LumoKeyboardEvent.SPACE && event.ctrlKey;
  }
}
