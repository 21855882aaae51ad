import ZqSet from 'zqs/zqset';
import { canCompose, composeMutations, countPassing } from './composed-mutations';
import type { DataProviderAddOperationEventDetail, DataProviderMutationEventDetail } from './data-provider';
import { DataProviderMutationEvent, type DataProviderRefreshEvent } from './data-provider-events';
import { getMovedKeys } from './event-rows';

export type ProviderEvent<K = unknown, D = unknown> =
  DataProviderMutationEvent<K, D> | DataProviderRefreshEvent<K>;
type Part<K, D> = DataProviderAddOperationEventDetail<K, D>;

/** The parts of a mutation, in the order in which they are applied. */
const OPERATIONS = ['remove', 'add', 'update'] as const;

/** What a part may tell of each of its rows, in the order of the keys. */
const LISTS = ['metadata', 'data', 'indexes', 'addBeforeKeys', 'afterKeys', 'parentKeys'] as const;

const isMutation = <K, D>(event: ProviderEvent<K, D>): event is DataProviderMutationEvent<K, D> =>
  event.type === 'mutate';

const isList = (value: unknown): boolean =>
  typeof value === 'object' && value !== null && Symbol.iterator in value;

/** Whether two parts tell the same of their rows. */
function haveSameForm<K, D>(first: Part<K, D>, second: Part<K, D>): boolean {
  const isSame = (name: (typeof LISTS)[number]) =>
    first[name] == null ? second[name] == null : isList(first[name]) && isList(second[name]);
  return Boolean(first.transient) === Boolean(second.transient) && LISTS.every(isSame);
}

/** The positions of rows that went in several steps, as they were before the first step. */
function joinRemovedIndexes(steps: number[][]): number[] {
  const removed: number[] = [];
  return steps.flatMap((indexes) => {
    // Each row above that went in an earlier step had moved it up by one.
    const places = indexes.map((index) => index + countPassing(removed, (place, i) => place - i <= index));
    for (const place of places) {
      removed.splice(
        countPassing(removed, (other) => other < place),
        0,
        place,
      );
    }
    return places;
  });
}

function joinParts<K, D>(parts: Part<K, D>[]): Part<K, D> {
  const [first] = parts;
  const lists = LISTS.filter((name) => first[name] != null).map((name) => [
    name,
    parts.flatMap((part) => [...(part[name] as Iterable<unknown>)]),
  ]);
  const keys = new ZqSet(parts.flatMap((part) => [...part.keys]));
  return { ...first, ...Object.fromEntries(lists), keys };
}

/** Mutations that follow one another and can be told as one. */
class MutationRun<K, D> {
  readonly #events: DataProviderMutationEvent<K, D>[] = [];
  readonly #parts = { remove: [] as Part<K, D>[], add: [] as Part<K, D>[], update: [] as Part<K, D>[] };
  readonly #keys = { remove: new ZqSet<K>(), add: new ZqSet<K>(), update: new ZqSet<K>() };

  /** Takes in the next mutation, unless it has to be told apart. */
  take(event: DataProviderMutationEvent<K, D>): boolean {
    const { detail } = event;
    if (!OPERATIONS.every((_, i) => this.#fits(detail, i))) return false;
    this.#events.push(event);
    for (const operation of OPERATIONS) {
      const part = detail[operation];
      if (!part) continue;
      this.#parts[operation].push(part);
      for (const key of part.keys) this.#keys[operation].add(key);
    }
    return true;
  }

  toEvents(): DataProviderMutationEvent<K, D>[] {
    if (this.#events.length < 2) return this.#events;
    const joined: DataProviderMutationEventDetail<K, D> = {};
    for (const operation of OPERATIONS) {
      const parts = this.#parts[operation];
      if (parts.length > 0) joined[operation] = joinParts(parts);
    }
    const { remove } = joined;
    if (remove?.indexes)
      remove.indexes = joinRemovedIndexes(this.#parts.remove.map(({ indexes }) => indexes as number[]));
    return [new DataProviderMutationEvent(joined)];
  }

  /** Nothing may change its turn, and no row may be in a part twice. */
  #fits(detail: DataProviderMutationEventDetail<K, D>, place: number): boolean {
    const operation = OPERATIONS[place];
    const part = detail[operation];
    if (!part) return true;
    const [first] = this.#parts[operation];
    return (
      OPERATIONS.slice(place + 1).every((later) => this.#parts[later].length === 0) &&
      (!first || haveSameForm(first, part)) &&
      ![...part.keys].some((key) => this.#keys[operation].has(key))
    );
  }
}

/** Joins mutations between which nothing else was told. */
function joinMutations<K, D>(events: DataProviderMutationEvent<K, D>[]): DataProviderMutationEvent<K, D>[] {
  const joined: DataProviderMutationEvent<K, D>[] = [];
  let run = new MutationRun<K, D>();
  for (const event of events) {
    if (run.take(event)) continue;
    joined.push(...run.toEvents());
    run = new MutationRun();
    run.take(event);
  }
  joined.push(...run.toEvents());
  const sum = joined.length > 1 ? sumUp(joined.map(({ detail }) => detail)) : undefined;
  return sum ? [new DataProviderMutationEvent(sum)] : joined;
}

/**
 * Gives the sum of some mutations, where it can be told. It leads to the right rows also from any state between them, in
 * which a late block may hold these.
 */
export function sumUp<K, D>(
  details: DataProviderMutationEventDetail<K, D>[],
): DataProviderMutationEventDetail<K, D> | undefined {
  if (details.length < 2) return details[0];
  if (!canCompose(details)) return undefined;
  const sum = composeMutations(details);
  // It tells nothing of where new rows have gone from. A late block may have brought them there.
  const isGone = (key: K) => sum.remove?.keys.has(key);
  // The levels of a tree each have positions of their own, and rows in the same one would hide each other.
  const isTold = (key: K) => isGone(key) || sum.add?.keys.has(key) || sum.update?.keys.has(key);
  const areTold = details.every(
    ({ remove, update }) =>
      [...(remove?.keys ?? [])].every(isGone) && [...(update?.keys ?? [])].every(isTold),
  );
  // Some providers tell once more of rows that their readers may have lost.
  const isRepeated = sum.add?.keys.size !== sum.add?.indexes?.length;
  return areTold && !isRepeated ? sum : undefined;
}

/** Gives the sum of mutations that were told while a block was on its way, where it can be told. */
export function joinLateEvents<K, D>(
  events: DataProviderMutationEvent<K, D>[],
): DataProviderMutationEventDetail<K, D> | undefined {
  const joined = joinMutations(events);
  if (joined.length > 1) return undefined;
  const [{ detail }] = joined;
  // The positions of moved rows hold only while those are missing that came after them.
  return getMovedKeys(detail) ? sumUp(events.map((event) => event.detail)) : detail;
}

/**
 * Joins mutations that follow one another into as few as needed. A row that pages take out and put in again by several
 * changes has moved then, with all that its readers keep for it.
 */
export function joinEvents<K, D>(events: ProviderEvent<K, D>[]): ProviderEvent<K, D>[] {
  if (events.length < 2) return events;
  const joined: ProviderEvent<K, D>[] = [];
  let mutations: DataProviderMutationEvent<K, D>[] = [];
  for (const event of events) {
    if (isMutation(event)) {
      mutations.push(event);
      continue;
    }
    joined.push(...joinMutations(mutations), event);
    mutations = [];
  }
  return [...joined, ...joinMutations(mutations)];
}

/** Makes a listener that hands on a provider's events, joined, once the code that changes the rows has ended. */
export function makeJoiningListener<K, D>(
  handle: (event: ProviderEvent<K, D>) => void,
): (event: ProviderEvent<K, D>) => void {
  let events: ProviderEvent<K, D>[] = [];
  return (event) => {
    if (events.push(event) > 1) return;
    queueMicrotask(() => {
      const joined = joinEvents(events);
      events = [];
      for (const next of joined) handle(next);
    });
  };
}
