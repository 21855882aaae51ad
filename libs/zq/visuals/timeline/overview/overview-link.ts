/*
 * Creates, redraws and removes a timeline's overview as the options change, and carries events
 * from the overview back to the timeline. Calling render again is harmless, because an overview
 * that exists is reused. Events take the other way through follow, which moves the viewport or
 * sets the hover state of an item, and returns false for event types it doesn't handle.
 */
import type { OverviewEvent } from 'zqs/zqlumo-overview';
import { ComponentEventType, type Container, type EventFactory, type FiredEvent } from 'zqs/zqlumo-toolkit';
import type { Timeline } from '../timeline';
import { TimelineOverview } from './timeline-overview';

/** Gives a timeline its overview as long as the options ask for one, and has either follow the other. */
export class OverviewLink {
  overview: TimelineOverview | null = null;

  constructor(
    private readonly timeline: Timeline,
    private readonly container: Container,
  ) {}

  render(): void {
    const { timeline, container } = this;
    if (timeline.getOptions().overview?.rendered !== 'on') {
      this.#remove();
      return;
    }
    if (!this.overview) {
      this.overview = new TimelineOverview(timeline.getCtx(), timeline.processEvent, timeline);
      container.addChild(this.overview);
      const { EventManager: manager } = this.overview;
      if (manager) timeline.EventManager.addComponentKeyboardHandlerAt(manager, 1);
    }
    this.overview.renderFor(timeline);
  }

  /** Whether an event came from there. */
  follow(event: FiredEvent): boolean {
    if (event.type === ComponentEventType.OVERVIEW) this.#followWindow(event as OverviewEvent);
    else if (event.type === ComponentEventType.TIMELINE_OVERVIEW) {
      const { subtype, itemId } = event as ReturnType<typeof EventFactory.newTimelineOverviewEvent>;
      const item = this.timeline.findItem(itemId);
      // True keeps the item from telling the overview, which has marked its own marker before
      // sending the event.
      if (subtype === 'highlight') item?.showHoverEffect(true);
      else item?.hideHoverEffect(true);
    } else return false;
    return true;
  }

  /** While the window is dragged, new data doesn't move the view. */
  #followWindow({ subtype, newX1, newX2, newY1, newY2 }: OverviewEvent): void {
    const { timeline } = this;
    // A horizontal overview reports X values and a vertical one Y values. With ?? a time of 0
    // still counts as given.
    const [start, end] = [newX1 ?? newY1, newX2 ?? newY2];
    if (start == null || end == null) return;
    // "scrollEnd" follows on either.
    const isMoving = subtype === 'scrollPos' || subtype === 'scrollTime';
    // Set anew on every event, so the first one that isn't a move lifts the hold and announces the
    // new viewport.
    timeline.holdViewport(isMoving);
    timeline.setViewportStartTime(start);
    timeline.setViewportEndTime(end);
    timeline.applyTimeZoomCanvasPosition();
    if (!isMoving) timeline.dispatchEvent(timeline.createViewportChangeEvent());
  }

  #remove(): void {
    if (!this.overview) return;
    // The keyboard handler is looked up through the overview, so it has to go before the reference
    // is dropped.
    this.timeline.EventManager.removeComponentKeyboardHandler(this.overview.EventManager);
    this.overview.removeFromParent();
    this.overview.destroy();
    this.overview = null;
  }
}
