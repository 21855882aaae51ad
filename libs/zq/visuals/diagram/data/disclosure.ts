import { ArrayUtils } from 'zqs/zqlumo-toolkit';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type { DiagramOptions } from '../diagram-options';
import type { RecordTree } from './record-tree';

type Expanded = DiagramOptions['expanded'];

/** Lists are copied with the options. */
function isSame(expanded: Expanded, other: Expanded): boolean {
  return Array.isArray(expanded) && Array.isArray(other)
    ? ArrayUtils.equals(expanded, other)
    : expanded === other;
}

/** Knows which containers are open: those that the page names, and what the user has made of that since. */
export class Disclosure {
  #expanded: Expanded;
  readonly #ownChoices = new ZqMap<unknown, boolean>();
  /** Containers of which the host hasn't heard yet that they have changed. */
  #changedIds: unknown[] = [];

  /** What the page says anew counts more than what the user has done before. */
  takeOption(expanded: Expanded): void {
    if (!isSame(expanded, this.#expanded)) this.clear();
    this.#expanded = expanded;
  }

  /** Forgets what the user has done. */
  clear(): void {
    this.#ownChoices.clear();
  }

  isOpen(id: unknown): boolean {
    const own = this.#ownChoices.get(id);
    if (own !== undefined) return own;
    const expanded = this.#expanded;
    if (!expanded || expanded === 'all') return expanded === 'all';
    if (!Array.isArray(expanded)) return expanded.has(id);
    return expanded.includes('all') || new ZqSet(expanded).has(id);
  }

  /** Follows the user, and tells whether that changes anything. */
  change(id: unknown, isOpen: boolean): boolean {
    if (this.isOpen(id) === isOpen) return false;
    this.#ownChoices.set(id, isOpen);
    this.#changedIds.push(id);
    return true;
  }

  /** Lets containers be opened once more whose nodes could not be fetched. */
  closeMissing(tree: RecordTree): void {
    for (const record of tree.walk()) {
      if (this.isOpen(record.id) && !tree.getChildren(record)) this.#ownChoices.set(record.id, false);
    }
  }

  /** The containers that have changed since the last call. */
  takeChanges(): unknown[] {
    return this.#changedIds.splice(0);
  }
}
