import ko from 'knockout';
import { Context } from 'zqs/zqcontext';
import App from './app';
import { Draft } from './draft';
import { loggedIn } from './session';

/** Milliseconds that signing out waits for answers. */
const LONGEST_WAIT = 10_000;

interface Write {
  /** As people are told of it. */
  text: string;
}

/** What the server has not answered yet. */
const writes = ko.observableArray<Write>();

/**
 * Notes what goes to the server, so that the user hears of it where no answer comes: when signing out, or after the next
 * sign-in when the session or the app has ended before.
 * @param text names the record, and what of it was written
 * @returns what to call with the answer
 */
export function noteWrite(text: string): () => void {
  const write = { text };
  writes.push(write);
  return () => {
    writes.remove(write);
  };
}

/** Waits until the server has answered all that was sent, but not for ever. */
export function whenAnswered(): Promise<unknown> {
  const isLate = new Promise((resolve) => setTimeout(resolve, LONGEST_WAIT));
  return Promise.race([ko.when(() => writes().length === 0), isLate]);
}

/** Tells of what is still without an answer. It is done with once the user accepts that, which this resolves with. */
export async function tellOfUnanswered(): Promise<boolean> {
  const unanswered = writes.slice(0);
  const isAccepted = await tellOf(unanswered);
  if (isAccepted) writes.removeAll(unanswered);
  return isAccepted;
}

async function tellOf(unanswered: Write[]): Promise<boolean> {
  if (unanswered.length === 0) return true;
  const changes = [...new Set(unanswered.map(({ text }) => text))].map((text) => `\n• ${text}`).join('');
  return App.showWarningDialog(
    App.getTranslatedText('warning'),
    App.getTranslatedText('notConfirmed', { changes }),
    App.getTranslatedText('ok'),
  );
}

function getDraft(): Draft<Write[]> {
  return new Draft('unanswered');
}

writes.subscribe((left) => getDraft().write(left.length > 0 ? left : undefined));
loggedIn.subscribe(async () => {
  const left = getDraft().read() ?? [];
  // They stay on the phone until the user is told, since this page may end before.
  writes(left.slice());
  // The focus returns to the first screen.
  await Context.getPageContext().getBusyContext().whenReady();
  tellOf(writes.removeAll(left));
});
