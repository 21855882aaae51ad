import App from '../../app';
import type { MetricValue } from '../../services/elasticsearch/machineES';

/** More than a phone can show beside each other. */
const MOST_VALUES = 400;

/** What a machine measures over a span of time that ends now. Each look fetches only what has come since. */
export class MachineHistory {
  readonly #values = new Map<string, MetricValue[]>();

  /** @param span milliseconds */
  constructor(
    private readonly machineId: string,
    readonly span: number,
  ) {}

  /** Gives the values of sensors and indicators by their ids, each list oldest first. */
  async read(ids: readonly string[], now = Date.now()): Promise<Map<string, MetricValue[]>> {
    const lists = await Promise.all(ids.map((id) => this.#readOne(id, now)));
    return new Map(ids.map((id, i) => [id, this.#thin(lists[i])]));
  }

  /** Recent values are measured more often than old ones are kept. */
  #thin(values: MetricValue[]): MetricValue[] {
    const distance = this.span / MOST_VALUES;
    let latest = Number.NEGATIVE_INFINITY;
    return values.filter(({ time }, i) => {
      if (time - latest < distance && i < values.length - 1) return false;
      latest = time;
      return true;
    });
  }

  async #readOne(id: string, now: number): Promise<MetricValue[]> {
    const start = now - this.span;
    const since = this.#values.get(id)?.at(-1)?.time ?? start;
    const service = App.getService('machine-es');
    const added = await service.getMachineKpiHistory(this.machineId, id, Math.max(since, start), now);
    const values = [...(this.#values.get(id) ?? []), ...added].filter(({ time }) => time >= start);
    this.#values.set(id, values);
    return values;
  }
}
