/*
 * Changes a tree of observable arrays at random while a flattened view of it is being read, and
 * checks that the view ends up showing the tree as it stands. SlowTree sits between the view and
 * the array provider and delays blocks, so answers can be outdated when they arrive. flatten works
 * out the expected rows from the nodes. Once the changes end, the view is read again until no
 * event interrupts.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import type { FetchListParameters, TreeDataProvider } from 'zqs/zqdataprovider';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { KeySetImpl } from 'zqs/zqkeyset';
import { whenReady } from '../../test/page';
import { WrappingProvider } from '../views/wrapping-provider';
import { makeRandom, readAll } from './contract';

interface Node {
  id: number;
  children: ko.ObservableArray<Node>;
}

/** Gives its blocks now and then only after further changes. */
class SlowTree extends WrappingProvider<number, Node> implements TreeDataProvider<number, Node> {
  constructor(
    private readonly tree: TreeDataProvider<number, Node>,
    private readonly random: (limit: number) => number,
  ) {
    super(tree);
  }

  /**
   * Wraps the children as well, so blocks are delayed at every level. A null for a node without a
   * child provider is passed on.
   */
  getChildDataProvider(key: number): TreeDataProvider<number, Node> | null {
    const children = this.tree.getChildDataProvider(key);
    return children && new SlowTree(children, this.random);
  }

  override fetchFirst(params?: FetchListParameters<Node>) {
    const iterator = super.fetchFirst(params)[Symbol.asyncIterator]();
    const wait = () => new Promise((resolve) => setTimeout(resolve, this.random(3)));
    // A wait before the call lets changes happen before the source is asked; a wait after it makes
    // a finished answer grow old. Either, both or none may occur for a block.
    const next = async () => {
      if (this.random(2)) await wait();
      const result = await iterator.next();
      if (this.random(2)) await wait();
      return result;
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  }
}

/**
 * Puts each node before its children and skips the children of collapsed ones. If node 1 has child
 * 2 and sibling 3, the result is 1, 2, 3 with 1 expanded and 1, 3 otherwise.
 */
function flatten(nodes: ko.ObservableArray<Node>, isExpanded: (id: number) => boolean): Node[] {
  return nodes().flatMap((node) => [
    node,
    ...(isExpanded(node.id) ? flatten(node.children, isExpanded) : []),
  ]);
}

it('shows a tree as it is, whatever changes while it is read', async () => {
  for (let seed = 1; seed <= 20; seed++) {
    const random = makeRandom(seed);
    let count = 0;
    // Level 2 makes 0, 4, 8 or 12 nodes and level 1 up to 3. Level 0 makes none, which ends the
    // recursion.
    const makeNodes = (levels: number): ko.ObservableArray<Node> =>
      ko.observableArray(
        Array.from({ length: levels * levels * random(4) }, () => ({
          id: count++,
          children: makeNodes(levels - 1),
        })),
      );
    const top = makeNodes(2);
    const view = new FlattenedTreeDataProviderView(new SlowTree(new ArrayTreeDataProvider(top), random));
    const reader = view.fetchFirst({ size: 4 })[Symbol.asyncIterator]();
    let expanded = new KeySetImpl<number>();

    for (let step = 0; step < 20; step++) {
      // Includes nodes under collapsed parents, so lists that the view does not show change too.
      const nodes = flatten(top, () => true);
      const lists = [top, ...nodes.map(({ children }) => children)];
      const list = random(2) ? top : lists[random(lists.length)];
      const changes = [
        () => list.splice(random(list().length + 1), 0, ...makeNodes(1)()),
        () => list.splice(random(list().length + 1), 1),
        () => list.push(...list.splice(0, 1)),
        () => {
          // Swaps the two ends in two steps: a, b, c becomes c, b, c and then c, b, a, so for a
          // moment one key is there twice. Lists of fewer than two nodes are left alone.
          const [first, last] = [list()[0], list().at(-1)];
          if (!first || first === last) return;
          list.splice(0, 1, last as Node);
          list.splice(-1, 1, first);
        },
        () => {
          // Empties the list and fills it with the same nodes, perhaps reversed, so known keys go
          // and come back at once.
          const rows = list();
          list([]);
          list(random(2) ? rows : rows.toReversed());
        },
        () => {
          // The key may belong to a node that is gone or hidden. Its expansion is kept in the set
          // all the same.
          const key = random(count);
          expanded = (expanded.has(key) ? expanded.delete([key]) : expanded.add([key])) as KeySetImpl<number>;
          view.setExpanded(expanded);
        },
        () => reader.next(),
        () => view.fetchByOffset({ size: random(20) }),
      ];
      // Not awaited, so reads and changes overlap with those of later steps.
      changes[random(changes.length)]();
      if (random(2)) await new Promise((resolve) => setTimeout(resolve, random(3)));
    }
    await whenReady();
    let isCurrent = false;
    for (const type of ['refresh', 'mutate']) {
      view.addEventListener(type, () => {
        isCurrent = false;
      });
    }
    let held: Node[] = [];
    while (!isCurrent) {
      // Set before the read, so that an event during the read or the wait after it clears the flag
      // and forces another round. Set afterwards, it would hide such an event.
      isCurrent = true;
      held = await readAll(view);
      await whenReady();
    }
    const getIds = (rows: Node[]) => rows.map(({ id }) => id);
    expect(getIds(held), `seed ${seed}`).toEqual(getIds(flatten(top, (id) => expanded.has(id))));
  }
});
