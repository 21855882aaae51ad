import type { Displayable } from '../scene/displayable';
import { findDisplayable } from '../scene/element-owner';
import { Obj } from '../scene/obj';

/** An event of the page as the toolkit sees it: its target is what was drawn there, not an element. */
export class BaseEvent<E extends Event = Event> extends Obj<[nativeEvent: E]> {
  declare type: string;
  /** Nothing for an element that no displayable draws. */
  declare target: Displayable | null;
  declare private nativeEvent: E;
  declare private stopped: boolean;

  override Init(nativeEvent: E): void {
    super.Init(nativeEvent);
    this.nativeEvent = nativeEvent;
    this.type = nativeEvent.type;
    this.target = findDisplayable(nativeEvent.target);
    this.stopped = false;
  }

  /** The displayable that draws an element or the nearest one around it. */
  static FindDisplayable(element?: EventTarget | null): Displayable | null {
    return findDisplayable(element);
  }

  getNativeEvent(): E {
    return this.nativeEvent;
  }

  stopPropagation(): void {
    this.nativeEvent.stopPropagation();
    this.stopped = true;
  }

  isPropagationStopped(): boolean {
    return this.stopped;
  }

  preventDefault(): void {
    this.nativeEvent.preventDefault();
  }
}
