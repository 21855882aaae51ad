/** What tests of many folders do to the page and to the device that it is on. */
import { cdp } from 'vitest/browser';
import { Config } from 'zqs/zqconfig';
import { Context } from 'zqs/zqcontext';

/** The limit allows for machines that run many pages at once. */
export function whenReady(): Promise<void> {
  return Context.getPageContext().getBusyContext().whenReady(10_000);
}

/** English comes back after the test. */
export function switchLocale(locale: string): Promise<void> {
  return new Promise((resolve) => Config.setLocale(locale, resolve));
}

/** Moves the device to another time zone; the empty name brings it home. */
export function travelTo(timezoneId: string): Promise<unknown> {
  return cdp().send('Emulation.setTimezoneOverride', { timezoneId });
}
