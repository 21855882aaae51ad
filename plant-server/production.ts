import type { Machine } from '../www/services/records';
import { PRODUCTS } from './catalogue';
import type { MetricDocument } from './metrics';
import type { Random } from './random';
import { DAY, DAYS_KEPT, HOUR, MINUTE } from './time';

/** The shortest and the longest time that a machine stays in a state. */
const STAYS = {
  RUNNING: [HOUR, 8 * HOUR],
  IDLE: [5 * MINUTE, 40 * MINUTE],
  DOWN: [10 * MINUTE, 90 * MINUTE],
} as const;

type MachineState = keyof typeof STAYS;

/** Between two looks at how far a machine is behind its plan. */
const PLAN_INTERVAL = 30 * MINUTE;

/** The work of one machine: it runs, waits, fails and recovers, and notes down what it has made. */
export class MachineWork {
  #state: MachineState = 'RUNNING';
  #since: number;
  #until: number;
  #nextPlanCheck: number;
  #percentBehindPlan = 0;

  constructor(
    readonly machine: Machine,
    private readonly random: Random,
    private readonly log: MetricDocument[],
    now: number,
  ) {
    this.#since = now - DAYS_KEPT * DAY - random.whole(0, HOUR);
    this.#until = this.#since + random.whole(...STAYS.RUNNING);
    this.#nextPlanCheck = this.#since;
    this.follow(now);
  }

  /** Works on up to a moment. Gives the state before, if that has changed. */
  follow(now: number): MachineState | undefined {
    const before = this.#state;
    while (this.#until <= now) this.#change();
    for (; this.#nextPlanCheck <= now; this.#nextPlanCheck += PLAN_INTERVAL) this.#checkPlan();
    this.machine.state = this.#state;
    return this.#state === before ? undefined : before;
  }

  #change(): void {
    const [start, time] = [this.#since, this.#until];
    if (this.#state === 'RUNNING') {
      const textValue = this.random.pick(PRODUCTS);
      this.#note({ id: 'products', type: 'PRODUCT', eventTime: start, endTime: time, textValue });
      this.#state = this.random.chance(0.3) ? 'DOWN' : 'IDLE';
    } else {
      this.#state = 'RUNNING';
    }
    this.#since = time;
    this.#until = time + this.random.whole(...STAYS[this.#state]);
    this.#note({ id: 'state', type: 'STATE', eventTime: time, textValue: this.#state });
  }

  /** A machine that runs catches up; one that doesn't falls behind. */
  #checkPlan(): void {
    const step = this.#state === 'RUNNING' ? this.random.between(-4, 2) : this.random.between(2, 12);
    this.#percentBehindPlan = Math.min(Math.max(this.#percentBehindPlan + step, 0), 100);
    const numericValue = Math.round(this.#percentBehindPlan * 10) / 10;
    this.#note({ id: 'behindPlan', type: 'KPI', eventTime: this.#nextPlanCheck, numericValue });
  }

  #note(document: Omit<MetricDocument, 'entityId' | 'lastKnown'>): void {
    this.log.push({ ...document, entityId: this.machine.id, lastKnown: false });
  }
}
