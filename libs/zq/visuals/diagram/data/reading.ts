import { Logger } from 'zqs/zqlogger';
import ZqSet from 'zqs/zqset';
import type { DiagramData, DiagramNodeRecord, DiagramOptions } from '../diagram-options';
import { RecordTree } from './record-tree';

/** Gives the children of a container, or the top level for none. */
type Fetch = (record: DiagramNodeRecord | null) => PromiseLike<DiagramData | null | undefined>;

/** Whether the children of a container that is closed are worth a look, since links may lead there. */
type Suspicion = (record: DiagramNodeRecord) => boolean;

/**
 * What fails costs only its own children, which may come another time.
 * @param known the ids of all nodes above, which can't be in there once more
 */
async function readChildren(
  tree: RecordTree,
  record: DiagramNodeRecord,
  fetch: Fetch,
  known: ZqSet<unknown>,
): Promise<void> {
  try {
    const answer = await fetch(record);
    const children = (answer?.nodes ?? []).filter(({ id }) => !known.has(id));
    tree.setChildren(record.id, children);
    tree.addLinks(answer?.links);
  } catch (error) {
    Logger.error('The nodes in %o could not be fetched: %o', record.id, error);
  }
}

/** Reads what is missing in open containers, and in those closed ones in which the ends of links may be. */
async function readLevels(
  tree: RecordTree,
  records: readonly DiagramNodeRecord[],
  fetch: Fetch,
  isOpen: Suspicion,
  isSuspicious: Suspicion,
): Promise<void> {
  const known = new ZqSet<unknown>();
  const takeNew = (level: readonly DiagramNodeRecord[]) =>
    level.filter(({ id }) => !known.has(id) && known.add(id));
  let level = takeNew(records);
  while (level.length > 0) {
    const isEndMissing = tree.findMissingEnds().size > 0;
    const due = level.filter(
      (record) => !tree.getChildren(record) && (isOpen(record) || (isEndMissing && isSuspicious(record))),
    );
    await Promise.all(due.map((record) => readChildren(tree, record, fetch, known)));
    level = takeNew(level.flatMap((record) => tree.getChildren(record) ?? []));
  }
}

/** Reads an older data source. One that fails has no nodes. */
export async function readSource(
  { data: source, promotedLinkBehavior }: DiagramOptions,
  isOpen: Suspicion,
): Promise<RecordTree> {
  if (!source) return new RecordTree();
  const fetch: Fetch = (record) => source.getData(record);
  const isSuspicious = (record: DiagramNodeRecord) =>
    promotedLinkBehavior !== 'none' &&
    (promotedLinkBehavior !== 'lazy' || source.getChildCount(record) > 0) &&
    source.getDescendantsConnectivity(record) !== 'disjoint';
  try {
    const tree = new RecordTree((await fetch(null)) ?? {});
    await readLevels(tree, tree.roots, fetch, isOpen, isSuspicious);
    return tree;
  } catch (error) {
    Logger.error('The nodes of a diagram could not be fetched: %o', error);
    return new RecordTree();
  }
}

/**
 * Looks for the ends of links in closed containers whose children a data provider hasn't given yet. Nothing where there
 * is no need.
 */
export function findHiddenEnds(
  { nodeData, expanded, promotedLinkBehavior, _fetchDataHandler: fetchChildren }: DiagramOptions,
  tree: RecordTree,
  isContainer: Suspicion,
): Promise<void> | null {
  const isNeeded = promotedLinkBehavior === 'full' && nodeData && fetchChildren;
  if (!isNeeded || tree.findMissingEnds().size === 0) return null;
  const keys = typeof expanded === 'object' && expanded && 'has' in expanded ? expanded : undefined;
  const fetch: Fetch = async (record) => ({
    nodes: (await fetchChildren(nodeData, keys, {}, record?.id)) as DiagramNodeRecord[],
  });
  return readLevels(tree, tree.roots, fetch, () => false, isContainer);
}
