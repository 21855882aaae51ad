import { type Context, CSSStyle, type Rectangle } from 'zqs/zqlumo-toolkit';
import { LumoAxisInfo } from './axis-info';
import type { AxisContent, AxisGroup, AxisOptions } from './axis-options';
import type { LevelEntry } from './group-levels';
import * as Levels from './group-levels';

export interface GroupRange {
  /** Both belong to the range. */
  startIndex: number;
  endIndex: number;
  /** The categories on the way there, from the outermost. */
  groupData: AxisGroup[];
}

/** What there is to know of the categories of an axis, whichever of them are to be seen. */
export abstract class GroupLookup extends LumoAxisInfo {
  /** From the outermost categories to the innermost ones, whose indexes are the values of the axis. */
  _levelsArray: LevelEntry[][];
  _numLevels: number;
  _groupCount: number;
  protected readonly content: AxisContent;

  constructor(context: Context, options: AxisOptions, space: Rectangle) {
    super(context, options, space);
    this.content = options._content ?? {};
    const { levels, groupCount } = Levels.getGroupLevels(this.content.groups ?? []);
    this._levelsArray = levels;
    this._numLevels = levels.length;
    this._groupCount = groupCount;
  }

  getGroupCount(): number {
    return this._groupCount;
  }

  getStartIdx(index: number, level: number): number | null {
    return this._levelsArray[level]?.[index]?.start ?? null;
  }

  getEndIdx(index: number, level: number): number | null {
    return this._levelsArray[level]?.[index]?.end ?? null;
  }

  getLabelAt(index: number, level?: number): string | null {
    const entry = this.#getEntry(index, level);
    return entry ? Levels.getGroupName(entry.item) : null;
  }

  getGroupAt(index: number, level?: number): unknown {
    const entry = this.#getEntry(index, level);
    return entry ? Levels.getGroupKey(entry.item) : null;
  }

  /** The style of a label that has one of its own. A ground behind a text needs to know the size of the font. */
  getLabelStyleAt(index: number, level?: number): CSSStyle | null {
    const labelStyle = this.#getRecord(index, level)?.labelStyle;
    if (!labelStyle) return null;
    const style = new CSSStyle(labelStyle);
    if (!style.getFontSize()) style.setStyle('font-size', this.Options.tickLabel.style.getFontSize());
    return style;
  }

  /** @param index of one of the innermost categories, or with a level that of a category there */
  override getGroup(index: number, level?: number): unknown {
    if (!(index >= 0 && index < this._groupCount)) return null;
    if (this._numLevels === 1) return this.getGroupAt(index, 0);
    const keys = this.#getPath(index, level).map(({ item }) => Levels.getGroupKey(item));
    return keys.length > 0 ? keys : null;
  }

  getGroupIndex(group: unknown): number {
    if (group == null) return -1;
    for (let i = 0; i < this._groupCount; i++) {
      if (Levels.areKeysEqual(group, this.getGroup(i))) return i;
    }
    return -1;
  }

  /** What lies in a category. @param group its key, or a list with those around it before */
  getItemsRange(group: unknown): GroupRange {
    const range: GroupRange = { startIndex: 0, endIndex: this._groupCount, groupData: [] };
    [group].flat().forEach((key, level) => {
      const isWanted = ({ item, start, end }: LevelEntry) =>
        Levels.getGroupKey(item) === key && start >= range.startIndex && end <= range.endIndex;
      const entry = this._levelsArray[level]?.find(isWanted);
      if (!entry) return;
      range.startIndex = entry.start;
      range.endIndex = entry.end;
      range.groupData.push(entry.item);
    });
    return range;
  }

  override getIndexPath(index: number, level?: number): number[] {
    return this.#getPath(index, level).map(({ position }) => position);
  }

  override getDatatip(index: number, level?: number): string | null {
    return this.#getRecord(index, level)?.shortDesc || null;
  }

  override isDrillable(index: number, level?: number): boolean {
    const drilling = this.#getRecord(index, level)?.drilling;
    return drilling === 'on' || (drilling !== 'off' && this.content.isDrillable === true);
  }

  #getEntry(index: number, level = this._numLevels - 1): LevelEntry | null {
    return this._levelsArray[level]?.[Math.round(index)] ?? null;
  }

  #getRecord(index: number, level?: number) {
    const item = this.#getEntry(index, level)?.item ?? null;
    return Levels.isRecord(item) ? item : null;
  }

  /** The category with all that it lies in, from the outermost. */
  #getPath(index: number, level?: number): LevelEntry[] {
    const leafIndex = level === undefined ? index : this.getStartIdx(index, level);
    if (leafIndex === null) return [];
    return Levels.getPath(this._levelsArray, leafIndex, level ?? this._numLevels - 1);
  }
}
