/*
 * Makes random sample work orders, each with tasks and the production plans of the people who work
 * on them. Plans point back to their order and task by id, so these ids must stay in step. An
 * order's status isn't drawn but follows from the states of its tasks.
 */
import { type ProductionPlan, type RoutingTask, TASK_STATES, type WorkOrder } from '../www/services/records';
import { PRODUCTS, SITES, TASK_NAMES } from './catalogue';
import { makeComments } from './incidents';
import type { Random } from './random';
import { DAY } from './time';

export interface PlannedOrder {
  order: WorkOrder;
  /** One for each task that somebody works on. */
  plans: ProductionPlan[];
}

export function makeWorkOrder(number: number, random: Random, now: number): PlannedOrder {
  const id = `work-order-${number}`;
  const product = random.pick(PRODUCTS);
  // Takes the first few task names, in their order. About 70% of tasks have olga, and 30% of those
  // tomas as well.
  const routingTasks = TASK_NAMES.slice(0, random.whole(2, TASK_NAMES.length)).map(
    (taskName, i): RoutingTask => ({
      id: `${number}-${i + 1}`,
      task: `${id}-task-${i + 1}`,
      taskName,
      state: random.pick(TASK_STATES),
      operators: random.chance(0.7) ? ['olga', ...(random.chance(0.3) ? ['tomas'] : [])] : undefined,
      comments: makeComments(random, now - 5 * DAY, now),
    }),
  );
  // A task with two operators gives two plans, one without any gives none.
  const plans = routingTasks.flatMap(({ task, operators = [] }) =>
    operators.map((operator) => makePlan({ workOrderNumber: id, task, product, operator }, random, now)),
  );
  const order = {
    id,
    name: `${4700 + number} ${product}`,
    status: summarizeStates(routingTasks),
    lastModifiedTime: now - random.whole(0, 10 * DAY),
    routingTasks,
  };
  return { order, plans };
}

function makePlan(
  what: { workOrderNumber: string; task: string; product: string; operator: string },
  random: Random,
  now: number,
): ProductionPlan {
  const { workOrderNumber, task, product, operator } = what;
  const expectedQuantity = random.whole(4, 60) * 10;
  // A plan lasts three days, so one that began four days ago is already over.
  const startTime = now + random.whole(-4 * DAY, DAY);
  // Plans that start later have nothing made, rejected or scrapped yet.
  const hasStarted = startTime < now;
  return {
    id: `${task}-plan-${operator}`,
    startTime,
    endTime: startTime + 3 * DAY,
    product,
    factory: random.pick(SITES).id,
    routingTask: task,
    operator,
    workOrderNumber,
    expectedQuantity,
    actualQuantity: hasStarted ? random.whole(0, expectedQuantity) : 0,
    rejectQuantity: hasStarted ? random.whole(0, 6) : 0,
    scrapQuantity: hasStarted ? random.whole(0, 3) : 0,
  };
}

/** The status of a work order: the state that all its tasks share, or that of work under way. */
export function summarizeStates(tasks: RoutingTask[]): string {
  const states = new Set(tasks.map(({ state }) => state));
  if (states.size === 1) return tasks[0].state;
  // Mixed states: completed and on hold give `ON_HOLD`, but one task in progress outweighs that.
  // An empty list gives `IN_PROGRESS`.
  return states.has('ON_HOLD') && !states.has('IN_PROGRESS') ? 'ON_HOLD' : 'IN_PROGRESS';
}
