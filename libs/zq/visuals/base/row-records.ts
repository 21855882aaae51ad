import type { PlainRecord } from 'zqs/zqcore-base';
import type { FetchedData, TreeNode } from './provider-rows';

/** What the template of a row sees. */
export interface RowContext extends PlainRecord {
  componentElement: Element;
  data: unknown;
  key: unknown;
  /** Among the rows of the same parent. */
  index: number;
  /** The rows above it in a tree, from the first level down. */
  parentData: unknown[];
  /** Null on the first level. */
  parentKey: unknown;
}

interface Level extends Pick<RowContext, 'parentData' | 'parentKey'> {
  isTreeData: boolean;
  /** The name under which a record has those of its children. */
  resultPath: string;
}

/** The records of some rows, with those of their children inside. Rows without a record are left out. */
export function makeRecords(
  { data, keys }: FetchedData,
  level: Level,
  componentElement: Element,
  make: (context: RowContext) => PlainRecord | null,
): PlainRecord[] {
  const { parentData, parentKey, isTreeData, resultPath } = level;
  return data.flatMap((entry, index) => {
    const row = isTreeData ? (entry as TreeNode) : { value: entry };
    const key = isTreeData ? (keys[index] as TreeNode) : { value: keys[index] };
    const context = { componentElement, data: row.value, key: key.value, index, parentData, parentKey };
    const record = make(context);
    if (!record) return [];
    if (row.children && key.children) {
      const children = { data: row.children, keys: key.children };
      const childLevel = { ...level, parentKey: key.value, parentData: [...parentData, row.value] };
      record[resultPath] = makeRecords(children, childLevel, componentElement, make);
    }
    return [record];
  });
}
