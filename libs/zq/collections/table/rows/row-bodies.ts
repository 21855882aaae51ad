import { CONTEXT_ATTR } from 'zqs/zqattributes';
import { Components } from 'zqs/zqcomponentcore';
import { TABLE_CLASSES } from '../table-names';

/** A body with more rows than this takes in no further ones at its ends. */
const ROWS_IN_BODY = 50;

/** Takes an element elsewhere in the page with the focus and the texts that are typed in it, where browsers can. */
function moveBefore(parent: Element, element: HTMLElement, next: Element | null): void {
  if ('moveBefore' in parent && parent.isConnected && element.isConnected) parent.moveBefore(element, next);
  else parent.insertBefore(element, next);
}

/**
 * Places the rows of a table in the page. A long table has several bodies, so that the browser can pass over whole
 * ones that are far away.
 */
export class RowBodies {
  /**
   * Hears when full bodies have been laid out. The browser remembers their heights at the same moment, and needs them
   * while nobody sees the rows.
   */
  readonly #layouts = new ResizeObserver((entries) => {
    for (const { target, contentRect } of entries) {
      if (contentRect.height === 0) continue;
      this.#layouts.unobserve(target);
      requestAnimationFrame(() => target.classList.add(TABLE_CLASSES.fullBody));
    }
  });

  /** @param end comes behind the rows */
  constructor(private readonly end: HTMLElement) {
    this.#addBefore(end);
  }

  get first(): HTMLTableSectionElement {
    return this.end.parentElement?.querySelector(
      `:scope > .${TABLE_CLASSES.body}`,
    ) as HTMLTableSectionElement;
  }

  /** Puts a row right behind another one, or before all of them. */
  place(row: HTMLElement, previous: HTMLElement | undefined): void {
    const body = (previous?.parentElement ?? this.first) as HTMLTableSectionElement;
    const next = previous ? previous.nextElementSibling : body.firstElementChild;
    if (next === row) return;
    const isFull = body.childElementCount >= ROWS_IN_BODY;
    const old = row.parentElement;
    if (!isFull || (previous && next)) {
      moveBefore(body, row, next);
    } else {
      const following = (previous ? body.nextElementSibling : body) as HTMLTableSectionElement;
      if (following !== this.end && following.firstElementChild === row) return;
      const hasRoom = following !== this.end && following.childElementCount < ROWS_IN_BODY;
      if (hasRoom) moveBefore(following, row, following.firstElementChild);
      else moveBefore(this.#addBefore(following), row, null);
      if (!body.classList.contains(TABLE_CLASSES.fullBody)) this.#layouts.observe(body);
    }
    if (old) this.#dropIfEmpty(old);
  }

  /** @param takeOut removes the row's element */
  remove(row: HTMLElement, takeOut: (row: HTMLElement) => void): void {
    const body = row.parentElement;
    takeOut(row);
    if (body) this.#dropIfEmpty(body);
  }

  #dropIfEmpty(body: Element): void {
    if (body.childElementCount === 0 && body !== this.first) body.remove();
  }

  #addBefore(next: HTMLElement): HTMLTableSectionElement {
    const body = document.createElement('tbody');
    body.className = TABLE_CLASSES.body;
    body.setAttribute(CONTEXT_ATTR, '');
    body.setAttribute(Components._ZQ_CONTAINER_ATTR, 'zqTable');
    next.before(body);
    return body;
  }
}
