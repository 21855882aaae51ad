import ko from 'knockout';
import { GlobalChangeQueue } from 'zqs/zqbindingprovider';
import App from '../../app';
import type { Failure } from '../../failures';
import { formatTime } from '../../formatTime';
import { joinFacts } from '../../joinFacts';
import type { Comment, Incident, RoutingTask } from '../../services/records';
import { noteWrite } from '../../unanswered';
import { goBack } from '../../way';
import { CommentDraft, findMissing, type SentComment } from '../comments/commentDraft';
import busyTemplate from './busy.html?raw';
import type { Choice } from './choices';
import { getShownChoices } from './coverChoices';
import segmentsTemplate from './segments.html?raw';

interface Change {
  recordId: string;
  /** The key of the row's name. */
  row: string;
  /** The server's word that was chosen. */
  word?: string;
}

/** The latest change of each row that the server has not answered yet. They outlive their screen. */
const changes = ko.observableArray<Change>();

/** The records whose last write had no answer, and which could not be read since. */
const unknownRecords = new Set<string>();

/**
 * What the screens of an incident and of a routing task share: two segments, rows that a tap turns into editors, and
 * comments.
 */
export abstract class RecordDetails {
  readonly App = App;
  readonly viewMode = ko.observable<'info' | 'comments'>('info');
  /** Whether a change is on its way, also one of an earlier visit. */
  readonly loading = ko.pureComputed(() => this.isChanging());
  /** The row that is being edited; empty for none. */
  readonly editing = ko.observable('');
  /** The choices of that row. */
  readonly options = ko.observableArray<Choice>();
  readonly comments = ko.observableArray<Comment>();
  /** Comments on their way, unless the record has them already: its answer may come before theirs. */
  readonly sentComments = ko.pureComputed(() => findMissing(this.commentDraft.sent(), this.comments()));
  readonly commentDraft: CommentDraft;
  readonly commentsEntry: ko.Observable<string>;
  readonly back = (): void => {
    this.hasLeft = true;
    App.goBack();
  };
  readonly timeString = formatTime;
  /** Answers may come after the user has left. They must not lead away from the screen that is shown by then. */
  protected hasLeft = false;
  /** Resolves when a failure has led back. */
  #leaving?: Promise<void>;

  /** @param comments those that the record has, where the server doesn't leave them out */
  constructor(
    private readonly recordId: string,
    comments: Comment[] | null | undefined,
  ) {
    this.comments(comments ?? []);
    this.commentDraft = CommentDraft.open(recordId, this.comments.peek());
    this.commentsEntry = this.commentDraft.entry;
  }

  /** A tap beside the rows closes their editors. The tapped node itself may have gone by the time it is heard of. */
  handleRootTouchEvent = (event: Event): void => {
    const isOnRow = event
      .composedPath()
      .some((node) => node instanceof Element && node.matches('.controls-select, .fact-editor, .bottom-bar'));
    if (!isOnRow) this.edit('');
  };

  getCommentCreatedBy = ({ createdBy }: Comment): string => createdBy;
  getCommentCreatedTime = ({ createdTime }: Comment): string => formatTime(createdTime);

  /** What people call the record. */
  protected abstract get recordName(): string;

  addComment = async (): Promise<void> => {
    const text = this.commentsEntry().trim();
    if (!text) return;
    let comment = this.commentDraft.send(text, this.comments.peek());
    // It stands above all others, which may have been scrolled.
    document.querySelector('.comments')?.scrollTo({ top: 0 });
    const endNote = this.#noteWrite('comments');
    try {
      if (comment.parts) comment = this.commentDraft.dropArrived(comment, await this.#readComments());
      if (comment.text) await this.#settle(this.sendComment(comment.text), () => this.#hasArrived(comment));
      this.commentDraft.settle(comment);
    } catch (error) {
      console.error(error);
      this.commentDraft.giveBack(comment);
      if (hasSessionEnded(error as Failure)) return;
      // The warning takes the focus, and the field then hands over what stands in it.
      await GlobalChangeQueue.getThrottlePromise();
      await this.#leaving;
      App.warn(this.recordName, 'commentFailed', error as Failure);
    }
    endNote();
  };

  dispose(): void {
    this.hasLeft = true;
    getRoot().removeEventListener('click', this.handleRootTouchEvent);
  }

  /** To be called once the screen is there. */
  protected async start(): Promise<void> {
    getRoot().addEventListener('click', this.handleRootTouchEvent);
    if (!unknownRecords.has(this.recordId)) return;
    try {
      await this.reread();
      unknownRecords.delete(this.recordId);
    } catch (error) {
      console.error(error);
    }
  }

  /** Opens the editor of a row in place of the one that is open. Without a row, that only closes. */
  protected edit(row: string): void {
    this.editing(row);
  }

  protected abstract sendComment(text: string): Promise<void>;

  /** Reads the record as the server has it, and shows it. Gives nothing where it can't be found. */
  protected abstract reread(): Promise<Incident | RoutingTask | undefined>;

  /** The word of a row for its editor: the one that was chosen last, also while the server hasn't answered yet. */
  protected findWord(row: 'state' | 'priority', word: string): string {
    const change = changes.peek().find((other) => other.recordId === this.recordId && other.row === row);
    return change?.word ?? word;
  }

  /** Whether a change of a row is on its way, or of any row. */
  protected isChanging(row?: string): boolean {
    return changes().some(
      (change) => change.recordId === this.recordId && (row === undefined || change.row === row),
    );
  }

  /** Whether the user is choosing or writing something, and should not be led away from it. */
  protected isAtWork(): boolean {
    const row = this.editing.peek();
    // What is on its way was chosen, unless the choices show again.
    const isChoosing = row !== '' && (!this.isChanging(row) || getShownChoices() !== undefined);
    const comment = document.querySelector<HTMLInputElement>('.comment-entry input');
    const isWriting = comment !== null && (comment.value !== '' || comment === document.activeElement);
    return isChoosing || isWriting;
  }

  /** Sends the word that was chosen in a row. */
  protected choose(row: 'state' | 'priority', word: string, send: () => Promise<void>): Promise<void> {
    return this.change({ row, word }, send, async () => {
      const record: Partial<Incident> | undefined = await this.reread();
      return record?.[row] === word;
    });
  }

  /**
   * Sends what was changed in a row, whose editor the answer closes. When it fails, the user is led back to where the
   * record can be opened anew, and is told why.
   * @param isSaved asks the server whether it has the change, where its answer was lost
   */
  protected async change(
    { row, word }: Omit<Change, 'recordId'>,
    send: () => Promise<void>,
    isSaved: () => Promise<boolean>,
    complaint = 'changeFailed',
  ): Promise<void> {
    const change = { recordId: this.recordId, row, word };
    changes.push(change);
    changes.remove((other) => other !== change && other.recordId === change.recordId && other.row === row);
    const endNote = this.#noteWrite(row);
    const shownChoices = getShownChoices();
    // Where another change of the row has followed, that one tells how it ends.
    const isLatest = () => changes.peek().includes(change);
    let failure: Failure | undefined;
    try {
      await this.#settle(send(), async () => !isLatest() || isSaved());
    } catch (error) {
      console.error(error);
      failure = error as Failure;
    }
    // The page is on its way to the sign-in, which a step back would stop.
    if (hasSessionEnded(failure)) return;
    if (isLatest()) {
      changes.remove(change);
      // Who has opened the choices again goes on with them.
      const isChoosing = ![undefined, shownChoices].includes(getShownChoices());
      if (!failure && !isChoosing && this.editing.peek() === row) this.editing('');
      if (failure) {
        await this.#leave();
        App.warn(this.recordName, complaint, failure);
      }
    }
    endNote();
  }

  #noteWrite(row: string): () => void {
    return noteWrite(joinFacts(this.recordName, App.getTranslatedText(row)));
  }

  /** Waits for the answer to a write. Where it is lost, the server is asked before anybody is told that it failed. */
  async #settle(write: Promise<void>, isSaved: () => Promise<boolean>): Promise<void> {
    try {
      await write;
    } catch (error) {
      if ((error as Failure).status !== 0) throw error;
      unknownRecords.add(this.recordId);
      const hasSucceeded = await isSaved();
      unknownRecords.delete(this.recordId);
      if (!hasSucceeded) throw error;
    }
  }

  async #hasArrived(comment: SentComment): Promise<boolean> {
    return findMissing([comment], await this.#readComments()).length === 0;
  }

  async #readComments(): Promise<Comment[]> {
    return (await this.reread())?.comments ?? [];
  }

  /** Leads back, once for all that fails. What is to be said opens over the next screen. */
  async #leave(): Promise<void> {
    if (!this.hasLeft) {
      this.hasLeft = true;
      this.#leaving = new Promise((resolve) => {
        addEventListener('popstate', () => resolve(), { once: true });
        goBack();
      });
    }
    await this.#leaving;
  }
}

/** What was refused for that is told of after the next sign-in. */
function hasSessionEnded(failure?: Failure): boolean {
  return failure?.status === 401;
}

function getRoot(): HTMLElement {
  return document.getElementById('root-container') as HTMLElement;
}

// As the comments, they get the details as a member of their parameters.
ko.components.register('record-segments', { template: segmentsTemplate, synchronous: true });
ko.components.register('record-busy', { template: busyTemplate, synchronous: true });
