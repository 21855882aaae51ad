/** A measure that a row or a position stands for. */
export interface DataValue {
  name: unknown;
  value?: unknown;
}

export interface HashCode {
  /** The same text for the same values on all levels. */
  key: string;
  /** The name of the measure; absent without one. */
  dataValue?: unknown;
  value?: unknown;
}

/** Gathers the values that a cell or a header stands for, from the outermost level in. */
export class CubeKeys {
  readonly #keys = new Map<string, unknown>();
  readonly #dataValues: DataValue[] = [];

  UpdateKeys(attribute: string, value: unknown): void {
    this.#keys.set(attribute, value);
  }

  AddDataValue(name: unknown, value?: unknown): void {
    this.#dataValues.push({ name, value });
  }

  /** One for each measure, or a single one when there is none. */
  GetHashCodes(): HashCode[] {
    if (this.#dataValues.length === 0) return [{ key: this.#write() }];
    return this.#dataValues.map(({ name, value }) => ({ key: this.#write(name), dataValue: name, value }));
  }

  #write(...measure: unknown[]): string {
    const members = measure.map((name) => [String(name), name] as const);
    return JSON.stringify(Object.fromEntries([...this.#keys, ...members]));
  }
}
