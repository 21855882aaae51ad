import { findFirst } from 'zqs/zqcore-base';
/**
 * Where the rows or columns of a grid stand, in pixels from the first one. All have the same size but those that were
 * given another, so that nothing has to be known of the others.
 */
export class AxisSizes {
  /** The positions of those with a size of their own, in ascending order. */
  #indexes: number[] = [];
  /** By how much each of them differs from the usual size. */
  #extras: number[] = [];
  /** The sums of the extras before each of them, as far as they were needed. */
  #sums: number[] = [0];

  /** Grows with every change, so that whoever has brought something to its place knows when to do it again. */
  version = 0;

  constructor(private usualSize: number) {}

  getUsualSize(): number {
    return this.usualSize;
  }

  getSize(index: number): number {
    const place = this.#findPlace(index);
    return this.usualSize + (this.#indexes[place] === index ? this.#extras[place] : 0);
  }

  /** Also the end of the one before. */
  getStart(index: number): number {
    return index * this.usualSize + this.#getSum(this.#findPlace(index));
  }

  /** What covers a position. Its start belongs to it, its end to the next one. */
  getIndexAt(position: number): number {
    const last = findFirst(this.#indexes, (index) => this.getStart(index) > position) - 1;
    if (last < 0) return Math.max(Math.floor(position / this.usualSize), 0);
    const index = this.#indexes[last];
    const end = this.getStart(index) + this.getSize(index);
    return position < end ? index : index + 1 + Math.floor((position - end) / this.usualSize);
  }

  setSize(index: number, size: number): void {
    const place = this.#findPlace(index);
    const isKnown = this.#indexes[place] === index;
    const extra = size - this.usualSize;
    if (extra === (isKnown ? this.#extras[place] : 0)) return;
    if (isKnown && extra !== 0) this.#extras[place] = extra;
    else {
      this.#indexes.splice(place, isKnown ? 1 : 0, ...(isKnown ? [] : [index]));
      this.#extras.splice(place, isKnown ? 1 : 0, ...(isKnown ? [] : [extra]));
    }
    this.#forgetSums(place);
  }

  insert(index: number, count = 1): void {
    this.version++;
    const place = this.#findPlace(index);
    for (let i = place; i < this.#indexes.length; i++) this.#indexes[i] += count;
  }

  remove(index: number, count = 1): void {
    this.version++;
    const place = this.#findPlace(index);
    const removed = this.#findPlace(index + count) - place;
    this.#indexes.splice(place, removed);
    this.#extras.splice(place, removed);
    for (let i = place; i < this.#indexes.length; i++) this.#indexes[i] -= count;
    this.#forgetSums(place);
  }

  /** Forgets all sizes but the usual one. */
  clear(usualSize = this.usualSize): void {
    this.version++;
    this.usualSize = usualSize;
    this.#indexes = [];
    this.#extras = [];
    this.#sums = [0];
  }

  /** Where an index stands among those with a size of their own, or would stand. */
  #findPlace(index: number): number {
    return findFirst(this.#indexes, (other) => other >= index);
  }

  #getSum(place: number): number {
    while (this.#sums.length <= place) {
      const last = this.#sums.length - 1;
      this.#sums.push(this.#sums[last] + this.#extras[last]);
    }
    return this.#sums[place];
  }

  #forgetSums(place: number): void {
    this.version++;
    this.#sums.length = Math.min(this.#sums.length, place + 1);
  }
}
