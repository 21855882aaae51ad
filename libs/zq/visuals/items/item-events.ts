import {
  EventFactory,
  EventManager,
  type InputEvent,
  type LogicalObject,
  LumoKeyboardEvent,
} from 'zqs/zqlumo-toolkit';
import type { ItemComponent } from './item-component';
import type { ItemOptions } from './item-options';

/** An object that applications are told of. */
type DescribedObject = LogicalObject & { getDataContext?(): object };

/** Lets items stand out by their categories, and act as soon as the application wants it under a finger. */
export class ItemEventManager<C extends ItemComponent<O>, O extends ItemOptions> extends EventManager {
  constructor(protected readonly _items: C) {
    super(_items.getCtx(), _items.processEvent, _items, _items);
  }

  override GetTouchResponse(): string {
    return this._items.getOptions().touchResponse ?? super.GetTouchResponse();
  }

  override ProcessRolloverEvent(_event: InputEvent | null, object: LogicalObject, isOver: boolean): void {
    const { hoverBehavior, highlightMatch } = this._items.getOptions();
    if (hoverBehavior !== 'dim' || !object.getCategories) return;
    this.RolloverHandler.processEvent(
      EventFactory.newCategoryHighlightEvent(isOver ? object.getCategories() : [], isOver),
      this._items.getObjects(),
      this._items.GetHoverDelay(),
      highlightMatch === 'any',
    );
  }

  /** What pages call items that are dragged, as "items". Nothing where they stay. */
  protected GetDragType(): string | null {
    return null;
  }

  /** A drag takes along all that is selected, so what can't be selected can't be dragged. */
  override IsDragCandidate(object?: LogicalObject): boolean {
    const type = this.GetDragType();
    return type !== null && object?.isSelectable?.() === true && this.IsDragSupported(type);
  }

  override GetDragSourceType(): string | null {
    return this.GetDragType();
  }

  override GetDragDataContexts(): object[] {
    const selection: DescribedObject[] = this._items.SelectionHandler?.getSelection() ?? [];
    return selection.flatMap((object) => object.getDataContext?.() ?? []);
  }
}

/** Whether Enter goes down. A component that has just got the keyboard also hears of keys that are let go. */
export function isEnterPress({ type, keyCode }: Pick<LumoKeyboardEvent, 'type' | 'keyCode'>): boolean {
  return keyCode === LumoKeyboardEvent.ENTER && type !== LumoKeyboardEvent.KEYUP;
}

/** The item after the current one for a key that leads onwards, and the one before for any other. */
export function findNextInOrder<T>(
  current: T,
  { keyCode }: Pick<LumoKeyboardEvent, 'keyCode'>,
  items: readonly T[],
  onwardKeys: readonly number[],
): T | null {
  return items[items.indexOf(current) + (onwardKeys.includes(keyCode) ? 1 : -1)] ?? null;
}
