import type {
  Comment,
  DataSetAttribute,
  Factory,
  Incident,
  Machine,
  ProductionPlan,
  RoutingTask,
  WorkOrder,
} from '../www/services/records';
import {
  INCIDENT_KINDS,
  INCIDENT_STATES,
  MACHINE_KINDS,
  MACHINE_STATES,
  PRIORITIES,
  PRODUCTS,
  REMARKS,
  SITES,
  TASK_NAMES,
  TASK_STATES,
  USERS,
} from './catalogue';
import { type MetricDocument, SensorHistory } from './history';
import { Random } from './random';
import { DAY, HOUR } from './time';

const FLOOR_SIZE = { width: 1200, height: 800 };

export interface MaintenanceSchedule {
  /** The id of the machine that it is for. */
  parent: string;
  startTime: number;
  endTime: number;
}

/**
 * The sample plant: the same for the same seed, with times relative to the moment it was made. The server's
 * writes change it in place.
 */
export class Plant {
  readonly #random: Random;
  readonly factories: Factory[];
  readonly machines: Machine[] = [];
  readonly incidents: Incident[] = [];
  readonly workOrders: WorkOrder[] = [];
  readonly productionPlans: ProductionPlan[] = [];
  readonly maintenanceSchedules: MaintenanceSchedule[] = [];
  readonly #history: SensorHistory;

  constructor(
    seed: number,
    private readonly now: number,
  ) {
    this.#random = new Random(seed);
    this.factories = SITES.map(({ id, name, halls }) => ({
      id,
      name,
      floorPlans: halls.map((hall, i) => ({
        name: hall,
        row: Math.floor(i / 2),
        col: i % 2,
        ...FLOOR_SIZE,
        image: `/factories/${id}/floorPlans/${encodeURIComponent(hall)}`,
      })),
    }));
    for (let i = 1; i <= 40; i++) this.machines.push(this.#makeMachine(i));
    for (let i = 1; i <= 300; i++) this.incidents.push(this.#makeIncident(i));
    for (let i = 1; i <= 24; i++) this.#addWorkOrder(i);
    this.#history = new SensorHistory(this.machines, this.#random, now);
  }

  /** The sensors' readings and what was found in them, up to the given moment. */
  getMetrics(until: number): MetricDocument[] {
    return this.#history.getDocuments(until);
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

  #makeMachine(number: number): Machine {
    const random = this.#random;
    const site = SITES[number % SITES.length];
    const kind = random.pick(MACHINE_KINDS);
    const id = `machine-${number}`;
    const registered = this.now - random.whole(200 * DAY, 900 * DAY);
    if (random.chance(0.5)) {
      const startTime = this.now + random.whole(-3 * DAY, 20 * DAY);
      this.maintenanceSchedules.push({
        parent: id,
        startTime,
        endTime: startTime + random.whole(2, 8) * HOUR,
      });
    }
    return {
      id,
      name: `${kind.name.toUpperCase().replace(/\W+/g, '-')}-${number}`,
      displayName: random.chance(0.8) ? `${kind.name} ${number}` : undefined,
      description: kind.description,
      factory: site.id,
      state: random.pick(MACHINE_STATES),
      type: kind.name,
      typeId: kind.id,
      registeredBy: 'ada',
      registrationTime: registered,
      lastModifiedBy: random.pick(['ada', 'marco', 'tomas']),
      lastModifiedTime: random.whole(registered, this.now),
      geoLocation: {
        lat: site.lat + random.between(-0.004, 0.004),
        lon: site.lon + random.between(-0.006, 0.006),
      },
      floorLocation: {
        name: random.pick(site.halls),
        x: random.whole(100, FLOOR_SIZE.width - 100),
        y: random.whole(100, FLOOR_SIZE.height - 100),
      },
    };
  }

  #makeIncident(number: number): Incident {
    const random = this.#random;
    const machine = random.pick(this.machines);
    const kind = random.pick(INCIDENT_KINDS);
    // Most of them are recent.
    const incidentTime = this.now - Math.floor(random.next() ** 2 * 45 * DAY);
    const lastModifiedTime = random.whole(incidentTime, this.now);
    return {
      id: `incident-${number}`,
      // A few come without a text, as they do from rules that nobody has described.
      summary: random.chance(0.02)
        ? ''
        : kind.summary.replace('{machine}', machine.displayName ?? machine.name),
      type: kind.type,
      state: random.pick(INCIDENT_STATES),
      priority: random.pick(PRIORITIES),
      rule: kind.rule,
      incidentTime,
      tags: kind.tags.length > 0 ? kind.tags : undefined,
      contextInformation: {
        affectedObjects: [{ id: machine.id, factoryId: machine.factory, machineId: machine.id }],
      },
      comments: this.#makeComments(incidentTime),
      createdBy: 'rules',
      createdTime: incidentTime,
      lastModifiedBy: random.pick(USERS).userName,
      lastModifiedTime,
    };
  }

  #makeComments(since: number): Comment[] {
    const random = this.#random;
    const times = Array.from({ length: random.whole(0, 3) }, () => random.whole(since, this.now));
    return times
      .sort((a, b) => b - a)
      .map((createdTime) => ({
        text: random.pick(REMARKS),
        createdBy: random.pick(USERS).userName,
        createdTime,
      }));
  }

  #addWorkOrder(number: number): void {
    const random = this.#random;
    const id = `work-order-${number}`;
    const product = random.pick(PRODUCTS);
    const routingTasks = TASK_NAMES.slice(0, random.whole(2, TASK_NAMES.length)).map(
      (taskName, i): RoutingTask => {
        const task = `${id}-task-${i + 1}`;
        const operators = random.chance(0.7) ? ['olga', ...(random.chance(0.3) ? ['tomas'] : [])] : undefined;
        if (operators) this.#addProductionPlan(`${task}-plan`, id, task, product, operators[0]);
        return {
          id: `${number}-${i + 1}`,
          task,
          taskName,
          state: random.pick(TASK_STATES),
          operators,
          comments: this.#makeComments(this.now - 5 * DAY),
        };
      },
    );
    this.workOrders.push({
      id,
      name: `${4700 + number} ${product}`,
      status: random.pick(TASK_STATES),
      lastModifiedTime: this.now - random.whole(0, 10 * DAY),
      routingTasks,
    });
  }

  #addProductionPlan(
    id: string,
    workOrderNumber: string,
    routingTask: string,
    product: string,
    operator: string,
  ) {
    const random = this.#random;
    const expectedQuantity = random.whole(4, 60) * 10;
    const startTime = this.now + random.whole(-4 * DAY, DAY);
    const started = startTime < this.now;
    this.productionPlans.push({
      id,
      startTime,
      endTime: startTime + 3 * DAY,
      product,
      factory: random.pick(SITES).id,
      routingTask,
      operator,
      workOrderNumber,
      expectedQuantity,
      actualQuantity: started ? random.whole(0, expectedQuantity) : 0,
      rejectQuantity: started ? random.whole(0, 6) : 0,
      scrapQuantity: started ? random.whole(0, 3) : 0,
    });
  }
}
