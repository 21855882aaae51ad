/*
 * Exposes the zone list as a function that needs no `this`.
 */
import { AvailableTimeZones } from './zqavailabletimezones';

export type { TimeZoneChoice } from './zqavailabletimezones';

export const { getAvailableTimeZones } = AvailableTimeZones;
