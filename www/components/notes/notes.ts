import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import type { MessageRecord } from 'zqs/zqmessage';
import 'zqs/zqmessages';
import { Router } from 'zqs/zqrouter';

type Note = MessageRecord & {
  id: number;
  /** The state whose screen shows it. */
  screen: string;
};

const notes = ko.observableArray<Note>();
const { stateId } = Router.rootInstance;
const shownNotes = ko.pureComputed(() => notes().filter(({ screen }) => screen === stateId()));
let count = 0;

// They go with their screen.
stateId.subscribe((id) => notes.remove(({ screen }) => screen !== id));

/** The place of notes: below all screens, which make room for it, so that no note ever lies over a button. */
function ensurePlace(): void {
  if (document.querySelector('zq-messages')) return;
  const place = document.createElement('zq-messages');
  // It stands beside what the page binds.
  place.dataset.zqBindingProvider = 'none';
  place.messages = new ArrayDataProvider<number, Note>(shownNotes, { keyAttributes: 'id' });
  place.addEventListener('zqClose', ({ target }) => {
    notes.remove((note) => target instanceof HTMLElement && 'message' in target && target.message === note);
  });
  document.getElementById('body-container')?.append(place);
}

/** Tells that something was done, on the screen that the user comes to now. The note goes by itself. */
export function showNote(summary: string, screen: string): void {
  ensurePlace();
  notes.push({ id: ++count, severity: 'confirmation', summary, screen, autoTimeout: 'on' });
}
