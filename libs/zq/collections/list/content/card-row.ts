import { CARD_ROW_CLASS } from '../style-classes';
import type { ContentHost } from './content-handler';

/** Adds the element that all cards of a list stand in: for assistive technology they are one row of a grid. */
export function makeCardRow(list: HTMLElement, host: ContentHost): HTMLElement {
  const container = document.createElement('li');
  container.className = CARD_ROW_CLASS;
  container.setAttribute('role', 'presentation');
  const row = document.createElement('ul');
  row.className = host.classes.group;
  row.setAttribute('role', 'row');
  container.append(row);
  list.append(container);
  return row;
}
