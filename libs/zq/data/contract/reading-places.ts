import type { DataProviderMutationEventDetail } from './data-provider';
import { WeakList } from './weak-list';

/** Where an iteration goes on in a list. */
export interface Place {
  offset: number;
}

/**
 * Keeps the places of iterations right while rows come and go before them. A row that is put in exactly at a place is
 * left to the iteration.
 */
export class ReadingPlaces {
  readonly #places = new WeakList<Place>();

  add(): Place {
    const place = { offset: 0 };
    this.#places.add(place);
    return place;
  }

  insert(index: number, count = 1): void {
    for (const place of this.#places) makeRoom(place, index, count);
  }

  remove(index: number, count = 1): void {
    for (const place of this.#places) closeGap(place, index, count);
  }

  /** Takes over a change that tells all positions, those of removed rows in their order. */
  follow({ remove, add }: DataProviderMutationEventDetail): void {
    const removed = remove?.indexes?.toReversed() ?? [];
    const added = add?.indexes ?? [];
    for (const place of this.#places) {
      for (const index of removed) closeGap(place, index, 1);
      for (const index of added) makeRoom(place, index, 1);
    }
  }
}

function makeRoom(place: Place, index: number, count: number): void {
  if (index < place.offset) place.offset += count;
}

function closeGap(place: Place, index: number, count: number): void {
  if (index < place.offset) place.offset = Math.max(index, place.offset - count);
}
