/*
 * Turns incident kinds into incidents, naming the machines or the factory they affect. Both find
 * and remember end in the same private method, which fills in the summary and numbers the
 * incident; remember then overwrites the fresh state with a history of comments and changes. The
 * random source is shared with the caller, so each call shifts what later ones draw.
 */
import {
  type AffectedObject,
  type Comment,
  type Factory,
  INCIDENT_STATES,
  type Incident,
  type Machine,
  PRIORITIES,
} from '../www/services/records';
import { INCIDENT_KINDS, type IncidentKind, REMARKS, USERS } from './catalogue';
import type { Random } from './random';
import { DAY } from './time';

/** Makes incidents, past ones and those that happen while the plant runs. */
export class IncidentSource {
  /**
   * Counts past and new incidents alike, which keeps the ids unique within one source.
   */
  #count = 0;

  constructor(
    private readonly factories: Factory[],
    private readonly machines: Machine[],
    private readonly random: Random,
  ) {}

  /** What a rule has just found. */
  find(time: number, kind = this.random.pick(INCIDENT_KINDS), machine = this.random.pick(this.machines)) {
    // The defaults are drawn only for arguments that are left out, so a call with both kind and
    // machine takes no random numbers for them.
    return this.#make(time, kind, machine);
  }

  /** One of the last weeks, most of which are recent, with what people have done about it since. */
  remember(now: number): Incident {
    const { random } = this;
    // Squaring favours recent times: a draw of 0.5 gives 0.25 × 45 = 11.25 days ago, one of 0.1
    // less than half a day.
    const incident = this.find(now - Math.floor(random.next() ** 2 * 45 * DAY));
    return {
      ...incident,
      // A few come without a text, as they do from rules that nobody has described.
      summary: random.chance(0.02) ? '' : incident.summary,
      state: random.pick(INCIDENT_STATES),
      comments: makeComments(random, incident.incidentTime, now),
      lastModifiedBy: random.pick(USERS).userName,
      lastModifiedTime: random.whole(incident.incidentTime, now),
    };
  }

  #make(time: number, { rule, type, summary, tags, affects }: IncidentKind, machine: Machine): Incident {
    const { names, objects } = this.#affect(affects, machine);
    return {
      id: `incident-${++this.#count}`,
      summary: summary.replace('{place}', names.join(' – ')),
      type,
      state: 'NEW',
      priority: this.random.pick(PRIORITIES),
      rule,
      incidentTime: time,
      tags: tags.length > 0 ? tags : undefined,
      contextInformation: { affectedObjects: objects },
      comments: [],
      createdBy: 'rules',
      createdTime: time,
      lastModifiedBy: 'rules',
      lastModifiedTime: time,
    };
  }

  #affect(
    affects: IncidentKind['affects'],
    machine: Machine,
  ): { names: string[]; objects: AffectedObject[] } {
    // Without names, the joined text is empty.
    if (affects === 'nothing') return { names: [], objects: [] };
    if (affects === 'factory') {
      // The cast relies on the machines having been made from these same factories.
      const { id, name } = this.factories.find((factory) => factory.id === machine.factory) as Factory;
      return { names: [name], objects: [{ id, factoryId: id }] };
    }
    // The first other machine of the factory in list order, not the nearest one. If odd numbers
    // share a factory, machine-7 is paired with machine-1, and machine-1 with machine-3.
    const next = this.machines.find(({ id, factory }) => factory === machine.factory && id !== machine.id);
    const affected = affects === 'two machines' && next ? [machine, next] : [machine];
    return {
      names: affected.map(({ name, displayName }) => displayName ?? name),
      objects: affected.map(({ id, factory }) => ({ id, factoryId: factory, machineId: id })),
    };
  }
}

/** Up to three, newest first. */
export function makeComments(random: Random, since: number, now: number): Comment[] {
  // The times are drawn and sorted before texts and authors are picked. None lies before the
  // incident or after now.
  return Array.from({ length: random.whole(0, 3) }, () => random.whole(since, now))
    .sort((a, b) => b - a)
    .map((createdTime) => ({
      text: random.pick(REMARKS),
      createdBy: random.pick(USERS).userName,
      createdTime,
    }));
}
