import App from '../../app';
import { type MetricValue, MOST_VALUES } from '../../services/elasticsearch/machineES';

/** More than a phone can show beside each other. */
const MOST_PLACES = 400;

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
    return new Map(ids.map((id, i) => [id, this.#thin(id, dropFindings(id, lists[i]))]));
  }

  /** Of the values that would stand in one place, those stay that their line would cover: nobody may miss a peak. */
  #thin(id: string, values: MetricValue[]): MetricValue[] {
    const width = this.span / MOST_PLACES;
    const places = new Map<number, MetricValue[]>();
    for (const value of values) {
      const place = Math.floor(value.time / width);
      const others = places.get(place);
      if (others) others.push(value);
      else places.set(place, [value]);
    }
    return [...places.values()].flatMap((place) => findOutline(place, ({ data }) => Number(data[id])));
  }

  async #readOne(id: string, now: number): Promise<MetricValue[]> {
    const start = now - this.span;
    const since = this.#values.get(id)?.at(-1)?.time ?? start;
    const added = await this.#fetch(id, Math.max(since, start), now);
    const values = [...(this.#values.get(id) ?? []), ...added].filter(({ time }) => time >= start);
    this.#values.set(id, values);
    return values;
  }

  async #fetch(id: string, since: number, until: number): Promise<MetricValue[]> {
    const service = App.getService('machine-es');
    const values = await service.getMachineKpiHistory(this.machineId, id, since, until);
    if (values.length < MOST_VALUES) return values;
    return [...values, ...(await this.#fetch(id, values[values.length - 1].time, until))];
  }
}

/** The first and the last value, the lowest and the highest, in their order. */
function findOutline(values: MetricValue[], measure: (value: MetricValue) => number): MetricValue[] {
  let [low, high] = [values[0], values[0]];
  for (const value of values) {
    if (measure(value) < measure(low)) low = value;
    if (measure(value) > measure(high)) high = value;
  }
  const outline = new Set([values[0], low, high, values[values.length - 1]]);
  return [...outline].sort((a, b) => a.time - b.time);
}

/** What the server has found in the values of a sensor, such as an anomaly, stands among them as a flag. */
function dropFindings(id: string, values: MetricValue[]): MetricValue[] {
  const numbers = values.filter(({ data }) => typeof data[id] === 'number');
  return numbers.length > 0 ? numbers : values;
}
