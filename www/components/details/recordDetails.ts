import ko from 'knockout';
import App from '../../app';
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
  readonly back = App.goBack;
  readonly timeString = formatTime;
  /** Answers may come after the user has left. They must not lead away from the screen that is shown by then. */
  protected hasLeft = false;

  getCommentCreatedBy = ({ createdBy }: Comment): string => createdBy;
  getCommentCreatedTime = ({ createdTime }: Comment): string => formatTime(createdTime);

  addComment = async (): Promise<void> => {
    const text = this.commentsEntry().trim();
    if (!text) return;
    this.commentsEntry('');
    try {
      await this.sendComment(text);
    } catch (error) {
      console.error(error);
      // Nobody should have to type it again.
      if (!this.commentsEntry()) this.commentsEntry(text);
      App.warn('commentFailed', error as Failure);
    }
  };

  dispose(): void {
    this.hasLeft = true;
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

// Both screens are its data.
ko.components.register('record-busy', { template: busyTemplate, synchronous: true });
