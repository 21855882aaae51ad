/** What a field opens to pick its value. It is made when it is first needed. */
export interface PickerView {
  readonly element: HTMLElement;
  /** Begins with the value as it is now. */
  open(): void;
  /** Takes in what has changed meanwhile. What is under the user's hand stays. */
  update(): void;
  /** Goes to the value that was just typed, wherever its user has been before. */
  follow(): void;
  /** Brings the focus to where the keys pick something. */
  focus(options?: FocusOptions): void;
  destroy(): void;
}
