import { ArrayUtils } from '../options/array-utils';
import type { Displayable } from '../scene/displayable';
import type { FiredEvent } from '../scene/listener-list';
import type { CategoryHighlightEvent } from './item-events';
import type { LogicalObject } from './logical-object';

type Objects = readonly LogicalObject[] | null | undefined;
type Categories = readonly unknown[] | null | undefined;
type Timer = ReturnType<typeof setTimeout>;

/** @param source who sends the event */
export type EventReceiver = (event: FiredEvent, source?: unknown) => void;

/**
 * Lets the items of the categories under the pointer stand out, by dimming all others. The first time it waits a
 * while. From then on it answers quickly, until nothing has been highlighted for some time.
 */
export class CategoryRolloverHandler {
  // In milliseconds.
  static readonly _HOVER_DELAY = 100;
  static readonly _ROLLOUT_TIMEOUT = 200;
  static readonly _HOVER_TIMEOUT = 1000;
  static readonly _FADE_OUT_OPACITY = 0.25;

  #isHighlighting = false;
  #hoverDelay = CategoryRolloverHandler._HOVER_DELAY;
  #hoverTimer?: Timer;
  /** What the pointer has last come to, and when. */
  #arrival: { categories: readonly unknown[]; time: number } | null = null;
  #modeTimer?: Timer;

  /** @param callbackObj what the callback is called on, and the source of the events */
  constructor(
    protected readonly callback?: EventReceiver | null,
    protected readonly callbackObj?: unknown,
  ) {}

  /** @param delay milliseconds, while something is highlighted already */
  setHoverDelay(delay: number): void {
    this.#hoverDelay = delay;
  }

  /**
   * Highlights or restores after a while. Only the last event counts.
   * @param initialDelay milliseconds before the first highlight
   * @param matchesAny whether one of the categories is enough, not all of them
   * @param alpha of what is dimmed
   */
  processEvent(
    event: CategoryHighlightEvent | null | undefined,
    objects: Objects,
    initialDelay: number,
    matchesAny = false,
    alpha?: number | null,
  ): void {
    if (!event || !objects?.length) return;
    clearTimeout(this.#hoverTimer);
    if (event._highlightType === 'over') {
      const highlight = this.GetRolloverCallback(event, objects, matchesAny, alpha);
      const delay = this.#isHighlighting ? this.#hoverDelay : initialDelay;
      this.#hoverTimer = setTimeout(highlight, delay - this.#getTimeThere(event.categories));
      clearTimeout(this.#modeTimer);
    } else if (event._highlightType === 'out') {
      const restore = this.GetRolloutCallback(event, objects, matchesAny, alpha);
      const delay = this.#isHighlighting ? this.#hoverDelay : CategoryRolloverHandler._ROLLOUT_TIMEOUT;
      this.#hoverTimer = setTimeout(() => {
        this.#arrival = null;
        restore();
      }, delay);
    }
  }

  /** Ends all waiting for a component that goes. */
  destroy(): void {
    clearTimeout(this.#hoverTimer);
    clearTimeout(this.#modeTimer);
  }

  GetRolloverCallback(
    event: CategoryHighlightEvent,
    objects: Objects,
    matchesAny: boolean,
    alpha?: number | null,
  ): () => void {
    return () => {
      this.SetHighlightMode(true);
      this.#highlight(event, objects, matchesAny, alpha);
    };
  }

  GetRolloutCallback(
    event: CategoryHighlightEvent,
    objects: Objects,
    matchesAny: boolean,
    alpha?: number | null,
  ): () => void {
    return () => {
      this.SetHighlightModeTimeout();
      this.#highlight(event, objects, matchesAny, alpha);
    };
  }

  SetHighlightMode(isOn: boolean): void {
    this.#isHighlighting = isOn;
  }

  SetHighlightModeTimeout(): void {
    clearTimeout(this.#modeTimer);
    this.#modeTimer = setTimeout(() => this.SetHighlightMode(false), CategoryRolloverHandler._HOVER_TIMEOUT);
  }

  /** Dims what doesn't belong to the categories, and restores the rest; without categories, everything. */
  static highlight(
    categories: Categories,
    objects: Objects,
    matchesAny = false,
    alpha?: number | null,
  ): void {
    const dimmedAlpha = alpha || CategoryRolloverHandler._FADE_OUT_OPACITY;
    const matches = matchesAny
      ? CategoryRolloverHandler._hasAnyCategory
      : CategoryRolloverHandler._hasAllCategories;
    for (const object of objects ?? []) {
      if (!object.getCategories) continue;
      const isDimmed = Boolean(categories?.length) && !matches(object, categories ?? []);
      CategoryRolloverHandler._highlightObj(object, isDimmed, dimmedAlpha);
    }
  }

  static _highlightObj(object: LogicalObject, isDimmed: boolean, dimmedAlpha: number): void {
    const alpha = isDimmed ? dimmedAlpha : 1;
    if (object.highlight) object.highlight(isDimmed, alpha);
    else CategoryRolloverHandler._updateAlpha(object.getDisplayables?.(), alpha);
  }

  static _hasAnyCategory(object: LogicalObject, categories: readonly unknown[]): boolean {
    const own = object.getCategories?.() ?? [];
    return categories.some((category) => own.includes(category));
  }

  static _hasAllCategories(object: LogicalObject, categories: readonly unknown[]): boolean {
    const own = object.getCategories?.() ?? [];
    return categories.every((category) => own.includes(category));
  }

  static _updateAlpha(displayables: readonly Displayable[] | null | undefined, alpha: number): void {
    for (const displayable of displayables ?? []) displayable.setAlpha(alpha);
  }

  /** For how long the pointer has been at these categories. New data may have drawn them anew since. */
  #getTimeThere(categories: readonly unknown[]): number {
    const now = performance.now();
    const isSame = this.#arrival && ArrayUtils.equals(this.#arrival.categories, categories);
    if (!isSame) this.#arrival = { categories, time: now };
    return now - (this.#arrival?.time ?? now);
  }

  #highlight(
    event: CategoryHighlightEvent,
    objects: Objects,
    matchesAny: boolean,
    alpha?: number | null,
  ): void {
    CategoryRolloverHandler.highlight(event.categories, objects, matchesAny, alpha);
    this.callback?.call(this.callbackObj, event, this.callbackObj);
  }
}
