import { clamp } from 'zqs/zqcore-base';
import { followDrags } from 'zqs/zqpointerdrag';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import { findItem, type GridItem } from '../engine/grid-items';

/** Pixels from the edges of the cells at which the grid scrolls along with a drag. */
const SCROLL_ZONE = 32;
/** The most pixels that it scrolls with each frame. */
const SCROLL_STEP = 24;
/** Pixels towards an edge after which it is clear that the user wants to see what lies behind. */
const MINIMUM_WAY = 8;

const DRAGGING_CLASS = 'zq-datagrid-dragging';

export interface GridDrag {
  start?(): void;
  /** Gets the pointer's place in the window, also when the grid has moved below it. */
  move(point: DragPoint): void;
  /** @param isCancelled whether nothing was dropped */
  end(event: PointerEvent, isCancelled: boolean): void;
  /** Whether the grid scrolls when the pointer comes to its edge. */
  scrolls?: boolean;
}

export interface DragPoint {
  event: PointerEvent;
  /** The way since the press, in pixels. */
  x: number;
  y: number;
}

/** Answers with a drag for a press that is meant for it. */
export type DragOffer = (press: PointerEvent, item: GridItem | undefined) => GridDrag | undefined;

/** Leads the drags that begin in a grid to the feature that each is meant for. */
export class GridDrags {
  readonly #offers: DragOffer[] = [];
  #listening = new AbortController();
  #offered?: GridDrag;
  #drag?: GridDrag;
  #last?: DragPoint;
  #frame?: number;

  constructor(private readonly grid: LumoDataGrid) {}

  /** What is added first is asked first. */
  add(offer: DragOffer): void {
    this.#offers.push(offer);
  }

  isDragging(): boolean {
    return this.#drag !== undefined;
  }

  connect(): void {
    this.#listening = new AbortController();
    followDrags(
      this.grid.frame.databody,
      {
        canStart: (press) => this.#canStart(press),
        start: () => {
          this.#drag = this.#offered;
          // The press may have begun to mark text.
          this.grid.root.classList.add(DRAGGING_CLASS);
          document.getSelection()?.removeAllRanges();
          this.#drag?.start?.();
        },
        move: (x, y, event) => this.#move({ event, x, y }),
        end: (event, isCancelled) => this.#end(event, isCancelled),
      },
      this.#listening.signal,
    );
  }

  /** Gives up the drag that is under way. False when there is none. */
  cancel(): boolean {
    if (!this.isDragging()) return false;
    this.disconnect();
    this.connect();
    return true;
  }

  /** Also ends a drag that is under way. */
  disconnect(): void {
    if (this.#drag && this.#last) this.#end(this.#last.event, true);
    this.#listening.abort();
  }

  #canStart(press: PointerEvent): boolean {
    const item = findItem(press.target, this.grid.root);
    this.#offered = undefined;
    for (const offer of this.#offers) {
      this.#offered = offer(press, item);
      if (this.#offered) return true;
    }
    return false;
  }

  #move(point: DragPoint): void {
    // The button was released where nobody could see it.
    if (point.event.buttons === 0) this.#end(point.event, true);
    if (!this.#drag) return;
    this.#last = point;
    this.#drag.move(point);
    if (this.#drag.scrolls) this.#frame ??= requestAnimationFrame(() => this.#scroll());
  }

  #end(event: PointerEvent, isCancelled: boolean): void {
    const drag = this.#drag;
    this.#drag = this.#last = undefined;
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    this.#frame = undefined;
    this.grid.root.classList.remove(DRAGGING_CLASS);
    drag?.end(event, isCancelled);
  }

  #scroll(): void {
    this.#frame = undefined;
    if (!this.#drag || !this.#last) return;
    const { grid } = this;
    const { scrolling, frame } = grid;
    const { clientX, clientY } = this.#last.event;
    const box = frame.getViewBox(grid.isRightToLeft());
    const getStep = (place: number, start: number, end: number) => {
      if (end - start < 3 * SCROLL_ZONE) return 0;
      const way =
        place < start + SCROLL_ZONE ? place - start - SCROLL_ZONE : Math.max(place - end + SCROLL_ZONE, 0);
      return clamp(way / 2, -SCROLL_STEP, SCROLL_STEP);
    };
    // A drag that begins at an edge and goes along it is not meant to scroll.
    const isWanted = (step: number, way: number) => step * way > 0 && Math.abs(way) > MINIMUM_WAY;
    const [across, down] = [getStep(clientX, box.left, box.right), getStep(clientY, box.top, box.bottom)];
    const x = isWanted(across, this.#last.x) ? across * (grid.isRightToLeft() ? -1 : 1) : 0;
    const y = isWanted(down, this.#last.y) ? down : 0;
    if (x === 0 && y === 0) return;
    const before = scrolling.place;
    scrolling.scrollTo({ x: before.x + x, y: before.y + y });
    if (scrolling.place === before) return;
    this.#drag.move(this.#last);
    this.#frame = requestAnimationFrame(() => this.#scroll());
  }
}
