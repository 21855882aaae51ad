import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import type { MessageRecord } from 'zqs/zqmessage';
import 'zqs/zqmessages';

type Note = MessageRecord & { id: number };

const AT_BOTTOM = { vertical: 'bottom', horizontal: 'center' } as const;

const notes = ko.observableArray<Note>();
let count = 0;

/** The place where notes float above all screens. */
function ensurePlace(): void {
  if (document.querySelector('zq-messages')) return;
  const place = document.createElement('zq-messages');
  // It stands beside the bound page.
  place.dataset.zqBindingProvider = 'none';
  place.display = 'notification';
  // Near the thumb, where it covers neither the menu nor the search.
  place.position = { my: AT_BOTTOM, at: AT_BOTTOM };
  place.messages = new ArrayDataProvider<number, Note>(notes, { keyAttributes: 'id' });
  place.addEventListener('zqClose', ({ target }) => {
    notes.remove((note) => target instanceof HTMLElement && 'message' in target && target.message === note);
  });
  document.body.append(place);
}

/** Tells that something was done. The note goes by itself. */
export function showNote(summary: string): void {
  ensurePlace();
  notes.push({ id: ++count, severity: 'confirmation', summary, autoTimeout: 'on' });
}
