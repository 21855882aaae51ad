import { Automation, type Displayable } from 'zqs/zqlumo-toolkit';
import type { Legend } from './legend';
import type { LegendItem, LegendOptions, LegendSection } from './legend-options';
import { LumoLegendObjPeer } from './legend-peer';

/** The options of a legend, or one of its sections. */
type Level = LegendSection | Pick<LegendOptions, 'sections'>;

/** What tests are told of an item. */
export interface LegendItemRecord {
  text: string | null;
}

export interface LegendSectionRecord {
  title: string | null;
  items: LegendItemRecord[] | null;
  sections: LegendSectionRecord[] | null;
}

function getItems(level?: Level | null): LegendItem[] | undefined {
  return level && 'items' in level ? level.items : undefined;
}

function describeItem({ text }: LegendItem): LegendItemRecord {
  return { text: text ?? null };
}

function describeSection(section?: LegendSection): LegendSectionRecord {
  return {
    title: section?.title ?? null,
    items: section?.items?.map(describeItem) ?? null,
    sections: section?.sections?.map(describeSection) ?? null,
  };
}

/** The indexes that lead to an entry, such as "[0][1]:item[2]". Beside sections, items can't be named. */
function findIndices(level: Level, matches: (entry: LegendItem | LegendSection) => boolean): string | null {
  const { sections } = level;
  if (!sections?.length) {
    const index = getItems(level)?.findIndex(matches) ?? -1;
    return index < 0 ? null : `:item[${index}]`;
  }
  for (const [i, section] of sections.entries()) {
    const inside = matches(section) ? '' : findIndices(section, matches);
    if (inside !== null) return `[${i}]${inside}`;
  }
  return null;
}

/** Leads tests to the parts of a legend by names such as "section[0][1]:item[2]", and back. */
export class LumoLegendAutomation extends Automation<Legend> {
  /** The item or section of a name; nothing where there is none. */
  static getLegendItem(options: Level, subId: string): LegendItem | LegendSection | undefined {
    let level: Level | undefined = options;
    let entry: LegendItem | LegendSection | undefined;
    for (const [, itemPart, index] of subId.matchAll(/(:item)?\[(\d+)\]/g)) {
      if (itemPart) return getItems(level)?.[Number(index)];
      entry = level?.sections?.[Number(index)];
      level = entry as LegendSection | undefined;
    }
    return entry;
  }

  /** The indexes of the item that has the name of a chart's series. */
  static getIndicesFromSeries(series: { name?: unknown }, options: Level): string | null {
    const name = String(series.name);
    return findIndices(options, (entry) => 'text' in entry && entry.text === name);
  }

  override GetSubIdForDomElement(displayable: Displayable): string | null {
    const peer = this._component.getEventManager()?.GetLogicalObject(displayable);
    if (!(peer instanceof LumoLegendObjPeer)) return null;
    const indices = findIndices(this._component.getOptions(), (entry) => entry === peer.getData());
    return indices && `section${indices}`;
  }

  override getDomElementForSubId(subId: string): Element | null {
    if (subId === Automation.TOOLTIP_SUBID) return super.getDomElementForSubId(subId);
    const entry = LumoLegendAutomation.getLegendItem(this._component.getOptions(), subId);
    const peer = this._component.__getObjects().find((candidate) => candidate.getData() === entry);
    return peer?.getDisplayable().getElem() ?? null;
  }

  /** @param path the indexes of the sections, then that of the item */
  getItem(path: readonly number[]): LegendItemRecord | null {
    const item = getItems(this.#getSection(path.slice(0, -1)))?.[path.at(-1) ?? 0];
    return item ? describeItem(item) : null;
  }

  /** Null where there are no sections to choose from, and an empty record for one that is missing among them. */
  getSection(path: readonly number[]): LegendSectionRecord | null {
    const around = path.length > 1 ? this.#getSection(path.slice(0, -1)) : this._component.getOptions();
    return around?.sections ? describeSection(this.#getSection(path)) : null;
  }

  #getSection(path: readonly number[]): LegendSection | undefined {
    let level: Level | undefined = this._component.getOptions();
    for (const index of path) level = level?.sections?.[index];
    return path.length > 0 ? (level as LegendSection | undefined) : undefined;
  }
}
