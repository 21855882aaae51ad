import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type { Container } from '../scene/container';
import type { LumoContext } from '../scene/rendering-context';
import { CustomAnimation } from './canned-animations';
import { ParallelPlayable, SequentialPlayable } from './composite-playables';
import type { Playable } from './playable';

/** An item of a drawing that knows how to come, to change and to go. It tells the handler of its animations. */
export interface AnimatedItem {
  /** Absent or empty for an item that can't be found again. */
  getId(): unknown;
  animateUpdate(handler: DataAnimationHandler, oldItem: AnimatedItem): void;
  /** @param deleteContainer takes what the item draws, which stands in no drawing any more */
  animateDelete(handler: DataAnimationHandler, deleteContainer: Container): void;
  animateInsert(handler: DataAnimationHandler): void;
}

type Items = readonly (AnimatedItem | null | undefined)[];

function hasId(item: AnimatedItem): boolean {
  const id = item.getId();
  return id != null && id !== '';
}

/**
 * Animates a change of data. It finds the items that stay by their ids, and plays what all items add to it in phases,
 * by custom 0 for what goes, 1 for what changes and 2 for what comes.
 */
export class DataAnimationHandler {
  /** The part of a phase during which the next one is already playing, where phases overlap. */
  static readonly _OVERLAP_RATIO = 0.5;

  readonly #phases: Playable[][] = [];

  constructor(
    protected readonly context: LumoContext,
    protected readonly deleteContainer: Container,
  ) {}

  getCtx(): LumoContext {
    return this.context;
  }

  add(playable: Playable, phase: number): void {
    while (this.#phases.length <= phase) this.#phases.push([]);
    this.#phases[phase].push(playable);
  }

  getNumPlayables(): number {
    return this.#phases.flat().length;
  }

  /** Has the items of two drawings add their animations. May be called for several kinds of items. */
  constructAnimation(oldItems?: Items | null, newItems?: Items | null): void {
    if (!newItems || this.context.isOffscreen()) return;
    const present = newItems.filter((item) => item != null);
    const itemsById = new ZqMap(present.filter(hasId).map((item) => [item.getId(), item]));
    const updatedIds = new ZqSet<unknown>();
    for (const oldItem of oldItems ?? []) {
      if (!oldItem) continue;
      const newItem = hasId(oldItem) && itemsById.get(oldItem.getId());
      if (newItem) {
        updatedIds.add(oldItem.getId());
        newItem.animateUpdate(this, oldItem);
      } else {
        oldItem.animateDelete(this, this.deleteContainer);
      }
    }
    for (const item of present) {
      if (!hasId(item) || !updatedIds.has(item.getId())) item.animateInsert(this);
    }
  }

  /** All that was added as one. Without overlap each phase waits for the end of the one before. */
  getAnimation(overlap = false): Playable {
    const phases = this.#phases
      .filter((playables) => playables.length > 0)
      .map((playables) => new ParallelPlayable(this.context, playables));
    return overlap ? this.#overlap(phases) : new SequentialPlayable(this.context, phases);
  }

  #overlap(phases: Playable[]): Playable {
    let start = 0;
    const delayed = phases.map((phase) => {
      const wait = start > 0 && new CustomAnimation(this.context, null, start);
      start += (1 - DataAnimationHandler._OVERLAP_RATIO) * phase.getDuration();
      return wait ? new SequentialPlayable(this.context, wait, phase) : phase;
    });
    return new ParallelPlayable(this.context, delayed);
  }
}
