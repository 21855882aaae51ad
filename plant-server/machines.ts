/*
 * Makes the factories from the sites, the machines in them and their maintenance schedules.
 * Factories come first, because a machine takes its factory and hall from them, and schedules
 * last, because they refer to machines by id. Times are offsets from the given now, and the rest
 * comes from the seeded random source or the machine's number.
 */
import type { Factory, Machine } from '../www/services/records';
import { MACHINE_KINDS, SITES } from './catalogue';
import type { Random } from './random';
import { DAY, HOUR } from './time';

/**
 * Every hall has this size. On the floor, lat runs along the height and lng along the width, so
 * with the margin machines stand at 100 to 700 and 100 to 1100.
 */
const FLOOR_SIZE = { width: 1200, height: 800 };
/** Free space along the walls, in units of the floor plans. */
const MARGIN = 100;

export interface MaintenanceSchedule {
  /** The id of the machine that it is for. */
  parent: string;
  startTime: number;
  endTime: number;
}

export function makeFactories(): Factory[] {
  // Lays the halls out in two columns: three halls get row and column 0/0, 0/1 and 1/0.
  return SITES.map(({ id, name, halls }) => ({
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
}

/** They all run at first. */
export function makeMachine(number: number, factories: Factory[], random: Random, now: number): Machine {
  const factory = factories[number % factories.length];
  const kind = random.pick(MACHINE_KINDS);
  // Also the lower bound for the last change, which can't come before the registration.
  const registered = now - random.whole(200 * DAY, 900 * DAY);
  const { name, row, col } = random.pick(factory.floorPlans);
  return {
    id: `machine-${number}`,
    name: `${kind.name.toUpperCase().replace(/\W+/g, '-')}-${number}`,
    displayName: random.chance(0.8) ? `${kind.name} ${number}` : undefined,
    description: kind.description,
    factory: factory.id,
    state: 'RUNNING',
    type: kind.name,
    typeId: kind.id,
    registeredBy: 'ada',
    registrationTime: registered,
    lastModifiedBy: random.pick(['ada', 'marco', 'tomas']),
    lastModifiedTime: random.whole(registered, now),
    geoLocation: makeLocation(number, factory.id, random),
    floorLocation: {
      name,
      lat: random.whole(MARGIN, FLOOR_SIZE.height - MARGIN),
      lng: random.whole(MARGIN, FLOOR_SIZE.width - MARGIN),
      row,
      col,
    },
  };
}

/** Some locations come as texts, and a few were never entered. */
function makeLocation(number: number, factoryId: string, random: Random): Machine['geoLocation'] {
  const site = SITES.find(({ id }) => id === factoryId) ?? SITES[0];
  // Both offsets are drawn before the check for a missing location, so each machine uses up the
  // same draws here and the ones after it don't shift.
  const lat = site.lat + random.between(-0.0035, 0.0035);
  const lon = site.lon + random.between(-0.005, 0.005);
  // Comes before the test for texts, so 65, a multiple of both 13 and 5, has no location.
  if (number % 13 === 0) return undefined;
  return number % 5 === 0 ? `${lat},${lon}` : { lat, lon };
}

/** About every other machine is due for maintenance. */
export function makeSchedules(machines: Machine[], random: Random, now: number): MaintenanceSchedule[] {
  return machines
    .filter(() => random.chance(0.5))
    .map(({ id }) => {
      // Starts up to three days ago are possible, so some maintenance is already over.
      const startTime = now + random.whole(-3 * DAY, 20 * DAY);
      return { parent: id, startTime, endTime: startTime + random.whole(2, 8) * HOUR };
    });
}
