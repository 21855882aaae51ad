import type { Displayable } from '../scene/displayable';
import type { FiredEvent } from '../scene/listener-list';
import { Obj } from '../scene/obj';
import type { LumoContext } from '../scene/rendering-context';
import type { EventReceiver } from './category-rollover';
import { type InputEvent, isTaken, readNote, takeEvent, writeNote } from './event-info';
import type { LogicalObject } from './logical-object';

/** What an event manager asks of the component that it works for. */
export interface ManagedComponent {
  getOptions?(): unknown;
  getOptionsCache?(): { getFromCache(key: string): unknown };
  /** Whether the element of the component has a context menu. */
  hasContextMenu?(): boolean;
}

export interface FoundObject {
  logicalObject?: LogicalObject;
  /** The one that was associated with the object. */
  displayable?: Displayable;
}

/** Leads from what is drawn to what it stands for, and tells the component's host what happens to that. */
export abstract class ObjectEvents {
  readonly #objects = new WeakMap<Displayable, LogicalObject>();

  /**
   * @param callback gets the events of the component, and is called on `callbackObj`
   * @param component the component itself, if there is one
   */
  constructor(
    protected readonly _context: LumoContext,
    protected readonly _callback?: EventReceiver | null,
    protected readonly _callbackObj?: unknown,
    protected readonly _component?: ManagedComponent | null,
  ) {}

  getCtx(): LumoContext {
    return this._context;
  }

  getComponent(): ManagedComponent | null {
    return this._component ?? null;
  }

  /** Sends an event to the component's host. */
  FireEvent(event: FiredEvent): void {
    this._callback?.call(this._callbackObj, event, this._callbackObj);
  }

  /** Lets all that happens to a displayable, and to what is in it, happen to an object. */
  associate(displayable: Displayable, object: LogicalObject): void {
    this.#objects.set(displayable, object);
  }

  /** @param ignoresParents whether only the target itself counts */
  GetLogicalObjectAndDisplayable(target?: Displayable | null, ignoresParents = false): FoundObject {
    let displayable = target ?? null;
    while (displayable) {
      const logicalObject = this.#objects.get(displayable);
      if (logicalObject) return { logicalObject, displayable };
      displayable = ignoresParents ? null : displayable.getParent();
    }
    return {};
  }

  GetLogicalObject(target?: Displayable | null, ignoresParents = false): LogicalObject | undefined {
    return this.GetLogicalObjectAndDisplayable(target, ignoresParents).logicalObject;
  }

  getLogicalObject(target?: Displayable | null): LogicalObject | undefined {
    return this.GetLogicalObject(target);
  }

  /** Whether what is drawn now stands for the same item as what was drawn before new data came in. */
  protected isSameItem(before: Displayable | null, now: Displayable | null): boolean {
    const [idBefore, idNow] = [before, now].map((target) => this.GetLogicalObject(target)?.getId?.());
    return idBefore !== undefined && Obj.compareValues(this._context, idBefore, idNow);
  }

  /** Whether a click or a tap is for this component. What lies inside it takes those on objects of its own. */
  protected claimEvent(event: InputEvent & { target: Displayable | null }): boolean {
    return this.GetLogicalObject(event.target) ? takeEvent(event, this) : !isTaken(event);
  }

  /** What somebody has noted of the event. Managers inside each other hear of the same ones. */
  GetEventInfo(event: InputEvent | null | undefined, key: string): unknown {
    return readNote(event, this.#getNoteKey(event, key)) ?? null;
  }

  SetEventInfo(event: InputEvent | null | undefined, key: string, value: unknown): void {
    writeNote(event, this.#getNoteKey(event, key), value);
  }

  /** Whether a note holds only for events of the same type, where several come from one event of the page. */
  StoreInfoByEventType(_key: string): boolean {
    return false;
  }

  #getNoteKey(event: InputEvent | null | undefined, key: string): string {
    return this.StoreInfoByEventType(key) ? `${event?.type} ${key}` : key;
  }
}
