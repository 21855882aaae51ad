/*
 * Shows machine cards in film strips, as rows and as a column, with different arrows, looping and
 * numbers per page. The first strip shares its current item with the paragraph below it, and no
 * other strip is bound to that observable. A timer swaps the cards of the live strip one by one.
 */
import ko from 'knockout';
import 'zqs/zqfilmstrip';
import { makeMachineCards } from '../../machine-cards';
import { makeMachines } from '../../machines';

export const view = `
<h2>Machines, as many as fit</h2>
<zq-film-strip current-item="{{current}}">${makeMachineCards('machines')}</zq-film-strip>
<p>The current one has the index <zq-bind-text value="[[current().index]]"></zq-bind-text>.</p>

<h2>Two at a time, round and round, with arrows above them</h2>
<zq-film-strip looping="page" max-items-per-page="2" arrow-placement="overlay" arrow-visibility="hover">${makeMachineCards('machines')}</zq-film-strip>

<h2>Other states</h2>
<div class="states">
  <figure>
    <figcaption>A column</figcaption>
    <div style="height: 24rem; width: 100%"><zq-film-strip orientation="vertical">${makeMachineCards('machines')}</zq-film-strip></div>
  </figure>
  <figure>
    <figcaption>Changes ten times a second</figcaption>
    <zq-film-strip style="width: 100%" arrow-visibility="visible">${makeMachineCards('live')}</zq-film-strip>
  </figure>
  <figure>
    <figcaption>All fits</figcaption>
    <zq-film-strip style="width: 100%">${makeMachineCards('few')}</zq-film-strip>
  </figure>
</div>`;

export default class FilmStrip {
  readonly machines = makeMachines(20);
  readonly few = makeMachines(1);
  /**
   * An object, not a bare number: the paragraph reads current().index, so every value written here
   * must carry an index. Index 6 is the seventh of the 20 machines.
   */
  readonly current = ko.observable({ index: 6 });
  readonly live = ko.observableArray(makeMachines(6));

  constructor() {
    let count = 6;
    setInterval(() => {
      // The place is worked out before count++ runs, so Order 6 takes index 0 and Order 11 takes
      // index 5. Ids keep rising, and none comes back.
      this.live.splice(count % 6, 1, { id: count, name: `Order ${count++}`, place: 'In work' });
    }, 100);
  }
}
