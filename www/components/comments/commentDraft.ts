import ko from 'knockout';
import App from '../../app';
import { Draft } from '../../draft';
import type { Comment } from '../../services/records';

export interface SentComment {
  text: string;
  /** When the newest comment was written that the record had by then, by the server's clock. */
  since: number;
}

const drafts = new Map<string, CommentDraft>();

/**
 * What a user writes about a record until the server has it: the comment in the field, and those on their way. It
 * outlives the screen, and on the phone also the app.
 */
export class CommentDraft {
  readonly entry = ko.observable('');
  /** What stands in the field. It becomes `entry` when the user leaves the field. */
  readonly typed = ko.observable<string | undefined>();
  /** Comments that the server has not answered yet, the newest first. */
  readonly sent = ko.observableArray<SentComment>();
  /** Comments that were given back without an answer, so that the server may have them, the newest first. */
  readonly lost = ko.observableArray<SentComment>();

  /** @param comments those that the record has */
  static open(recordId: string, comments: Comment[]): CommentDraft {
    const draft = drafts.get(recordId) ?? new CommentDraft(recordId, comments);
    drafts.set(recordId, draft);
    return draft;
  }

  private constructor(recordId: string, comments: Comment[]) {
    const keptText = new Draft<string>(`comment ${recordId}`);
    const keptSent = new Draft<SentComment[]>(`sent comments ${recordId}`);
    const keptLost = new Draft<SentComment[]>(`lost comments ${recordId}`);
    // The app was closed before the answer came. What the server hasn't got waits in the field.
    const missing = (keptSent.read() ?? []).filter((comment) => !hasArrived(comment, comments));
    this.entry(join(...missing.map(({ text }) => text).reverse(), keptText.read()));
    this.lost(keptLost.read() ?? []);
    this.entry.subscribe(() => this.typed(undefined));
    ko.computed(() => keptText.write(this.#text));
    ko.computed(() => keptSent.write(this.sent().length > 0 ? this.sent() : undefined));
    ko.computed(() => keptLost.write(this.lost().length > 0 ? this.lost() : undefined));
  }

  get #text(): string {
    return this.typed() ?? this.entry();
  }

  /** Empties the field for the next comment. */
  send(text: string, comments: Comment[]): SentComment {
    const comment = { text, since: Math.max(0, ...comments.map(({ createdTime }) => createdTime)) };
    this.sent.unshift(comment);
    this.entry('');
    return comment;
  }

  /** Leaves of a comment what the server hasn't got of it: it may begin with lost ones that have arrived after all. */
  dropArrived(comment: SentComment, comments: Comment[]): void {
    for (const { text } of this.lost.removeAll().filter((lost) => hasArrived(lost, comments))) {
      if (`${comment.text} `.startsWith(`${text} `)) comment.text = comment.text.slice(text.length).trim();
    }
    this.sent.valueHasMutated();
  }

  /** Nobody should have to type it again, nor what was typed since. */
  giveBack({ text }: SentComment): void {
    this.entry(join(text, this.#text));
  }
}

export function hasArrived({ text, since }: SentComment, comments: Comment[]): boolean {
  const { userName } = App.iotUser;
  return comments.some(
    (comment) => comment.text === text && comment.createdBy === userName && comment.createdTime > since,
  );
}

function join(...texts: (string | undefined)[]): string {
  return texts.filter(Boolean).join(' ');
}
