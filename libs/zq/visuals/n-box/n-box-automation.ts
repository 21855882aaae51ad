/*
 * Translates both ways between the parts drawn in an n-box and textual ids, and hands out plain
 * records of what is shown. From an element the path leads through the event manager's logical
 * object to an id; from an id it leads through parsing and a lookup in the current drawing to an
 * element. The record getters start from row and column values, group keys or indices instead, and
 * end in the same drawing. Nothing is cached here: each call reads the component's drawing anew,
 * so an answer holds for the drawing of that moment. What can't be found mostly comes back as null
 * rather than as an error.
 */
import { Automation, type Displayable, type Shape, SimpleMarker } from 'zqs/zqlumo-toolkit';
import type { NBox } from './n-box';
import { LumoNBoxCategoryNode } from './n-box-category-node';
import { LumoNBoxCell } from './n-box-cell';
import { LumoNBoxDrawer } from './n-box-drawer';
import { LumoNBoxNode } from './n-box-node';
import type { NBoxObject } from './n-box-object';
import type { NBoxValue } from './n-box-options';
import { LumoNBoxOverflow } from './n-box-overflow';
import type {
  CellRecord,
  DialogRecord,
  GroupKey,
  GroupNodeRecord,
  MarkerRecord,
  NodeRecord,
} from './n-box-records';
import {
  getCategoryNodeColor,
  getCategoryNodeIndicatorColor,
  getNodeColor,
  getNodeIndicatorColor,
} from './n-box-styles';

/**
 * INNER_PART spells this word out by itself, so the two have to change together.
 */
const DIALOG = 'dialog';
const CLOSE_BUTTON = 'closeButton';
const OVERFLOW = 'overflow';

/** Ids of groups may hold colours, and so the sign that stands between a part and what is in it. */
const INNER_PART = /^(dialog|cell\[.*?\])#(.*)$/;

/**
 * "cell[High,Low]#groupNode[color:red]" gives the component "cell[High,Low]" and the action
 * "groupNode[color:red]". An id that doesn't match, such as "node[3]" or
 * "groupNode[color:#ff0000]", stays whole as the component, with null as its action.
 */
function parseSubId(subId: string): { component: string; action: string | null } {
  const [, component = subId, action = null] = INNER_PART.exec(subId) ?? [];
  return { component, action };
}

/** What stands in brackets. Names of groups may hold brackets of their own. */
function readBrackets(text: string): string {
  // From the first opening to the last closing bracket, so "groupNode[a[1]]" gives "a[1]". Text
  // without brackets gives no useful value, which is why callers go by the prefix.
  return text.slice(text.indexOf('[') + 1, text.lastIndexOf(']'));
}

/** Such as "color:red;shape". */
function toGroupId(group: GroupKey): string {
  if (typeof group === 'string') return group;
  // A name with an empty value stands alone, without a colon. The order of the keys counts, since
  // the result is looked up as a whole string.
  const parts = Object.entries(group).map(([name, value]) => (value ? `${name}:${value}` : name));
  return parts.join(';');
}

function readGroupId(id: string): Record<string, string> {
  const parts = id.split(';').map((part) => part.split(':'));
  // Only parts with exactly one colon are kept: "color:red;shape" gives just the color.
  return Object.fromEntries(parts.filter(({ length }) => length === 2));
}

function getMarkerData(marker?: Shape): MarkerRecord | null {
  if (!marker) return null;
  const shape = marker instanceof SimpleMarker ? marker.getType() : null;
  // A marker of another kind than SimpleMarker yields a record with both shape and color null,
  // whereas no marker at all yields no record.
  return { shape, color: shape && (marker.getFill()?.getColor() ?? null) };
}

/** Leads tests to the parts of an n-box, by names such as "cell[High,Low]#groupNode[color:red]", and tells of them. */
export class LumoNBoxAutomation extends Automation<NBox> {
  override GetSubIdForDomElement(displayable: Displayable): string | null {
    const object = this._component.getEventManager()?.GetLogicalObject(displayable);
    if (object instanceof LumoNBoxNode) return `node[${this.getNodeIndexFromId(object.getId())}]`;
    if (object instanceof LumoNBoxCell) return this.#nameCell(object.cellIndex);
    if (object instanceof LumoNBoxOverflow) return `${this.#nameCell(object.cell.cellIndex)}#${OVERFLOW}`;
    if (object instanceof LumoNBoxDrawer) {
      // An element contains itself, so this holds for the button as well as for whatever is drawn
      // inside it.
      const isButton = object.getCloseButton().getElem().contains(displayable.getElem());
      return isButton ? `${DIALOG}#${CLOSE_BUTTON}` : DIALOG;
    }
    if (!(object instanceof LumoNBoxCategoryNode)) return null;
    const { id, cell } = object.getData();
    // A group without a cell spans cells and is named by its id alone; otherwise the name of its
    // cell goes in front.
    return `${cell === undefined ? '' : `${this.#nameCell(cell)}#`}groupNode[${id}]`;
  }

  override getDomElementForSubId(subId: string): Element | null {
    if (subId === Automation.TOOLTIP_SUBID) return super.getDomElementForSubId(subId);
    const { component, action } = parseSubId(subId);
    const { drawer } = this._component.drawing;
    // This has to come before the general lookup, which ignores the action of a dialog and would
    // return the whole drawer.
    if (component === DIALOG && action === CLOSE_BUTTON) return drawer?.getCloseButton().getElem() ?? null;
    return this.#findObject(component, action)?.getElem() ?? null;
  }

  /** -1 for an id that no node has. */
  getNodeIndexFromId(id: unknown): number {
    return this._component.drawing.data.getNodeIndex(id);
  }

  getNodeIdFromIndex(index: number): unknown {
    const { data } = this._component.drawing;
    return data.nodes[index] ? data.getNodeId(index) : null;
  }

  /** @param attribute the value of a row or a column, where those are asked for */
  getData(key: string, attribute?: NBoxValue): unknown {
    const { grid, options } = this._component.drawing.data;
    if (!grid.hasValidData()) return null;
    const tell = (item?: { label?: string | null }) => item && { label: item.label };
    // Functions, so that only the value asked for is worked out and the attribute is looked up
    // only for a row or a column.
    const values = new Map<string, () => unknown>([
      ['rowsTitle', () => options.rowsTitle],
      ['rowCount', () => grid.rows.length],
      ['row', () => tell(grid.rows[grid.getRowIndex(attribute)])],
      ['columnsTitle', () => options.columnsTitle],
      ['columnCount', () => grid.columns.length],
      ['column', () => tell(grid.columns[grid.getColIdx(attribute)])],
      ['groupBehavior', () => options.groupBehavior],
    ]);
    // Unknown keys, missing rows or columns and empty titles all end as null, and so does a count
    // of 0.
    return values.get(key)?.() || null;
  }

  getCell(rowValue: NBoxValue, columnValue: NBoxValue): CellRecord | null {
    const cell = this.#findCell(rowValue, columnValue);
    if (!cell) return null;
    return {
      label: cell.getLabel(),
      background: cell.getBackground(),
      // Looks the cell up again at each call, so a record kept across a render still counts what
      // is drawn now, or gives 0 once the cell is gone. The label and background stay as they
      // were.
      getNodeCount: () => this.#findCell(rowValue, columnValue)?.getNodeCount() ?? 0,
      rowValue,
      columnValue,
      cellIndex: cell.cellIndex,
    };
  }

  /** @param index among the nodes of the cell that aren't hidden */
  getCellNode({ rowValue, columnValue }: CellRecord, index: number): NodeRecord | null {
    const { data } = this._component.drawing;
    const cellIndex = data.grid.getCellIndex({ row: rowValue, column: columnValue });
    // The index counts within the cell, and the member found there is an index into all nodes.
    // With grouping there is no single node to tell of, hence null.
    return data.getGrouping() ? null : this.#getNode(data.getCellMembers()[cellIndex]?.[index]);
  }

  getCellGroupNode({ cellIndex }: CellRecord, group?: GroupKey | null): GroupNodeRecord | null {
    const isWithin = this._component.getOptions().groupBehavior === 'withinCell';
    // Groups within cells are keyed with the index of their cell in front, such as "4:color:red";
    // groups across cells by the bare id.
    return group && isWithin ? this.#getGroupNodeData(`${cellIndex}:${toGroupId(group)}`) : null;
  }

  getGroupNode(group?: GroupKey | null): GroupNodeRecord | null {
    const isAcross = this._component.getOptions().groupBehavior === 'acrossCells';
    return group && isAcross ? this.#getGroupNodeData(toGroupId(group)) : null;
  }

  getDialog(): DialogRecord | null {
    const { drawer, data } = this._component.drawing;
    if (!drawer) return null;
    const group = drawer.getData();
    return {
      label: data.getGroupLabel(group),
      // Counts the group held since the record was made, unlike the count of a cell, which is
      // looked up anew.
      getNodeCount: () => group.nodeIndices.length,
      groupInfo: readGroupId(group.id),
    };
  }

  getDialogNode(index: number): NodeRecord | null {
    return this.#getNode(this._component.drawing.drawer?.getData().nodeIndices[index]);
  }

  #nameCell(cellIndex: number): string {
    const { row, column } = this._component.drawing.data.grid.cells[cellIndex];
    return `cell[${row},${column}]`;
  }

  #findObject(component: string, action: string | null): NBoxObject | null {
    const { drawing } = this._component;
    const { cells, drawer, categoryNodes, data } = drawing;
    const value = readBrackets(component);
    if (component === DIALOG) return drawer;
    if (component.startsWith('node[')) return drawing.findNode(Number(value));
    if (component.startsWith('groupNode[')) return categoryNodes.get(value) ?? null;
    if (!component.startsWith('cell[')) return null;
    const [row, ...column] = value.split(',');
    // The row ends at the first comma and the rest is the column: "cell[a,b,c]" means row "a" and
    // column "b,c".
    const cell = cells[data.grid.getCellIndex({ row, column: column.join(',') })];
    if (!cell || !action) return cell ?? null;
    if (action === OVERFLOW) return cell.getOverflow();
    const part = readBrackets(action);
    if (action.startsWith('groupNode[')) return categoryNodes.get(`${cell.cellIndex}:${part}`) ?? null;
    // Here the number is a position among the members of the cell: "cell[High,Low]#node[2]" is the
    // third of them, while a plain "node[2]" is index 2 among all nodes.
    return drawing.findNode(data.getCellMembers()[cell.cellIndex][Number(part)]);
  }

  #findCell(row: NBoxValue, column: NBoxValue): LumoNBoxCell | null {
    const { cells, data } = this._component.drawing;
    return cells[data.grid.getCellIndex({ row, column })] ?? null;
  }

  /** Nothing for a node that isn't drawn. */
  #getNode(nodeIndex = -1): NodeRecord | null {
    const { data } = this._component.drawing;
    const node = this._component.drawing.findNode(nodeIndex);
    if (!node) return null;
    const record = node.getData();
    const { label, secondaryLabel } = record;
    return {
      selected: node.isSelected(),
      tooltip: node.describe(),
      color: getNodeColor(data, record),
      indicatorColor: getNodeIndicatorColor(data, record),
      ...(label && { label }),
      ...(secondaryLabel && { secondaryLabel }),
      icon: getMarkerData(node.parts.get('icon')),
      indicatorIcon: getMarkerData(node.parts.get('indicatorIcon')),
    };
  }

  #getGroupNodeData(id: string): GroupNodeRecord | null {
    const { categoryNodes, data } = this._component.drawing;
    const node = categoryNodes.get(id);
    if (!node) return null;
    const group = node.getData();
    return {
      selected: node.isSelected(),
      color: getCategoryNodeColor(data, group),
      indicatorColor: getCategoryNodeIndicatorColor(data, group),
      tooltip: node.getLabel(),
      size: group.nodeIndices.length,
      indicatorIcon: getMarkerData(node.indicatorIcon),
    };
  }
}
