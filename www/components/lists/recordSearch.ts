import ko from 'knockout';
import 'zqs/zqbutton';
import 'zqs/zqinputtext';
import 'zqs/zqlistview';
import App, { type CurrentObjects } from '../../app';
import { formatTime } from '../../formatTime';
import { PagedRows } from '../../services/pagedRows';
import { NewRows } from './newRows';
import template from './recordSearch.html?raw';

/** Milliseconds without a key after which a text is searched for. */
const TYPING_PAUSE = 400;

interface SearchOptions<N extends keyof CurrentObjects> {
  /** The name under which a chosen record is handed on. */
  name: N;
  /** The state that shows it. */
  details: string;
  /** The component that shows a record in the list. */
  row: string;
  /** The keys of what screen readers call the search field and the list. */
  fieldLabel: string;
  listLabel: string;
  /** The key of the text that stands for an empty list. */
  nothing: string;
  read(text: string, offset: number, size: number): Promise<CurrentObjects[N][]>;
  /** Reads a record again, where the screens that it leads to change it but don't get the whole of it anew. */
  reread?(record: CurrentObjects[N]): Promise<CurrentObjects[N] | undefined>;
  /** The key of what offers the records that have come up above the list. */
  news: string;
}

/** A list of records with a search field, from which one leads on. */
export abstract class RecordSearch<N extends 'incident' | 'workOrder'> {
  readonly App = App;
  readonly showNav = App.showNavigation;
  readonly formatTime = formatTime;
  readonly rows: PagedRows<CurrentObjects[N]>;
  readonly searchValue = ko.observable('');
  /** What stands in the field, once the user pauses. */
  readonly typedText = ko
    .observable<string | undefined>()
    .extend({ rateLimit: { timeout: TYPING_PAUSE, method: 'notifyWhenChangesStop' } });
  readonly newRows: NewRows<CurrentObjects[N]>;
  /** What the rows were searched for. */
  readonly #text = ko.observable('');

  constructor(readonly search: SearchOptions<N>) {
    this.rows = new PagedRows<CurrentObjects[N]>((offset, size) =>
      search.read(this.#text.peek(), offset, size),
    );
    this.newRows = new NewRows(this.rows);
    this.typedText.subscribe((text) => this.#searchFor(text));
    // The list is kept as long as the app, and so are these.
    App.followAnswers(search.name, (record) => this.rows.update(record));
    App.chosenAgain.subscribe((state) => {
      if (state === `${search.name}Search`) this.newRows.renew();
    });
  }

  get dataSource(): PagedRows<CurrentObjects[N]>['dataSource'] {
    return this.rows.dataSource;
  }

  /**
   * Who comes back finds the list as it was, with what has changed in the record. Who opens it anew, or is done with the
   * record, gets a new one.
   */
  handleAttached({ fromCache }: { fromCache: boolean }): void {
    const record = App.getCurrentObject(this.search.name);
    if (fromCache && (!App.hasGoneBack || record === null)) this.newRows.renew();
    else if (fromCache && record) this.#reread(record);
    this.newRows.start();
  }

  handleDetached(): void {
    this.newRows.stop();
  }

  emptyText(): string {
    return App.getTranslatedText(this.#text() ? 'nothingFound' : this.search.nothing);
  }

  optionChange = (): void => this.#searchFor(this.searchValue.peek());

  next = ({ detail }: CustomEvent<{ context: { data: CurrentObjects[N] } }>): void =>
    this.open(detail.context.data);

  open(record: CurrentObjects[N]): void {
    App.setCurrentObject(this.search.name, record);
    App.goTo(this.search.details);
  }

  async #reread(record: CurrentObjects[N]): Promise<void> {
    try {
      const current = await this.search.reread?.(record);
      if (current) this.rows.update(current);
    } catch (error) {
      // Nobody has asked for this.
      console.error(error);
    }
  }

  #searchFor(text?: string | null): void {
    // Phones add a blank to the words that they complete.
    const wanted = text?.trim() ?? '';
    if (wanted === this.#text.peek()) return;
    this.#text(wanted);
    this.rows.restart();
  }
}

// The screen is its data.
ko.components.register('record-search', { template, synchronous: true });
