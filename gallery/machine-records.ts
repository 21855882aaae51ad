/*
 * Extends the plain rows of makeMachines with work data computed from the row index alone, without
 * random numbers.
 */
import { makeMachines } from './machines';

/** A machine as planners see it. */
export interface MachineRecord {
  id: number;
  name: string;
  place: string;
  state: string;
  order: string;
  pieces: number;
  rejects: number;
  temperature: number;
  service: string;
}

/**
 * Running is listed three times to make it frequent: (i * 7) % 6 steps through all six entries in
 * turn, so three of six rows run.
 */
export const STATES = ['Running', 'Running', 'Running', 'Setting up', 'Waiting for material', 'Down'];
const ORDERS = [
  'Getriebegehäuse, Vorserie',
  'Kurbelwellenlagerdeckel für Sechszylindermotoren',
  'Bremsscheibe 320',
  'Kühlmittelausgleichsbehälterhalterung',
];

/** Numbers that look like measured ones, and are the same each time. */
export function makeMachineRecords(count: number): MachineRecord[] {
  // Row 1, for example, gets 3919 pieces, 8 rejects and a temperature of 33.7.
  return makeMachines(count).map((machine, i) => ({
    ...machine,
    state: STATES[(i * 7) % STATES.length],
    order: ORDERS[(i * 5) % ORDERS.length],
    pieces: (i * 7919) % 4000,
    rejects: (i * 31) % 23,
    temperature: 20 + ((i * 137) % 600) / 10,
    service: new Date(Date.UTC(2027, 0, 1 + ((i * 13) % 90))).toISOString().slice(0, 10),
  }));
}
