import { beforeAll, describe, expect, inject, it, vi } from 'vitest';
import { expectScreen, fillSignIn, find, seen, startApp, type, whenReady } from './app-page';

beforeAll(async () => {
  localStorage.clear();
  await startApp();
});

describe('a sign-in that fails marks the field and says what to do', () => {
  it.each([
    ['an empty field', ['', '', ''], 'url', 'Fill in the marked field.'],
    ['a server that is not there', ['localhost:9', 'olga', 'plant'], 'url', "The server can't be reached."],
    [
      'a server that is another one',
      [`${inject('plantUrl')}/x`, 'olga', 'plant'],
      'url',
      "The server can't be",
    ],
    ['a wrong password', [undefined, 'olga', 'wrong'], 'password', "The server doesn't know this user name"],
    ['a sign that can not be sent', [undefined, 'ölga€', 'plant'], 'username', 'has a character'],
  ] as const)('for %s', async (_, [server, userName, password], field, message) => {
    fillSignIn(userName, password, server ?? inject('plantUrl'));
    find('.login-button').click();
    await vi.waitFor(() => expect(find('.error').textContent).toContain(message));
    expect(find('.invalid').id).toBe(`${field}-input`);
    type('#password-input', 'x');
    expect(find('.error').textContent?.trim()).toBe('');
    expect(document.querySelector('.invalid')).toBeNull();
  });

  it('and keeps nothing of it', () => {
    expect(localStorage.length).toBe(0);
  });
});

it('shows the agreement once, and then the screens', async () => {
  fillSignIn('tomas');
  find('.login-button').click();
  await expectScreen('Licence agreement');
  find('.bottom-bar button:last-child').click();
  await expectScreen('Choose an organization Drives Housings');
  expect(localStorage.getItem('QV_USERNAME')).toBe('tomas');
  expect(JSON.stringify(localStorage)).not.toContain('plant"');
});

it('moves between screens by the menu and back', async () => {
  find('#orgs-list li:nth-child(2) button').click();
  expect(find('#orgs-list .zq-selected').textContent?.trim()).toBe('Housings');

  find('.header-lead button').click();
  expect(find('#navigation-drawer').textContent).toContain('technician');
  find('#navigation-menu #about button').click();
  await expectScreen('Signed in as tomas, technician');
  expect(location.search).toBe('?root=about');
  expect(find<HTMLDialogElement>('#navigation-drawer').open).toBe(false);

  find('.about .row').click();
  await expectScreen('Licence agreement for Production Monitoring');
  expect(find('.bottom-bar').textContent?.trim()).toBe('Close');

  find<HTMLDialogElement>('#navigation-drawer').showModal();
  history.go(-2);
  await expectScreen('Choose an organization');
  expect(find<HTMLDialogElement>('#navigation-drawer').open).toBe(false);
  expect(find('#orgs-list .zq-selected').textContent?.trim()).toBe('Housings');
  await whenReady();
  expect(seen()).not.toContain('Licence agreement');
});

it('says so when the server is lost, and lets the user try again', async () => {
  const tellServer = (behaviour: object) =>
    fetch(`${inject('plantUrl')}/behaviour`, { method: 'PUT', body: JSON.stringify(behaviour) });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await tellServer({ away: true });
  try {
    find('#navigation-menu #about button').click();
    await expectScreen('Signed in as');
    find('#navigation-menu #orgs button').click();
    await expectScreen("The server can't be reached.");
  } finally {
    await tellServer({});
  }
  find('.notice button').click();
  await expectScreen('Choose an organization Drives Housings');
});
