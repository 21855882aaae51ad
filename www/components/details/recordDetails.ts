import ko from 'knockout';
import App from '../../app';
import type { Failure } from '../../failures';
import { formatTime } from '../../formatTime';
import type { Comment } from '../../services/records';
import { goBack } from '../../way';
import { CommentDraft } from '../comments/commentDraft';
import busyTemplate from './busy.html?raw';
import type { Choice } from './choices';

/**
 * What the screens of an incident and of a routing task share: two segments, rows that a tap turns into editors, and
 * comments.
 */
export abstract class RecordDetails {
  readonly App = App;
  readonly viewMode = ko.observable<'info' | 'comments'>('info');
  readonly loading = ko.observable(false);
  /** The row that is being edited; empty for none. */
  readonly editing = ko.observable('');
  /** The choices of that row. */
  readonly options = ko.observableArray<Choice>();
  readonly comments = ko.observableArray<Comment>();
  readonly commentDraft: CommentDraft;
  readonly commentsEntry: ko.Observable<string>;
  readonly back = (): void => {
    this.hasLeft = true;
    App.goBack();
  };
  readonly timeString = formatTime;
  /** Answers may come after the user has left. They must not lead away from the screen that is shown by then. */
  protected hasLeft = false;

  constructor(recordId: string, comments: Comment[] = []) {
    this.comments(comments);
    this.commentDraft = CommentDraft.open(recordId, comments);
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

  addComment = async (): Promise<void> => {
    const text = this.commentsEntry().trim();
    if (!text) return;
    const comment = this.commentDraft.send(text, this.comments.peek());
    // It stands above all others, which may have been scrolled.
    document.querySelector('.comments')?.scrollTo({ top: 0 });
    try {
      await this.sendComment(text);
    } catch (error) {
      console.error(error);
      this.commentDraft.giveBack(comment);
      App.warn('commentFailed', error as Failure);
    } finally {
      this.commentDraft.sent.remove(comment);
    }
  };

  dispose(): void {
    this.hasLeft = true;
    getRoot().removeEventListener('click', this.handleRootTouchEvent);
  }

  protected closeEditorsBeside(): void {
    getRoot().addEventListener('click', this.handleRootTouchEvent);
  }

  /** Opens the editor of a row in place of the one that is open. Without a row, that only closes. */
  protected edit(row: string): void {
    this.editing(row);
  }

  protected abstract sendComment(text: string): Promise<void>;

  /**
   * Sends what was changed in a row, whose editor the answer closes. When it fails, the user is led back to where the
   * record can be opened anew, and is told why.
   */
  protected async change(row: string, send: () => Promise<void>, complaint = 'changeFailed'): Promise<void> {
    this.loading(true);
    try {
      await send();
      if (this.editing.peek() === row) this.editing('');
    } catch (error) {
      console.error(error);
      // The page is on its way to the sign-in, which a step back would stop.
      if ((error as Failure).status !== 401) this.#leave(() => App.warn(complaint, error as Failure));
    } finally {
      this.loading(false);
    }
  }

  /** What is to be said opens over the next screen. */
  #leave(say: () => void): void {
    if (this.hasLeft) {
      say();
      return;
    }
    addEventListener('popstate', say, { once: true });
    goBack();
  }
}

function getRoot(): HTMLElement {
  return document.getElementById('root-container') as HTMLElement;
}

// As the comments, it gets the details as a member of its parameters.
ko.components.register('record-busy', { template: busyTemplate, synchronous: true });
