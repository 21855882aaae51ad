/*
 * Drives the whole app in a browser page, from failed sign-ins through the licence agreement and
 * the menu to a session that the server ends. The app is started once, and each test goes on from
 * the screen, history and storage that the one before has left, so they can't be reordered or run
 * singly. Files are taken away with loseText(), whose result gives them back, and tellServer()
 * changes how the server answers until it is called with {}. The screens change asynchronously, so
 * a step waits for the text of its screen before the next one acts.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Logger } from 'zqs/zqlogger';
import { focusScreen } from '../focusScreen';
import Login from '../modules/login/login';
import { appPage } from '../reloadPage';
import { takeSessionEnd } from '../session';
import {
  choose,
  expectScreen,
  fillSignIn,
  find,
  flatten,
  loseText,
  plantUrl,
  seen,
  startApp,
  tellServer,
  type,
  waitFor,
  whenReady,
} from './app-page';

// The storage is emptied before the app starts, so that it finds no user or agreement from an
// earlier run. The writer that does nothing keeps the errors these tests provoke out of the log.
beforeAll(async () => {
  localStorage.clear();
  Logger.option('writer', { error() {} });
  await startApp();
});

describe('a sign-in that fails marks the field and says what to do', () => {
  it.each([
    ['an empty field', ['', '', ''], 'url', 'Fill in this field: Server address'],
    ['a server that is not there', ['localhost:9', 'olga', 'plant'], 'url', "The server can't be reached."],
    ['a server that is another one', [`${plantUrl}/x`, 'olga', 'plant'], 'url', "The server can't be"],
    ['a wrong password', [undefined, 'olga', 'wrong'], 'password', "The server doesn't know this user name"],
    ['a sign that can not be sent', [undefined, 'ölga€', 'plant'], 'username', 'has a character'],
  ] as const)('for %s', async (_, [server, userName, password], field, message) => {
    // Only a server left undefined becomes plantUrl. The empty string of the first case stays
    // empty, since ?? doesn't replace it.
    fillSignIn(userName, password, server ?? plantUrl);
    find('.login-button button').click();
    await waitFor(() => expect(find('.error').textContent).toContain(message));
    // With three empty fields it is the server address, the first of them, that is marked.
    expect(find('.invalid').id).toBe(`${field}-input`);
    // Typing in the password field takes back the complaint even when it was about another field,
    // as in the cases for 'url'.
    type('#password-input', 'x');
    expect(find('.error').textContent?.trim()).toBe('');
    expect(document.querySelector('.invalid')).toBeNull();
  });

  // Comes after the failed attempts above and relies on the storage having been emptied before
  // them.
  it('and keeps nothing of it', () => {
    expect(localStorage.length).toBe(0);
  });
});

it('comes with the header of its screens or not at all', async () => {
  const giveBack = loseText('components/headers/mainHeader.html');
  fillSignIn('tomas');
  // Signs in by the keyboard alone, without a click on the button.
  find('#password-input input').focus();
  await userEvent.keyboard('{Enter}');
  await waitFor(() => expect(find('.error').textContent).toContain('A part of the app could not be loaded.'));
  // The fields stay filled in: the next test signs in with nothing but a click.
  giveBack();
});

it('asks nobody to agree to terms that can not be read', async () => {
  // Valid JSON, but not the list that the app stores. It has to count as no agreement and must not
  // break the sign-in.
  localStorage.setItem('QV_AGREEMENT', '{}');
  const giveBack = loseText('eula/terms.html');
  find('.login-button button').click();
  await expectScreen('A part of the app could not be loaded.');
  // While the terms are missing, the button to agree is missing too. It comes with the text, after
  // the button in the notice has loaded it again.
  expect(find('.bottom-bar').textContent.trim()).toBe('Disagree');
  giveBack();
  find('.notice button').click();
  await expectScreen('1. What this agreement is');
});

it('shows the screens once the user has agreed', async () => {
  find('.bottom-bar > :last-child button').click();
  await expectScreen('Housings');
  // Agreement is kept for a user together with a server, in a list that has replaced the '{}' from
  // before.
  expect(localStorage.getItem('QV_AGREEMENT')).toBe(`["tomas@${plantUrl}"]`);
  expect(localStorage.getItem('QV_USERNAME')).toBe('tomas');
  // The quotation mark narrows the search to text that ends there, as a stored password would. The
  // bare word could also be part of something harmless.
  expect(JSON.stringify(localStorage)).not.toContain('plant"');
});

it('moves no organization under the finger of who opens their list again', async () => {
  const { OrganizationsREST } = await import('../services/rest/organizationsRest');
  // Read before the spy is set, so that the test has a real answer to build on.
  const answer = await new OrganizationsREST().getOrganizations();
  let send!: (organizations: typeof answer) => void;
  const ask = vi.spyOn(OrganizationsREST.prototype, 'getOrganizations');
  // Holds back the next answer until send() is called; requests after that one reach the server
  // again. The promise runs its function at once, so send is set by the time it is needed.
  ask.mockReturnValueOnce(new Promise((resolve) => (send = resolve)));
  await choose('about');
  await expectScreen('Signed in as');
  await choose('orgs');
  await expectScreen('Choose an organization');
  const [row] = document.querySelectorAll('#orgs-list .list-row');
  // Tells the list that the user is busy with it while the answer is still on its way.
  row.dispatchEvent(new WheelEvent('wheel', { bubbles: true }));
  send({ ...answer, items: [{ ...answer.items[0], id: 'new', name: 'Assembly' }, ...answer.items] });
  // Once the spinner is gone, the answer has been dealt with. Without this wait the next check
  // would pass before anything could have moved.
  await waitFor(() => expect(document.querySelector('.list-notice .spinner')).toBeNull());
  // Compares the element itself: "Assembly" was put first in the answer but must not push the row
  // away from where the user is about to tap.
  expect(find('#orgs-list .list-row')).toBe(row);
  ask.mockRestore();
});

it('moves between screens by the menu and back', async () => {
  find('#itemHousings').click();
  await expectScreen('Incidents');

  expect(find('#navigation-drawer').textContent).toContain('technician');
  await choose('about');
  await expectScreen('Signed in as tomas, technician');
  expect(location.search).toBe('?root=about');
  expect(document.title).toBe('About – Production Monitoring');
  expect(document.activeElement?.textContent).toBe('About');
  expect(find('#navigation-menu .zq-selected').textContent.trim()).toBe('About');
  expect(find<HTMLDialogElement>('#navigation-drawer').open).toBe(false);

  find('.about .row').click();
  await expectScreen('Licence agreement for Production Monitoring');
  expect(find('.bottom-bar').textContent?.trim()).toBe('Close');

  // Opened on the element itself, so that no step is added to the history before the jump below.
  find<HTMLDialogElement>('#navigation-drawer').showModal();
  // The way was organizations, incidents, about, licence agreement, so three steps back lead to
  // the first. The jump has to close the open menu as well.
  history.go(-3);
  await expectScreen('Choose an organization');
  expect(find<HTMLDialogElement>('#navigation-drawer').open).toBe(false);
  expect(find('#orgs-list .zq-selected .row-text').textContent).toBe('Housings');
  await whenReady();
  expect(seen()).not.toContain('Licence agreement');
});

it('leads to the same place by a row and by its arrow, and lets Back close what lies over it', async () => {
  const arrow = find('#itemHousings zq-button button');
  expect(flatten(arrow.textContent)).toBe('Choose an organization Housings');
  arrow.click();
  await expectScreen('Incidents');
  // Kept to show that the next two uses of Back close the menu and the warning without leaving the
  // screen.
  const address = location.search;

  const isMenuOpen = () => find<HTMLDialogElement>('#navigation-drawer').open;
  const { default: App } = await import('../app');
  App.showNavigation();
  expect(isMenuOpen()).toBe(true);
  history.back();
  await waitFor(() => expect(isMenuOpen()).toBe(false));
  App.showWarningDialog('Warning', 'The press is hot.', 'OK');
  await whenReady();
  history.back();
  await waitFor(() => expect(document.querySelector('.warning-dialog')).toBeNull());
  expect(location.search).toBe(address);

  // What was closed another way takes no step of its own.
  App.showNavigation();
  const drawer = find<HTMLDialogElement>('#navigation-drawer');
  // A dialog fires "close" only after close() has returned, so Back waits for the event. The
  // listener is set first in order not to miss it.
  const hasClosed = new Promise((resolve) => drawer.addEventListener('close', resolve, { once: true }));
  drawer.close();
  await hasClosed;
  history.back();
  await expectScreen('Choose an organization');

  // Nor does the screen that it lay over, when another one has taken the place of that.
  App.goTo('incidentSearch');
  await expectScreen('Incidents');
  App.showWarningDialog('Warning', 'The press is hot.', 'OK');
  await whenReady();
  find('.warning-dialog button').click();
  await waitFor(() => expect(document.querySelector('.warning-dialog')).toBeNull());
  // With true, the new screen takes the place of the incidents in the history. The way is then
  // organizations, about, and one step back skips the incidents.
  App.goTo('about', true);
  await expectScreen('Signed in as');
  history.back();
  await expectScreen('Choose an organization');

  // Two quick taps are one, and none is for the screen that has come meanwhile or lay below the menu.
  const getsTaps = new Promise((resolve) => {
    const region = find('#page-container');
    // Reads the style at the first change of the region's children, when the new screen comes in.
    // A check after expectScreen() could be too late, as the block on taps lasts only a while.
    new MutationObserver((_, observer) => {
      observer.disconnect();
      resolve(getComputedStyle(region).pointerEvents);
    }).observe(region, { childList: true });
  });
  App.goTo('about');
  expect(await getsTaps).toBe('none');
  await expectScreen('Signed in as');
  App.goBack();
  // If the second call counted as well, it would lead past the organizations.
  App.goBack();
  await expectScreen('Choose an organization');
  await waitFor(() => expect(getComputedStyle(find('#page-container')).pointerEvents).toBe('auto'));
  // Who closes the menu to go on below it can do so at once.
  App.showNavigation();
  // Clicks the dialog itself rather than an entry in it, which closes the menu. The check that
  // follows doesn't wait, because taps have to work again at once.
  drawer.click();
  expect(getComputedStyle(find('#page-container')).pointerEvents).toBe('auto');
  await choose('orgs');
  // Choosing an entry, on the other hand, blocks taps right away, so that a second tap doesn't hit
  // what lay below the menu.
  expect(getComputedStyle(find('#page-container')).pointerEvents).toBe('none');
});

it.each(['goTo', 'returnTo'] as const)(
  'lets Back close a warning below which %s shows a screen',
  async (go) => {
    const { default: App } = await import('../app');
    App.goTo('about');
    await expectScreen('Signed in as');
    App.goTo('orgs');
    await expectScreen('Choose an organization');
    App.showWarningDialog('Warning', 'The press is hot.', 'OK');
    await whenReady();
    // Changes the screen while the warning is still open. Back then has to close the warning and
    // leave the new screen in place.
    App[go]('about');
    await expectScreen('Signed in as');
    history.back();
    await waitFor(() => expect(document.querySelector('.warning-dialog')).toBeNull());
    expect(location.search).toBe('?root=about');
    // Both runs end on the organizations, which the next test expects to find.
    App.goTo('orgs');
    await expectScreen('Choose an organization');
  },
);

it('leads the keyboard to the heading also while the menu slides out with the focus', () => {
  const drawer = find<HTMLDialogElement>('#navigation-drawer');
  // Imitates a menu that is closed but still visible while it slides out. The check of the focus
  // makes sure that it really starts inside the menu.
  drawer.style.display = 'block';
  find('#navigation-menu a').focus();
  expect(drawer.contains(document.activeElement)).toBe(true);
  focusScreen();
  expect(document.activeElement?.textContent).toBe('Organizations');
  drawer.style.display = '';
});

it('frames what the menu gives the focus to only for whoever has used a key', async () => {
  const drawer = find<HTMLDialogElement>('#navigation-drawer');
  const isFramed = () => document.activeElement?.closest('.zq-focus-highlight') !== null;
  const tap = () => userEvent.click(find('#page-container > :not([hidden]) .header-lead button'));
  // The steps open and close the menu in turn, each with whether the focused element is framed
  // afterwards. After a key it is, after a tap it isn't, even if the same button was framed just
  // before.
  const steps = [
    [tap, false],
    [() => userEvent.keyboard('{Escape}'), true],
    [() => userEvent.keyboard('{Enter}'), true],
    [() => userEvent.keyboard('{Escape}'), true],
    // The button has a frame by now.
    [tap, false],
    [() => userEvent.click(drawer, { position: { x: drawer.offsetWidth + 20, y: 400 } }), false],
  ] as const;
  for (const [i, [act, expected]] of steps.entries()) {
    await act();
    // Steps 0, 2 and 4 open the menu, 1, 3 and 5 close it. Visibility is checked too, because a
    // closed menu can still be sliding out.
    await waitFor(() => expect([drawer.open, drawer.checkVisibility()]).toEqual([i % 2 === 0, i % 2 === 0]));
    expect(isFramed(), `step ${i}`).toBe(expected);
  }
});

it('says so when a screen is lost, and tries again with the next tap', async () => {
  const giveBack = loseText('about/about.html');
  await choose('about');
  await expectScreen('A part of the app could not be loaded.');
  // The header stays although its screen is lost, so the user can still get to the menu.
  expect(find('.header-lead').textContent.trim()).toBe('Menu');
  giveBack();
  // Choosing the same entry again has to load the file anew; the failure must not be remembered.
  await choose('about');
  await expectScreen('Signed in as');
});

it('leads to the licence agreement also on a phone on its side', async () => {
  await page.viewport(844, 390);
  // Registered before the checks, so that the upright size returns for the later tests even if one
  // fails.
  onTestFinished(() => page.viewport(414, 896));
  const rows = find('.about .rows');
  // As which Safari takes "clip" there.
  rows.style.overflow = 'hidden';
  // In a flex column an element with hidden overflow may shrink below its content. The list has to
  // stay as high as its row, or the link to the agreement would be cut off.
  expect(rows.offsetHeight).toBe(find('.about .row').offsetHeight);
});

describe('a server that fails', () => {
  beforeEach(() => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
  });
  // Also runs after a failed test. Vitest waits for the returned promise, so the next test meets a
  // server that behaves.
  afterEach(() => tellServer({}));

  it.each([
    ['is away', { away: true }, "The server can't be reached."],
    ['gives something else than a list', { answer: {} }, 'The server answered with an error.'],
  ])('and %s leaves the user a way to try again', async (_, behaviour, message) => {
    await tellServer(behaviour);
    // Goes away and comes back, so that the list is asked for again while the server fails.
    await choose('about');
    await expectScreen('Signed in as');
    await choose('orgs');
    await expectScreen(message);
    // Those that were read before.
    expect(seen()).toContain('Housings');
    await tellServer({});
    const button = find('.notice button');
    button.focus();
    button.click();
    // The button goes away together with its notice. The focus has to move to the heading at once
    // or the keyboard user would lose the place.
    expect(document.activeElement?.textContent).toBe('Organizations');
    await waitFor(() => expect(seen()).not.toContain(message));
    await expectScreen('Housings');
  });

  it('and has ended the session leads back to the sign-in, which says so', async () => {
    // It would end the test.
    const reload = vi.spyOn(appPage, 'reload').mockImplementation(() => {});
    await tellServer({ failure: 401 });
    await choose('about');
    await expectScreen('Signed in as');
    await choose('orgs');
    await waitFor(() => expect(reload).toHaveBeenCalled());
    // Stands for the sign-in screen after the reload that was prevented above.
    const signIn = new Login();
    signIn.handleBindingsApplied();
    // The fields appear after that, and tell what stands in them.
    signIn.forgetComplaint(new CustomEvent('rawValueChanged', { detail: { value: 'olga' } }));
    expect(signIn.errorMessage()).toBe('Your session has ended. Sign in again.');
    // The sign-in screen has already taken the note that the session ended, so it is gone and the
    // message isn't shown a second time.
    expect(takeSessionEnd()).toBe(false);
  });
});
