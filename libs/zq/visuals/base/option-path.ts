import { isSafePath, type PlainRecord } from 'zqs/zqcore-base';

const DELIMITER = '/';

function isRecord(value: unknown): value is PlainRecord {
  return typeof value === 'object' && value !== null;
}

/** A place in nested options, such as "tooltip/renderer". */
export class LumoJsonPath {
  constructor(
    private readonly _root: object,
    private readonly _path: string,
  ) {}

  /** Nothing where a record on the way is missing. */
  getValue(): unknown {
    const { object, parameter } = this._resolveLeafObjectAndProperty(false);
    return object?.[parameter];
  }

  /**
   * Writes the value, and the records on the way that are missing.
   * @param overwrite replaces a value that is there already
   */
  setValue(value: unknown, overwrite = false): void {
    const { object, parameter } = this._resolveLeafObjectAndProperty(true);
    if (object && (overwrite || object[parameter] == null)) object[parameter] = value;
  }

  _resolveLeafObjectAndProperty(createIfMissing: boolean): { object?: PlainRecord; parameter: string } {
    const names = this._path.split(DELIMITER);
    const parameter = names.pop() as string;
    if (!isSafePath([...names, parameter])) return { parameter };
    let object: unknown = this._root;
    for (const name of names) {
      if (!isRecord(object)) return { parameter };
      if (createIfMissing && object[name] === undefined) object[name] = {};
      object = object[name];
    }
    return isRecord(object) ? { object, parameter } : { parameter };
  }
}
