import 'zqs/zqbindings';
import 'zqs/zqbutton';
import './cards.css';

/** A card for each machine of an array that the view model has. */
export const makeMachineCards = (machines: string) => `
  <zq-bind-for-each data="[[${machines}]]">
    <template data-zq-as="machine">
      <article class="gallery-card">
        <h3><zq-bind-text value="[[machine.data.name]]"></zq-bind-text></h3>
        <p><zq-bind-text value="[[machine.data.place]]"></zq-bind-text></p>
        <zq-button label="Open" chroming="borderless"></zq-button>
      </article>
    </template>
  </zq-bind-for-each>`;
