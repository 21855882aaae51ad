/** The detail of the event that tells of a property change, and is named after the property: "valueChanged". */
export interface PropertyChangeDetail<T = unknown> {
  /** Present when only a sub-property has changed. */
  subproperty?: { path: string; value: unknown };
  value: T;
  previousValue: T;
  /** "external" when the application made the change, "internal" when the component did. */
  updatedFrom: 'external' | 'internal';
}

export type PropertyChangeEvent<T = unknown> = CustomEvent<PropertyChangeDetail<T>>;
