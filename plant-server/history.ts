/*
 * Simulates the sensor readings of machines and the findings about their faults. The constructor
 * gives each sensor a phase and perhaps a fault, writes the hourly past and then adds the
 * findings; getDocuments later appends a reading for each minute that has gone by. All of it lands
 * in one array, which is therefore not sorted by time. The values come from a shared random
 * source, so the order of the calls decides what they are.
 */
import type { Machine } from '../www/services/records';
import { MACHINE_KINDS, type SensorKind } from './catalogue';
import type { Random } from './random';
import { DAY, HOUR, MINUTE } from './time';

const DAYS_KEPT = 14;

export interface MetricDocument {
  /** The sensor or indicator. */
  id: string;
  /** The machine. */
  entityId: string;
  eventTime: number;
  type: 'SENSOR' | 'ANOMALY' | 'PREDICTION' | 'TREND_NELSON';
  /**
   * Set for sensor readings, while the findings about a fault set booleanValue instead.
   */
  numericValue?: number;
  booleanValue?: boolean;
  lastKnown: boolean;
}

interface Fault {
  start: number;
  end: number;
}

interface Sensor {
  machine: string;
  kind: SensorKind;
  /** While a fault lasts, the values leave their range. */
  fault?: Fault;
  phase: number;
}

/** Hourly readings of every sensor for two weeks, and one every minute from then on. */
export class SensorHistory {
  readonly #documents: MetricDocument[] = [];
  readonly #sensors: Sensor[];
  /**
   * The time up to which minute readings exist. It only moves forward, so no minute is read twice.
   */
  #lastReading: number;

  constructor(
    machines: Machine[],
    private readonly random: Random,
    now: number,
  ) {
    this.#sensors = machines.flatMap((machine) => this.#makeSensors(machine, now));
    // At 10:25 the hourly readings run from 10:00 fourteen days ago to 09:00 today, 336 for each
    // sensor. The minutes then start at 09:26, which leaves the last hour in fine steps.
    const firstHour = Math.floor(now / HOUR) * HOUR - DAYS_KEPT * DAY;
    for (let time = firstHour; time <= now - HOUR; time += HOUR) this.#readAll(time);
    this.#lastReading = Math.floor((now - HOUR) / MINUTE) * MINUTE;
    for (const sensor of this.#sensors) this.#reportFault(sensor);
  }

  /**
   * Catches up minute by minute. An earlier moment than the last reading adds nothing, but the
   * later readings are still returned: the result isn't cut off at the given time.
   */
  getDocuments(until: number): MetricDocument[] {
    for (; this.#lastReading + MINUTE <= until; this.#lastReading += MINUTE)
      this.#readAll(this.#lastReading + MINUTE);
    // The array itself, which grows with later calls.
    return this.#documents;
  }

  #makeSensors(machine: Machine, now: number): Sensor[] {
    const kinds = MACHINE_KINDS.find(({ id }) => id === machine.typeId)?.sensors ?? [];
    return kinds.map((kind) => {
      // At least a day ago, and a fault lasts 20 hours at most, so it is over by now and shows
      // only in the hourly readings.
      const start = now - this.random.whole(DAY, DAYS_KEPT * DAY);
      const fault = this.random.chance(0.15)
        ? { start, end: start + this.random.whole(3, 20) * HOUR }
        : undefined;
      return { machine: machine.id, kind, fault, phase: this.random.between(0, 2 * Math.PI) };
    });
  }

  #readAll(time: number): void {
    for (const sensor of this.#sensors) {
      this.#documents.push({
        id: sensor.kind.id,
        entityId: sensor.machine,
        eventTime: time,
        type: 'SENSOR',
        numericValue: this.#read(sensor, time),
        lastKnown: false,
      });
    }
  }

  #read({ kind, fault, phase }: Sensor, time: number): number {
    const daily = Math.sin((time / DAY) * 2 * Math.PI + phase) * kind.swing;
    const scatter = this.random.between(-kind.scatter, kind.scatter);
    // Lifts the whole wave: power then reads at least 42 - 9 - 2 + 27 = 58, above its normal
    // maximum of 53.
    const excess = fault && time >= fault.start && time <= fault.end ? kind.swing * 3 : 0;
    return Math.round((kind.level + daily + scatter + excess) * 100) / 100;
  }

  #reportFault({ machine, kind, fault }: Sensor): void {
    if (!fault) return;
    // The prediction precedes the fault. The other two fall within it, as it lasts three hours or
    // more.
    const findings = [
      ['PREDICTION', fault.start - 4 * HOUR],
      ['TREND_NELSON', fault.start + HOUR],
      ['ANOMALY', fault.start + 2 * HOUR],
    ] as const;
    for (const [type, eventTime] of findings) {
      this.#documents.push({
        id: kind.id,
        entityId: machine,
        eventTime,
        type,
        booleanValue: true,
        lastKnown: false,
      });
    }
  }
}
