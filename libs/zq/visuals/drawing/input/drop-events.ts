import type { LumoMouseEvent } from '../events/event-wrappers';
import { getEventForSyntax } from '../page/dom-listeners';
import { type DndOptions, findDndOptions, getDataTypes } from './dnd-options';
import { DragEvents } from './drag-events';

/** The application's callback for a moment of a drag. */
type DropCallback = 'dragEnter' | 'dragOver' | 'dragLeave' | 'drop';

/** Lets things be dropped on a component. */
export abstract class DropEvents extends DragEvents {
  /** The part of the component that lies under the pointer, if something can be dropped there. */
  GetDropTargetType(_event: LumoMouseEvent): string | null {
    return null;
  }

  /** What the application is told of the place. */
  GetDropEventPayload(_event: LumoMouseEvent): unknown {
    return {};
  }

  ShowDropEffect(_event: LumoMouseEvent): void {}

  ShowRejectedDropEffect(_event: LumoMouseEvent): void {}

  ClearDropEffect(): void {}

  /** How far the pointer was from the corner of what is dropped. Can be read only while it is dropped. */
  GetTransferredDropOffset(event: LumoMouseEvent): { x: number; y: number } {
    const { dataTransfer } = event.getNativeEvent() as DragEvent;
    // Any page may have written it.
    const read = (type: string) => {
      const value = Number.parseFloat(dataTransfer?.getData(type) ?? '');
      return Number.isFinite(value) ? value : 0;
    };
    return { x: read(DragEvents.DROP_OFFSET_X_DATA_TYPE), y: read(DragEvents.DROP_OFFSET_Y_DATA_TYPE) };
  }

  /** @param showEffect whether the user sees if he can drop here */
  _handleDropTargetEvent(event: LumoMouseEvent, eventType: DropCallback, showEffect: boolean): void {
    const isRejected = this._handleDropTargetEventHelper(event, eventType);
    // By this the browser knows that something can be dropped.
    if (!isRejected) event.preventDefault();
    if (showEffect) {
      if (isRejected) this.ShowRejectedDropEffect(event);
      else this.ShowDropEffect(event);
    } else if (!event.relatedTarget || this.GetDropTargetType(event) === null) {
      // Else the pointer has only gone on to another shape there, which has shown the effect already.
      this.ClearDropEffect();
    }
  }

  /** Whether nothing can be dropped: the application decides, or else the kinds of data do. */
  _handleDropTargetEventHelper(event: LumoMouseEvent, eventType: DropCallback): boolean {
    const options = this._getDropOptions(event);
    if (!options) return true;
    const callback = options[eventType];
    if (typeof callback === 'function') {
      const answer = callback(getEventForSyntax(this._context, event), this.GetDropEventPayload(event));
      if (event.getNativeEvent().defaultPrevented) return false;
      if (!this._context.isCustomElement?.() && answer != null) return Boolean(answer);
    }
    const { dataTransfer } = event.getNativeEvent() as DragEvent;
    // Browsers write them in small letters.
    return !getDataTypes(options).some((type) => dataTransfer?.types.includes(type.toLowerCase()));
  }

  _getDropOptions(event: LumoMouseEvent): DndOptions | undefined {
    const type = this.GetDropTargetType(event);
    return type === null ? undefined : findDndOptions(this._component?.getOptions?.(), 'drop', type);
  }
}
