import { clamp } from 'zqs/zqcore-base';
import type { LumoMouseEvent, LumoTouchEvent } from '../events/event-wrappers';
import { EventFactory } from '../input/component-events';
import type { SimpleScrollbarEvent } from '../input/view-events';
import { Container } from '../scene/container';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { type DragEvent, SvgDocumentUtils } from '../scene/svg-document-utils';
import { Rect } from '../shapes/rect';
import { keepPresses } from './control-presses';

/** @param scrollbar the one that the user drags */
export type ScrollbarCallback = (event: SimpleScrollbarEvent, scrollbar: SimpleScrollbar) => void;

export interface ScrollbarOptions {
  /** Default: true. */
  isHorizontal?: boolean;
  /** Whether the values grow towards the left or the top. */
  isReversed?: boolean;
  /** The whole range. */
  min: number;
  max: number;
  /** The part of it that is in view. */
  viewportMin: number;
  viewportMax: number;
  /** The content itself, if it is that which the user drags. The thumb moves the other way then. */
  dragTarget?: Displayable | null;
}

/** The place of a pointer or of the only finger on the page. */
function getPagePosition(event: DragEvent): { pageX: number; pageY: number } | null {
  if (!('touches' in event)) return event;
  return event.touches.length === 1 ? event.touches[0] : null;
}

/** Shows which part of a range is in view, and lets the user move that part. */
export class SimpleScrollbar extends Container {
  /** Pixels of the shortest thumb that can still be hit. */
  static readonly _THUMB_MIN_SIZE = 24;

  readonly #track = new Rect(this.context, 0, 0, 0, 0);
  readonly #thumb = new Rect(this.context, 0, 0, 0, 0);
  #options: ScrollbarOptions = { min: 0, max: 1, viewportMin: 0, viewportMax: 1 };
  #width = 0;
  #height = 0;
  /** What the thumb shows: the viewport, or more where that would be too short. */
  #renderedMin = 0;
  #renderedMax = 1;
  /** The value under the pointer that drags. */
  #previousValue: number | null = null;
  /** What the user drags. */
  #target: Displayable | null = null;
  #stopListening: () => void = () => {};

  constructor(
    context: LumoContext,
    private readonly callback?: ScrollbarCallback | null,
    private readonly callbackObj?: unknown,
  ) {
    super(context);
    this.#track.setClassName('zq-lumo-scrollbar-track');
    this.#thumb.setClassName('zq-lumo-scrollbar-thumb');
    this.addChild(this.#track);
    this.addChild(this.#thumb);
    this.#listen(this);
    keepPresses(this);
  }

  /** @param width pixels, as is the height */
  render(options: ScrollbarOptions, width: number, height: number): void {
    this.#listen(options.dragTarget ?? this);
    this.#options = { ...options };
    this.#width = width;
    this.#height = height;
    const radius = Math.min(width, height) / 2;
    this.#track.setWidth(width).setHeight(height).setCornerRadius(radius);
    this.#thumb.setCornerRadius(radius);
    this.setViewportRange(options.viewportMin, options.viewportMax);
  }

  /** Moves the thumb. Tells nobody, since only the user's own moves are news. */
  setViewportRange(min: number, max: number, globalMin?: number | null, globalMax?: number | null): void {
    const options = this.#options;
    options.min = globalMin ?? options.min;
    options.max = globalMax ?? options.max;
    options.viewportMin = min;
    options.viewportMax = max;
    const range = options.max - options.min;
    const shortest = Math.min((SimpleScrollbar._THUMB_MIN_SIZE / this.#getLength()) * range, range);
    const missing = Math.max(shortest - (max - min), 0);
    const size = max - min + missing;
    const start = min - missing / 2;
    this.#renderedMin = missing > 0 ? clamp(start, options.min, options.max - size) : min;
    this.#renderedMax = this.#renderedMin + size;
    this.#drawThumb();
  }

  /** Whether somebody holds the thumb, or the content that moves it. */
  isDragged(): boolean {
    return this.#previousValue !== null;
  }

  _onDragStart(event: DragEvent): boolean {
    const value = this.#getValue(event);
    if (value === null) return false;
    const isOnThumb = value >= this.#renderedMin && value <= this.#renderedMax;
    const { dragTarget, viewportMin, viewportMax } = this.#options;
    if (!dragTarget && !isOnThumb) return false;
    // A thumb that is longer than the viewport can still be dragged to both ends.
    this.#previousValue = dragTarget ? value : clamp(value, viewportMin, viewportMax);
    return true;
  }

  _onDragMove(event: LumoMouseEvent | LumoTouchEvent): void {
    const value = this.#getValue(event);
    if (value === null || this.#previousValue === null) return;
    this.#moveBy(value, 'move');
    this.#previousValue = value;
    event.preventDefault();
  }

  _onDragEnd(event: DragEvent): void {
    if (this.#previousValue === null) return;
    const { viewportMin, viewportMax } = this.#options;
    // A finger that has left has no place any more.
    const value = 'touches' in event ? null : this.#getValue(event);
    if (value === null) this._setViewportRange(viewportMin, viewportMax, 'end');
    else this.#moveBy(value, 'end');
    this.#previousValue = null;
  }

  /** Moves the viewport as far as the range goes, and tells the owner. */
  _setViewportRange(min: number, max: number, subtype: 'move' | 'end'): void {
    const { min: globalMin, max: globalMax } = this.#options;
    const size = max - min;
    const start = clamp(min, globalMin, globalMax - size);
    this.setViewportRange(start, start + size);
    const event = EventFactory.newSimpleScrollbarEvent(subtype, start, start + size);
    this.callback?.call(this.callbackObj, event, this);
  }

  override _release(): void {
    this.#stopListening();
    super._release();
  }

  /** A drag that is going on lasts as long as its target stays the same. */
  #listen(target: Displayable): void {
    if (target === this.#target) return;
    this.#target = target;
    this.#stopListening();
    const [start, move, end] = [this._onDragStart, this._onDragMove, this._onDragEnd];
    this.#stopListening = SvgDocumentUtils.addDragListeners(target, start, move, end, this);
  }

  #moveBy(value: number, subtype: 'move' | 'end'): void {
    const { dragTarget, viewportMin, viewportMax } = this.#options;
    const step = value - (this.#previousValue ?? value);
    const offset = dragTarget ? -step : step;
    this._setViewportRange(viewportMin + offset, viewportMax + offset, subtype);
  }

  #isHorizontal(): boolean {
    return this.#options.isHorizontal !== false;
  }

  #getLength(): number {
    return this.#isHorizontal() ? this.#width : this.#height;
  }

  #getValue(event: DragEvent): number | null {
    const place = getPagePosition(event);
    if (!place) return null;
    const { x, y } = this.stageToLocal(this.context.pageToStageCoords(place.pageX, place.pageY));
    const part = clamp((this.#isHorizontal() ? x : y) / this.#getLength(), 0, 1);
    const { min, max, isReversed } = this.#options;
    return min + (isReversed ? 1 - part : part) * (max - min);
  }

  #getCoord(value: number): number {
    const { min, max, isReversed } = this.#options;
    const part = max === min ? 0 : (value - min) / (max - min);
    return (isReversed ? 1 - part : part) * this.#getLength();
  }

  #drawThumb(): void {
    const [start, end] = [this.#getCoord(this.#renderedMin), this.#getCoord(this.#renderedMax)];
    const [place, length] = [Math.min(start, end), Math.abs(end - start)];
    if (this.#isHorizontal()) this.#thumb.setX(place).setY(0).setWidth(length).setHeight(this.#height);
    else this.#thumb.setX(0).setY(place).setWidth(this.#width).setHeight(length);
  }
}
