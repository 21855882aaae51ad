import { makeFailureNotice } from 'zqs/zqfailurenotice';
import { CLASSES } from '../style-classes';
import type { LumoDataGrid } from './data-grid-engine';

/** What stands in the place of the cells, or below them: that there are none, or that they couldn't be read. */
export class GridNotice {
  #element?: HTMLElement;

  constructor(private readonly grid: LumoDataGrid) {}

  /** The text of an empty grid, which the keyboard can go to; nothing where there are cells. */
  getEmptyText(): HTMLElement | undefined {
    return this.#element?.classList.contains(CLASSES.emptytext) ? this.#element : undefined;
  }

  showEmpty(): void {
    if (this.#element) return;
    const text = document.createElement('div');
    text.className = CLASSES.emptytext;
    text.append(this.grid.getText('msgNoData'));
    this.#show(text);
  }

  /** Brings the text up to date, as after a change of language. */
  refresh(): void {
    this.getEmptyText()?.replaceChildren(this.grid.getText('msgNoData'));
  }

  /** @param isPartial whether it stands below cells that can still be read */
  showFailure(tryAgain: () => void, isPartial = false): void {
    const press = () => {
      // The button that has the focus is about to go.
      this.grid.active.takeFocusBack();
      tryAgain();
    };
    const notice = makeFailureNotice(press, this.grid.getText('msgFetchFailed'));
    notice.classList.add(CLASSES.failure);
    notice.classList.toggle('zq-datagrid-partial-failure', isPartial);
    this.#show(notice);
  }

  hideFailure(): void {
    if (!this.getEmptyText()) this.hide();
  }

  hide(): void {
    this.#element?.remove();
    this.#element = undefined;
  }

  #show(element: HTMLElement): void {
    this.hide();
    this.#element = element;
    this.grid.frame.databody.after(element);
  }
}
