import type { ComponentChildren } from 'preact';

export interface CollectionProps<T> {
  items: readonly T[];
  children(context: { index: number; data: T }): ComponentChildren;
}

/** Renders each element of an array, and nothing around them. */
export function Collection<T>({ items, children }: CollectionProps<T>) {
  return <>{items.map((data, index) => children({ index, data }))}</>;
}
