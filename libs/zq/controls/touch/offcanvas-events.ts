import $ from 'zqs/zqjquery';

/** Raises an event of the DOM utility library on a drawer. False when a handler refuses. */
export function raise(drawer: HTMLElement, type: string, data?: object): boolean {
  const event = $.Event(type);
  $(drawer).trigger(event, data && [data]);
  return !event.isDefaultPrevented();
}
