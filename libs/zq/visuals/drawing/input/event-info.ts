/** An event of the toolkit. It has no native event when nothing happened on the page. */
export interface InputEvent {
  readonly type: string;
  getNativeEvent(): Event | null;
}

/** What is noted of each event of the page, for all who hear of it. */
const notes = new WeakMap<Event, Map<string, unknown>>();

export function readNote(event: InputEvent | null | undefined, key: string): unknown {
  const nativeEvent = event?.getNativeEvent();
  return nativeEvent ? notes.get(nativeEvent)?.get(key) : undefined;
}

export function writeNote(event: InputEvent | null | undefined, key: string, value: unknown): void {
  const nativeEvent = event?.getNativeEvent();
  if (!nativeEvent) return;
  const own = notes.get(nativeEvent) ?? new Map<string, unknown>();
  notes.set(nativeEvent, own.set(key, value));
}

const interruptions = new WeakSet<Event>();

/** Notes that an event has ended an animation, which may have taken away what it was for. */
export function noteInterruption(event: Event): void {
  interruptions.add(event);
}

export function isInterruption(event: Event): boolean {
  return interruptions.has(event);
}

/** The note of who acts by a press, a click or a tap. */
const TAKER = 'taker';

/** Lets the first who asks act by an event. All others are around what the user meant. */
export function takeEvent(event: InputEvent, taker: object): boolean {
  if (!isTaken(event)) writeNote(event, TAKER, taker);
  return readNote(event, TAKER) === taker;
}

export function isTaken(event: InputEvent): boolean {
  return readNote(event, TAKER) !== undefined;
}
