import ko from 'knockout';
import App from '../../app';
import { Draft } from '../../draft';
import type { Failure } from '../../failures';
import { formatTime } from '../../formatTime';
import type { Comment } from '../../services/records';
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
  readonly commentsEntry = ko.observable('');
  /** What stands in the field. It becomes `commentsEntry` when the user leaves the field. */
  readonly typedComment = ko.observable<string | undefined>();
  /** Comments that the server has not answered yet. */
  readonly sentComments = ko.observableArray<{ text: string }>();
  readonly back = App.goBack;
  readonly timeString = formatTime;
  /** Answers may come after the user has left. They must not lead away from the screen that is shown by then. */
  protected hasLeft = false;

  /** A tap beside the rows closes their editors. The tapped node itself may have gone by the time it is heard of. */
  handleRootTouchEvent = (event: Event): void => {
    const isOnRow = event
      .composedPath()
      .some((node) => node instanceof Element && node.matches('.controls-select, .fact-editor, .bottom-bar'));
    if (!isOnRow) this.editing('');
  };

  getCommentCreatedBy = ({ createdBy }: Comment): string => createdBy;
  getCommentCreatedTime = ({ createdTime }: Comment): string => formatTime(createdTime);

  addComment = async (): Promise<void> => {
    const text = this.commentsEntry().trim();
    if (!text) return;
    this.commentsEntry('');
    const comment = { text };
    this.sentComments.unshift(comment);
    // It stands above all others, which may have been scrolled.
    document.querySelector('.comments')?.scrollTo({ top: 0 });
    try {
      await this.sendComment(text);
    } catch (error) {
      console.error(error);
      // Nobody should have to type it again, nor what was typed since.
      this.commentsEntry([text, this.typedComment() ?? this.commentsEntry()].filter(Boolean).join(' '));
      App.warn('commentFailed', error as Failure);
    } finally {
      this.sentComments.remove(comment);
    }
  };

  dispose(): void {
    this.hasLeft = true;
    getRoot().removeEventListener('click', this.handleRootTouchEvent);
  }

  protected closeEditorsBeside(): void {
    getRoot().addEventListener('click', this.handleRootTouchEvent);
  }

  /** Whoever leaves in the middle of a comment finds it in the field when the record is opened again. */
  protected keepComment(recordId: string): void {
    const draft = new Draft<string>(`comment ${recordId}`);
    this.commentsEntry(draft.read() ?? '');
    const keep = (text?: string) => draft.write(text);
    this.commentsEntry.subscribe(keep);
    this.typedComment.subscribe(keep);
  }

  protected abstract sendComment(text: string): Promise<void>;

  /** Sends a change. When it fails, the user is told so and is led back to where the record can be opened anew. */
  protected async change(send: () => Promise<void>, complaint = 'changeFailed'): Promise<void> {
    this.loading(true);
    try {
      await send();
      this.editing('');
    } catch (error) {
      console.error(error);
      App.warn(complaint, error as Failure);
      if (!this.hasLeft) this.back();
    } finally {
      this.loading(false);
    }
  }
}

function getRoot(): HTMLElement {
  return document.getElementById('root-container') as HTMLElement;
}

// Both screens are its data.
ko.components.register('record-busy', { template: busyTemplate, synchronous: true });
