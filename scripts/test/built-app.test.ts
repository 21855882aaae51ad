import { execFile } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { promisify } from 'node:util';
import { chromium, type Page } from 'playwright-core';
import { preview } from 'vite';
import { expect, it, onTestFinished } from 'vitest';
import { startPlantServer } from '../../plant-server/server';

/** In milliseconds: building takes seconds, and far longer on a busy machine. */
const LONGEST_WAIT = 480_000;

/** Builds the app into a folder, in place of an older version. */
async function buildApp(folder: string, settings = {}): Promise<void> {
  // The tests' own settings would make another app than the one that ships.
  const env = { ...process.env, NODE_ENV: 'production', VITEST: undefined, ...settings };
  const options = ['build', '--outDir', folder, '--emptyOutDir', '--logLevel', 'error'];
  await promisify(execFile)(process.execPath, ['node_modules/vite/bin/vite.js', ...options], { env });
}

async function serve(folder: string): Promise<string> {
  const server = await preview({ build: { outDir: folder }, preview: { host: '127.0.0.1', port: 0 } });
  onTestFinished(() => server.close());
  return server.resolvedUrls?.local[0] as string;
}

async function signIn(page: Page): Promise<void> {
  await page.fill('#username-input input', 'olga');
  await page.fill('#password-input input', 'plant');
  await page.click('.login-button button');
}

it('ships an app that finds its way back after a new start, and notices a newer version', {
  timeout: LONGEST_WAIT,
}, async () => {
  const plant = await startPlantServer();
  onTestFinished(() => plant.close());
  const folder = await mkdtemp(path.join(tmpdir(), 'velderon-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  await buildApp(folder);
  const address = await serve(folder);
  const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH ?? '/usr/bin/chromium' });
  onTestFinished(() => browser.close());
  const page = await browser.newPage({ locale: 'en' });
  const failures: string[] = [];
  page.on('pageerror', (error) => failures.push(error.message));
  page.setDefaultTimeout(LONGEST_WAIT);
  const scripts: string[] = [];
  page.on('request', (request) => request.resourceType() === 'script' && scripts.push(request.url()));

  await page.goto(address);
  await page.fill('#url-input input', plant.url);
  // On a slow line people would wait for each of them.
  expect(scripts.length).toBeLessThan(10);
  // Other languages than English are loaded while the page starts.
  const germanPage = await browser.newPage({ locale: 'de' });
  await germanPage.goto(address);
  await germanPage.waitForSelector('text="Anmelden"', { timeout: LONGEST_WAIT });
  // Until its scripts are there, the page shows that something is on its way.
  const waitingPage = await browser.newPage();
  await waitingPage.route('**/*.js', (route) => route.abort());
  await waitingPage.goto(address);
  const sign = "getComputedStyle(document.querySelector('main'), '::after').animationName";
  expect(await waitingPage.evaluate(sign)).toContain('spin');

  await signIn(page);
  await page.click('text="Agree"');
  await page.click('text="Housings"');
  await page.click('#page-container li .row-text');
  await page.waitForSelector('text="Occurrences"');

  // After a new start, each way back still leads to another screen.
  await page.reload();
  await signIn(page);
  await page.waitForSelector('#page-container li .row-text');
  await page.goBack();
  await page.click('text="Housings"');
  await page.waitForSelector('#page-container li .row-text');

  // A new version has other files. The sign-in that follows has no screen before it.
  await buildApp(folder, { VITE_APP_ENV: 'WEB' });
  await page.click('#page-container .header-lead button');
  await page.click('#navigation-menu #about a');
  await page.click('text="Load new version"');
  await page.waitForSelector('text="The app has been updated. Sign in again."');
  await page.goBack();
  expect(page.url()).toBe('about:blank');

  expect(failures).toEqual([]);
});
