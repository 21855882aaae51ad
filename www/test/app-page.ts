import { expect, vi } from 'vitest';
import { commands } from 'vitest/browser';
import { Context } from 'zqs/zqcontext';
import $ from 'zqs/zqjquery';
import { loadModule, registerTexts } from 'zqs/zqloader';
import type { Behaviour } from '../../plant-server/server';
import page from '../index.html?raw';

/** In milliseconds. On a busy machine, a screen that nobody has opened before takes most of a minute to load. */
const LONGEST_WAIT = 100_000;

/** The address of this test file's own plant server. */
export const plantUrl = await commands.startPlant();

/** Starts the app in the test's page, as its own page does. */
export async function startApp(): Promise<void> {
  const { body } = new DOMParser().parseFromString(page, 'text/html');
  document.body.replaceChildren(...body.children);
  await import('../main');
  await whenReady();
}

export function whenReady(): Promise<void> {
  return Context.getPageContext().getBusyContext().whenReady(LONGEST_WAIT);
}

export function find<E extends HTMLElement>(selector: string): E {
  const element = document.querySelector<E>(selector);
  if (!element) throw new Error(`There is no ${selector} in "${seen()}"`);
  return element;
}

/** Types into a field, and leaves it. */
export function type(selector: string, text: string): void {
  const input = find<HTMLInputElement>(`${selector} input`);
  input.focus();
  input.value = text;
  input.dispatchEvent(new Event('input', { bubbles: true }));
  input.blur();
}

/** Makes the plant server behave badly; without members, well again. */
export async function tellServer(behaviour: Behaviour): Promise<void> {
  await fetch(`${plantUrl}/behaviour`, { method: 'PUT', body: JSON.stringify(behaviour) });
}

/** Comes back to the app after so many milliseconds. */
export function comeBackAfter(absence: number): void {
  const [hidden, clock] = [vi.spyOn(document, 'hidden', 'get'), vi.spyOn(Date, 'now')];
  hidden.mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  hidden.mockReturnValue(false);
  clock.mockReturnValue(Date.now() + absence);
  document.dispatchEvent(new Event('visibilitychange'));
  hidden.mockRestore();
  clock.mockRestore();
}

/** Lets a view fail to load until the function that it gives is called. */
export function loseText(id: string): () => void {
  let isLost = true;
  const text = loadModule<string>(`text!${id}`);
  registerTexts({ [id]: () => (isLost ? Promise.reject(new Error('offline')) : text) });
  return () => {
    isLost = false;
  };
}

/** Waits for something that a server or a new screen brings. Where it doesn't come, the failure says what is there. */
export async function waitFor(test: () => void): Promise<void> {
  try {
    await vi.waitFor(test, LONGEST_WAIT);
  } catch (error) {
    (error as Error).message += `, at ${location.search} with "${seen()}"`;
    throw error;
  }
}

/** A text in one line. */
export function flatten(text = ''): string {
  return text.replace(/\s+/g, ' ').trim();
}

/** What the screen says, without the lists that wait out of sight. */
export function seen(): string {
  const views = document.querySelectorAll('#page-container > :not([hidden])');
  return flatten(Array.from(views, (view) => view.textContent).join(' '));
}

export async function expectScreen(text: string): Promise<void> {
  await waitFor(() => expect(seen()).toContain(text));
  await whenReady();
}

/** Goes to a screen by the menu. */
export async function choose(stateId: string): Promise<void> {
  find('#page-container > :not([hidden]) .header-lead button').click();
  await waitFor(() => find(`#navigation-menu #${stateId} a`));
  find(`#navigation-menu #${stateId} a`).click();
}

export function fillSignIn(userName = 'olga', password = 'plant', server = plantUrl): void {
  type('#url-input', server);
  type('#username-input', userName);
  type('#password-input', password);
}

/** Signs in a user who has accepted the agreement before. */
export async function signIn(userName?: string): Promise<void> {
  const signer = `${userName ?? 'olga'}@${plantUrl}`;
  localStorage.setItem('QV_AGREEMENT', JSON.stringify([signer]));
  fillSignIn(userName);
  find('.login-button button').click();
  await expectScreen('Organizations');
  // On a busy machine the server may need longer than users would wait.
  $.ajaxSetup({ timeout: 0 });
}
