/** What tests of many folders do to the page and to the device that it is on. */
import ko from 'knockout';
import { onTestFinished, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { Config } from 'zqs/zqconfig';
import { Context } from 'zqs/zqcontext';
import { LONGEST_WAIT } from './patience';

export function whenReady(): Promise<void> {
  return Context.getPageContext().getBusyContext().whenReady(LONGEST_WAIT);
}

/** Whether the pointer is in the last corner of the window. */
let isPointerAway = false;
const notePointer = ({ clientX, clientY, isTrusted }: MouseEvent) => {
  if (isTrusted) isPointerAway = clientX >= innerWidth - 2 && clientY >= innerHeight - 2;
};
window.addEventListener('mousemove', notePointer, { capture: true });

/** The pointer stays where it was last, and would hover whatever comes there. */
export async function takePointerAway(): Promise<void> {
  if (isPointerAway) return;
  const corner = document.createElement('div');
  // By this it is found, whatever else comes into the page meanwhile.
  corner.id = 'last-corner';
  corner.style.cssText = 'position: fixed; inset: auto 0 0 auto; width: 2px; height: 2px; z-index: 999999';
  document.body.append(corner);
  // Without looking first whether it could be clicked, which takes very long on a busy machine.
  await userEvent.hover(corner, { force: true });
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

/** Has the browser say what is pressed only once the focus has got there, as Firefox does, until the test ends. */
export function delayActive(): void {
  const { matches } = Element.prototype;
  vi.spyOn(Element.prototype, 'matches').mockImplementation(function (this: Element, selector) {
    const isEarly = selector === ':active' && document.activeElement === document.body;
    return !isEarly && matches.call(this, selector);
  });
}

/** Gives the focus to what scrolls, as Firefox does at Tab before it goes to what is in there. */
export function takeTabStop(scroller: Element): void {
  vi.spyOn(document, 'activeElement', 'get').mockReturnValueOnce(scroller);
  scroller.dispatchEvent(new FocusEvent('focus'));
}

/** From now on time passes only by `vi.advanceTimersByTime`, also for events, until the test ends. */
export function stopTime(): void {
  vi.useFakeTimers();
  vi.spyOn(Event.prototype, 'timeStamp', 'get').mockImplementation(() => performance.now());
}

/** English comes back after the test. */
export function switchLocale(locale: string): Promise<void> {
  return new Promise((resolve) => Config.setLocale(locale, resolve));
}

/** Gives the system a setting of its user's, such as "prefers-reduced-motion", until the test ends. */
export async function setPreference(name: string, value: string): Promise<void> {
  const set = (wanted: string) =>
    cdp().send('Emulation.setEmulatedMedia', { features: [{ name, value: wanted }] });
  await set(value);
  onTestFinished(async () => void (await set('')));
}

/** Prints the page, and reads something in it while it is laid out for paper. */
export async function readOnPaper<T>(read: () => T): Promise<T | undefined> {
  const paper = matchMedia('print');
  let result: T | undefined;
  const follow = () => {
    if (paper.matches) result = read();
  };
  paper.addEventListener('change', follow);
  await cdp().send('Page.printToPDF');
  paper.removeEventListener('change', follow);
  return result;
}

let isAtHome = true;

/** Moves the device to another time zone; the empty name brings it home. */
export async function travelTo(timezoneId: string): Promise<void> {
  if (!timezoneId && isAtHome) return;
  await cdp().send('Emulation.setTimezoneOverride', { timezoneId });
  isAtHome = !timezoneId;
}
