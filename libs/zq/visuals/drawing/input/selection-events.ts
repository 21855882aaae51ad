import { CategoryRolloverHandler } from './category-rollover';
import { EventFactory } from './component-events';
import type { InputEvent } from './event-info';
import type { LogicalObject } from './logical-object';
import { ObjectTips } from './object-tips';
import type { SelectionHandler } from './selection-handler';

/** The object of the text that stands in place of missing data has this id. */
export const NO_DATA_ID = 'noDataPeer';

/** Lets objects be selected, and stand out by their categories. */
export abstract class SelectionEvents extends ObjectTips {
  /** Highlights categories. A component hands it the events that it makes in `ProcessRolloverEvent`. */
  RolloverHandler = new CategoryRolloverHandler(this._callback, this._callbackObj);
  #selectionHandler: SelectionHandler | null = null;

  /** @param handler nothing where nothing can be selected */
  setSelectionHandler(handler?: SelectionHandler | null): void {
    this.#selectionHandler = handler ?? null;
  }

  /** The handler for an object, where a component has several. */
  getSelectionHandler(_object?: LogicalObject | null): SelectionHandler | null {
    return this.#selectionHandler;
  }

  /** @param isMultiSelect keeps what else is selected */
  ProcessSelectionEventHelper(object: LogicalObject | null | undefined, isMultiSelect: boolean): void {
    // What was selected comes back with the data.
    if (this.getComponent()?.getOptionsCache?.().getFromCache(NO_DATA_ID)) return;
    const hasChanged = this.getSelectionHandler(object)?.processClick(object, isMultiSelect);
    if (hasChanged) this.fireSelectionEvent(object);
  }

  /** Tells the host what is selected now. */
  fireSelectionEvent(object?: LogicalObject | null): void {
    const handler = this.getSelectionHandler(object);
    if (handler) this.FireEvent(EventFactory.newSelectionEvent(handler.getSelectedIds()));
  }

  /** Called when the pointer comes to an object or leaves it. */
  ProcessRolloverEvent(_event: InputEvent | null, _object: LogicalObject, _isOver: boolean): void {}
}
