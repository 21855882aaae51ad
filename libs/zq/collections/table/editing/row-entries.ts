import { CollectionUtils, KeyUtils, type PlainRecord } from 'zqs/zqcore-base';

/**
 * What people enter in fields that write into the record of an edited row. The page may give the row a newer one
 * meanwhile, but the fields go on with that for which they were made.
 */
export class RowEntries {
  #record: PlainRecord = {};
  /** How the record was when the fields were made. */
  #before: PlainRecord = {};
  readonly #entered = new Set<string>();

  /** Fields are about to be made for the newest record of the row. */
  follow(newest: unknown): void {
    this.bringInto(newest);
    if (!CollectionUtils.isPlainObject(newest)) return;
    this.#record = newest;
    // Records may lead back to themselves, so only those right below are copied.
    this.#before = CollectionUtils.copyInto({}, newest, null, true, 1);
  }

  /** Writes into the newest record of the row, too, what was entered. */
  bringInto(newest: unknown): void {
    const record = this.#record;
    for (const [name, value] of Object.entries(record)) {
      if (!KeyUtils.equals(value, this.#before[name])) this.#entered.add(name);
    }
    if (newest === record || !CollectionUtils.isPlainObject(newest)) return;
    CollectionUtils.copyInto(
      newest,
      Object.fromEntries([...this.#entered].map((name) => [name, record[name]])),
    );
  }
}
