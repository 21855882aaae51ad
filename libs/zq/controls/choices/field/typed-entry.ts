/** What the user has typed, as opposed to what was chosen. Only this is read by the converter. */
export class TypedEntry {
  constructor(readonly text: string) {}
}
