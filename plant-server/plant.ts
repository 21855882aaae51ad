import type {
  DataSetAttribute,
  Factory,
  Incident,
  Machine,
  ProductionPlan,
  WorkOrder,
} from '../www/services/records';
import { MACHINE_DOWN, MACHINE_KINDS } from './catalogue';
import { IncidentSource } from './incidents';
import { type MaintenanceSchedule, makeFactories, makeMachine, makeSchedules } from './machines';
import type { MetricDocument } from './metrics';
import { MachineWork } from './production';
import { Random } from './random';
import { SensorReadings } from './readings';
import { MINUTE } from './time';
import { makeWorkOrder, summarizeStates } from './workOrders';

function times<T>(count: number, make: (number: number) => T): T[] {
  return Array.from({ length: count }, (_, i) => make(i + 1));
}

/**
 * The sample plant: the same for the same seed, with times relative to the moment it was made. It lives on as long as
 * somebody asks it to, and the server's writes change it in place.
 */
export class Plant {
  readonly #random: Random;
  readonly factories: Factory[] = makeFactories();
  readonly machines: Machine[];
  readonly incidents: Incident[];
  readonly workOrders: WorkOrder[];
  readonly productionPlans: ProductionPlan[];
  readonly maintenanceSchedules: MaintenanceSchedule[];
  readonly #incidentSource: IncidentSource;
  readonly #readings: SensorReadings;
  readonly #work: MachineWork[];
  /** What the machines have noted down. */
  readonly #log: MetricDocument[] = [];
  #now: number;

  constructor(seed: number, now: number) {
    const random = new Random(seed);
    this.#random = random;
    this.#now = now;
    this.machines = times(40, (number) => makeMachine(number, this.factories, random, now));
    this.maintenanceSchedules = makeSchedules(this.machines, random, now);
    this.#incidentSource = new IncidentSource(this.factories, this.machines, random);
    this.incidents = times(300, () => this.#incidentSource.remember(now));
    const planned = times(24, (number) => makeWorkOrder(number, random, now));
    this.workOrders = planned.map(({ order }) => order);
    this.productionPlans = planned.flatMap(({ plans }) => plans);
    this.#work = this.machines.map((machine) => new MachineWork(machine, random, this.#log, now));
    this.#readings = new SensorReadings(this.machines, random, now);
  }

  /** Everything that was measured and noted down until now. */
  get metrics(): MetricDocument[] {
    return [...this.#readings.documents, ...this.#log];
  }

  /** Lets the sensors measure up to a moment, while all else stands still. */
  measure(until: number): void {
    this.#readings.follow(until);
  }

  /** Lets the plant live on up to a moment. */
  live(until: number): void {
    this.measure(until);
    while (this.#now + MINUTE <= until) {
      this.#now += MINUTE;
      for (const work of this.#work) this.#followMachine(work);
      if (this.#random.chance(0.15)) this.incidents.push(this.#incidentSource.find(this.#now));
      if (this.#random.chance(0.2)) this.#moveWorkOrderOn();
    }
  }

  getSensorAttributes(typeId: string): DataSetAttribute[] {
    const kind = MACHINE_KINDS.find(({ id }) => id === typeId);
    const sensors = (kind?.sensors ?? []).map(({ id, name }) => ({
      layoutType: 'SENSOR_ATTRIBUTES',
      name,
      referenceId: id,
    }));
    return [
      { layoutType: 'GENERAL_ATTRIBUTES', name: 'Serial number', referenceId: 'serialNumber' },
      ...sensors,
    ];
  }

  /** A machine that fails makes an incident, which is resolved when it runs again. */
  #followMachine(work: MachineWork): void {
    const before = work.follow(this.#now);
    const { machine } = work;
    if (machine.state === 'DOWN' && before) {
      this.incidents.push(this.#incidentSource.find(this.#now, MACHINE_DOWN, machine));
    } else if (before === 'DOWN') {
      const incident = this.incidents.findLast(
        ({ rule, state, contextInformation: { affectedObjects } }) =>
          rule === MACHINE_DOWN.rule && state === 'NEW' && affectedObjects[0].machineId === machine.id,
      );
      if (incident)
        Object.assign(incident, {
          state: 'RESOLVED',
          lastModifiedBy: 'rules',
          lastModifiedTime: this.#now,
        });
    }
  }

  /** Tasks without an operator are done by machines; the others wait for what their operators report. */
  #moveWorkOrderOn(): void {
    const order = this.#random.pick(this.workOrders);
    const task = order.routingTasks.find(({ operators, state }) => !operators && state !== 'COMPLETED');
    if (!task) return;
    task.state = task.state === 'IN_PROGRESS' ? 'COMPLETED' : 'IN_PROGRESS';
    order.status = summarizeStates(order.routingTasks);
    order.lastModifiedTime = this.#now;
  }
}
