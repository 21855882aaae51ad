/** Makes the series and groups of a chart from rows, each of which says which series and group it belongs to. */
import type { PlainRecord } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import type { TemplateHandler } from 'zqs/zqlumo-base';
import ZqMap from 'zqs/zqmap';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import type { ChartGroup, ChartItem, ChartSeries } from '../model/options';
import type { ChartProps, GroupTemplateContext, SeriesTemplateContext } from './chart-props';

/** What the template of a row makes of it. */
export interface ChartDataItem extends ChartItem {
  seriesId?: unknown;
  /** The ids that lead to the group, or the id of one that lies in no other. */
  groupId?: unknown;
}

/** What the element offers for this. */
export interface RowsHost {
  options: Pick<ChartProps, 'seriesComparator' | 'groupComparator' | 'type'>;
  _getRootElement(): Element;
  _TemplateHandler: Pick<TemplateHandler, 'getTemplate' | 'processNodeTemplate'>;
}

/** A group, with the indexes of the items that lie in it or in a group inside. */
interface GroupNode {
  id: unknown;
  items: number[];
  groups: ZqMap<unknown, GroupNode>;
}

/** The item that a series has in each group without others inside. */
type SeriesItems = Map<GroupNode, number>;

type Compare<C> = ((a: C, b: C) => number) | null | undefined;

function makeNode(id: unknown): GroupNode {
  return { id, items: [], groups: new ZqMap() };
}

/** Puts records in the order that the comparator gives to their contexts. */
function sortByContext<T, C>(entries: { record: T; context: C }[], compare: Compare<C>): T[] {
  if (compare) entries.sort((a, b) => compare(a.context, b.context));
  return entries.map(({ record }) => record);
}

class SeriesBuilder {
  readonly #root = makeNode(null);
  readonly #series = new ZqMap<unknown, SeriesItems>();
  /** The groups in the order in which they are shown. */
  readonly #leaves: GroupNode[] = [];

  constructor(
    private readonly host: RowsHost,
    private readonly engine: TemplateEngine | null,
    private readonly items: readonly ChartDataItem[],
    private readonly dataProperty: string,
  ) {
    for (const [index, item] of items.entries()) this.#addItemIfUnique(item, index);
  }

  /** The first row of a series and a group counts. */
  #addItemIfUnique({ seriesId, groupId }: ChartDataItem, index: number): void {
    let items = this.#series.get(seriesId);
    const path = this.#addGroup([groupId].flat(), items?.size ?? 0);
    const leaf = path.at(-1);
    if (!leaf) return;
    if (!items) {
      items = new Map();
      this.#series.set(seriesId, items);
    }
    if (items.has(leaf)) return;
    items.set(leaf, index);
    for (const node of path) node.items.push(index);
  }

  /** @param place of the row in its series. Points that name no group have one for each place. */
  #addGroup(ids: readonly unknown[], place: number): GroupNode[] {
    const { type } = this.host.options;
    const isPoint = type === 'scatter' || type === 'bubble';
    let node = this.#root;
    return ids.map((id) => {
      const key = isPoint && id == null ? `place ${place}` : id;
      let next = node.groups.get(key);
      if (!next) {
        next = makeNode(id);
        node.groups.set(key, next);
      }
      node = next;
      return next;
    });
  }

  createGroups(): ChartGroup[] {
    return this.#createGroupLevel(this.#root, []);
  }

  #createGroupLevel(parent: GroupNode, parentIds: readonly unknown[]): ChartGroup[] {
    const entries = [...parent.groups.values()].map((node, index) => {
      const ids = [...parentIds, node.id];
      const context = this.#createGroupContext(node, ids, index);
      const record = this.#applyTemplate('groupTemplate', 'zq-chart-group', context, node);
      return { record: { node, ids, record }, context };
    });
    return sortByContext(entries, this.host.options.groupComparator).map(({ node, ids, record }) => {
      const group = { ...record, id: node.id, name: record.name ?? node.id } as PlainRecord;
      if (node.groups.size > 0) group.groups = this.#createGroupLevel(node, ids);
      else this.#leaves.push(node);
      return group as ChartGroup;
    });
  }

  #createGroupContext(node: GroupNode, ids: unknown[], index: number): GroupTemplateContext {
    const describeItems = () => this.#describeItems(node.items);
    return {
      componentElement: this.host._getRootElement(),
      ids,
      depth: ids.length,
      leaf: node.groups.size === 0,
      index,
      // Few ask for them, and there may be thousands.
      get items() {
        return describeItems();
      },
    };
  }

  createSeries(): ChartSeries[] {
    this.#reportLostItems();
    const entries = [...this.#series.entries()].map(([id, items], index) => {
      const context = this.#createSeriesContext(id, index, items);
      const record = this.#applyTemplate('seriesTemplate', 'zq-chart-series', context, id);
      const series = {
        ...record,
        id,
        name: record.name ?? String(id ?? ''),
        items: this.#leaves.map((leaf) => this.#getItem(items.get(leaf))),
      };
      return { record: series as ChartSeries, context };
    });
    return sortByContext(entries, this.host.options.seriesComparator);
  }

  #createSeriesContext(id: unknown, index: number, items: SeriesItems): SeriesTemplateContext {
    const describeItems = () => this.#describeItems(this.#leaves.flatMap((leaf) => items.get(leaf) ?? []));
    return {
      componentElement: this.host._getRootElement(),
      id,
      index,
      get items() {
        return describeItems();
      },
    };
  }

  /** An item whose group holds others has no place on the axis. */
  #reportLostItems(): void {
    for (const items of this.#series.values()) {
      for (const [node, index] of items) {
        if (node.groups.size === 0) continue;
        Logger.error(
          'The group of a chart item holds further groups, so it is left out: %o',
          this.items[index],
        );
      }
    }
  }

  #getItem(index?: number): ChartItem | null {
    return index === undefined ? null : this.items[index];
  }

  #describeItems(indexes: readonly number[]) {
    return indexes.map((index) => ({
      data: this.items[index]._itemData,
      key: this.items[index].id,
      index,
    }));
  }

  #applyTemplate(slot: string, elementName: string, context: object, key: unknown): PlainRecord {
    const template = this.host._TemplateHandler.getTemplate(slot);
    if (!template || !this.engine) return {};
    const record = this.host._TemplateHandler.processNodeTemplate(
      this.dataProperty,
      this.engine,
      template,
      elementName,
      context as PlainRecord,
      key,
    );
    return record ?? {};
  }
}

/** @param templateEngine is absent only where there are no templates */
export function createGroupsAndSeries(
  host: RowsHost,
  templateEngine: TemplateEngine | null,
  items: readonly ChartDataItem[],
  dataProperty: string,
): { series: ChartSeries[]; groups: ChartGroup[] } {
  const builder = new SeriesBuilder(host, templateEngine, items, dataProperty);
  const groups = builder.createGroups();
  try {
    return { series: builder.createSeries(), groups };
  } catch (error) {
    Logger.error(error);
    return { series: [], groups };
  }
}
