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
    for (const place of this.#places) if (index < place.offset) place.offset += count;
  }

  remove(index: number, count = 1): void {
    for (const place of this.#places) {
      if (index < place.offset) place.offset = Math.max(index, place.offset - count);
    }
  }
}
