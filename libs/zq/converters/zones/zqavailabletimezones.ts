import type { DatesNode, LocaleElements, MetazonePeriod, MetazonePeriods, ZoneTree } from '../locale-bundle';
import { LocaleData } from '../zqlocaledata';
import { KesTimeZone } from './zqkestimezone';
import './zqtimezonedata';

export interface TimeZoneChoice {
  /** The name in the IANA time-zone data, such as "Europe/Rome". */
  id: string;
  /** Such as "(UTC+01:00) Rome - Central European Time". */
  displayName: string;
}

/** Year, month from 1, day, hours, minutes and seconds. */
type DateParts = [number, number, number, number, number, number];

const DEFAULT_TAG = 'en-US';

function findInTree<T>(tree: ZoneTree<T>, zoneName: string): T | undefined {
  let node: ZoneTree<T> | T | undefined = tree;
  for (const part of zoneName.split('/')) node = (node as ZoneTree<T> | undefined)?.[part];
  return node as T | undefined;
}

function listZoneNames(periods: MetazonePeriods, area = ''): string[] {
  return Object.entries(periods).flatMap(([part, node]) =>
    Array.isArray(node) ? area + part : listZoneNames(node, `${area}${part}/`),
  );
}

/** Undefined for a zone that the platform doesn't know: the data may be newer. */
function findStandardOffset(zoneName: string, date: Date): number | undefined {
  try {
    return KesTimeZone.getZone(zoneName).getStandardOffset(date);
  } catch {
    return undefined;
  }
}

function getDateParts(date: Date): DateParts {
  const [year, month, day] = [date.getFullYear(), date.getMonth() + 1, date.getDate()];
  return [year, month, day, date.getHours(), date.getMinutes(), date.getSeconds()];
}

function formatOffset(offset: number): string {
  const minutes = Math.abs(offset);
  const digits = [Math.floor(minutes / 60), minutes % 60].map((part) => String(part).padStart(2, '0'));
  return `UTC${offset < 0 ? '-' : '+'}${digits.join(':')}`;
}

/** The time zones that a user can choose from. */
export const AvailableTimeZones = {
  /** Standard offsets by zone, in minutes east of UTC. Finding them takes a formatter for each zone. */
  _timeZoneDataCache: {} as Record<string, number>,

  /** The zones with their names in the current locale, from west to east. */
  getAvailableTimeZones(): TimeZoneChoice[] {
    const elements = LocaleData.__getBundle();
    const periods = elements.supplemental.metaZones!.metazoneInfo.timezone;
    const offsets = AvailableTimeZones._timeZoneDataCache;
    const now = new Date();
    const idsByName = new Map<string, string>();
    for (const zoneName of listZoneNames(periods)) {
      if (/Etc\/|Ho_Chi_Minh/.test(zoneName)) continue;
      // The data still has the city's former name.
      const id = zoneName === 'Asia/Saigon' ? 'Asia/Ho_Chi_Minh' : zoneName;
      const offset = offsets[id] ?? findStandardOffset(zoneName, now);
      if (offset === undefined) continue;
      offsets[id] = offset;
      const displayName = describeZone(elements, zoneName, offset, now);
      if (!idsByName.has(displayName)) idsByName.set(displayName, id);
    }
    const { compare } = new Intl.Collator(elements._zqLocale_);
    return Array.from(idsByName, ([displayName, id]) => ({ id, displayName })).sort(
      (zone1, zone2) =>
        offsets[zone1.id] - offsets[zone2.id] || compare(zone1.displayName, zone2.displayName),
    );
  },

  /** The dates of the locale, of a more general one, or of English. */
  getDatesNode({ _zqLocale_, main }: LocaleElements): DatesNode {
    for (let tag = _zqLocale_; tag; tag = tag.slice(0, Math.max(tag.lastIndexOf('-'), 0))) {
      if (main[tag]) return main[tag].dates;
    }
    return main[DEFAULT_TAG].dates;
  },

  /** Milliseconds since the epoch of a local time such as "2016-09-06 21:00". */
  _parseMetaDate(text: string): number {
    const [date, time = '0:0'] = text.split(' ');
    const [year, month, day] = date.split('-').map(Number);
    const [hours, minutes] = time.split(':').map(Number);
    return new Date(year, month - 1, day, hours, minutes).getTime();
  },

  /** The metazone that a time zone uses at a local time: null for an unknown zone, undefined for one without. */
  _getMetazone(
    [year, month, ...rest]: DateParts,
    zoneName: string,
    metazonePeriods: MetazonePeriods,
  ): string | null | undefined {
    const periods = findInTree<MetazonePeriod[]>(metazonePeriods, zoneName);
    if (!periods) return null;
    const time = new Date(year, month - 1, ...rest).getTime();
    const parse = AvailableTimeZones._parseMetaDate;
    const period = periods.find(({ usesMetazone: { _from, _to } }) => {
      if (_from && time < parse(_from)) return false;
      // An end without a beginning still belongs to its period.
      return !_to || (_from ? time < parse(_to) : time <= parse(_to));
    });
    return period?.usesMetazone._mzone;
  },
};

function describeZone(elements: LocaleElements, zoneName: string, offset: number, date: Date): string {
  const { metaZones } = elements.supplemental;
  const names =
    AvailableTimeZones.getDatesNode(elements).timeZoneNames ??
    elements.main[DEFAULT_TAG].dates.timeZoneNames!;
  const city =
    findInTree(names.zone, zoneName)?.exemplarCity ?? zoneName.split('/').at(-1)!.replaceAll('_', ' ');
  const metazone = AvailableTimeZones._getMetazone(
    getDateParts(date),
    zoneName,
    metaZones!.metazoneInfo.timezone,
  );
  const { generic, standard } = names.metazone[metazone ?? '']?.long ?? {};
  const name = generic ?? standard;
  return `(${formatOffset(offset)}) ${city}${name ? ` - ${name}` : ''}`;
}
