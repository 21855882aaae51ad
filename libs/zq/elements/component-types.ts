/**
 * With these types the props of a component say what they are to its element. Components of every form describe
 * themselves so, and the types of their elements and of their metadata follow.
 */
import type { ComponentChildren, JSX } from 'preact';

declare const SLOT: unique symbol;

/** The attributes and properties that every element has. */
export type GlobalProps = Omit<JSX.HTMLAttributes<HTMLElement>, 'ref'>;

/** The content of a named slot, for the component to place. */
export type Slot = ComponentChildren;

/** A slot that takes a template, which the component renders for each context it likes. */
export interface TemplateSlot<Context> {
  (context: Context): ComponentChildren;
  /** Never there: only types see it, which so tell a slot from a property that holds a function. */
  readonly [SLOT]?: never;
}

/** The content of all slots that the component doesn't name itself, by slot. */
export interface DynamicSlots {
  [name: string]: Slot;
  readonly [SLOT]?: never;
}

/** The same for slots that take templates. */
export interface DynamicTemplateSlots<Context> {
  [name: string]: TemplateSlot<Context>;
  readonly [SLOT]?: never;
}

/** Joined to the type of a slot whose elements have busy contexts of their own. */
export type ImplicitBusyContext = unknown;

/** The prop `onValueChanged`: reports a change of `value`, which the page may set too. */
export type PropertyChanged<T> = (value: T) => void;

/** The same for a property that only the component changes. */
export type ReadOnlyPropertyChanged<T> = (value: T) => void;

/** The prop `onZqSelect`: raises the event "zqSelect". */
export type Action<Detail = void> = (detail: Detail) => void;

/** The same for an event that listeners can refuse, which rejects the promise, or put off. */
export type CancelableAction<Detail = void> = (detail: Detail) => Promise<void>;

/** Joined to the type of an event that also those hear who listen further up in the page: `Action & Bubbling`. */
export type Bubbling = unknown;

/** Joined to a component's props: attributes of its element that the component takes as props, such as "role". */
export type ObservedGlobalProps<Name extends keyof GlobalProps> = {
  [N in Name]?: Exclude<GlobalProps[N], JSX.SignalLike<unknown>>;
};

/** Whether a prop is a slot. A prop of any type is a property. */
export type IsSlot<T> = 0 extends 1 & T ? false : IsSlotType<T>;

type IsSlotType<T> = typeof SLOT extends keyof NonNullable<T>
  ? true
  : IsContent<T> extends true
    ? true
    : NonNullable<T> extends readonly (infer Item)[]
      ? IsContent<Item>
      : false;

type IsContent<T> = 0 extends 1 & T
  ? false
  : [T, ComponentChildren] extends [ComponentChildren, T]
    ? true
    : false;
