/*
 * Lets the reader edit machines while a pretended server is up, slow, failing or absent. The list,
 * the details and the queue of waiting writes are three views of one store. Choosing a row changes
 * first, whose key leads to the details being fetched. Each write reports its outcome and then
 * reads the list and the queue again. Reads can overtake one another, so the list and the details
 * each count their requests and drop an answer that a newer one has replaced.
 */
import ko from 'knockout';
import { persistenceManager } from 'persist/persistenceManager';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqfilepicker';
import 'zqs/zqinputtext';
import 'zqs/zqlistview';
import 'zqs/zqselectcombobox';
import { type Machine, makeMachines } from '../../machines';
import { startOfflineLayer } from '../../offline-plant';
import { SERVER, type ServerState, startServer } from '../../offline-server';
import '../../lists.css';
import '../../offline.css';

export const view = `
<div class="gallery-row">
  <zq-buttonset-one value="{{state}}" aria-label="The server">
    <zq-option value="up">Up</zq-option>
    <zq-option value="slow">Slow</zq-option>
    <zq-option value="failing">Failing</zq-option>
    <zq-option value="absent">Absent</zq-option>
  </zq-buttonset-one>
  <zq-button label="Read again" on-zq-action="[[readList]]"></zq-button>
  <span role="status"><zq-bind-text value="[[outcome]]"></zq-bind-text></span>
</div>
<div class="states">
  <div class="offline-column">
    <zq-select-one label-hint="Place" options="[[places]]" value="{{place}}"></zq-select-one>
    <zq-list-view class="gallery-list" aria-label="Machines" data="[[machines]]" selection-mode="single"
        first-selected-item="{{first}}" scroll-policy-options.fetch-size="50">
      <template slot="itemTemplate" data-zq-as="item">
        <b><zq-bind-text value="[[item.data.name]]"></zq-bind-text></b>
        <p class="gallery-note"><zq-bind-text value="[[item.data.place]]"></zq-bind-text></p>
      </template>
    </zq-list-view>
  </div>
  <div class="offline-column">
    <zq-bind-if test="[[machine]]">
      <zq-bind-if test="[[photo]]"><img :src="[[photo]]" :alt="[['Photo of ' + machine().name]]"></zq-bind-if>
      <zq-bind-if test="[[!photo()]]"><p class="gallery-note">The photo has yet to be read.</p></zq-bind-if>
      <zq-input-text label-hint="Name" value="{{name}}"></zq-input-text>
      <div class="gallery-row">
        <zq-button label="Save" chroming="solid" on-zq-action="[[save]]"></zq-button>
        <zq-button label="Delete" on-zq-action="[[remove]]"></zq-button>
        <zq-file-picker accept="[[['image/*']]]" selection-mode="single" on-zq-select="[[upload]]">
          <zq-button slot="trigger" label="Change the photo"></zq-button>
        </zq-file-picker>
      </div>
    </zq-bind-if>
    <zq-bind-if test="[[!machine()]]"><p class="gallery-note">Choose a machine.</p></zq-bind-if>
  </div>
  <div class="offline-column">
    <h3>Waiting for the server</h3>
    <zq-bind-if test="[[waiting().length === 0]]"><p class="gallery-note">Nothing waits.</p></zq-bind-if>
    <ol class="offline-log">
      <zq-bind-for-each data="[[waiting]]">
        <template data-zq-as="write"><li><zq-bind-text value="[[write.data]]"></zq-bind-text></li></template>
      </zq-bind-for-each>
    </ol>
    <div><zq-button label="Send" disabled="[[waiting().length === 0]]" on-zq-action="[[send]]"></zq-button></div>
  </div>
</div>`;

const STATE_KEY = 'offline-server-state';
/**
 * The state survives a reload within the same tab. A missing entry gives null, and so 'up'; the
 * cast doesn't check what was stored.
 */
const state = ko.observable<ServerState>((sessionStorage.getItem(STATE_KEY) as ServerState) ?? 'up');
state.subscribe((value) => sessionStorage.setItem(STATE_KEY, value));

// Both start while the module loads, before an instance exists, because the constructor fetches at
// once.
startServer(state);
startOfflineLayer();

/**
 * The set drops repeated places and keeps the order of their first appearance. 'All' leads the
 * list and stands for no filter.
 */
const PLACES = ['All', ...new Set(makeMachines(10).map(({ place }) => place))];

export default class Offline {
  readonly state = state;
  readonly outcome = ko.observable('');
  readonly places = PLACES.map((place) => ({ value: place, label: place }));
  readonly place = ko.observable('All');
  readonly rows = ko.observableArray<Machine>();
  readonly machines = new ArrayDataProvider(this.rows, { keyAttributes: 'id' });
  /**
   * A null key means that no row is selected.
   */
  readonly first = ko.observable<{ key: number | null }>({ key: null });
  readonly machine = ko.observable<Machine>();
  /**
   * Kept apart from the machine, so that typing changes nothing there until it is saved.
   */
  readonly name = ko.observable('');
  /**
   * Holds an object URL, or an empty string when there is no photo.
   */
  readonly photo = ko.observable('');
  readonly waiting = ko.observableArray<string>();
  readonly #syncManager = persistenceManager.getSyncManager();
  #lists = 0;
  #choices = 0;

  constructor() {
    this.place.subscribe(this.readList);
    // The list may write a new object with the same key. A computed over the bare key notifies
    // only when the key itself changes, so the details aren't fetched again for the same machine.
    const key = ko.pureComputed(() => this.first()?.key);
    key.subscribe((id) => this.#choose(id));
    this.readList();
    this.#readLog();
  }

  /**
   * Fetches the machines of the chosen place. A refused read leaves the rows as they were and only
   * changes the outcome.
   */
  readonly readList = async () => {
    this.#lists += 1;
    const turn = this.#lists;
    const place = this.place();
    const query = place === 'All' ? '' : `?${new URLSearchParams({ place })}`;
    const response = await fetch(`${SERVER}/machines${query}`);
    // If the place changes while read 1 is under way, read 2 raises the counter to 2, and the late
    // answer of read 1 is dropped.
    if (turn !== this.#lists) return;
    if (response.ok) this.rows(await response.json());
    else this.outcome(`The machines can't be read: ${response.statusText || response.status}`);
  };

  /**
   * Fetches details and photo side by side. Either may be refused without spoiling the other: a
   * machine without a photo still opens.
   */
  async #choose(id: number | null | undefined): Promise<void> {
    // Counted even when nothing is chosen, so that a pending answer can't reopen the details after
    // they were closed.
    this.#choices += 1;
    const turn = this.#choices;
    if (id == null) return this.machine(undefined);
    const [machine, photo] = await Promise.all(
      ['machines', 'photos'].map((kind) => fetch(`${SERVER}/${kind}/${id}`)),
    );
    const details = machine.ok ? await machine.json() : undefined;
    const picture = photo.ok ? await photo.blob() : undefined;
    // Checked after both bodies are read, as the choice may change during any of the waits above.
    if (turn !== this.#choices) return;
    this.name(details?.name ?? '');
    this.#show(picture);
    // Comes last, because it makes the details appear, and name and photo should be in place by
    // then.
    this.machine(details);
  }

  #show(picture: Blob | undefined): void {
    // An object URL keeps its blob in memory until it is revoked. Revoking an empty string does
    // nothing.
    URL.revokeObjectURL(this.photo());
    this.photo(picture ? URL.createObjectURL(picture) : '');
  }

  async #readLog(): Promise<void> {
    const log = await this.#syncManager.getSyncLog();
    // Only the method and path are shown, without host or query.
    this.waiting(log.map(({ request }) => `${request.method} ${new URL(request.url).pathname}`));
  }

  /**
   * Sends one change for the chosen machine, which must exist; the buttons that lead here are
   * rendered only while it does.
   */
  async #write(method: string, kind: string, body?: BodyInit): Promise<Response> {
    const response = await fetch(`${SERVER}/${kind}/${this.machine()!.id}`, { method, body });
    // An answer counts as the server's own only when the page is online and the response lacks the
    // cache header.
    const isHere =
      persistenceManager.isOnline() && !response.headers.has('x-kestavo-stvk-cache-expiration-date');
    if (!response.ok) this.outcome(`The server has refused it: ${response.status}`);
    else this.outcome(isHere ? 'The server has it.' : 'Saved here. It waits for the server.');
    // Runs after a refusal, too. Since it follows the outcome, a list that can't be read replaces
    // that message with its own.
    await Promise.all([this.readList(), this.#readLog()]);
    return response;
  }

  readonly save = () =>
    this.#write('PUT', 'machines', JSON.stringify({ ...this.machine(), name: this.name() }));

  readonly remove = async () => {
    const { ok } = await this.#write('DELETE', 'machines');
    // Clearing the key closes the details by way of the subscription. After a refusal the machine
    // stays selected.
    if (ok) this.first({ key: null });
  };

  readonly upload = ({ detail }: CustomEvent<{ files: FileList }>) => {
    // The new photo appears at once, without waiting for the answer.
    this.#show(detail.files[0]);
    return this.#write('PUT', 'photos', detail.files[0]);
  };

  readonly send = async () => {
    try {
      await this.#syncManager.sync();
      this.outcome('The server has everything.');
    } catch (error) {
      this.outcome((error as Error).message);
    }
    // The error is caught above, so the list and the queue are read again after success and
    // failure alike.
    await Promise.all([this.readList(), this.#readLog()]);
  };
}
