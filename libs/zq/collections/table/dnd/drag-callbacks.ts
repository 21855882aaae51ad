import type { PlainRecord } from 'zqs/zqcore-base';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import type { Table } from '../table';

export const toTypes = (types: string | string[] | undefined) => [types ?? []].flat();

/**
 * Lets the page take part in a drag. What it does there must not end the drag.
 * @returns whether it has refused or accepted what would happen otherwise: by the event or, for a table on a plain
 * element, by the answer false
 */
export function callPage(
  { component }: Table,
  options: object | null | undefined,
  name: string,
  event: DragEvent,
  details: PlainRecord = {},
): boolean {
  const callback = (options as PlainRecord | null | undefined)?.[name];
  if (typeof callback !== 'function') return event.defaultPrevented;
  try {
    if (component._IsCustomElement()) {
      callback(event, details);
      return event.defaultPrevented;
    }
    const { dataTransfer } = event;
    const wrapped = Object.assign($.Event(event as never), { dataTransfer });
    return callback(wrapped, details) === false || wrapped.isDefaultPrevented();
  } catch (error) {
    Logger.error('Error: %o', error);
    return event.defaultPrevented;
  }
}

/** Whether what is being dragged has one of the types. Browsers tell them in lower case, and a plain text by its full name. */
export function hasType({ dataTransfer }: DragEvent, types: string | string[] | undefined): boolean {
  const names = toTypes(types).map((type) => type.toLowerCase());
  return names.some((name) => dataTransfer?.types.includes(name === 'text' ? 'text/plain' : name));
}
