/*
 * Translates between the nodes of a grid and the locators that name its parts, and gives the
 * context of a node. From a node the way leads through grid.findItem, whose item type picks the
 * name; from a locator it leads to the cells, labels or headers that the grid keeps. What isn't
 * found gives null in either direction.
 */
import type { SubIdLocator } from 'zqs/zqcomponentcore';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import { CLASSES } from '../style-classes';
import type { GridNodeContext, HeaderAxis } from './grid-options';

/** The sort icons by their names, with the classes that they carry. */
const SORT_ICONS = {
  'zq-datagrid-sort-ascending': CLASSES.sortascending,
  'zq-datagrid-sort-descending': CLASSES.sortdescending,
  'zq-datagrid-sort-default': CLASSES.sortdefault,
};

/**
 * The members are called like the types of items that findItem gives, since those serve as keys
 * here.
 */
const SUB_IDS = {
  cell: 'zq-datagrid-cell',
  header: 'zq-datagrid-header',
  label: 'zq-datagrid-header-label',
} as const;

/** The name of the part of a grid that a node is. */
export function getSubIdByNode(grid: LumoDataGrid, node: Node): SubIdLocator | null {
  const item = grid.findItem(node);
  if (!item) return null;
  const subId = SUB_IDS[item.type];
  if (item.type === 'cell') return { subId, rowIndex: item.row.index, columnIndex: item.column.index };
  const { axis, level } = item;
  if (item.type === 'label') return { subId, axis, level };
  const isIcon = ([, className]: [string, string]) =>
    node instanceof Element && node.classList.contains(className);
  // A sort icon belongs to the item of its header, so the class of the node itself decides: an
  // icon gives its own name, another node in the header that of the header.
  const icon = Object.entries(SORT_ICONS).find(isIcon);
  return { subId: icon?.[0] ?? subId, axis, index: item.index, level };
}

export function getNodeBySubId(grid: LumoDataGrid, locator: SubIdLocator): Element | null {
  const { subId, rowIndex, columnIndex, axis, index, level } = locator;
  if (subId === SUB_IDS.cell) {
    return grid.cells.getCell(rowIndex as number, columnIndex as number)?.element ?? null;
  }
  // The axis is a plain string from the caller. A missing one, or a name that objects inherit such
  // as 'constructor', ends here instead of being taken for headers.
  if (!Object.hasOwn(grid.headers, axis as string)) return null;
  if (subId === SUB_IDS.label) return grid.labels.get(axis as HeaderAxis, level as number)?.element ?? null;
  const header = grid.headers[axis as HeaderAxis].get(index as number, level as number)?.element;
  if (subId === SUB_IDS.header) return header ?? null;
  const icon = Object.hasOwn(SORT_ICONS, subId) ? SORT_ICONS[subId as keyof typeof SORT_ICONS] : undefined;
  return (icon && header?.querySelector(`.${icon}`)) ?? null;
}

/** What renderers get of the item that a node belongs to, in a record that the caller may change. */
export function getContextByNode(grid: LumoDataGrid, node: Node): GridNodeContext | null {
  const item = grid.findItem(node);
  if (!item) return null;
  const copies = Object.entries(grid.content.getContext(item)).map(([name, value]) => {
    // These records are copied one level deep, so that changes by the caller don't reach those of
    // the grid. Other values are passed on as they are.
    const isPlaces = ['indexes', 'keys', 'extents'].includes(name);
    return [name, isPlaces ? { ...(value as object) } : value];
  });
  return { ...Object.fromEntries(copies), subId: SUB_IDS[item.type] };
}
