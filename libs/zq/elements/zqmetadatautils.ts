import type { PlainRecord } from 'zqs/zqcore-base';
import { getTopLevelName, propertyNameToAttribute } from './attribute-names';
import type { PropertiesMetadata, PropertyMetadata } from './metadata';

export type {
  ComponentMetadata,
  EventMetadata,
  ImplementationClass,
  MetadataExtension,
  MethodMetadata,
  PropertiesMetadata,
  PropertyBinding,
  PropertyExtension,
  PropertyMetadata,
  SlotMetadata,
} from './metadata';

/** Metadata of a dotted path: that of its top-level property, and the deepest that is declared for the path. */
export interface ComplexPropertyMetadata {
  prop?: PropertyMetadata;
  subProp?: PropertyMetadata;
}

/** The virtual-DOM library marks its nodes with an own, absent constructor. */
function isVirtualNode(record: object): boolean {
  return Object.hasOwn(record, 'constructor') && record.constructor === undefined;
}

function isPlainRecord(value: unknown): value is PlainRecord {
  if (typeof value !== 'object' || value === null || isVirtualNode(value)) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/** Copies lists and plain records at every depth. Everything else in them is shared. */
function copyDeep(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(copyDeep);
  if (!isPlainRecord(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, copyDeep(member)]));
}

/** The default as the metadata holds it. Null is a default too. */
function findDefault(metadata: PropertyMetadata): unknown {
  if (metadata.value !== undefined || !metadata.properties) return metadata.value;
  const defaults = MetadataUtils.getDefaultValues(metadata.properties) ?? undefined;
  if (defaults && !Object.isFrozen(metadata)) metadata.value = defaults;
  return defaults;
}

/** Reads component metadata. */
export class MetadataUtils {
  /**
   * The default value of a property. Where it declares none, the defaults of its sub-properties make one.
   * @param freeze gives the shared default, frozen, in place of a copy
   */
  static getDefaultValue(metadata: PropertyMetadata, freeze?: boolean): unknown {
    const value = findDefault(metadata);
    return freeze ? MetadataUtils.deepFreeze(value) : copyDeep(value);
  }

  /** The defaults of all properties that have one, or null when none has. */
  static getDefaultValues(properties: PropertiesMetadata, freeze?: boolean): PlainRecord | null {
    const defaults = Object.entries(properties)
      .map(([name, metadata]) => [name, MetadataUtils.getDefaultValue(metadata, freeze)])
      .filter(([, value]) => value !== undefined);
    return defaults.length > 0 ? Object.fromEntries(defaults) : null;
  }

  /** Freezes plain records in place, with all that they hold. Lists are replaced by frozen copies. */
  static deepFreeze<T>(value: T): T {
    if (Object.isFrozen(value)) return value;
    if (Array.isArray(value)) return Object.freeze(value.map(MetadataUtils.deepFreeze)) as T;
    if (!isPlainRecord(value)) return value;
    const record: PlainRecord = value;
    for (const name of Object.keys(record)) record[name] = MetadataUtils.deepFreeze(record[name]);
    return Object.freeze(value);
  }

  /** The metadata of a property or, by a dotted path, of a sub-property. */
  static getPropertyMetadata(
    path: string,
    properties: PropertiesMetadata | null | undefined,
  ): PropertyMetadata | undefined {
    const name = getTopLevelName(path);
    const metadata = properties && Object.hasOwn(properties, name) ? properties[name] : undefined;
    if (name === path) return metadata;
    return MetadataUtils.getPropertyMetadata(path.slice(name.length + 1), metadata?.properties);
  }

  /**
   * The metadata of a path's top-level property, and of the path itself. Where the path goes deeper than what is
   * declared, the deepest declared level stands for it.
   */
  static getComplexPropertyMetadata(
    path: string,
    properties: PropertiesMetadata | null | undefined,
  ): ComplexPropertyMetadata {
    const name = getTopLevelName(path);
    const prop = MetadataUtils.getPropertyMetadata(name, properties);
    if (name === path || !prop?.properties) return { prop, subProp: prop };
    const rest = path.slice(name.length + 1);
    return { prop, subProp: MetadataUtils.getComplexPropertyMetadata(rest, prop.properties).subProp };
  }

  /** Throws when a text is not among the texts that the property allows. */
  static checkEnumValues(
    _element: Element,
    property: string,
    value: unknown,
    metadata: PropertyMetadata | null | undefined,
  ): void {
    const allowed = metadata?.enumValues;
    if (!allowed || typeof value !== 'string' || allowed.includes(value)) return;
    throw new Error(
      `Invalid value '${value}' found for property '${property}'.` +
        `Expected one of the following '${allowed.join(',')}'.`,
    );
  }

  /** The attribute names of all properties and sub-properties, each property before its sub-properties. */
  static getFlattenedAttributes(properties: PropertiesMetadata): string[] {
    return MetadataUtils._getAttributesFromProperties('', properties, []);
  }

  static _getAttributesFromProperties(
    prefix: string,
    properties: PropertiesMetadata,
    attributes: string[],
  ): string[] {
    for (const [name, metadata] of Object.entries(properties)) {
      attributes.push(propertyNameToAttribute(prefix + name));
      if (metadata.properties) {
        MetadataUtils._getAttributesFromProperties(`${prefix}${name}.`, metadata.properties, attributes);
      }
    }
    return attributes;
  }
}
