import { DomUtils } from 'zqs/zqdomutils';
import type { Displayable } from '../scene/displayable';
import { findDisplayable } from '../scene/element-owner';
import { BaseEvent } from './base-event';
import { readWheelAmount } from './wheel-amount';

/**
 * Whether a mouse event comes from no mouse. Browsers make them up after a touch, which has done its work by then.
 * The click stays on the page for those who need it.
 */
export function isMadeUp(event: LumoMouseEvent): boolean {
  const { timeStamp } = event.getNativeEvent();
  return DomUtils.recentTouchStart(timeStamp) || DomUtils.recentTouchEnd(timeStamp);
}

/** Any event that is of no finger and no key: of a mouse, its wheel, a context menu or something dragged. */
export class LumoMouseEvent extends BaseEvent<MouseEvent> {
  static readonly CLICK = 'click';
  static readonly MOUSEDOWN = 'mousedown';
  static readonly MOUSEMOVE = 'mousemove';
  static readonly MOUSEOUT = 'mouseout';
  static readonly MOUSEOVER = 'mouseover';
  static readonly MOUSEUP = 'mouseup';
  static readonly MOUSEWHEEL = 'wheel';
  static readonly RIGHT_CLICK_BUTTON = 2;

  declare relatedTarget?: Displayable | null;
  declare button: number;
  /** Also true for the Command key. */
  declare ctrlKey: boolean;
  declare shiftKey: boolean;
  declare pageX: number;
  declare pageY: number;
  /** In lines, above 0 away from the user. Absent for a wheel that turns whole pages. */
  declare wheelDelta?: number;
  declare deltaMode?: number;
  declare deltaY?: number;

  override Init(nativeEvent: MouseEvent): void {
    super.Init(nativeEvent);
    if (nativeEvent.relatedTarget) this.relatedTarget = findDisplayable(nativeEvent.relatedTarget);
    this.button = nativeEvent.button;
    this.ctrlKey = nativeEvent.ctrlKey || nativeEvent.metaKey;
    this.shiftKey = nativeEvent.shiftKey;
    this.pageX = nativeEvent.pageX;
    this.pageY = nativeEvent.pageY;
    Object.assign(this, readWheelAmount(nativeEvent as WheelEvent));
  }
}
