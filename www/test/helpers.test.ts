/*
 * Exercises the helpers of the app and its utilities against a real document: number and size
 * formatting, error dialogs, file export and printing. Both modules are loaded once in the setup
 * hook and shared by the tests through two variables. The tests also share one document, so those
 * that add a dialog, link or frame end by removing it or checking that it has gone.
 */
import { beforeAll, expect, it, vi } from 'vitest';
import type { Application } from '../app';
import { Launcher } from '../launcher';
import type appUtils from '../utils';
import '../messages';
import { plantUrl } from './app-page';

let App: Application;
let utils: typeof appUtils;

// The launcher has to exist before these modules load. A static value import would be evaluated
// ahead of this hook, which is why the imports above bring in types only.
beforeAll(async () => {
  new Launcher(plantUrl, 'olga', 'plant');
  App = (await import('../app')).default;
  utils = (await import('../utils')).default;
});

// Positive values come back split, so 1234 gives '1.2' and 'K', while -5000 keeps its suffix
// inside the number and leaves the unit empty.
it.each([
  [1234, { number: '1.2', unit: 'K' }],
  [999, { number: '999', unit: '' }],
  [2_500_000, { number: '2.5', unit: 'M' }],
  [-5000, { number: '-5K', unit: '' }],
])('shows the big number %s in short', (value, shown) => {
  expect(App.formatBigNumber(value)).toEqual(shown);
});

it('tells a server that searches no more from other failures', async () => {
  // Silences the console and records the calls. The count at the end takes only entries whose
  // first argument is an object, so plain text messages don't affect it.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  App.handleErrorResponseFromServer({});
  expect(document.querySelector('zq-dialog')).toBeNull();
  // The status is a string here and a number in the call below; both forms must be understood.
  App.handleErrorResponseFromServer({ responseJSON: { status: '503', detail: 'Back at noon.' } });
  expect(document.querySelector('zq-dialog')?.textContent).toContain('Back at noon.');
  const { explainFailure } = await import('../failures');
  expect(explainFailure({ status: 503, responseJSON: { status: 503, detail: 'Back at noon.' } })).toContain(
    'The search service is not available.',
  );
  // A page without the theme says so too.
  expect(log.mock.calls.filter(([entry]) => typeof entry === 'object')).toHaveLength(2);
  document.querySelector('zq-dialog')?.remove();
});

it('writes sizes as people do', () => {
  // 1536 / 1024 is 1.5, which rounds to 2 unless one decimal is asked for.
  expect(utils.fileSizeToBytes(1536)).toBe('2 KB');
  expect(utils.fileSizeToBytes(1536, 1)).toBe('1.5 KB');
  expect(utils.fileSizeToBytes(0)).toBe('0 bytes');
  // The limit is inclusive: a file of exactly the maximum size passes.
  expect(utils.validateFileSize(1024, 1024)).toBe(true);
  expect(utils.validateImageType('IMAGE/PNG')).toBe(true);
});

// The first agent also contains "Android", so Windows must win over it. "Linux" alone is not
// enough for Android, as the last row shows.
it.each([
  ['Mozilla/5.0 (Windows Phone 10.0; Android 6.0)', 'windows'],
  ['Mozilla/5.0 (Linux; Android 14)', 'android'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0)', 'ios'],
  ['Mozilla/5.0 (X11; Linux x86_64)', 'unknown'],
])('knows the system of %s', (agent, system) => {
  expect(utils.getMobileOperatingSystem(agent)).toBe(system);
});

it('exports a file and leaves neither link nor address behind', async () => {
  // The stub stops a real download, and its recorded context is the link that was clicked.
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  const release = vi.spyOn(URL, 'revokeObjectURL');
  App.exportFile(new Blob(['a;b']), 'report.csv');
  expect(click.mock.contexts[0]).toMatchObject({ download: 'report.csv' });
  await vi.waitFor(() => expect(release).toHaveBeenCalledOnce());
  expect(document.querySelector('a')).toBeNull();
});

it('prints text as text, line by line', async () => {
  const print = vi.fn();
  // Observer callbacks run after the current synchronous code, so the stub replaces the frame's
  // print function once printContent has returned, provided the frame is a direct child of the
  // body.
  const observer = new MutationObserver(() => {
    const frame = document.querySelector('iframe');
    if (frame?.contentWindow) frame.contentWindow.print = print;
  });
  observer.observe(document.body, { childList: true });
  App.printContent('one\r\n<b>two</b>\nthree');
  const frame = document.querySelector('#print-content') as HTMLIFrameElement;
  // Line breaks add nothing to textContent, and the tags appear literally because they were
  // inserted as text.
  await vi.waitFor(() => expect(frame.contentDocument?.body.textContent).toBe('one<b>two</b>three'));
  // Three lines need two breaks, so "\r\n" must count as one.
  expect(frame.contentDocument?.querySelectorAll('br')).toHaveLength(2);
  // The stubbed print fires no event, so it is sent by hand to trigger the removal of the frame.
  frame.contentWindow?.dispatchEvent(new Event('afterprint'));
  await vi.waitFor(() => expect(document.querySelector('#print-content')).toBeNull());
  observer.disconnect();
});
