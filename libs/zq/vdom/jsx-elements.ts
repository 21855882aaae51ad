/** Lets TSX know the elements of all components. */
import type { Ref } from 'preact';
import type {
  ElementEvents,
  GlobalProps,
  MethodsOf,
  PropsOf,
  SettableProperties,
  TorvikElement,
} from 'zqs/zqcustomelement';

declare module 'preact' {
  namespace JSX {
    interface IntrinsicElements extends ComponentElements {}
  }
}

type ComponentElements = {
  [T in keyof TorvikComponents]: ElementAttributes<
    PropsOf<TorvikComponents[T]>,
    MethodsOf<TorvikComponents[T]>
  >;
};

/** The attributes, properties and listeners that an element takes in TSX. */
export type ElementAttributes<P, M = object> = Partial<SettableProperties<P>> &
  Listeners<ElementEvents<P>> &
  Omit<GlobalProps, keyof SettableProperties<P>> & { ref?: Ref<TorvikElement<P, M>> };

/** The library takes the name after "on" as it stands: `onvalueChanged`. */
type Listeners<Events> = {
  [E in keyof Events & string as `on${E}`]?: (event: Events[E]) => unknown;
};
