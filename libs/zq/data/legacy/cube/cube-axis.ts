import type { CubeKeys } from './cube-keys';

export interface CubeLevel {
  /** The attribute of the rows whose values the level takes. For measures, see the kinds of cubes. */
  attribute: string;
  /** Whether the level holds the measures. One level of all axes does. */
  isDataValue?: boolean;
}

export interface CubeLayout {
  /** 0 for columns, 1 for rows, and 2 or more for what selects a page. */
  axis: number;
  /** The outermost first. */
  levels: CubeLevel[];
}

/** One value on a level of an axis, with those below it in the order in which they first came up. */
export class CubeAxisValue {
  readonly children: CubeAxisValue[] = [];
  readonly #childrenByValue = new Map<unknown, CubeAxisValue>();
  /** Its first position on the axis. */
  start = 0;
  /** How many positions of the axis lie below it. */
  extent = 1;

  /** @param level counts from the outermost one; -1 for the root above all */
  constructor(
    readonly levels: CubeLevel[],
    readonly level = -1,
    readonly value: unknown = null,
    readonly label: string | null = null,
    readonly parent: CubeAxisValue | null = null,
  ) {}

  get attribute(): string {
    return this.levels[this.level]?.attribute ?? '';
  }

  /** Whether it stands for a measure. */
  get isDataValue(): boolean {
    return Boolean(this.levels[this.level]?.isDataValue);
  }

  /** Numbers the positions below it, once all values are there. */
  arrange(start = 0): void {
    this.start = start;
    let next = start;
    for (const child of this.children) {
      child.arrange(next);
      next += child.extent;
    }
    this.extent = this.children.length > 0 ? next - start : 1;
  }

  /** Gives the child for a value, which it makes when there is none. */
  add(value: unknown, label: string | null = null): CubeAxisValue {
    let child = this.#childrenByValue.get(value);
    if (!child) {
      child = new CubeAxisValue(this.levels, this.level + 1, value, label, this);
      this.children.push(child);
      this.#childrenByValue.set(value, child);
    }
    return child;
  }

  /** The child that a record of attributes leads to. A measure is found under its own name. */
  GetChild(keys: Record<string, unknown>): CubeAxisValue | null {
    const level = this.levels[this.level + 1];
    if (!level) return null;
    if (level.isDataValue)
      return this.children.find(({ value }) => Object.hasOwn(keys, String(value))) ?? null;
    const value = keys[level.attribute];
    return value ? (this.#childrenByValue.get(value) ?? null) : null;
  }

  /** The child whose positions hold the given one. */
  findChild(position: number): CubeAxisValue | null {
    let [low, high] = [0, this.children.length - 1];
    while (low <= high) {
      const middle = (low + high) >> 1;
      const child = this.children[middle];
      if (child.start > position) high = middle - 1;
      else if (child.start + child.extent <= position) low = middle + 1;
      else return child;
    }
    return null;
  }
}

/** An axis of a cube. Each position is one way through all of its levels. */
export class CubeAxis {
  readonly root: CubeAxisValue;

  constructor(
    readonly axis: number,
    readonly levels: CubeLevel[],
  ) {
    this.root = new CubeAxisValue(levels);
  }

  /** The number of positions. Without levels there is one, for all that the other axes tell apart. */
  getExtent(): number {
    return this.levels.length === 0 || this.root.children.length > 0 ? this.root.extent : 0;
  }

  /** The values at a position, the outermost first. */
  getValues(position: number): CubeAxisValue[] {
    const values: CubeAxisValue[] = [];
    for (let value = this.root.findChild(position); value; value = value.findChild(position))
      values.push(value);
    return values;
  }

  GetCubeKeys(position: number, keys: CubeKeys): void {
    this.GetPartialCubeKeys(position, this.levels.length - 1, keys);
  }

  /** Adds the values at a position down to a level. */
  GetPartialCubeKeys(position: number, level: number, keys: CubeKeys): void {
    for (const { isDataValue, attribute, value } of this.getValues(position).slice(0, level + 1)) {
      if (isDataValue) keys.AddDataValue(value);
      else keys.UpdateKeys(attribute, value);
    }
  }
}
