/*
 * Reduces a component's record to the small metadata object that its element needs at run time.
 * The record's tables are rebuilt entry by entry under the same names, keeping just the facts used
 * there. A part that is absent or false is left out altogether.
 */
import type { ComponentMetadata, PropertiesMetadata, SlotMetadata } from 'zqs/zqmetadatautils';
import type { ComponentRecord, PropertyRecord, PropertyRecords } from '../analysis/metadata-records';

function mapValues<T, R>(record: Record<string, T>, change: (value: T) => R): Record<string, R> {
  return Object.fromEntries(Object.entries(record).map(([key, value]) => [key, change(value)]));
}

/**
 * Calls itself for nested properties, so a record within a record is cut down the same way at each
 * depth.
 */
function getProperties(properties: PropertyRecords): PropertiesMetadata {
  return mapValues(
    properties,
    ({ type, enumValues, readOnly, writeback, properties: nested }: PropertyRecord) => ({
      type,
      ...(enumValues && { enumValues: enumValues as string[] }),
      ...(readOnly && { readOnly }),
      ...(writeback && { writeback }),
      ...(nested && { properties: getProperties(nested) }),
    }),
  );
}

/**
 * Gathers facts from the whole component. With level as writeback and temperature as both
 * writeback and readOnly, the first list is level and temperature, the second temperature alone.
 */
function getExtension(component: ComponentRecord): ComponentMetadata['extension'] {
  const { properties = {}, observedGlobalProps, dynamicSlot } = component;
  const reported = Object.keys(properties).filter((name) => properties[name].writeback);
  // Picks from the reported names, so a readOnly property without writeback isn't listed here.
  const readOnly = reported.filter((name) => properties[name].readOnly);
  return {
    ...(reported.length > 0 && { _WRITEBACK_PROPS: reported, _READ_ONLY_PROPS: readOnly }),
    ...(observedGlobalProps && { _OBSERVED_GLOBAL_PROPS: observedGlobalProps }),
    ...(dynamicSlot && { _DYNAMIC_SLOT: dynamicSlot }),
  };
}

/** The part of what is known of a component that its element needs in the page. */
export function getRuntimeMetadata(component: ComponentRecord): ComponentMetadata {
  const { properties, events, slots, methods } = component;
  const extension = getExtension(component);
  return {
    ...(properties && { properties: getProperties(properties) }),
    ...(events && {
      events: mapValues(events, ({ bubbles, cancelable }) => ({
        ...(bubbles && { bubbles }),
        ...(cancelable && { cancelable }),
      })),
    }),
    ...(slots && {
      slots: mapValues(
        slots,
        ({ data, implicitBusyContext }): SlotMetadata => ({
          ...(data && { data: {} }),
          ...(implicitBusyContext && { implicitBusyContext }),
        }),
      ),
    }),
    ...(extension && Object.keys(extension).length > 0 && { extension }),
    ...(methods && { methods: mapValues(methods, () => ({})) }),
  };
}
