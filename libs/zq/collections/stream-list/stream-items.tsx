import { Component, type ComponentChildren } from 'preact';
import type { KeySet } from 'zqs/zqkeyset';
import { getKeyAttributes, type ReadRow, type RowChunk, toNodeKey } from 'zqs/zqvcollection';
import type { StreamGroup, StreamListProps } from './stream-list-props';

export const ITEM_CLASS = 'zq-stream-list-item';
export const GROUP_CLASS = 'zq-stream-list-group';
/** In a tree, one of so many skeletons stands for a group, and the others for what is below it. */
const GROUP_DISTANCE = 4;
/** Skeletons below a group whose items are late, and at the end of a list that goes on. */
const LATE_COUNT = 3;

interface SkeletonsProps {
  count: number;
  isTree: boolean;
  /** Whether all stand for what is below a group. */
  isIndented?: boolean;
  className?: string;
}

export function Skeletons({ count, isTree, isIndented = false, className = '' }: SkeletonsProps) {
  return Array.from({ length: count }, (_, i) => {
    const isChild = isIndented || (isTree && i % GROUP_DISTANCE !== 0);
    const classes = `zq-stream-list-skeleton${isChild ? ' zq-stream-list-child-skeleton' : ''} ${className}`;
    return (
      <div key={i} role="presentation" class={classes.trim()}>
        <div class="zq-stream-list-skeleton-content zq-animation-skeleton" />
      </div>
    );
  });
}

/** Stands at the end of a list that goes on. It shows only when the rows are late. */
export function MoreSkeletons({ isTree }: { isTree: boolean }) {
  return (
    <Skeletons count={LATE_COUNT} isTree={isTree} isIndented={isTree} className="zq-stream-list-load-more" />
  );
}

export interface ItemsProps extends Pick<StreamListProps, 'itemTemplate' | 'groupTemplate'> {
  chunk: RowChunk;
  isTree: boolean;
  expanded: KeySet;
  /** The open groups whose items are late. */
  lateKeys: ReadonlySet<unknown>;
}

/** Some rows of the list. They are rendered again only when that changes something for one of them. */
export class Items extends Component<ItemsProps> {
  override shouldComponentUpdate(next: ItemsProps): boolean {
    const { props } = this;
    if (next.chunk !== props.chunk || next.isTree !== props.isTree) return true;
    if (next.itemTemplate !== props.itemTemplate || next.groupTemplate !== props.groupTemplate) return true;
    if (next.expanded === props.expanded && next.lateKeys === props.lateKeys) return false;
    const differs = ({ key }: ReadRow) =>
      next.expanded.has(key) !== props.expanded.has(key) ||
      next.lateKeys.has(key) !== props.lateKeys.has(key);
    return next.chunk.rows.some((row) => !row.metadata.isLeaf && differs(row));
  }

  override render({ chunk }: ItemsProps) {
    // All side by side: an element that comes to stand among others than before would be made anew.
    return chunk.rows.flatMap((row) =>
      row.metadata.isLeaf ? this.#renderItem(row) : this.#renderGroup(row),
    );
  }

  #renderItem(row: ReadRow) {
    const { isTree, itemTemplate } = this.props;
    return (
      <div key={toNodeKey(row.key)} {...getAttributes(row, isTree)} class={ITEM_CLASS}>
        {renderContent(row, itemTemplate)}
      </div>
    );
  }

  #renderGroup(row: ReadRow) {
    const { isTree, expanded, lateKeys, itemTemplate, groupTemplate } = this.props;
    const isExpanded = expanded.has(row.key);
    const group: StreamGroup = { ...row, metadata: { ...row.metadata, expanded: isExpanded } };
    const icon = isExpanded ? 'zq-stream-list-collapse-icon' : 'zq-stream-list-expand-icon';
    const header = (
      <div
        key={toNodeKey(row.key)}
        {...getAttributes(row, isTree, isExpanded)}
        class={`${GROUP_CLASS} zq-choosable`}
      >
        <span aria-hidden="true" class={`zq-component-icon zq-icon-directional ${icon}`} />
        <div class="zq-stream-list-group-content">{renderContent(group, groupTemplate ?? itemTemplate)}</div>
      </div>
    );
    if (!isExpanded || !lateKeys.has(row.key)) return header;
    return [header, <Skeletons key={`late ${row.key}`} count={LATE_COUNT} isTree isIndented />];
  }
}

function renderContent<R extends ReadRow>(
  row: R,
  template?: (row: R) => ComponentChildren,
): ComponentChildren {
  return template ? template(row) : String(row.data ?? '');
}

function getAttributes({ key, metadata: { treeDepth } }: ReadRow, isTree: boolean, isExpanded?: boolean) {
  return {
    ...getKeyAttributes(key),
    role: isTree ? 'treeitem' : 'listitem',
    'aria-level': isTree ? treeDepth + 1 : undefined,
    'aria-expanded': isExpanded,
    style: treeDepth > 0 ? { '--zq-stream-list-depth': treeDepth } : undefined,
  } as const;
}
