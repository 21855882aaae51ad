import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type {
  DiagramData,
  DiagramLinkRecord,
  DiagramNodeRecord,
  DiagramSourceChange,
} from '../diagram-options';

type Nodes = readonly DiagramNodeRecord[];

function insertAt<T>(list: readonly T[], items: readonly T[], index = list.length): T[] {
  const place = index >= 0 && index < list.length ? index : list.length;
  return list.toSpliced(place, 0, ...items);
}

/**
 * The records that a diagram shows, with the children of containers that were fetched for it. The application's records
 * stay as they are.
 */
export class RecordTree {
  roots: Nodes;
  links: readonly DiagramLinkRecord[] = [];
  /** By the id of the container, where the children are others than in its record. */
  readonly #children = new ZqMap<unknown, Nodes>();

  constructor({ nodes, links }: DiagramData = {}) {
    this.roots = nodes ?? [];
    this.addLinks(links);
  }

  /** Nothing as long as they haven't been fetched. */
  getChildren({ id, nodes }: DiagramNodeRecord): Nodes | undefined {
    return this.#children.get(id) ?? nodes ?? undefined;
  }

  setChildren(id: unknown, children: Nodes): void {
    this.#children.set(id, children);
  }

  /** Sources repeat links that lead into a container when its children come. */
  addLinks(links?: readonly DiagramLinkRecord[] | null): void {
    const known = new ZqSet(this.links.map(({ id }) => id));
    const added = (links ?? []).filter(({ id }) => !known.has(id) && known.add(id));
    if (added.length > 0) this.links = [...this.links, ...added];
  }

  /** All records that are at hand, those of containers before those inside. Of two with the same id, only the first. */
  *walk(records = this.roots, known = new ZqSet<unknown>()): Generator<DiagramNodeRecord> {
    for (const record of records) {
      if (known.has(record.id)) continue;
      known.add(record.id);
      yield record;
      yield* this.walk(this.getChildren(record) ?? [], known);
    }
  }

  /** The ends of links that are in none of the records. */
  findMissingEnds(): ZqSet<unknown> {
    const ends = new ZqSet(this.links.flatMap(({ startNode, endNode }) => [startNode, endNode]));
    for (const { id } of this.walk()) ends.delete(id);
    return ends;
  }

  /** Follows what a source tells of its data. Some of it may have been fetched already. */
  applyChange(type: 'add' | 'remove' | 'change', { data, parentId, index }: DiagramSourceChange): void {
    const { nodes, links } = data;
    if (type === 'add') this.#add(nodes ?? [], parentId, index);
    else this.#replace(new ZqMap((nodes ?? []).map((node) => [node.id, type === 'remove' ? null : node])));
    if (type === 'add') {
      this.addLinks(links);
      return;
    }
    const changed = new ZqMap((links ?? []).map((link) => [link.id, type === 'remove' ? [] : [link]]));
    this.links = this.links.flatMap((link) => changed.get(link.id) ?? [link]);
  }

  #add(nodes: Nodes, parentId: unknown, index?: number): void {
    const known = new ZqSet([...this.walk()].map(({ id }) => id));
    const added = nodes.filter(({ id }) => !known.has(id));
    this.#forgetChildren(added);
    if (parentId == null) {
      this.roots = insertAt(this.roots, added, index);
      return;
    }
    const parent = [...this.walk()].find(({ id }) => new ZqSet([id]).has(parentId));
    if (parent) this.setChildren(parentId, insertAt(this.getChildren(parent) ?? [], added, index));
  }

  /** @param changed by id, what takes the place of a record; null for nothing */
  #replace(changed: ZqMap<unknown, DiagramNodeRecord | null>): void {
    const removed = [...this.walk()].filter(({ id }) => changed.get(id) === null);
    for (const { id } of [...this.walk(removed)]) this.#children.delete(id);
    const replaceIn = (records: Nodes): Nodes => {
      for (const record of records) {
        const children = this.getChildren(record);
        const replaced = children && replaceIn(children);
        if (replaced && (replaced !== children || changed.get(record.id))) {
          this.setChildren(record.id, replaced);
        }
      }
      if (!records.some(({ id }) => changed.has(id))) return records;
      return records.flatMap((record) => (changed.has(record.id) ? (changed.get(record.id) ?? []) : record));
    };
    this.roots = replaceIn(this.roots);
    this.#forgetChildren([...changed.values()].flatMap((record) => record ?? []));
  }

  /** What new records say themselves of the nodes inside counts. */
  #forgetChildren(records: Nodes): void {
    for (const { id, nodes } of records) {
      if (nodes === undefined) continue;
      this.#children.delete(id);
      this.#forgetChildren(nodes ?? []);
    }
  }
}
