/*
 * Shows popups that are opened by script: beside a button, as a modal with a further popup inside,
 * without a frame, and on a chosen side of a box. The buttons in the markup pass an id to the view
 * model, which finds the popup in the document and opens or closes it. The last popup is shared by
 * five buttons, so it gets a new position before each opening.
 */
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqinputtext';
import 'zqs/zqpopup';

/**
 * The hint popup lies inside the modal note, so it can be opened while the note is up.
 */
export const view = `
<div class="states">
  <figure>
    <figcaption>Beside its launcher, closes when the user goes on elsewhere</figcaption>
    <zq-button id="info-button" label="About the press" on-zq-action="[[() => open('info')]]"></zq-button>
    <zq-popup id="info" tail="simple">
      <h3>Press 4</h3>
      <p>Runs since 6:12. The next maintenance is due in 14 days.</p>
      <a href="#history" on-click="[[stay]]">Show its history</a>
    </zq-popup>
  </figure>
  <figure>
    <figcaption>Modal, with the focus in it</figcaption>
    <zq-button id="note-button" label="Add a note" on-zq-action="[[() => open('note')]]"></zq-button>
    <zq-popup id="note" role="dialog" aria-label="Add a note" modality="modal">
      <p><zq-text-area label-hint="Note" rows="3"></zq-text-area></p>
      <zq-button label="Save" chroming="solid" on-zq-action="[[() => close('note')]]"></zq-button>
      <zq-button id="hint-button" label="Hints" on-zq-action="[[() => open('hint')]]"></zq-button>
      <zq-popup id="hint" tail="simple">Say what you have seen, and where.</zq-popup>
    </zq-popup>
  </figure>
  <figure>
    <figcaption>Without a frame, at the end edge</figcaption>
    <zq-button id="picture-button" label="Show the picture" on-zq-action="[[() => open('picture')]]"></zq-button>
    <zq-popup id="picture" chrome="none" position.my.horizontal="end" position.at.horizontal="end">
      <svg width="160" height="90" role="img" aria-label="The press">
        <rect width="160" height="90" rx="12" fill="var(--zq-color-accent)" />
      </svg>
    </zq-popup>
  </figure>
</div>

<h2>On every side</h2>
<div id="middle" tabindex="0" style="width: max-content; margin: 6rem auto; padding: var(--zq-space-4);
  background: var(--zq-color-accent-subtle)">Tank 2</div>
<p class="gallery-row">
  <zq-bind-for-each data="[[sides]]">
    <template data-zq-as="side">
      <zq-button label="[[side.data.name]]" on-zq-action="[[() => openAt(side.data)]]"></zq-button>
    </template>
  </zq-bind-for-each>
</p>
<zq-popup id="side" tail="simple" auto-dismiss="none">71 % full</zq-popup>`;

type PopupElement = HTMLElementTagNameMap['zq-popup'];
/**
 * Taken from the element's own type, without the undefined that an optional property may have.
 */
type Position = NonNullable<PopupElement['position']>;

function getPopup(id: string): PopupElement {
  // The cast drops the null that getElementById returns for an unknown id. Callers must therefore
  // pass the id of a popup that is in the view.
  return document.getElementById(id) as PopupElement;
}

export default class Popups {
  /**
   * Each entry names a point of the popup (my) that is laid on a point of the box (at). For
   * 'above', the popup's bottom centre meets the box's top centre; for 'at the corner', its bottom
   * start corner meets the top end corner.
   */
  readonly sides: { name: string; my: Position['my']; at: Position['at'] }[] = [
    {
      name: 'above',
      my: { horizontal: 'center', vertical: 'bottom' },
      at: { horizontal: 'center', vertical: 'top' },
    },
    {
      name: 'below',
      my: { horizontal: 'center', vertical: 'top' },
      at: { horizontal: 'center', vertical: 'bottom' },
    },
    {
      name: 'before',
      my: { horizontal: 'end', vertical: 'center' },
      at: { horizontal: 'start', vertical: 'center' },
    },
    {
      name: 'after',
      my: { horizontal: 'start', vertical: 'center' },
      at: { horizontal: 'end', vertical: 'center' },
    },
    {
      name: 'at the corner',
      my: { horizontal: 'start', vertical: 'bottom' },
      at: { horizontal: 'end', vertical: 'top' },
    },
  ];

  /**
   * The launcher is found by a naming rule: 'note' opens #note against #note-button. A popup added
   * to the view needs a button whose id follows the same pattern.
   */
  readonly open = (id: string) => getPopup(id).open(`#${id}-button`);
  readonly close = (id: string) => getPopup(id).close();
  readonly stay = (_: unknown, event: Event) => event.preventDefault();

  readonly openAt = ({ my, at }: Popups['sides'][number]) => {
    const popup = getPopup('side');
    // Set before open, because the popup still carries the position of the previous call. The
    // collision rule lets it change sides or shift when the chosen side has no room.
    popup.position = { my, at, collision: 'flipfit' };
    // The box is the launcher here, not the pressed button, since the positions are meant relative
    // to the box.
    popup.open('#middle');
  };
}
