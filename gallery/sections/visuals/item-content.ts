/*
 * Shows the same two stations twice, once by a template with an input and a button, once by a
 * function that draws a circle. A timer replaces the station data ten times a second while the
 * checkbox is on, and both views take it from one observable.
 */
import ko from 'knockout';
import 'zqs/zqinputtext';
import '../../drawing.css';
import '../../station-cards';

const NAMES = ['Press', 'Paint shop'];

export const view = `
<div class="gallery-drawings">
  <figure>
    <figcaption>Templates are stamped once: type a note while the data changes. F2 leads in and out</figcaption>
    <gallery-station-cards stations="[[stations]]" style="height: 21rem">
      <template slot="cardTemplate" data-zq-as="station">
        <svg width="200" height="144">
          <foreignObject width="200" height="144">
            <div class="gallery-card" :style="[[{ borderColor: getColor(station.state) }]]">
              <strong><zq-bind-text value="[[station.id]]"></zq-bind-text></strong>
              <zq-bind-text value="[[station.load]]"></zq-bind-text> %
              <zq-input-text placeholder="Note" label-hint="[[station.id]]"></zq-input-text>
              <button on-click="[[() => save(station.id)]]">Save</button>
            </div>
          </foreignObject>
        </svg>
      </template>
    </gallery-station-cards>
    <p><label><input type="checkbox" data-bind="checked: isLive" /> New data ten times a second</label></p>
    <p>Saved: <zq-bind-text value="[[saved().join(', ')]]"></zq-bind-text></p>
  </figure>
  <figure>
    <figcaption>A function makes each state</figcaption>
    <gallery-station-cards stations="[[stations]]" renderer="[[draw]]" style="height: 21rem"></gallery-station-cards>
  </figure>
</div>`;

interface State {
  hovered: boolean;
  selected: boolean;
}

function getColor({ hovered, selected }: State): string {
  // Selection wins over hovering when both are true.
  if (selected) return '#0a6aa1';
  return hovered ? '#7fb2d0' : '#c9d1d8';
}

export default class ItemContentSection {
  readonly isLive = ko.observable(true);
  /**
   * The ids stay the same through all updates; only the loads change, starting at 0 and 20.
   */
  readonly stations = ko.observable(NAMES.map((id, i) => ({ id, load: 20 * i })));
  readonly saved = ko.observableArray<string>();
  readonly getColor = getColor;

  constructor() {
    setInterval(() => {
      // The timer itself runs on when the box is cleared and merely skips the update. Loads wrap
      // round, so 99 is followed by 0.
      if (this.isLive())
        this.stations(this.stations().map(({ id, load }) => ({ id, load: (load + 1) % 100 })));
    }, 100);
  }

  readonly save = (id: string) => this.saved.push(id);

  readonly draw = ({ load, state }: { load: number; state: State }) => {
    // SVG elements need their namespace; a plain createElement would make an unknown HTML element
    // that draws nothing.
    const circle = document.createElementNS('http://www.w3.org/2000/svg', 'circle');
    // The radius grows from 8 at load 0 to 41 at load 99.
    const attributes = { cx: 100, cy: 72, r: 8 + load / 3, fill: getColor(state) };
    for (const [name, value] of Object.entries(attributes)) circle.setAttribute(name, String(value));
    return { insert: circle };
  };
}
