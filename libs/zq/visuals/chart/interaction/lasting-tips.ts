import {
  type EventManager,
  type KeyboardEvent,
  type LogicalObject,
  type MouseEvent,
  SvgDocumentUtils,
} from 'zqs/zqlumo-toolkit';
import { ChartDragAndDrop } from './drag-and-drop';

/** Keeps up the tip that the user reads while live data has the chart drawn anew. */
export abstract class LastingTips extends ChartDragAndDrop {
  /** Where on the page the pointer was last, unless the keyboard has been used since. */
  #pointer: Pick<MouseEvent, 'pageX' | 'pageY'> | null = null;
  #isShown = false;
  #isInterrupted = false;

  /** Takes away the tip of what is drawn anew. */
  protected interruptTip(): void {
    this.#isInterrupted = this.#isShown;
    this.hideTooltip();
  }

  /** Describes what is under the pointer now, or the item that the keyboard is at, if there was a tip before. */
  protected resumeTip(): void {
    if (!this.#isInterrupted) return;
    this.#isInterrupted = false;
    const focus = this.getFocus();
    if (this.#pointer) {
      const { pageX, pageY } = this.#pointer;
      const place = { clientX: pageX - window.scrollX, clientY: pageY - window.scrollY };
      const target = SvgDocumentUtils.elementFromTouch(place);
      const object = this.GetLogicalObject(target);
      if (object) this.ProcessObjectTooltip(null, pageX, pageY, object, target);
    } else if (focus?.isShowingKeyboardFocusEffect?.()) {
      this.ShowFocusEffect(null, focus);
    }
  }

  override OnMouseMove(event: MouseEvent): void {
    const { pageX, pageY } = event;
    this.#pointer = { pageX, pageY };
    super.OnMouseMove(event);
  }

  override OnMouseOver(event: MouseEvent): void {
    const wasShown = this.#isShown;
    super.OnMouseOver(event);
    // The pointer rests. Another drawing has come under it, and the tip has gone with the old one.
    this.#isInterrupted = wasShown && !this.#isShown;
    this.resumeTip();
  }

  override ShowFocusEffect(event: KeyboardEvent | null, object: LogicalObject): void {
    this.#pointer = null;
    super.ShowFocusEffect(event, object);
  }

  override TooltipLaunched(...args: Parameters<EventManager['TooltipLaunched']>): void {
    super.TooltipLaunched(...args);
    this.#isShown = true;
  }

  override TooltipHidden(): void {
    super.TooltipHidden();
    this.#isShown = false;
  }
}
