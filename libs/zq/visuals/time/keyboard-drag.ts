import { clamp } from 'zqs/zqcore-base';
import { LumoKeyboardEvent } from 'zqs/zqlumo-toolkit';
import type { Interval } from './calendar';
import { addSteps, getScaleName, isSteppable, type Scale, VALID_SCALES } from './time-scales';

/** By how much a key moves what it drags, from the shortest step to the longest. */
export const DRAG_SCALES = ['milliseconds', ...VALID_SCALES] as const;

export type DragMode = 'move' | 'resizeStart' | 'resizeEnd';

/** What a key means while something is dragged. */
export type DragCommand =
  | { type: 'step'; steps: 1 | -1 }
  /** Across time: to another row. */
  | { type: 'across'; steps: 1 | -1 }
  | { type: 'scale'; steps: 1 | -1 }
  | { type: 'commit' | 'cancel' };

type KeyPress = Pick<LumoKeyboardEvent, 'keyCode' | 'ctrlKey'>;

const MODES = new Map<number, DragMode>([
  [77, 'move'], // M
  [83, 'resizeStart'], // S
  [69, 'resizeEnd'], // E
]);

/** What a key begins to drag. */
export function readDragMode({ keyCode, ctrlKey }: KeyPress): DragMode | null {
  return ctrlKey ? null : (MODES.get(keyCode) ?? null);
}

/** @param isReversed whether time runs from right to left */
export function readDragCommand(
  event: LumoKeyboardEvent,
  isVertical: boolean,
  isReversed: boolean,
): DragCommand | null {
  const { LEFT_ARROW, RIGHT_ARROW, UP_ARROW, DOWN_ARROW, ENTER, ESCAPE } = LumoKeyboardEvent;
  if (event.keyCode === ENTER) return { type: 'commit' };
  if (event.keyCode === ESCAPE) return { type: 'cancel' };
  if (LumoKeyboardEvent.isPlus(event) || LumoKeyboardEvent.isEquals(event))
    return { type: 'scale', steps: 1 };
  if (LumoKeyboardEvent.isMinus(event) || LumoKeyboardEvent.isUnderscore(event)) {
    return { type: 'scale', steps: -1 };
  }
  const isAcrossPage = event.keyCode === LEFT_ARROW || event.keyCode === RIGHT_ARROW;
  if (!isAcrossPage && event.keyCode !== UP_ARROW && event.keyCode !== DOWN_ARROW) return null;
  const isForward = event.keyCode === RIGHT_ARROW || event.keyCode === DOWN_ARROW;
  const type = isAcrossPage === isVertical ? 'across' : 'step';
  return { type, steps: isForward !== (isReversed && isAcrossPage) ? 1 : -1 };
}

/** Moves a time as far as its scale says. What lasted from midnight to midnight still does, also when clocks change. */
export function moveInterval({ start, end }: Interval, scale: string, steps: number): Interval {
  const moved = addSteps(start, scale, steps);
  if (DRAG_SCALES.indexOf(scale as never) < DRAG_SCALES.indexOf('days')) {
    return { start: moved, end: end + moved - start };
  }
  const getClock = (time: number) => time - new Date(time).getTimezoneOffset() * 60_000;
  const movedEnd = moved + getClock(end) - getClock(start);
  return { start: moved, end: movedEnd - (getClock(movedEnd) - movedEnd) + (getClock(moved) - moved) };
}

/** Moves or resizes an item by keys. Nothing becomes of it before the user commits. */
export class KeyboardDrag<T> {
  #times: Interval;
  #scaleIndex: number;

  /** @param scale that of the axis, with which the steps begin */
  constructor(
    readonly item: T,
    readonly mode: DragMode,
    times: Interval,
    scale?: Scale | null,
  ) {
    this.#times = times;
    const name = getScaleName(scale) ?? '';
    this.#scaleIndex = DRAG_SCALES.indexOf((isSteppable(name) ? name : 'days') as never);
  }

  /** Where the item is now. */
  get times(): Interval {
    return this.#times;
  }

  get scale(): string {
    return DRAG_SCALES[this.#scaleIndex];
  }

  /** The time of what the user has taken hold of. */
  get value(): number {
    return this.mode === 'resizeEnd' ? this.#times.end : this.#times.start;
  }

  /** For a pointer, which knows where it is. */
  setTimes(times: Interval): void {
    this.#times = times;
  }

  changeScale(steps: number): void {
    this.#scaleIndex = clamp(this.#scaleIndex + steps, 0, DRAG_SCALES.length - 1);
  }

  /** @param range in which the item stays */
  step(steps: number, range: Interval): void {
    const { start, end } = this.#times;
    const times =
      this.mode === 'move'
        ? moveInterval(this.#times, this.scale, steps)
        : resize(this.#times, this.mode, addSteps(this.value, this.scale, steps));
    const isLeaving = times.start < Math.min(range.start, start) || times.end > Math.max(range.end, end);
    if (!isLeaving) this.#times = times;
  }
}

/** An end never passes the other one. */
export function resize({ start, end }: Interval, mode: DragMode, time: number): Interval {
  return mode === 'resizeStart' ? { start: Math.min(time, end), end } : { start, end: Math.max(time, start) };
}
