/*
 * Lets a width be typed in a popup or a dialog and shows it as the width of a box. Both openers
 * work on the one width observable: opening puts its current value into the form, OK writes the
 * new value back, and Cancel leaves it alone. The elements are looked up by id on opening, so the
 * view has to be in the document by then.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqdialog';
import 'zqs/zqpopup';
import { SizeForm } from 'zqs/zqsizeform';

export const view = `
<p>How the users of a collection type the width of a column</p>
<div class="gallery-row">
  <div :style="[[{ width: width() + 'px' }]]" style="flex: none; border-inline-end: 2px solid var(--zq-color-accent)">
    <zq-bind-text value="[[width]]"></zq-bind-text> px
  </div>
  <zq-button id="popup-button" label="In a popup" on-zq-action="[[openPopup]]"></zq-button>
  <zq-button label="In a dialog" on-zq-action="[[openDialog]]"></zq-button>
</div>
<zq-popup id="popup" role="dialog" aria-label="Column width" modality="modal">
  <div id="popup-body"></div>
  <div id="popup-footer" class="gallery-row" style="justify-content: end; margin-block-start: var(--zq-space-4)"></div>
</zq-popup>
<zq-dialog id="dialog" dialog-title="Column width">
  <div id="dialog-body"></div>
  <div id="dialog-footer" slot="footer"></div>
</zq-dialog>`;

type Surface = HTMLElementTagNameMap['zq-dialog' | 'zq-popup'];

export default class SizeForms {
  readonly width = ko.observable(180);
  readonly openPopup = this.#makeOpener('popup', '#popup-button');
  readonly openDialog = this.#makeOpener('dialog');

  /** Opens a surface, in which the form stands from the first time on. */
  #makeOpener(id: string, launcher?: string): () => void {
    // One form per opener, kept between openings; making it anew would append a second field and
    // more buttons to the same surface.
    let form: SizeForm | undefined;
    return () => {
      const surface = document.getElementById(id) as Surface;
      form ??= this.#makeForm(id, () => surface.close());
      form.show(this.width());
      surface.open(launcher);
    };
  }

  #makeForm(id: string, close: () => void): SizeForm {
    const form = new SizeForm({
      field: { id: `${id}-width`, label: 'Width in pixels' },
      cancelButton: { id: `${id}-cancel`, label: 'Cancel' },
      submitButton: { id: `${id}-ok`, label: 'OK' },
      submit: (width) => {
        this.width(width);
        close();
      },
      cancel: close,
    });
    // The ids have to match the view: 'popup' leads to popup-body and popup-footer. If one is
    // absent, that part of the form is not placed.
    document.getElementById(`${id}-body`)?.append(form.field);
    document.getElementById(`${id}-footer`)?.append(...form.buttons);
    return form;
  }
}
