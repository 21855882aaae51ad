/**
 * Test files share one page. After each test this puts back what a test may have changed for all, and fails
 * the test that left the page busy.
 */
import './renders';
import ko from 'knockout';
import { afterEach, beforeAll, expect, vi } from 'vitest';
import { Config } from 'zqs/zqconfig';
import { Context } from 'zqs/zqcontext';
import { Assert } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import 'zqs/theme/brevin.css';
import { switchLocale, takePointerAway } from './page';
import { LONGEST_WAIT } from './patience';

const LOCALE = 'en';
const logLevel = Logger.option('level');
document.documentElement.lang = LOCALE;

/** Otherwise mouse events of the next test would count as made up by the browser after a touch of this one. */
function forgetTouches(): void {
  const now = vi.spyOn(performance, 'now').mockReturnValue(Number.NEGATIVE_INFINITY);
  for (const type of ['touchstart', 'touchend']) document.dispatchEvent(new TouchEvent(type));
  now.mockRestore();
}

beforeAll(takePointerAway);

afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  forgetTouches();
  document.body.replaceChildren();
  ko.cleanNode(document.body);
  scrollTo(0, 0);
  // A test that has left the page by Tab would have the first Tab of the next one lead nowhere.
  window.focus();
  await takePointerAway();
  for (const name of ['class', 'style']) document.body.removeAttribute(name);
  document.documentElement.removeAttribute('dir');
  Logger.option('writer', undefined);
  Logger.option('level', logLevel);
  Assert.setDebug(true);
  if (Config.getLocale() !== LOCALE) await switchLocale(LOCALE);
  const busyContext = Context.getPageContext().getBusyContext();
  try {
    await busyContext.whenReady(LONGEST_WAIT);
  } catch (error) {
    busyContext.clear();
    expect.fail(`The test left the page busy. ${error}`);
  }
});
