/*
 * Simulates the sensors of the machines and keeps their measurements as one growing list of
 * documents. The constructor gives the machines their sensors, fills in the past in three passes
 * of ever finer steps, and then adds the findings about faults. Afterwards follow() has to be
 * called with later moments to extend the list and thin out its older part. The passes and
 * follow() share the time of the last reading, so each continues where the one before it stopped.
 */
import type { Machine } from '../www/services/records';
import { MACHINE_KINDS, type SensorKind } from './catalogue';
import type { MetricDocument } from './metrics';
import type { Random } from './random';
import { DAY, DAYS_KEPT, HOUR, MINUTE, SECOND } from './time';

/** Between two readings of a sensor. */
const INTERVAL = 10 * SECOND;
/** The same for readings that are older than an hour: nobody looks at them that closely. */
const THINNED_INTERVAL = 5 * MINUTE;

interface Fault {
  start: number;
  end: number;
}

interface Sensor {
  machine: string;
  kind: SensorKind;
  /** While a fault lasts, the values leave their range. */
  fault?: Fault;
  /**
   * Shifts the daily wave, in radians, so that sensors of the same kind don't rise and fall
   * together.
   */
  phase: number;
}

/** What the sensors have measured, and what was found in it: once an hour at first, then ever more often. */
export class SensorReadings {
  /**
   * Thinning puts a new array here, so read this property afresh after follow() instead of holding
   * on to the list.
   */
  documents: MetricDocument[] = [];
  readonly #sensors: Sensor[];
  #lastReading: number;

  constructor(
    machines: Machine[],
    private readonly random: Random,
    now: number,
  ) {
    this.#sensors = machines.flatMap((machine) => this.#makeSensors(machine, now));
    // Starting on a full hour puts all later readings on multiples of their interval, which the
    // thinning in follow() relies on.
    this.#lastReading = Math.floor(now / HOUR) * HOUR - DAYS_KEPT * DAY;
    this.#readUntil(now - DAY, HOUR);
    this.#readUntil(now - HOUR, THINNED_INTERVAL);
    this.#readUntil(now, INTERVAL);
    for (const sensor of this.#sensors) this.#reportFault(sensor);
  }

  /** Goes on measuring up to a moment. */
  follow(until: number): void {
    // Filtering goes through the whole list, so it happens only when the readings have entered
    // another hour.
    const hour = Math.floor(this.#lastReading / HOUR);
    this.#readUntil(until, INTERVAL);
    if (Math.floor(this.#lastReading / HOUR) === hour) return;
    // Findings stay whatever their age. Of the older readings, one at 10:05:00 stays and one at
    // 10:05:10 goes.
    this.documents = this.documents.filter(
      ({ type, eventTime }) =>
        type !== 'SENSOR' || eventTime > until - HOUR || eventTime % THINNED_INTERVAL === 0,
    );
  }

  /**
   * Only a reading that was taken moves the last time on, so a remainder isn't lost: from 12:00:00
   * until 12:00:25 in steps of 10 seconds, it reads at :10 and :20, and the next call starts with
   * :30.
   */
  #readUntil(until: number, interval: number): void {
    for (let time = this.#lastReading + interval; time <= until; time += interval) {
      for (const sensor of this.#sensors) this.documents.push(this.#read(sensor, time));
      this.#lastReading = time;
    }
  }

  #makeSensors(machine: Machine, now: number): Sensor[] {
    const kinds = MACHINE_KINDS.find(({ id }) => id === machine.typeId)?.sensors ?? [];
    return kinds.map((kind) => {
      // A fault starts at least a day ago and lasts 20 hours at most, so it is over by the time
      // the plant starts.
      const start = now - this.random.whole(DAY, DAYS_KEPT * DAY);
      const fault = this.random.chance(0.15)
        ? { start, end: start + this.random.whole(3, 20) * HOUR }
        : undefined;
      return { machine: machine.id, kind, fault, phase: this.random.between(0, 2 * Math.PI) };
    });
  }

  #read({ machine, kind, fault, phase }: Sensor, time: number): MetricDocument {
    // One full wave a day. With a swing of 2 and a scatter of 0.5, values stay within 2.5 of the
    // level; a fault adds 6, which lifts them to between 3.5 and 8.5 above it.
    const daily = Math.sin((time / DAY) * 2 * Math.PI + phase) * kind.swing;
    const scatter = this.random.between(-kind.scatter, kind.scatter);
    const excess = fault && time >= fault.start && time <= fault.end ? kind.swing * 3 : 0;
    return {
      id: kind.id,
      entityId: machine,
      eventTime: time,
      type: 'SENSOR',
      numericValue: Math.round((kind.level + daily + scatter + excess) * 100) / 100,
      lastKnown: false,
    };
  }

  /**
   * The times follow from the known start of the fault, not from the readings: a fault from 10:00
   * on is predicted at 06:00 and found at 11:00 and 12:00. These documents come after the history
   * in the list, although their times lie within it.
   */
  #reportFault({ machine, kind, fault }: Sensor): void {
    if (!fault) return;
    const findings = [
      ['PREDICTION', fault.start - 4 * HOUR],
      ['TREND_NELSON', fault.start + HOUR],
      ['ANOMALY', fault.start + 2 * HOUR],
    ] as const;
    for (const [type, eventTime] of findings) {
      this.documents.push({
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
