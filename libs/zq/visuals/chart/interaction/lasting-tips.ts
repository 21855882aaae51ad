import { SvgDocumentUtils } from 'zqs/zqlumo-toolkit';
import { ChartDragAndDrop } from './drag-and-drop';

/** Keeps up the tip that the user reads while live data has the chart drawn anew. */
export abstract class LastingTips extends ChartDragAndDrop {
  #isInterrupted = false;

  /** Takes away the tip of what is drawn anew. */
  protected interruptTip(): void {
    this.#isInterrupted = this.isTipShown();
    this.hideTooltip();
  }

  /** Describes what is under the pointer now, or the item that the keyboard is at, if there was a tip before. */
  protected resumeTip(): void {
    if (!this.#isInterrupted) return;
    this.#isInterrupted = false;
    const [focus, place] = [this.getFocus(), this.lastPlace];
    if (this.isPointing && place) {
      const { x, y } = place;
      const target = SvgDocumentUtils.elementFromTouch({
        clientX: x - window.scrollX,
        clientY: y - window.scrollY,
      });
      const object = this.GetLogicalObject(target);
      if (object) this.ProcessObjectTooltip(null, x, y, object, target);
    } else if (focus?.isShowingKeyboardFocusEffect?.()) {
      this.ShowFocusEffect(null, focus);
    }
  }
}
