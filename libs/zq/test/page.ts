/** What tests of many folders do to the page and to the device that it is on. */
import ko from 'knockout';
import { cdp, userEvent } from 'vitest/browser';
import { Config } from 'zqs/zqconfig';
import { Context } from 'zqs/zqcontext';

/** The limit allows for machines that run many pages at once. */
export function whenReady(): Promise<void> {
  return Context.getPageContext().getBusyContext().whenReady(10_000);
}

/** The pointer stays where it was last, and would hover whatever comes there. */
export async function takePointerAway(): Promise<void> {
  const corner = document.createElement('div');
  corner.style.cssText = 'position: fixed; inset: auto 0 0 auto; width: 2px; height: 2px; z-index: 999999';
  document.body.append(corner);
  await userEvent.hover(corner);
  corner.remove();
}

/** Shows markup as a page would, bound to a view model, and waits until it is ready. */
export async function bind(markup: string, viewModel: object = {}): Promise<HTMLElement> {
  const main = document.createElement('main');
  main.innerHTML = markup;
  document.body.append(main);
  ko.applyBindings(viewModel, main);
  await whenReady();
  return main;
}

/** English comes back after the test. */
export function switchLocale(locale: string): Promise<void> {
  return new Promise((resolve) => Config.setLocale(locale, resolve));
}

/** Moves the device to another time zone; the empty name brings it home. */
export function travelTo(timezoneId: string): Promise<unknown> {
  return cdp().send('Emulation.setTimezoneOverride', { timezoneId });
}
