/*
 * Answers requests by looking up a method and a path in a table of routes, which the constructor
 * fills. A handler gets the request and the ids from the path, and what it returns is the answer:
 * a record, a list or a drawing. Handlers work on the plant's own records, so a write changes them
 * in place and later requests see it. Refusals are thrown as RestError, and the writing handlers
 * check their input before they change anything.
 */
import {
  type Comment,
  INCIDENT_STATES,
  PRIORITIES,
  type ProductionPlan,
  TASK_STATES,
  type User,
} from '../www/services/records';
import { MACHINE_KINDS, ORGANIZATIONS } from './catalogue';
import { drawFloorPlan, drawMachineKind } from './images';
import type { Plant } from './plant';
import { drawTile } from './tiles';
import { summarizeStates } from './workOrders';

export interface RestRequest {
  user: User;
  now: number;
  query: URLSearchParams;
  body: Record<string, unknown>;
}

/** A request that the server refuses, with the status that tells why. */
export class RestError extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

/** A drawing, sent as it is. */
export class Svg {
  constructor(readonly markup: string) {}
}

/**
 * The ids come in the order of the "*" segments in the route's path.
 */
type Handler = (request: RestRequest, ...ids: string[]) => unknown;

interface Route {
  method: string;
  /** Segments of the path; "*" stands for an id that the handler gets. */
  path: string[];
  handle: Handler;
}

/** The REST interface over the plant's data. Its writes change the plant. */
export class RestService {
  readonly #routes: Route[] = [];

  constructor(private readonly plant: Plant) {
    this.#on('GET', 'users/current', ({ user }) => user);
    this.#on('GET', 'iotApps/current', () => ({
      id: 'production-monitoring',
      name: 'Production monitoring',
    }));
    this.#on('GET', 'organizations', () => ({ items: ORGANIZATIONS }));
    this.#on('GET', 'assetTypes', () => ({
      items: MACHINE_KINDS.map(({ id, name }) => ({ id, name, image: `/assetTypes/${id}/image` })),
    }));
    this.#on('GET', 'assetTypes/*/image', (_, id) => new Svg(drawMachineKind(find(MACHINE_KINDS, id).name)));
    this.#on('GET', 'machines/*', (_, id) => find(plant.machines, id));
    this.#on('GET', 'factories/*', (_, id) => find(plant.factories, id));
    this.#on('GET', 'factories/*/floorPlans/*', (_, id, name) => this.#drawFloorPlan(id, name));
    this.#on('GET', 'tiles/*/*/*', (_, ...place) => {
      // Segments of a path are texts, whereas the drawing takes numbers.
      const [zoom, x, y] = place.map(Number);
      return new Svg(drawTile(zoom, x, y));
    });
    this.#on('GET', 'dataSets/*/attributes', (_, typeId) => ({ items: plant.getSensorAttributes(typeId) }));

    this.#on('GET', 'incidents/*/count', (_, id) => ({ count: this.#countOccurrences(id) }));
    this.#on('PATCH', 'incidents/*', (request, id) => {
      const incident = find(plant.incidents, id);
      // The words are checked while the arguments are evaluated, so a wrong priority leaves the
      // state unchanged too. The modification marks come from the request's user and time, not
      // from its body.
      return Object.assign(
        incident,
        readWords(request.body, { state: INCIDENT_STATES, priority: PRIORITIES }),
        modifiedBy(request),
      );
    });
    this.#on('POST', 'incidents/*/comments', (request, id) => {
      const incident = find(plant.incidents, id);
      // The newest comment comes first. A body without a text throws before the list is touched.
      incident.comments.unshift(makeComment(request));
      return Object.assign(incident, modifiedBy(request));
    });

    this.#on('GET', 'workOrders', ({ query }) => this.#listWorkOrders(query));
    this.#on('PATCH', 'workOrders/*/routingTasks/*', ({ user, now, body }, id, taskId) => {
      const { order, task } = this.#findTask(id, taskId, user);
      // The task is named twice, in the path and in the body, and both must agree even if the body
      // changes nothing else.
      if (body.task !== task.task) throw new RestError(400, 'The body must name the routing task');
      Object.assign(task, readWords(body, { state: TASK_STATES }));
      // The order's status is derived from the states of its tasks, so the task must have its new
      // state before this line.
      Object.assign(order, { status: summarizeStates(order.routingTasks), lastModifiedTime: now });
      return task;
    });
    this.#on('POST', 'workOrders/*/routingTasks/*/comments', (request, id, taskId) => {
      // The text is checked first, so an empty comment gets a 400 even where the task doesn't
      // exist or belongs to others.
      const comment = makeComment(request);
      this.#findTask(id, taskId, request.user).task.comments.unshift(comment);
      return comment;
    });
    // A parameter that is absent doesn't restrict the list; one that is present must equal the
    // plan's value exactly, and several must all fit.
    this.#on('GET', 'productionPlans', ({ query }) => ({
      items: plant.productionPlans.filter((plan) =>
        (['workOrderNumber', 'routingTask', 'operator'] as const).every(
          (name) => !query.has(name) || query.get(name) === plan[name],
        ),
      ),
    }));
    this.#on('POST', 'productionPlans/*/quantities', ({ user, body }, id) => {
      const plan = find(plant.productionPlans, id);
      // Only the operator of a plan may report quantities for it.
      if (plan.operator !== user.userName) throw new RestError(403, 'This is the plan of somebody else');
      return addQuantities(plan, body);
    });
  }

  /**
   * The path is matched before the method, to tell an unknown place from a wrong method: POST to
   * "organizations" gives 405, GET of "nowhere" gives 404.
   */
  handle(method: string, path: string[], request: RestRequest): unknown {
    const served = this.#routes.filter((route) => fits(route.path, path));
    if (served.length === 0) throw new RestError(404, `There is nothing at ${path.join('/')}`);
    const route = served.find((candidate) => candidate.method === method);
    if (!route) throw new RestError(405, `${method} is not possible here`);
    // Picks the segments that stand where the route has a "*": "workOrders/7/routingTasks/A" gives
    // the handler "7" and "A".
    return route.handle(request, ...path.filter((_, i) => route.path[i] === '*'));
  }

  #on(method: string, path: string, handle: Handler): void {
    this.#routes.push({ method, path: path.split('/'), handle });
  }

  #drawFloorPlan(factoryId: string, name: string): Svg {
    const plan = find(this.plant.factories, factoryId).floorPlans.find(
      (candidate) => candidate.name === name,
    );
    if (!plan) throw new RestError(404, `There is no floor plan "${name}"`);
    return new Svg(drawFloorPlan(plan));
  }

  /** How often the incident's rule has found the same machine or factory. */
  #countOccurrences(id: string): number {
    const incident = find(this.plant.incidents, id);
    // The first affected object counts as the place. Incidents without one share the place
    // undefined and so are counted together.
    const getPlace = ({ contextInformation }: typeof incident) => contextInformation.affectedObjects[0]?.id;
    // The incident itself is among those counted, so the result is at least 1.
    return this.plant.incidents.filter(
      (other) => other.rule === incident.rule && getPlace(other) === getPlace(incident),
    ).length;
  }

  #listWorkOrders(query: URLSearchParams) {
    const text = query.get('text')?.toLowerCase() ?? '';
    const offset = Number(query.get('offset') ?? 0);
    // Filtering makes a new array, so sorting it leaves the plant's own order alone. An empty text
    // is contained in any name and finds all orders.
    const found = this.plant.workOrders
      .filter(({ name }) => name.toLowerCase().includes(text))
      .sort((a, b) => b.lastModifiedTime - a.lastModifiedTime);
    // The total is that of all orders found, so that a caller can page: with 25 found, offset 20
    // and limit 10 give 5 items and a total of 25. Without a limit, the list runs to its end.
    return {
      items: found.slice(offset, offset + Number(query.get('limit') ?? found.length)),
      total: found.length,
    };
  }

  /** Refuses users who don't work on the task. */
  #findTask(workOrderId: string, taskId: string, { userName }: User) {
    const order = find(this.plant.workOrders, workOrderId);
    const task = order.routingTasks.find((candidate) => candidate.task === taskId);
    if (!task) throw new RestError(404, `There is no routing task "${taskId}"`);
    // A task without a list of operators refuses everybody.
    if (!task.operators?.includes(userName)) throw new RestError(403, 'You do not work on this task');
    return { order, task };
  }
}

/**
 * A "*" stands for exactly one segment, as the lengths must be equal.
 */
function fits(pattern: string[], path: string[]): boolean {
  return pattern.length === path.length && pattern.every((part, i) => part === '*' || part === path[i]);
}

/**
 * Gives the record itself, not a copy, which is what lets handlers change the plant through it. An
 * unknown id ends the request with a 404.
 */
function find<T extends { id: string }>(records: T[], id: string): T {
  const record = records.find((candidate) => candidate.id === id);
  if (!record) throw new RestError(404, `There is no "${id}"`);
  return record;
}

/** The members of a body that may change, each of which must be one of the given words. */
function readWords(
  body: Record<string, unknown>,
  words: Record<string, readonly string[]>,
): Record<string, unknown> {
  // Other members of the body are dropped without an error, so a request can't overwrite an id,
  // for example. If none of the names is there, the result is empty and changes nothing.
  const names = Object.keys(words).filter((name) => Object.hasOwn(body, name));
  for (const name of names) {
    if (!words[name].includes(body[name] as string))
      throw new RestError(400, `There is no ${name} "${body[name]}"`);
  }
  return Object.fromEntries(names.map((name) => [name, body[name]]));
}

function modifiedBy({ user, now }: RestRequest) {
  return { lastModifiedBy: user.userName, lastModifiedTime: now };
}

function makeComment({ user, now, body }: RestRequest): Comment {
  if (typeof body.text !== 'string' || body.text === '') throw new RestError(400, 'A comment needs a text');
  return { text: body.text, createdBy: user.userName, createdTime: now };
}

/** The quantities of a report are added to the plan's totals. */
function addQuantities(plan: ProductionPlan, report: Record<string, unknown>): ProductionPlan {
  // All three totals are worked out before the plan is assigned, so a bad scrap quantity doesn't
  // leave the actual quantity already raised.
  const totals = (['actualQuantity', 'rejectQuantity', 'scrapQuantity'] as const).map((name) => {
    const added = Number(report[name] ?? 0);
    // Written as a negation to catch NaN as well, which a test for less than 0 would let through.
    // A missing quantity counts as 0: with 40 made so far, a report of 5 gives 45 and leaves the
    // other totals as they are.
    if (!(added >= 0)) throw new RestError(400, `${name} must be a number from 0 up`);
    return [name, plan[name] + added];
  });
  return Object.assign(plan, Object.fromEntries(totals));
}
