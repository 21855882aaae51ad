/** The types of elements, which follow from the props of their components. */
import type { PageData } from 'zqs/zqcore-base';
import type { IsSlot } from './component-types';
import type { PropertyChangeEvent } from './property-change';

declare global {
  /** All components by tag. Each adds itself where it registers, so that pages know its element. */
  interface TorvikComponents {}
  interface HTMLElementTagNameMap extends TorvikElements {}
}

type TorvikElements = {
  [T in keyof TorvikComponents]: TorvikElement<PropsOf<TorvikComponents[T]>, MethodsOf<TorvikComponents[T]>>;
};

export type PropsOf<C> = C extends { props: infer P } ? P : object;
/** Most elements have no methods of their own. */
export type MethodsOf<C> = C extends { methods: infer M } ? M : object;

/** The element of a component with the props `P`, which has the methods `M` besides those of all elements. */
export type TorvikElement<P, M = object> = ElementMethods<P> &
  OpenProperties<SettableProperties<P>> &
  Readonly<ReadOnlyProperties<P>> &
  M &
  HTMLElement;

/** What a component leaves open, such as the value of a text field with a converter, is the page's own. */
type Open<T> = unknown extends T
  ? PageData
  : T extends unknown[]
    ? unknown[] extends T
      ? PageData[]
      : T
    : T;
type OpenProperties<P> = { [N in keyof P]: Open<P[N]> };

type SubPropertyPath = `${string}.${string}`;

interface ElementMethods<P> {
  /** Reads a property or, by its dotted path, a sub-property. */
  getProperty<N extends keyof OwnProperties<P>>(name: N): Open<OwnProperties<P>[N]>;
  getProperty(path: SubPropertyPath): unknown;
  /** Sets a property or, by its dotted path, a sub-property. */
  setProperty<N extends keyof SettableProperties<P>>(name: N, value: SettableProperties<P>[N]): void;
  setProperty(path: SubPropertyPath, value: unknown): void;
  /** Sets several properties. Those without a dot reach the component together. */
  setProperties(values: Partial<SettableProperties<P>> & { [path: SubPropertyPath]: unknown }): void;
  addEventListener<E extends keyof ElementEvents<P>>(
    type: E,
    listener: (this: HTMLElement, event: ElementEvents<P>[E]) => unknown,
    options?: boolean | AddEventListenerOptions,
  ): void;
}

/** The properties as the component sees them, which may set them all. */
export type OwnProperties<P> = SettableProperties<P> & ReadOnlyProperties<P>;

type SettableName<P> = {
  [K in keyof P]-?: [EventType<K>, IsSlot<P[K]>] extends [never, false] ? K : never;
}[keyof P];

/** "valueChanged" for `onValueChanged`, and never for what is no callback, such as `online`. */
type EventType<K> = K extends `on${infer E}`
  ? E extends '' | Uncapitalize<E>
    ? never
    : Uncapitalize<E>
  : never;

/** The properties that pages may set: all props that are neither callbacks nor slots. */
export type SettableProperties<P> = Pick<P, SettableName<P>>;

/** By property, the value that the component reports through its callback: `onValueChanged` for `value`. */
export type ReportedProperties<P> = {
  [K in keyof P as ChangedProperty<EventType<K>>]: Argument<P[K]>;
};

type ChangedProperty<E> = E extends `${infer N}Changed` ? N : never;

/** What only the component sets: it reports their changes but doesn't take them as props. */
export type ReadOnlyProperties<P> = Omit<ReportedProperties<P>, keyof P>;

/** By event type, the callback with which the component raises the event. */
export type Actions<P> = {
  [K in keyof P as Exclude<EventType<K>, `${string}Changed`>]-?: P[K];
};

/** By type, the events that the element raises itself. */
export type ElementEvents<P> = {
  [E in keyof Actions<P>]: ActionEvent<Actions<P>[E]>;
} & {
  [N in keyof OwnProperties<P> & string as `${N}Changed`]-?: PropertyChangeEvent<
    Open<N extends keyof ReportedProperties<P> ? Required<ReportedProperties<P>>[N] : OwnProperties<P>[N]>
  >;
};

type Argument<F> = F extends (argument: infer T) => unknown ? T : never;

/** Listeners may put off what a cancelable event announces, until a promise has resolved. */
type ActionEvent<F> = F extends (detail: infer D) => infer R
  ? CustomEvent<R extends Promise<void> ? D & { accept(promise: Promise<void>): void } : D>
  : never;
