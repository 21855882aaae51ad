/*
 * Wraps a native focus event, copying its flags and view and turning the element at the other end
 * of the focus change into its displayable.
 */
import type { Displayable } from '../scene/displayable';
import { findDisplayable } from '../scene/element-owner';
import { BaseEvent } from './base-event';

export class LumoFocusEvent extends BaseEvent<FocusEvent> {
  static readonly BLUR = 'blur';
  static readonly FOCUS = 'focus';
  static readonly FOCUSIN = 'focusin';
  static readonly FOCUSOUT = 'focusout';

  declare bubbles: boolean;
  declare cancelable: boolean;
  declare view: Window | null;
  declare relatedTarget?: Displayable | null;

  override Init(nativeEvent: FocusEvent): void {
    super.Init(nativeEvent);
    this.bubbles = nativeEvent.bubbles;
    this.cancelable = nativeEvent.cancelable;
    this.view = nativeEvent.view;
    // Stays undefined when the browser names no other element, and is null when no displayable
    // draws the one it names.
    if (nativeEvent.relatedTarget) this.relatedTarget = findDisplayable(nativeEvent.relatedTarget);
  }
}
