// npm run locale-data: writes the locale data of the toolkit from the published CLDR packages, and prints its size.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { ensurePackages, root } from './setup.mjs';

ensurePackages();

/** The folder "root" holds English, on which every other locale is laid. */
const ROOT_LOCALE = 'en';
const ROOT_TAG = 'en-US';
const LOCALES =
  'ar bg cs da de el en-GB es et fi fr fr-CA he hr hu it ja ko lt lv nb nl pl pt pt-PT ro ru sk sl sr sr-Latn'
    .concat(' sv th tr uk vi zh-Hans zh-Hant')
    .split(' ');

const WIDTHS = ['abbreviated', 'narrow', 'wide'];
const WEEKDAYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'];
const ERAS = ['0', '1'];

function readPackage(file) {
  return JSON.parse(readFileSync(path.join(root, 'node_modules', file), 'utf8'));
}

function readSupplemental(name) {
  return readPackage(`cldr-core/supplemental/${name}.json`).supplemental;
}

function pick(record, keys) {
  return Object.fromEntries(keys.filter((key) => key in record).map((key) => [key, record[key]]));
}

function mapValues(record, change) {
  return Object.fromEntries(Object.entries(record).map(([key, value]) => [key, change(value, key)]));
}

/** Month or weekday names, in the widths that are shown. */
function getNames(forms) {
  return mapValues(forms, (widths) => pick(widths, WIDTHS));
}

function getCalendar(locale) {
  const file = readPackage(`cldr-dates-full/main/${locale}/ca-gregorian.json`);
  const { months, days, dayPeriods, eras } = file.main[locale].dates.calendars.gregorian;
  return {
    months: getNames(months),
    days: getNames(days),
    dayPeriods: { format: { wide: pick(dayPeriods.format.wide, ['am', 'pm']) } },
    eras: mapValues(eras, (names) => pick(names, ERAS)),
  };
}

/** The symbols of each numbering system in which the locale writes numbers. */
function getNumberSymbols(locale) {
  const { numbers } = readPackage(`cldr-numbers-full/main/${locale}/numbers.json`).main[locale];
  const systems = Object.keys(numbers).filter((key) => key.startsWith('symbols-'));
  const symbols = ['decimal', 'group', 'percentSign', 'plusSign', 'minusSign', 'exponential', 'perMille'];
  return mapValues(pick(numbers, systems), (all) => pick(all, symbols));
}

/** Weekdays by region as numbers, Sunday being 0; "001" is the rest of the world. */
function getWeekData() {
  const { weekData } = readSupplemental('weekData');
  return mapValues(pick(weekData, ['firstDay', 'weekendStart', 'weekendEnd']), (days) => {
    const regions = Object.keys(days).filter((region) => /^\w{2,3}$/.test(region));
    return mapValues(pick(days, regions), (day) => WEEKDAYS.indexOf(day));
  });
}

/** The region that stands for each language, alone or with a script. */
function getDefaultRegions() {
  const { effectiveCoverageLevels } = readPackage('cldr-core/coverageLevels.json');
  const tags = Object.keys(effectiveCoverageLevels).map((tag) => new Intl.Locale(tag));
  const languages = tags.filter(({ region }) => !region).map((tag) => [tag.baseName, tag.maximize().region]);
  return Object.fromEntries(languages.filter(([, region]) => region));
}

function isZone(node) {
  return Array.isArray(node) || '_type' in node;
}

/** Changes the zones of a tree of areas and cities; those that change into nothing are left out. */
function mapZones(node, change, name = []) {
  const children = Object.entries(node).map(([key, child]) => {
    const childName = [...name, key];
    return [key, isZone(child) ? change(child, childName) : mapZones(child, change, childName)];
  });
  const kept = children.filter(([, child]) => child !== undefined);
  return kept.length > 0 ? Object.fromEntries(kept) : undefined;
}

/** The metazone that each time zone uses now; past ones name nothing that a user could choose. */
function getMetazonePeriods() {
  const { timezone } = readSupplemental('metaZones').metaZones.metazoneInfo;
  return mapZones(timezone, (periods) => periods.filter(({ usesMetazone }) => !usesMetazone._to));
}

function getTimeZoneNames(locale, metazonesInUse) {
  const file = readPackage(`cldr-dates-full/main/${locale}/timeZoneNames.json`);
  const { zone, metazone } = file.main[locale].dates.timeZoneNames;
  return {
    // A city whose name the time zone already tells needs no entry.
    zone: mapZones(zone, ({ exemplarCity }, name) => {
      const told = name.at(-1).replaceAll('_', ' ');
      return exemplarCity && exemplarCity !== told ? { exemplarCity } : undefined;
    }),
    metazone: mapValues(pick(metazone, metazonesInUse), ({ long }) => ({
      long: pick(long ?? {}, long?.generic ? ['generic'] : ['standard']),
    })),
  };
}

function write(folder, name, content) {
  const file = path.join(root, 'libs/zq/resources/nls', folder, `${name}.json`);
  mkdirSync(path.dirname(file), { recursive: true });
  const text = JSON.stringify(content);
  writeFileSync(file, `${text}\n`);
  return Buffer.byteLength(text);
}

const periods = getMetazonePeriods();
const metazonesInUse = [...new Set(JSON.stringify(periods).match(/(?<="_mzone":")\w+/g))].sort();

function writeLocale(folder, locale, tag, supplemental = {}) {
  const elements = {
    _zqLocale_: tag,
    main: {
      [tag]: { dates: { calendars: { gregorian: getCalendar(locale) } }, numbers: getNumberSymbols(locale) },
    },
    ...supplemental.elements,
  };
  const zones = {
    main: { [tag]: { dates: { timeZoneNames: getTimeZoneNames(locale, metazonesInUse) } } },
    ...supplemental.zones,
  };
  const sizes = [write(folder, 'localeElements', elements), write(folder, 'timezoneData', zones)];
  console.log(folder.padEnd(10), ...sizes.map((size) => `${(size / 1024).toFixed(1)} kB`.padStart(9)));
}

writeLocale('root', ROOT_LOCALE, ROOT_TAG, {
  elements: { supplemental: { defaultRegion: getDefaultRegions(), weekData: getWeekData() } },
  zones: { supplemental: { metaZones: { metazoneInfo: { timezone: periods } } } },
});
for (const locale of LOCALES) writeLocale(locale, locale, locale);
