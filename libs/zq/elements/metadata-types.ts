/** Metadata that agrees with the props of its component. Anything else doesn't compile. */
import type {
  Actions,
  MethodsOf,
  PropsOf,
  ReadOnlyProperties,
  ReportedProperties,
  SettableProperties,
} from './element-types';
import type {
  ComponentMetadata,
  EventMetadata,
  MethodMetadata,
  PropertiesMetadata,
  PropertyMetadata,
} from './metadata';

/** The metadata of the component with that tag. */
export type MetadataFor<T extends string> = T extends keyof TorvikComponents
  ? MetadataOf<PropsOf<TorvikComponents[T]>, MethodsOf<TorvikComponents[T]>>
  : ComponentMetadata;

/** The metadata of a component with the props `P`, whose element has the methods `M` of its own. */
export type MetadataOf<P, M = object> = Omit<ComponentMetadata, 'properties' | 'events' | 'methods'> &
  Section<'properties', SettableMetadata<P> & ReadOnlyMetadata<P>> &
  Section<'events', { [E in keyof Actions<P>]: EventMetadata & Cancelable<Actions<P>[E]> }> &
  Section<'methods', { [N in keyof M]: MethodMetadata }>;

/** Left out only where it would be empty. */
type Section<K extends string, T> = keyof T extends never
  ? { [k in K]?: Record<string, never> }
  : { [k in K]: T };

type SettableMetadata<P> = {
  [N in keyof SettableProperties<P>]-?: TypedMetadata<P[N]> &
    (N extends keyof ReportedProperties<P> ? { writeback: true } : { writeback?: false }) & {
      readOnly?: false;
    };
};

type ReadOnlyMetadata<P> = {
  [N in keyof ReadOnlyProperties<P>]-?: TypedMetadata<ReadOnlyProperties<P>[N]> & {
    writeback: true;
    readOnly: true;
  };
};

type Cancelable<F> = NonNullable<F> extends (detail: never) => Promise<void> ? { cancelable: true } : unknown;

interface TypedMetadata<T>
  extends Omit<PropertyMetadata, 'type' | 'enumValues' | 'value' | 'properties' | 'writeback' | 'readOnly'> {
  // Joined to `string`, so that errors tell the texts.
  type: TypeText<T> & string;
  enumValues?: Extract<T, string>[];
  value?: T;
  properties?: SubMetadata<Exclude<Extract<Awaited<T>, object>, readonly unknown[]>>;
}

type SubMetadata<T> = string extends keyof T ? PropertiesMetadata : { [K in keyof T]-?: TypedMetadata<T[K]> };

/** The texts for a type. They may mention null or not. */
type TypeText<T> = Union<TypeName<NonNullable<T>>> | Union<TypeName<Exclude<T, undefined>>>;

/** All the names, in any order: "string|number" or "number|string". */
type Union<Name extends string, All extends string = Name> = Name extends Name
  ? [Exclude<All, Name>] extends [never]
    ? Name
    : `${Name}|${Union<Exclude<All, Name>>}`
  : never;

type TypeName<T> = unknown extends T
  ? 'any'
  : T extends string
    ? 'string'
    : T extends number
      ? 'number'
      : T extends boolean
        ? 'boolean'
        : T extends null
          ? 'null'
          : T extends readonly unknown[]
            ? `Array<${string}>`
            : T extends (...args: never) => unknown
              ? 'function'
              : T extends Promise<unknown>
                ? 'Promise'
                : 'object';
