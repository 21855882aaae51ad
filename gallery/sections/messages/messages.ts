/*
 * Shows messages written straight into the page and two lists of messages above it, one of them
 * displayed as notifications. A button adds a record to an observable array, the provider around
 * that array feeds the list, and closing a message takes its record out again. One counter numbers
 * the records of both lists.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import type { MessageRecord } from 'zqs/zqmessage';
import 'zqs/zqmessages';

export const view = `
<h2>In the page</h2>
<zq-messages>
  <zq-message message='{"severity": "error", "summary": "Press 4 stands still", "detail": "The safety door is open."}'></zq-message>
  <zq-message message='{"severity": "warning", "summary": "Oil is low", "detail": "There is enough for two hours."}'></zq-message>
  <zq-message message='{"severity": "confirmation", "summary": "The report was sent"}'></zq-message>
  <zq-message message='{"severity": "info", "summary": "New shift plan", "detail": "It holds from Monday.", "timestamp": "2026-12-01T08:30:00"}'></zq-message>
  <zq-message message='{"severity": "none", "summary": "Nothing special", "closeAffordance": "none"}'></zq-message>
</zq-messages>

<h2>Above the page</h2>
<div class="states">
  <zq-button label="Across the page" on-zq-action="[[() => add(general, 'warning')]]"></zq-button>
  <zq-button label="A note in the corner, for five seconds" on-zq-action="[[() => add(notes, 'confirmation', 'on')]]"></zq-button>
</div>
<zq-messages messages="[[generalData]]" position="{}" on-zq-close="[[forget]]"></zq-messages>
<zq-messages messages="[[notesData]]" position="{}" display="notification" on-zq-close="[[forget]]"></zq-messages>`;

export default class Messages {
  #count = 0;
  readonly general = ko.observableArray<MessageRecord & { id: number }>();
  readonly notes = ko.observableArray<MessageRecord & { id: number }>();
  /**
   * Wraps the observable array declared above, which must therefore come first; fields get their
   * values from top to bottom.
   */
  readonly generalData = new ArrayDataProvider(this.general, { keyAttributes: 'id' });
  readonly notesData = new ArrayDataProvider(this.notes, { keyAttributes: 'id' });

  /**
   * Raises the counter before it is used, so the first record has the id 1 and the text Order 1 is
   * ready. As both lists share the counter, an id never occurs in both. Without the last argument
   * autoTimeout stays undefined, as it does for messages across the page.
   */
  add(list: ko.ObservableArray, severity: MessageRecord['severity'], autoTimeout?: 'on'): void {
    this.#count++;
    const summary = `Order ${this.#count} is ready`;
    list.push({ id: this.#count, severity, summary, detail: 'It waits in hall 2.', autoTimeout });
  }

  /** What has been read shall not come back when the messages are fetched again. */
  readonly forget = ({ target }: Event) => {
    const { message } = target as HTMLElementTagNameMap['zq-message'];
    // Both lists are searched because the handler serves both and is not told which one it was;
    // the list without the record stays as it is. Records are compared by reference, so a copy
    // with the same id would match nothing.
    for (const list of [this.general, this.notes]) list.remove((record) => record === message);
  };
}
