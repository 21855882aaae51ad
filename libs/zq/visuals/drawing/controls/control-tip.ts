/*
 * Shows the control's text as a tooltip when the pointer moves over it, and hides it on leaving,
 * on a press or when the watch calls back. The watch runs just while this tip is up, and so
 * doubles as the record of that.
 */
import { isMadeUp, type LumoMouseEvent } from '../events/mouse-event';
import { writeNote } from '../input/event-info';
import { ObjectTips } from '../input/object-tips';
import type { Displayable } from '../scene/displayable';
import { TipWatch } from '../tooltips/tip-watch';

/** Tells what a control does while the pointer rests on it. */
export class ControlTip {
  text: string | null = null;
  readonly #watch: TipWatch;

  constructor(private readonly control: Displayable) {
    this.#watch = new TipWatch(control.getCtx().getContainer(), () => this.hide());
    control.addEvtListener('mousemove', this.#show, false, this);
    for (const type of ['mouseleave', 'mousedown']) control.addEvtListener(type, this.hide, false, this);
  }

  hide(): void {
    // The tooltip manager comes from the context, so without a tip of its own the control leaves
    // it alone.
    if (!this.#watch.isWatching()) return;
    this.#watch.stop();
    this.control.getCtx().getTooltipManager().hideTooltip();
  }

  #show(event: LumoMouseEvent): void {
    if (!this.text || isMadeUp(event)) return;
    // What lies around the control has nothing to say here.
    writeNote(event, ObjectTips._EVENT_INFO_TOOLTIP_DISPLAYED_KEY, this);
    this.control.getCtx().getTooltipManager().showTooltip(event.pageX, event.pageY, this.text, null, true);
    this.#watch.start(this.control);
  }
}
