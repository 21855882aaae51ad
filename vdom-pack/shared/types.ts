/** What value components tell their callbacks for input and commit. */
export interface ValueUpdateDetail<V> {
  value: V;
}

/** The attributes that name and describe an element. */
export interface LabelProps {
  accessibleLabel?: string;
  ariaLabelledBy?: string;
  ariaDescribedBy?: string;
}
