import ko from 'knockout';
import App from '../../app';
import { Draft } from '../../draft';
import { FieldText } from '../../fieldText';
import type { Comment } from '../../services/records';

export interface SentComment {
  text: string;
  /** When the newest comment was written that the record had by then, by the server's clock. */
  since: number;
  /** Whether it stands in the field again. The server may have it all the same, when only its answer was lost. */
  isGivenBack?: boolean;
  /** Where it begins with some that were given back: these and what follows them, until the server was asked. */
  parts?: SentComment[];
}

const drafts = new Map<string, CommentDraft>();

/**
 * What a user writes about a record until the server has it: the comment in the field, and those on their way. It
 * outlives the screen, and on the phone also the app.
 */
export class CommentDraft {
  readonly #field = new FieldText();
  readonly entry = this.#field.value;
  readonly typed = this.#field.typed;
  /** Those without an answer and those that were given back, the newest first. */
  readonly #comments = ko.observableArray<SentComment>();
  /** Comments that the server has not answered yet, the newest first. */
  readonly sent = ko.pureComputed(() => this.#comments().filter(({ isGivenBack }) => !isGivenBack));

  /** @param comments those that the record has */
  static open(recordId: string, comments: Comment[]): CommentDraft {
    const draft = drafts.get(recordId) ?? new CommentDraft(recordId, comments);
    drafts.set(recordId, draft);
    return draft;
  }

  private constructor(recordId: string, comments: Comment[]) {
    const keptText = new Draft<string>(`comment ${recordId}`);
    const keptComments = new Draft<SentComment[]>(`sent comments ${recordId}`);
    this.entry(keptText.read() ?? '');
    this.#comments(keptComments.read() ?? []);
    // The app was closed before the answer came. What the server hasn't got waits in the field.
    const sent = this.sent.peek();
    const missing = findMissing(sent, comments);
    for (const comment of sent) {
      if (missing.includes(comment)) this.giveBack(comment);
      else this.settle(comment);
    }
    ko.computed(() => keptText.write(this.#field.read()));
    ko.computed(() => keptComments.write(this.#comments().length > 0 ? this.#comments() : undefined));
  }

  /** Empties the field for the next comment. */
  send(text: string, comments: Comment[]): SentComment {
    const since = Math.max(0, ...comments.map(({ createdTime }) => createdTime));
    const { found, rest } = splitText(text, this.#givenBack);
    const comment: SentComment = { text, since };
    if (found.length > 0) comment.parts = rest ? [...found, { text: rest, since }] : found;
    this.#comments([comment, ...this.sent.peek()]);
    this.entry('');
    return comment;
  }

  /** Leaves of a comment what the server hasn't got of it. */
  dropArrived(comment: SentComment, comments: Comment[]): SentComment {
    const { parts = [], since } = comment;
    const missing = { text: join(...findMissing(parts, comments).map(({ text }) => text)), since };
    this.#comments.replace(comment, missing);
    return missing;
  }

  /** Ends with a comment that the server has. */
  settle(comment: SentComment): void {
    this.#comments.remove(comment);
  }

  /** Nobody should have to type it again, nor what was typed since. Those that were sent earlier stand before it. */
  giveBack(comment: SentComment): void {
    const comments = this.#comments.peek();
    const place = comments.indexOf(comment);
    const earlier = this.#givenBack.filter((other) => comments.indexOf(other) > place);
    const { found, rest } = splitText(this.#field.read(), earlier);
    const parts = (comment.parts ?? [comment]).map((part) => ({ ...part, isGivenBack: true }));
    this.#comments(comments.toSpliced(place, 1, ...parts.reverse()));
    this.entry(join(...found.map(({ text }) => text), comment.text, rest));
  }

  /** What stands at the start of the field, unless the user has changed it, the oldest first. */
  get #givenBack(): SentComment[] {
    return this.#comments
      .peek()
      .filter(({ isGivenBack }) => isGivenBack)
      .reverse();
  }
}

/** Those of a user's comments that are not among a record's. Each stands for one of these, also where texts are alike. */
export function findMissing(sent: SentComment[], comments: Comment[]): SentComment[] {
  const own = comments.filter(({ createdBy }) => createdBy === App.iotUser.userName);
  return sent.filter(({ text, since }) => {
    const place = own.findIndex((comment) => comment.text === text && comment.createdTime > since);
    if (place >= 0) own.splice(place, 1);
    return place < 0;
  });
}

/** Finds the comments with which a text begins. */
function splitText(text: string, comments: SentComment[]): { found: SentComment[]; rest: string } {
  let rest = text;
  const found = comments.filter((comment) => {
    const isThere = `${rest} `.startsWith(`${comment.text} `);
    if (isThere) rest = rest.slice(comment.text.length).trimStart();
    return isThere;
  });
  return { found, rest };
}

function join(...texts: string[]): string {
  return texts.filter(Boolean).join(' ');
}
