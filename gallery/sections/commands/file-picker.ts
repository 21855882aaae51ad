/*
 * Shows file pickers in four setups whose results all end in a single line of text. A successful
 * selection and a refused one go to different handlers, but both write the same observable, so the
 * newest result replaces the one before.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqfilepicker';

export const view = `
<h2>Files by click or drop</h2>
<div class="states">
  <figure>
    <figcaption>Any files</figcaption>
    <zq-file-picker on-zq-select="[[take]]" style="width: 100%"></zq-file-picker>
  </figure>
  <figure>
    <figcaption>One picture</figcaption>
    <zq-file-picker accept="[[['image/*']]]" selection-mode="single" on-zq-select="[[take]]"
      on-zq-invalid-select="[[refuse]]" style="width: 100%"></zq-file-picker>
  </figure>
  <figure>
    <figcaption>Disabled</figcaption>
    <zq-file-picker disabled style="width: 100%"></zq-file-picker>
  </figure>
  <figure>
    <figcaption>A trigger of the page's own</figcaption>
    <zq-file-picker on-zq-select="[[take]]"><zq-button slot="trigger" label="Add pictures"></zq-button></zq-file-picker>
  </figure>
</div>
<p><zq-bind-text value="[[outcome]]"></zq-bind-text></p>`;

export default class FilePickers {
  readonly outcome = ko.observable('');

  /**
   * A FileList has no map method, hence the spread into an array; two files give "a.png,b.png".
   */
  readonly take = ({ detail }: CustomEvent<{ files: FileList }>) =>
    this.outcome([...detail.files].map(({ name }) => name).join());
  /**
   * Shows the first message only; when the event carries no messages, the text becomes empty and
   * the earlier outcome disappears.
   */
  readonly refuse = ({ detail }: CustomEvent<{ messages?: { summary: string }[] }>) =>
    this.outcome(detail.messages?.[0].summary ?? '');
}
