import ko from 'knockout';
import 'zqs/zqbutton';
import 'zqs/zqinputtext';
import 'zqs/zqlistview';
import App, { type CurrentObjects } from '../../app';
import { formatTime } from '../../formatTime';
import { PagedRows } from '../../services/pagedRows';

interface SearchOptions<N extends keyof CurrentObjects> {
  /** The name under which a chosen record is handed on. */
  name: N;
  /** The state that shows it. */
  details: string;
  /** The key of the text that stands for an empty list. */
  nothing: string;
  read(text: string, offset: number, size: number): Promise<CurrentObjects[N][]>;
}

/** A list of records with a search field, from which one leads on. */
export abstract class RecordSearch<N extends 'incident' | 'workOrder'> {
  readonly App = App;
  readonly showNav = App.showNavigation;
  readonly formatTime = formatTime;
  readonly rows: PagedRows<CurrentObjects[N]>;
  protected readonly searchValue = ko.observable('');

  constructor(private readonly search: SearchOptions<N>) {
    this.rows = new PagedRows<CurrentObjects[N]>(
      (offset, size) => search.read(this.searchValue.peek() ?? '', offset, size),
      App.getTranslatedText,
    );
  }

  get dataSource(): PagedRows<CurrentObjects[N]>['dataSource'] {
    return this.rows.dataSource;
  }

  /** Who comes back finds the list as it was, with what has changed in the record; who opens it anew, a new one. */
  handleAttached({ fromCache }: { fromCache: boolean }): void {
    if (!fromCache) return;
    const record = App.getCurrentObject(this.search.name);
    if (!App.hasGoneBack) this.rows.restart();
    else if (record) this.rows.update(record);
  }

  emptyText(): string {
    return App.getTranslatedText(this.searchValue() ? 'nothingFound' : this.search.nothing);
  }

  optionChange = (): void => this.rows.restart();

  next = ({ detail }: CustomEvent<{ context: { data: CurrentObjects[N] } }>): void => {
    App.setCurrentObject(this.search.name, detail.context.data);
    App.goTo(this.search.details);
  };
}
