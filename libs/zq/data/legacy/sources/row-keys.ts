import { Translations } from 'zqs/zqtranslation';
import { readValue } from '../read-value';

type Row = Record<string, unknown>;

/** Finds the keys of rows in their attributes. */
export class RowKeys {
  /** The attributes of the first row, which decide where the application doesn't. */
  #names?: string[];

  /** @param idAttribute the attribute that holds the key, or several whose values make a list */
  constructor(private readonly idAttribute?: string | string[]) {}

  /** An empty row decides nothing. */
  learn(row: unknown): void {
    const names = Object.keys(row ?? {});
    if (names.length > 0) this.#names ??= names;
  }

  /** Null for no row. Fails when the row lacks an attribute of the key. */
  read(row: unknown): unknown {
    if (row == null) return null;
    this.learn(row);
    const attribute = this.idAttribute ?? (this.#names?.includes('id') ? 'id' : (this.#names ?? []));
    return Array.isArray(attribute)
      ? attribute.map((name) => readAttribute(row, name))
      : readAttribute(row, attribute);
  }
}

function readAttribute(row: object, name: string): unknown {
  if (!(name in row))
    throw new Error(Translations.getTranslatedString('zq-dataSource.missingAttribute', { attribute: name }));
  return readValue((row as Row)[name], row);
}
