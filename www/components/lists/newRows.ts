import ko from 'knockout';
import { focusScreen } from '../../focusScreen';
import { cameBack, isPresent } from '../../presence';
import type { PagedRows } from '../../services/pagedRows';

/** Milliseconds between two looks. */
const INTERVAL = 30_000;

/**
 * Looks for new rows while a list is open, and for what has changed in those that are there. New ones show only when the
 * user wants them, and so do others that have come up past what was read.
 */
export class NewRows<D extends { id: string }> {
  /** The first rows as they are now, once the list lacks some above its own. */
  readonly found = ko.observable<D[]>();
  #timer?: number;
  #returnWatch?: ko.Subscription;
  #nextLook = 0;

  constructor(private readonly rows: PagedRows<D>) {
    rows.dataSource.subscribe(() => this.found(undefined));
  }

  /** Shows the newest rows. Whoever has turned to the old ones by the time they come is offered them. */
  renew = async (): Promise<void> => {
    const unseen = await this.rows.renew();
    if (unseen) this.found(unseen);
  };

  show = (): void => {
    this.rows.restart(this.found.peek());
    // The button that had it has gone.
    focusScreen();
  };

  start(): void {
    this.#returnWatch = cameBack.subscribe(this.#wake);
    this.#wake();
  }

  stop(): void {
    this.#returnWatch?.dispose();
    clearTimeout(this.#timer);
  }

  /** Looks when it is time to, which it may be at once for whoever comes back. */
  readonly #wake = (): void => {
    clearTimeout(this.#timer);
    // While the phone sleeps or has no connection, nothing is asked for.
    if (!isPresent()) return;
    if (Date.now() >= this.#nextLook) {
      this.#nextLook = Date.now() + INTERVAL;
      this.look();
    }
    this.#timer = window.setTimeout(this.#wake, this.#nextLook - Date.now());
  };

  async look(): Promise<void> {
    const { first } = this.rows;
    if (!first) return;
    try {
      const rows = await this.rows.look();
      if (rows && first === this.rows.first) this.found(rows);
    } catch (error) {
      // Nobody has asked for this, and the next look may do better.
      console.error(error);
    }
  }
}
