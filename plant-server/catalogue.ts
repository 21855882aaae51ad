/** What the sample plant is made of. Everything else is chosen from this by the seed. */

export interface SensorKind {
  /**
   * Becomes the id of the metric documents and the referenceId of the sensor attributes. Several
   * machine kinds use the same one, such as "temperature", so a reading is told apart only
   * together with its machine's id.
   */
  id: string;
  name: string;
  /** The value at rest, how far it swings over a day, and how much it scatters. */
  level: number;
  /**
   * Amplitude of a daily sine wave: the value moves from level - swing to level + swing.
   * SensorHistory also adds three times this amount while a fault lasts, so a swing of 0 would
   * hide faults.
   */
  swing: number;
  /**
   * The furthest that chance moves a single reading, up or down. Keep it under half the swing, or
   * readings during a fault can overlap the normal ones.
   */
  scatter: number;
}

/**
 * A machine copies the id of its kind into typeId, and the sensors are looked up again by that id.
 * An id that isn't in MACHINE_KINDS yields no sensors rather than an error.
 */
export interface MachineKind {
  id: string;
  name: string;
  description: string;
  /**
   * Readings and sensor attributes come in this order.
   */
  sensors: SensorKind[];
}

/**
 * One object that several kinds share, so a change to it in place would reach all of them. Without
 * a fault its readings stay between 42 - 9 - 2 = 31 and 42 + 9 + 2 = 53.
 */
const POWER: SensorKind = { id: 'power', name: 'Power (kW)', level: 42, swing: 9, scatter: 2 };
const VIBRATION: SensorKind = {
  id: 'vibration',
  name: 'Vibration (mm/s)',
  level: 2.4,
  swing: 0.5,
  scatter: 0.2,
};

/**
 * Only the level differs between kinds. At level 184 the readings stay between 184 - 6.8 = 177.2
 * and 184 + 6.8 = 190.8, and a fault adds 18.
 */
function temperature(level: number): SensorKind {
  return { id: 'temperature', name: 'Temperature (°C)', level, swing: 6, scatter: 0.8 };
}

/**
 * Machines draw their kind from this list with the seeded random numbers, so adding, removing or
 * reordering entries can change the plant that a seed gives. Separate the words of a name by
 * single spaces, since drawMachineKind takes the first letter of each part between spaces.
 */
export const MACHINE_KINDS: MachineKind[] = [
  {
    id: 'type-mill',
    name: 'Milling centre',
    description: 'Five-axis milling of housings and brackets',
    sensors: [temperature(58), VIBRATION, POWER],
  },
  {
    id: 'type-press',
    name: 'Press',
    description: 'Deep-draws sheet metal into covers',
    sensors: [
      { id: 'pressure', name: 'Pressure (bar)', level: 212, swing: 14, scatter: 3 },
      VIBRATION,
      POWER,
    ],
  },
  {
    id: 'type-oven',
    name: 'Curing oven',
    description: 'Cures the paint of finished parts',
    sensors: [
      temperature(184),
      { id: 'humidity', name: 'Humidity (%)', level: 12, swing: 3, scatter: 0.5 },
      POWER,
    ],
  },
  {
    id: 'type-robot',
    name: 'Assembly robot',
    description: 'Joins housings, covers and drives',
    sensors: [
      { id: 'cycleTime', name: 'Cycle time (s)', level: 31, swing: 2, scatter: 1 },
      temperature(41),
      POWER,
    ],
  },
  {
    id: 'type-conveyor',
    name: 'Conveyor',
    description: 'Carries parts between the halls',
    sensors: [{ id: 'speed', name: 'Speed (m/min)', level: 18, swing: 2, scatter: 0.4 }, VIBRATION],
  },
];

export interface Site {
  id: string;
  name: string;
  lat: number;
  lon: number;
  /**
   * Each becomes a floor plan whose image path contains this name, so the names must differ within
   * a site.
   */
  halls: string[];
}

/**
 * Machines are dealt out by number modulo the count of sites: with two, even numbers go to the
 * first and odd ones to the second. The list must not be empty, and its first entry also serves as
 * the fallback for locations.
 */
export const SITES: Site[] = [
  {
    id: 'factory-north',
    name: 'Northquay Works',
    lat: 53.5331,
    lon: 9.9312,
    halls: ['Machining', 'Assembly'],
  },
  {
    id: 'factory-south',
    name: 'Southgate Works',
    lat: 48.1994,
    lon: 11.6102,
    halls: ['Press shop', 'Paint shop', 'Packing'],
  },
];

export const ORGANIZATIONS = [
  { id: 'org-drives', name: 'Drives' },
  { id: 'org-housings', name: 'Housings' },
  { id: 'org-logistics', name: 'Logistics' },
  { id: 'org-maintenance', name: 'Maintenance' },
  { id: 'org-quality', name: 'Quality' },
];

/** One user for each role, and one without any. */
export const USERS = [
  { userName: 'ada', userRoles: ['IoTAdministrator'] },
  { userName: 'marco', userRoles: ['IoTFactoryManager'] },
  { userName: 'olga', userRoles: ['IoTMachineOperator'] },
  { userName: 'tomas', userRoles: ['IoTTechnician'] },
  { userName: 'vera', userRoles: [] as string[] },
];

export interface IncidentKind {
  /**
   * Also works as a key: the plant finds the incident to resolve by comparing this with the rule
   * of MACHINE_DOWN, so no other kind may use that text.
   */
  rule: string;
  type: string;
  /** "{place}" stands for the names of what is affected. */
  summary: string;
  /**
   * An empty list is left out of the incident. Any other is handed over as it is, so incidents of
   * one kind share the array: replace it there instead of changing it in place.
   */
  tags: string[];
  /**
   * With "nothing" there are no names, so the summary must do without "{place}". "two machines"
   * falls back to one where the factory has no second machine.
   */
  affects: 'machine' | 'two machines' | 'factory' | 'nothing';
}

/**
 * Has its own name because the plant passes it on when a machine goes down. It must keep affecting
 * a machine: to resolve the incident, the plant reads machineId from the first affected object.
 */
export const MACHINE_DOWN: IncidentKind = {
  rule: 'Machine down',
  type: 'OUTAGE',
  summary: '{place} has stopped',
  tags: ['downtime'],
  affects: 'machine',
};

/**
 * Incidents without a given kind pick from here. Use "{place}" at most once in a summary, since
 * only the first one is replaced.
 */
export const INCIDENT_KINDS: IncidentKind[] = [
  MACHINE_DOWN,
  {
    rule: 'Temperature too high',
    type: 'MAINTENANCE',
    summary: '{place} runs hot',
    tags: ['temperature'],
    affects: 'machine',
  },
  {
    rule: 'Vibration out of range',
    type: 'MAINTENANCE',
    summary: '{place} vibrates more than usual',
    tags: ['vibration', 'bearing'],
    affects: 'machine',
  },
  {
    rule: 'Scrap above limit',
    type: 'QUALITY',
    summary: 'Too much scrap at {place}',
    tags: ['scrap'],
    affects: 'machine',
  },
  {
    rule: 'Behind plan',
    type: 'PRODUCTION',
    summary: '{place} is behind its plan',
    tags: ['plan'],
    affects: 'machine',
  },
  {
    rule: 'Guard opened',
    type: 'SAFETY',
    summary: 'A guard of {place} was opened while it ran',
    tags: [],
    affects: 'machine',
  },
  {
    rule: 'Parts are jammed',
    type: 'PRODUCTION',
    summary: 'Parts are jammed between {place}',
    tags: ['handover'],
    affects: 'two machines',
  },
  {
    rule: 'Air pressure low',
    type: 'OUTAGE',
    summary: 'Compressed air is low at {place}',
    tags: ['air'],
    affects: 'factory',
  },
  {
    rule: 'No shift plan',
    type: 'PRODUCTION',
    summary: 'The plan for the next shift is missing',
    tags: [],
    affects: 'nothing',
  },
];

export const REMARKS = [
  'Checked on site, will keep an eye on it.',
  'Spare part is ordered.',
  'Cleaned the filter, values are back to normal.',
  'Same as last week. We should look at the bearing.',
  'Handed over to the late shift.',
  'Operator confirms.',
];

export const PRODUCTS = ['Drive unit D40', 'Housing H12', 'Cover C7', 'Gear set G3', 'Bracket B21'];
export const TASK_NAMES = [
  'Mill housing',
  'Draw cover',
  'Paint and cure',
  'Assemble drive',
  'Test run',
  'Pack and label',
];
