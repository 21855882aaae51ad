/*
 * Drives the running app in a browser against this file's own plant server, mostly by taps on the
 * screens of incidents, routing tasks and the sign-out. One app is started and signed in for all
 * tests, so the current objects, the browser's history, the local storage and the server's data
 * pass from one test to the next. Tests therefore search for a record that fits, and compare with
 * a total that they have read before. With tellServer a test holds writes or answers, loses them
 * or makes them fail, and lifts that at the moment whose outcome it checks.
 */
import { beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Context } from 'zqs/zqcontext';
import type { Application } from '../app';
import type { SentComment } from '../components/comments/commentDraft';
import { appPage } from '../reloadPage';
import type { Incident, ProductionPlan, RoutingTask, WorkOrder } from '../services/records';
import { loggedIn, takeSessionEnd } from '../session';
import {
  choose,
  comeBackAfter,
  expectScreen,
  find,
  flatten,
  seen,
  signIn,
  startApp,
  tellServer,
  type,
  waitFor,
  whenReady,
} from './app-page';

/**
 * Is set in beforeAll, so only the bodies of tests and helpers can use it, not the describe
 * blocks, which run earlier. The import above brings in the type alone.
 */
let App: Application;

// The order matters: startApp puts the page's elements in place and imports main, and signIn fills
// in the fields that then appear.
beforeAll(async () => {
  await startApp();
  await signIn('olga');
  App = (await import('../app')).default;
});

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // An empty behaviour makes the server work well again, so a test that broke off during a failure
  // or a hold doesn't spoil the next.
  await tellServer({});
});

/** Shows a screen as the menu and the screens before do. */
async function open(stateId: string, text: string): Promise<void> {
  // The state's canEnter still has its say, so a details screen needs its current object set
  // before. The text should be one that the screen before doesn't show, or the wait ends too
  // early.
  App.goTo(stateId);
  await expectScreen(text);
}

/**
 * Clicks the first visible element that holds the text. Lists that are kept stay in the page out
 * of sight, and without the check of visibility their rows and buttons could be found first. The
 * empty text fits any element.
 */
function tap(selector: string, text = ''): void {
  const found = [...document.querySelectorAll<HTMLElement>(`#page-container ${selector}`)].find(
    (element) => element.checkVisibility() && flatten(element.textContent).includes(text),
  );
  if (!found) throw new Error(`There is no ${selector} with "${text}" in ${seen()}`);
  found.click();
}

/**
 * The text is awaited before the click, so that the right warning is closed, and the end waits
 * until it has left the page, where the next step might otherwise meet it.
 */
async function closeDialog(text: string): Promise<void> {
  await waitFor(() => expect(find('.warning-dialog').textContent).toContain(text));
  await whenReady();
  find('.warning-dialog [slot="footer"] button').click();
  await waitFor(() => expect(document.querySelector('.warning-dialog')).toBeNull());
}

/**
 * All dialogs have to be there before the first is closed. If one were closed while another was
 * still to come, the count would never be reached.
 */
async function closeDialogs(count: number): Promise<void> {
  await waitFor(() => expect(document.querySelectorAll('.warning-dialog')).toHaveLength(count));
  await whenReady();
  // querySelectorAll gives a fixed list, so a dialog that leaves the page during the loop doesn't
  // shift the buttons still to be clicked.
  for (const button of document.querySelectorAll<HTMLElement>('.warning-dialog [slot="footer"] button'))
    button.click();
  await waitFor(() => expect(document.querySelector('.warning-dialog')).toBeNull());
}

/**
 * Looks through up to 300 incidents as the server has them now. Earlier tests change states and
 * add comments, so the condition has to name all that a test needs, and at least one incident must
 * fit it.
 */
async function findIncident(fits: (incident: Incident) => boolean): Promise<Incident> {
  const incidents = await App.getService('incidents-es').findIncidents('', 0, 300);
  return incidents.find(fits) as Incident;
}

describe('an incident', () => {
  async function openList(): Promise<void> {
    await open('incidentSearch', 'Incidents');
    // The title can be there before the rows are, so the first row is awaited as well.
    await waitFor(() => find('.list-row'));
  }

  async function openIncident(incident: Incident): Promise<void> {
    // The screen takes its incident when it is entered.
    await open('incidentSearch', 'Incidents');
    App.setCurrentObject('incident', incident);
    // An empty summary gives way to the id: the empty text is contained in any screen, and the
    // wait would end at once.
    await open('incidentDetails', incident.summary || incident.id);
  }

  it('is found in the list, which stays as it was and shows what has changed', async () => {
    await openList();
    // The first row is opened and changed; the second only has to be visible again after the way
    // back.
    const [row, nextRow] = document.querySelectorAll<HTMLElement>('.list-row');
    row.click();
    await expectScreen('Occurrences');
    const incident = App.getCurrentObject('incident') as Incident;
    // The row's id is built from the incident's, which allows the row to be found again at the end
    // even if the list has drawn it anew.
    expect(row.id).toBe(`item-${incident.id}`);

    tap('.controls-select', 'State');
    await whenReady();
    const field = find<HTMLElementTagNameMap['zq-combobox-one']>('zq-combobox-one');
    // The choice has to be a real change whatever state the incident is in: CLOSED becomes OPEN,
    // and anything else, such as NEW, becomes CLOSED.
    const state = incident.state === 'CLOSED' ? 'OPEN' : 'CLOSED';
    field._selectItemByValue(state);
    await waitFor(() => expect(App.getCurrentObject('incident')?.state).toBe(state));
    await whenReady();
    expect(find('.controls-select').textContent).toMatch(state === 'OPEN' ? /Open/ : /Closed/);
    tap('.header-lead button');
    await expectScreen('Incidents');
    await waitFor(() => expect(find(`#${row.id}`).textContent).toMatch(state === 'OPEN' ? /Open/ : /Closed/));
    expect(find(`#${nextRow.id}`).checkVisibility()).toBe(true);
  });

  it('that is new is shown when the list is chosen again', async () => {
    await openList();
    // Within this test, find is the spy and hides the helper of the same name that looks up
    // elements.
    const find = vi.spyOn(App.getService('incidents-es'), 'findIncidents');
    await choose('incidentSearch');
    await waitFor(() => expect(find).toHaveBeenCalledWith('', 0, expect.any(Number)));
    find.mockRestore();
  });

  it('that is new moves no row that somebody has turned to while it was on its way', async () => {
    await openList();
    const search = vi.spyOn(App.getService('incidents-es'), 'findIncidents');
    const incidents = await App.getService('incidents-es').findIncidents('', 0, 15);
    let answer!: (found: Incident[]) => void;
    // mockClear forgets the test's own read just before, so that the next check counts only the
    // app's. The pending promise serves a single call; later ones reach the real service. Its
    // executor runs at once, so answer is set before anybody uses it.
    search.mockClear().mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
    await choose('incidentSearch');
    await waitFor(() => expect(search).toHaveBeenCalled());
    const row = find('.list-row');
    // The press has to come before the answer. It is what makes the list offer the new rows by a
    // button instead of putting them on top.
    row.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    // The answer is as long as a page of 15: the made-up incident comes first, followed by 14 of
    // those that were read, as if the last had been pushed out.
    answer([{ ...incidents[0], id: 'new' }, ...incidents.slice(0, 14)]);
    await waitFor(() => find('.new-rows button'));
    // Compares the element itself, not its text: the very row that was touched must still be the
    // first.
    expect(find('.list-row')).toBe(row);
    tap('.new-rows button', 'New incidents');
    await waitFor(() => expect(find('.list-row').id).toBe('item-new'));
    search.mockRestore();
    // With the real service back, another read removes the made-up incident, which later tests
    // could otherwise open.
    await choose('incidentSearch');
    await waitFor(() => expect(find('.list-row').id).not.toBe('item-new'));
  });

  it('is searched for without the blank that phones add to a word', async () => {
    await openList();
    const search = vi.spyOn(App.getService('incidents-es'), 'findIncidents');
    // Leaves out the search bars of other kept lists, which are in the page but hidden.
    const field = '#page-container > .search-bar:not([hidden])';
    type(field, 'press ');
    await waitFor(() => expect(search).toHaveBeenCalledWith('press', 0, expect.any(Number)));
    // The list keeps what was searched for, so the field is emptied again for the tests that
    // follow.
    type(field, '');
    await waitFor(() => expect(search).toHaveBeenCalledWith('', 0, expect.any(Number)));
    search.mockRestore();
  });

  it('leads to the machine that was tapped, not to the first', async () => {
    // With exactly two objects, the second is sure to exist, and a screen that took the first
    // would show another description.
    const incident = await findIncident(
      ({ contextInformation: { affectedObjects } }) => affectedObjects.length === 2,
    );
    await openIncident(incident);
    const [, second] = incident.contextInformation.affectedObjects;
    // The blank at the end closes the id: without it, "Machine machine-1" would also fit the row
    // of machine-10.
    tap('.fact', `Machine ${second.machineId} `);
    const machine = await App.getService('machine-rest').getMachine(second.machineId as string);
    await expectScreen(machine.description);
    expect(find('#page-container > :not([hidden]) h1').textContent).toBe(machine.displayName ?? machine.name);

    // The name follows when the machine could only be loaded later.
    history.back();
    await expectScreen('Occurrences');
    // The failure begins only now that the incident is shown, so the first request to meet it
    // comes from the tap on the machine.
    await tellServer({ failure: 500 });
    tap('.fact', `Machine ${second.machineId} `);
    await expectScreen('The server answered with an error.');
    await tellServer({});
    tap('.notice button');
    await expectScreen(machine.description);
    expect(find('#page-container > :not([hidden]) h1').textContent).toBe(machine.displayName ?? machine.name);

    // With true, the floor plan takes the place of the machine's details in the history. That is
    // why a single step back leads to the incident.
    App.goTo('floorPlan', true);
    await waitFor(() => expect(document.querySelector('.map-drawing')).not.toBeNull());
    expect(document.querySelectorAll('.leaflet-image-layer').length).toBeGreaterThan(1);
    history.back();
    await expectScreen('Occurrences');

    // The hall shows also without the machine.
    const getMachine = vi
      .spyOn(App.getService('machine-rest'), 'getMachine')
      .mockRejectedValue({ status: 500 });
    App.goTo('floorPlan');
    await expectScreen('The server answered with an error.');
    await waitFor(() => expect(document.querySelector('.leaflet-image-layer')).not.toBeNull());
    // mockRejectedValue holds for each call, so the mock has to go before the notice's button asks
    // again.
    getMachine.mockRestore();
    tap('.notice button');
    await waitFor(() => expect(document.querySelector('.map-drawing')).not.toBeNull());
    history.back();
    await expectScreen('Occurrences');
  });

  it('shows also when the server leaves out what it has nothing for', async () => {
    const incident = await findIncident(({ summary }) => summary !== '');
    // A server may send a member as null or leave it out, which reads as undefined. The screen has
    // to treat both alike.
    for (const nothing of [null, undefined]) {
      const sparse = { ...incident, type: nothing, contextInformation: nothing, comments: nothing };
      await openIncident(sparse as unknown as Incident);
      // Without affected objects there is no machine to go to, so no fact may have a button.
      expect(document.querySelector('.fact zq-button')).toBeNull();
      tap('label', 'Comments');
      await expectScreen('There are no comments yet.');
    }

    // These objects have a machine's id and nothing else, and the id alone has to be enough for
    // the row and for the way to the machine.
    const affectedObjects = [{ machineId: 'machine-1' }, { machineId: 'machine-2' }];
    await openIncident({ ...incident, contextInformation: { affectedObjects } } as Incident);
    tap('.fact', 'Machine machine-2');
    await expectScreen((await App.getService('machine-rest').getMachine('machine-2')).description);
    history.back();
    await expectScreen('Occurrences');
  });

  it('gives back a comment that was not sent', async () => {
    await openIncident(await findIncident(({ summary }) => summary !== ''));
    tap('label', 'Comments');
    await whenReady();
    // Setting the component's value stands for a finished entry. Where a text is still being
    // typed, the tests send input events to the inner field instead.
    const entry = find<HTMLElementTagNameMap['zq-input-text']>('.comment-entry zq-input-text');
    entry.value = 'The guard is loose.';
    await tellServer({ failure: 500 });
    tap('.comment-entry button');
    await closeDialog('Your comment was not sent.');
    expect(entry.value).toBe('The guard is loose.');
    await tellServer({});
    tap('.comment-entry button');
    await waitFor(() => expect(find('.comment').textContent).toContain('The guard is loose.'));
    // A comment is shown with a spinner as soon as it is sent. Only when the spinner goes has the
    // server taken it.
    await waitFor(() => expect(document.querySelector('.comment .spinner')).toBeNull());
    expect(entry.value).toBe('');
  });

  it('gives back comments that fail while the next one is typed, in their order', async () => {
    await openIncident(await findIncident(({ summary }) => summary !== ''));
    tap('label', 'Comments');
    await whenReady();
    const field = find<HTMLInputElement>('.comment-entry input');
    // While writes are held, both comments are on their way together, so both can fail during the
    // typing of the third.
    await tellServer({ holdsWrites: true });
    for (const text of ['Belt slips.', 'Motor hums.']) {
      find<HTMLElementTagNameMap['zq-input-text']>('.comment-entry zq-input-text').value = text;
      tap('.comment-entry button');
      await whenReady();
    }
    field.focus();
    field.value = 'Door';
    field.dispatchEvent(new Event('input', { bubbles: true }));
    // This releases the two held writes into the failure, which gives one warning for each.
    await tellServer({ failure: 500 });
    await closeDialogs(2);
    // What comes back stands in the order of sending, before the unfinished text, with blanks
    // between: first "Belt slips.", then "Motor hums.", then "Door".
    expect(field.value).toBe('Belt slips. Motor hums. Door');
    await tellServer({});
    tap('.comment-entry button');
    await waitFor(() => expect(find('.comment:not(:has(.spinner))').textContent).toContain('hums. Door'));
  });

  it('gets what was on its way when the app was closed once, though a part of it arrives later', async () => {
    // The incident must have no comments yet, because the last check compares the server's whole
    // list with the two texts.
    const incident = await findIncident(({ comments, state }) => comments.length === 0 && state === 'OPEN');
    const { Draft } = await import('../draft');
    const since = incident.createdTime;
    // Puts on the phone what an app closed too early would have left there. The latest comment
    // comes first, and the field must turn that round to "Sent first. Sent last."
    new Draft<SentComment[]>(`sent comments ${incident.id}`).write([
      { text: 'Sent last.', since },
      { text: 'Sent first.', since },
    ]);
    await openIncident(incident);
    tap('label', 'Comments');
    await whenReady();
    expect(find<HTMLInputElement>('.comment-entry input').value).toBe('Sent first. Sent last.');
    // The earlier comment reaches the server behind the app's back, after the field has been
    // filled with both.
    await App.getService('incidents-rest').updateIncidentComments(incident.id, { text: 'Sent first.' });
    tap('.comment-entry button');
    // vi.waitFor awaits the promise of an async check too, and tries again when it rejects, so the
    // server is read until its list is right.
    await waitFor(async () => {
      const comments = (await App.getService('incidents-es').findIncident(incident.id))?.comments;
      // The app has to notice that "Sent first." has arrived and send only the rest. Otherwise the
      // text would be there twice, or as part of a longer comment.
      expect(comments?.map(({ text }) => text)).toEqual(['Sent last.', 'Sent first.']);
    });
  });

  it('keeps a comment for whoever leaves in the middle of it', async () => {
    const incident = await findIncident(({ summary }) => summary !== '');
    // Gives the field of the newly entered screen; the one from the visit before may no longer be
    // in the page.
    const openComments = async () => {
      await openIncident(incident);
      tap('label', 'Comments');
      await whenReady();
      return find<HTMLInputElement>('.comment-entry input');
    };
    const field = await openComments();
    field.focus();
    field.value = 'The guard';
    field.dispatchEvent(new Event('input', { bubbles: true }));
    history.back();
    await expectScreen('Incidents');
    expect((await openComments()).value).toBe('The guard');

    await tellServer({ holdsWrites: true });
    const list = find('.comments');
    // A list can only scroll when it is lower than its content. At 2rem it can take the 20, so the
    // 0 after sending proves that it has moved up to the new comment.
    list.style.flex = '0 0 2rem';
    list.scrollTop = 20;
    tap('.comment-entry button');
    await waitFor(() => expect(find('.comment:has(.spinner)').textContent).toContain('The guard'));
    expect(list.scrollTop).toBe(0);
    await tellServer({});
    await waitFor(() => expect(document.querySelector('.comment .spinner')).toBeNull());
    expect((await openComments()).value).toBe('');
  });

  it('shows its choices with one tap, and closes them with a tap beside or the way back', async () => {
    await openIncident(await findIncident(({ summary }) => summary !== ''));
    tap('.controls-select', 'Priority');
    await waitFor(() => expect(find('zq-combobox-one input').ariaExpanded).toBe('true'));
    // Nor does the phone's keyboard cover them.
    expect(find('zq-combobox-one input').inputMode).toBe('none');
    // A tap on the head, outside the editor, takes the whole field away, not just its open
    // choices.
    tap('.record-head');
    await waitFor(() => expect(document.querySelector('zq-combobox-one')).toBeNull());

    tap('.controls-select', 'Priority');
    await waitFor(() => expect(find('zq-combobox-one input').ariaExpanded).toBe('true'));
    // The step back is used up by the open choices: they close, and the address still names the
    // incident.
    history.back();
    await waitFor(() => expect(find('zq-combobox-one input').ariaExpanded).toBe('false'));
    expect(location.search).toBe('?root=incidentDetails');
  });

  it('shows the newest answer, whichever comes last', async () => {
    const incident = await findIncident(({ state }) => state !== 'CLOSED');
    await openIncident(incident);
    const service = App.getService('incidents-rest');
    const closed = await service.updateIncident(incident.id, { state: 'CLOSED' });
    const commented = await service.updateIncidentComments(incident.id, { text: 'Done.' });
    App.takeAnswer('incident', commented);
    // This is the older answer, handed over last. It has no comments and a lastModifiedTime one
    // below that of the newer, so it must not replace what the newer one brought.
    App.takeAnswer('incident', { ...closed, comments: [], lastModifiedTime: commented.lastModifiedTime - 1 });
    expect(App.getCurrentObject('incident')?.comments[0].text).toBe('Done.');
    tap('label', 'Comments');
    await expectScreen('Done.');
  });

  it('has the comment that was sent before the user left, or gives it back', async () => {
    const incident = await findIncident(({ summary }) => summary !== '');
    // Sends a comment whose write is held, leaves the incident and comes back. The screen that is
    // open afterwards is not the one that sent the comment, yet it must show it as on its way.
    const send = async (text: string) => {
      await openIncident(incident);
      tap('label', 'Comments');
      await whenReady();
      find<HTMLElementTagNameMap['zq-input-text']>('.comment-entry zq-input-text').value = text;
      await tellServer({ holdsWrites: true });
      tap('.comment-entry button');
      // Until the server has it, the phone keeps it.
      expect(JSON.stringify(localStorage)).toContain(text);
      App.goBack();
      await expectScreen('Incidents');
      App.goTo('incidentDetails');
      await expectScreen('Occurrences');
      tap('label', 'Comments');
      await waitFor(() => expect(find('.comment:has(.spinner)').textContent).toContain(text));
    };
    await send('It has begun to leak.');
    await tellServer({});
    const settled = '.comment:not(:has(.spinner))';
    await waitFor(() => expect(find(settled).textContent).toContain('It has begun to leak.'));
    // Once the server has the comment, the phone's copy must go, or a later visit could offer it
    // for sending again.
    expect(JSON.stringify(localStorage)).not.toContain('It has begun to leak.');

    await send('It still leaks.');
    // The held write now fails, and the text has to land in the field of the screen that is open
    // at this moment.
    await tellServer({ failure: 500 });
    await closeDialog('Your comment was not sent.');
    expect(find<HTMLInputElement>('.comment-entry input').value).toBe('It still leaks.');
  });

  it('lets a choice be corrected that the server has not answered yet', async () => {
    const incident = await findIncident(({ state }) => state === 'OPEN');
    await openIncident(incident);
    await tellServer({ holdsWrites: true });
    const edit = async () => {
      tap('.controls-select', 'State');
      await whenReady();
      return find<HTMLElementTagNameMap['zq-combobox-one']>('zq-combobox-one');
    };
    await (await edit())._selectItemByValue('CLOSED');
    // Closes the editor without another choice, so that the next tap opens it afresh.
    tap('.record-head');
    const field = await edit();
    // The server still has OPEN here. The editor starts from the user's latest choice, not from
    // what the server last confirmed.
    expect(field.value).toBe('CLOSED');
    await field._selectItemByValue('OPEN');
    await tellServer({});
    await waitFor(() => expect(document.querySelector('.busy')).toBeNull());
    // Asks the server itself, since the screen could show OPEN even if the earlier CLOSED had been
    // saved last.
    expect((await App.getService('incidents-es').findIncident(incident.id))?.state).toBe('OPEN');
  });

  it('has what the server took although its answer was lost', async () => {
    const incident = await findIncident(({ state }) => state === 'NEW');
    await openIncident(incident);
    // The server carries out each write, but its answer gets lost. The app can only learn the
    // outcome by reading the record again.
    await tellServer({ losesAnswers: true });
    tap('.controls-select', 'State');
    await whenReady();
    find<HTMLElementTagNameMap['zq-combobox-one']>('zq-combobox-one')._selectItemByValue('RESOLVED');
    await waitFor(() => expect(find('.controls-select').textContent).toContain('Resolved'));

    tap('label', 'Comments');
    await whenReady();
    const entry = find<HTMLElementTagNameMap['zq-input-text']>('.comment-entry zq-input-text');
    // Counts whole texts on the server. A comment that reads "Filled up. Runs again." would count
    // neither as the one nor as the other.
    const countComments = async (text: string) =>
      (await App.getService('incidents-es').findIncident(incident.id))?.comments.filter(
        (comment) => comment.text === text,
      ).length;
    entry.value = 'Oil was low.';
    tap('.comment-entry button');
    const settled = '.comment:not(:has(.spinner))';
    await waitFor(() => expect(find(settled).textContent).toContain('Oil was low.'));
    // The field is empty and the comment is there once: it was recognised in the record and not
    // sent a second time.
    expect([entry.value, await countComments('Oil was low.')]).toEqual(['', 1]);

    // Where the record can't be read either, the next try looks first.
    vi.spyOn(App.getService('incidents-es'), 'findIncident').mockRejectedValueOnce({ status: 0 });
    entry.value = 'Filled up.';
    tap('.comment-entry button');
    await closeDialog('Your comment was not sent.');
    await tellServer({});
    expect(entry.value).toBe('Filled up.');
    // "Filled up." is on the server already, though the app couldn't find out. When the longer
    // text is sent, only "Runs again." may be added, which gives one comment of each.
    entry.value = 'Filled up. Runs again.';
    tap('.comment-entry button');
    await waitFor(() => expect(find(settled).textContent).toContain('Runs again.'));
    expect([await countComments('Filled up.'), await countComments('Runs again.')]).toEqual([1, 1]);
  });

  it('whose change fails after the user has left leads nowhere', async () => {
    const { default: IncidentDetails } = await import('../modules/incidents/incidentDetails');
    const incident = await findIncident(() => true);
    App.setCurrentObject('incident', incident);
    // The screen's class is used by itself, which lets the test choose the exact moment at which
    // the user leaves.
    const screen = new IncidentDetails();
    const back = vi.spyOn(history, 'back');
    await tellServer({ failure: 500 });
    screen.changedState({ detail: { value: 'CLOSED' } } as CustomEvent);
    // Runs in the same turn as the change, so no answer can have arrived before the screen is
    // disposed of.
    screen.dispose();
    await closeDialog('The change was not saved.');
    // By then the user is on another screen, and a step back would take them away from it.
    expect(back).not.toHaveBeenCalled();
    back.mockRestore();
  });

  it('leads back once when two of its changes fail', async () => {
    // Puts the about screen into the history before the list. One step back from the incident
    // reaches the list, a second would reach this screen, and the address at the end would show
    // it.
    await open('about', 'Signed in as');
    await openIncident(await findIncident(({ state, summary }) => state !== 'CLOSED' && summary !== ''));
    await tellServer({ holdsWrites: true });
    for (const [row, word] of [
      ['State', 'CLOSED'],
      ['Priority', 'LOW'],
    ]) {
      tap('.controls-select', row);
      await whenReady();
      find<HTMLElementTagNameMap['zq-combobox-one']>('zq-combobox-one')._selectItemByValue(word);
      await whenReady();
    }
    await tellServer({ failure: 500 });
    await closeDialogs(2);
    expect(location.search).toBe('?root=incidentSearch');
  });

  it('is told in whole words where texts are large', async () => {
    await page.viewport(320, 700);
    document.documentElement.style.fontSize = '200%';
    // Runs also when an expectation fails. All later tests use the same page and would otherwise
    // get the large texts and the narrow window.
    onTestFinished(async () => {
      document.documentElement.style.fontSize = '';
      await page.viewport(414, 896);
    });
    const summary = 'Assembly of housings is waiting';
    // The summary is changed in the app's current object alone; the server's record keeps its own.
    await openIncident({ ...(await findIncident(({ state }) => state === 'OPEN')), summary });
    for (const text of document.querySelectorAll('.record-summary, .controls-select .fact-text')) {
      // A range takes its offsets within a text node, so the words are measured node by node.
      const letters = document.createTreeWalker(text, NodeFilter.SHOW_TEXT);
      while (letters.nextNode()) {
        const node = letters.currentNode as Text;
        for (const { 0: word, index } of node.data.matchAll(/\w+/g)) {
          const range = new Range();
          range.setStart(node, index);
          range.setEnd(node, index + word.length);
          // A word that is broken over two lines has a rectangle on each, so exactly one means
          // that it is whole. The word goes along as the message, to name the one that failed.
          expect(range.getClientRects(), word).toHaveLength(1);
        }
      }
    }
  });

  it('that is not there leads to the list', async () => {
    await open('about', 'Signed in as');
    App.setCurrentObject('incident', null);
    // The state's canEnter finds no record, sends the app to the list and refuses the entry.
    App.goTo('incidentDetails');
    await expectScreen('Incidents');
    expect(location.search).toBe('?root=incidentSearch');
  });
});

describe('a routing task', () => {
  /** Opens a task whose plan has started, and gives the plan's total of rejects. */
  async function openTask(): Promise<() => Promise<number>> {
    const { items } = await App.getService('work-order-rest').getWorkOrders('', 0, 100);
    for (const order of items) {
      // A task may have no operators at all, which counts as not being the user's.
      for (const task of order.routingTasks.filter(({ operators }) => operators?.includes('olga'))) {
        // Asks the server at each call. The function that openTask gives thus tells the total as
        // it is then, not as it was at the opening.
        const read = async () =>
          (await App.getService('work-order-rest').getProductionPlan(order.id, task.task, 'olga')).items[0];
        // For a plan that starts later, the screen tells the start instead of taking quantities,
        // so the next task is tried.
        if ((await read()).startTime > Date.now()) continue;
        // Order and task have to belong together: the routingTask state lets in only a task that
        // the user works on and that is part of the current work order.
        App.setCurrentObject('workOrder', order);
        App.setCurrentObject('routingTask', task);
        await open('routingTask', 'Reject quantity');
        return async () => (await read()).rejectQuantity;
      }
    }
    throw new Error('No plan has started');
  }

  // Setting the value counts as a finished entry. Save appears once there is an amount to report,
  // so this is for amounts above 0; tests that clear the field set the 0 themselves.
  async function enterRejects(amount: number): Promise<void> {
    tap('.quantity', 'Reject');
    await whenReady();
    find<HTMLElementTagNameMap['zq-input-number']>('zq-input-number').value = amount;
    await waitFor(() => expect(seen()).toContain('Save'));
    await whenReady();
  }

  it('books what was reported once, also for two taps, and Back shows a whole screen', async () => {
    const readTotal = await openTask();
    const total = await readTotal();
    // Waits until the screen has finished moving in, so that what is checked below concerns the
    // button's bar and not the transition.
    await Promise.all(
      find('#page-container')
        .getAnimations()
        .map(({ finished }) => finished),
    );
    await enterRejects(5);
    // What appears within a screen can be tapped at once.
    expect(getComputedStyle(find('.bottom-bar')).pointerEvents).toBe('auto');
    tap('.bottom-bar button');
    // The second tap follows in the same turn, before any answer to the first. Booked twice, the
    // total would grow by 10 instead of 5.
    tap('.bottom-bar button');
    await expectScreen('Work orders');
    expect(await readTotal()).toBe(total + 5);
    // The address may be the same before, and a late way back would undo what the next test does.
    const hasGoneBack = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }));
    history.back();
    await hasGoneBack;
    expect(location.search).toBe('?root=workOrderSearch');
    await expectScreen('Work orders');
  });

  // The first entry of each row fills the %s in the name, the second is what the user does while
  // the write is held. Afterwards the screen must not change under them, as it would for somebody
  // who just waits.
  it.each<[string, () => unknown]>([
    [
      'chooses a state',
      async () => {
        tap('.controls-select', 'State');
        await waitFor(() => expect(find('zq-combobox-one input').ariaExpanded).toBe('true'));
      },
    ],
    [
      'writes a comment',
      async () => {
        tap('label', 'Comments');
        await waitFor(() => find('.comment-entry input').focus());
      },
    ],
  ])('keeps whoever %s while a report is being saved, and the next one begins anew', async (_, goOn) => {
    const readTotal = await openTask();
    const total = await readTotal();
    await enterRejects(2);
    find<HTMLElementTagNameMap['zq-input-text']>('.fact-editor zq-input-text').value = 'Scratched';
    await tellServer({ holdsWrites: true });
    tap('.bottom-bar button');
    await goOn();
    // Remembers where the focus is before the report is answered. The same element must still have
    // it once the note is shown.
    const { activeElement } = document;
    await tellServer({});
    await waitFor(() => expect(find('zq-message').textContent).toContain('Your report was saved.'));
    await whenReady();
    expect([location.search, document.activeElement]).toEqual(['?root=routingTask', activeElement]);

    // Going back to the quantities shows that nothing of the saved report is left: no Save, and
    // later no "Scratched" in the field for the reason.
    tap('label', 'Info');
    await whenReady();
    expect(document.querySelector('.bottom-bar')).toBeNull();
    await enterRejects(1);
    expect(find<HTMLInputElement>('.fact-editor zq-input-text input').value).toBe('');
    tap('.bottom-bar button');
    await expectScreen('Work orders');
    // The first report booked 2 and the second 1, so 3 in all. If the second still held the first
    // amount, more would be added.
    expect(await readTotal()).toBe(total + 3);
  });

  it('keeps what is being typed when the answer to another change comes', async () => {
    await openTask();
    tap('.controls-select', 'State');
    await whenReady();
    await tellServer({ holdsWrites: true });
    const task = App.getCurrentObject('routingTask');
    // Makes sure of a real change: ON_HOLD becomes COMPLETED, and every other state becomes
    // ON_HOLD.
    const state = task?.state === 'ON_HOLD' ? 'COMPLETED' : 'ON_HOLD';
    find<HTMLElementTagNameMap['zq-combobox-one']>('zq-combobox-one')._selectItemByValue(state);
    // The mark shows that the write is on its way, so its answer will come during the typing.
    await waitFor(() => find('.busy'));
    tap('.quantity', 'Reject');
    await waitFor(() => expect(document.activeElement?.matches('zq-input-number input')).toBe(true));
    const field = document.activeElement as HTMLInputElement;
    field.value = '12';
    field.dispatchEvent(new Event('input', { bubbles: true }));
    await tellServer({});
    await waitFor(() => expect(App.getCurrentObject('routingTask')?.state).toBe(state));
    await whenReady();
    // It must be the same element with the same text. A field drawn anew would have lost the focus
    // and the 12.
    expect([document.activeElement, field.value]).toEqual([field, '12']);
    // Entered amounts are kept on the phone, so the field is emptied for the tests that open the
    // task next.
    field.value = '';
    field.dispatchEvent(new Event('input', { bubbles: true }));
  });

  it('shows its plan to whoever comes back while a report is on its way, and then the totals', async () => {
    const readTotal = await openTask();
    const total = await readTotal();
    await enterRejects(4);
    await tellServer({ holdsWrites: true });
    tap('.bottom-bar button');
    await open('about', 'Signed in as');
    App.goTo('routingTask');
    await expectScreen('Your report is on its way.');
    // The third row is that of the rejects, and its third cell holds the total, apart from what
    // has just been entered.
    const getTotal = () => flatten(find('.quantity:nth-of-type(3) :nth-child(3)').textContent);
    // As long as the server holds the report, the old total stands, without the 4 that are on
    // their way.
    expect(getTotal()).toBe(`${total}`);
    tap('.quantity', 'Reject');
    expect(document.querySelector('zq-input-number')).toBeNull();
    await tellServer({});
    await waitFor(() => expect(getTotal()).toBe(`${total + 4}`));
    await whenReady();
    expect(seen()).not.toContain('on its way');
    expect(document.querySelector('.bottom-bar')).toBeNull();
  });

  it('shows a comment once to whoever comes back before its answer', async () => {
    await openTask();
    tap('label', 'Comments');
    await whenReady();
    find<HTMLElementTagNameMap['zq-input-text']>('.comment-entry zq-input-text').value = 'Die is worn.';
    // Here the server takes the comment and holds back only the answer. The record that is read
    // again already has it while the app still counts it as being sent, and the two must show as
    // one.
    await tellServer({ holdsAnswers: true });
    tap('.comment-entry button');
    await open('about', 'Signed in as');
    await openTask();
    tap('label', 'Comments');
    const count = () =>
      [...document.querySelectorAll('.comment')].filter((row) => row.textContent.includes('Die is worn.'))
        .length;
    await waitFor(() => expect(count()).toBe(1));
    // Starts to listen before the server is let go, or the answer could pass unnoticed.
    const answer = new Promise((resolve) => {
      // The listener is removed in the step that settles the promise. By the time an answer calls
      // back, answers has been set.
      const answers = App.followAnswers('workOrder', () => resolve(answers.dispose()));
    });
    await tellServer({});
    await answer;
    await whenReady();
    // Counted again after the answer, which brings the same comment once more and must not add a
    // second row.
    expect(count()).toBe(1);
    await open('about', 'Signed in as');
  });

  it('keeps a reason while it is typed', async () => {
    await openTask();
    await enterRejects(1);
    const field = find<HTMLInputElement>('.fact-editor zq-input-text input');
    const typeReason = (text: string) => {
      field.value = text;
      field.dispatchEvent(new Event('input', { bubbles: true }));
    };
    field.focus();
    typeReason('Scratched');
    // The field still has the focus: the text is stored with each input and not only when the
    // field is left.
    expect(JSON.stringify(localStorage)).toContain('Scratched');
    // Reason and amount are both taken back, so that no draft waits for the next test.
    typeReason('');
    find<HTMLElementTagNameMap['zq-input-number']>('zq-input-number').value = 0;
    await whenReady();
  });

  it('that a colleague has changed is offered above the orders that were read', async () => {
    await open('workOrderSearch', 'Work orders');
    await waitFor(() => find('.work-orders-list .list-row'));
    const service = App.getService('work-order-rest');
    const isOwn = ({ operators }: RoutingTask) => operators?.includes('olga');
    // The server gives the latest orders first. Passing over 15 of them finds an order that is
    // older than those at the top of the list.
    const others = (await service.getWorkOrders('', 15, 100)).items;
    const order = others.find(({ routingTasks }) => routingTasks.some(isOwn)) as WorkOrder;
    const { task, state } = order.routingTasks.find(isOwn) as RoutingTask;
    // Writes back the state that the task already has. Nothing else about it changes, but its
    // order becomes the latest.
    await service.updateRoutingTask(task, order.id, { task, state });
    // The next look is due.
    const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000);
    dispatchEvent(new Event('online'));
    // dispatchEvent runs its listeners before it returns, so they have seen the later time and the
    // clock can be put right.
    clock.mockRestore();
    // tap throws as long as the button is missing, which makes waitFor try again. The click
    // happens once, when the button is there.
    await waitFor(() => tap('.new-rows button', 'Latest work orders'));
    await waitFor(() => expect(find('.work-orders-list .list-row').id).toBe(`item-${order.id}`));
  });

  it('that was reported is confirmed in the list, where the note covers nothing and stays behind', async () => {
    await openTask();
    await enterRejects(1);
    tap('.bottom-bar button');
    // All at once, since the note goes by itself.
    await waitFor(() => {
      const note = find('zq-message');
      expect(note.textContent).toContain('Your report was saved.');
      expect(seen()).toContain('Work orders');
      const edge = find('#page-container').getBoundingClientRect().bottom;
      // The note has to begin at or below the lower edge of the page region; any higher, it would
      // lie over the rows.
      expect(note.getBoundingClientRect().top).toBeGreaterThanOrEqual(edge);
    });
    await open('about', 'Signed in as');
    await waitFor(() => expect(document.querySelector('zq-message')).toBeNull());
  });

  it('that has changed its order shows so in the list', async () => {
    await open('workOrderSearch', 'Work orders');
    await waitFor(() => find('.work-orders-list .list-row').click());
    await expectScreen('Routing tasks');
    const order = App.getCurrentObject('workOrder') as WorkOrder;
    // The spy comes after the order has been opened, so the rows up to here were those of the
    // server.
    const read = vi.spyOn(App.getService('work-order-rest'), 'getWorkOrders');
    // Each read from now on gives this one order with another status, however often the list asks,
    // until the mock is restored.
    read.mockResolvedValue({ items: [{ ...order, status: 'Reworked' }], total: 1 });
    history.back();
    await waitFor(() => expect(find(`#item-${order.id}`).textContent).toContain('Reworked'));
    read.mockRestore();
  });

  it('takes quantities once its plan has started while nobody looked, and then keeps what is typed', async () => {
    const service = App.getService('work-order-rest');
    const read = vi.spyOn(service, 'getProductionPlan');
    // plan gets its value further down, which is early enough: it is read only when answer is
    // called.
    const answer = (change: Partial<ProductionPlan>) =>
      read.mockResolvedValue({ items: [{ ...plan, ...change }] });
    await openTask();
    const [order, task] = [App.getCurrentObject('workOrder'), App.getCurrentObject('routingTask')];
    // No answer has been set yet, so this read still reaches the server and gives the real plan,
    // which has started.
    const [plan] = (await service.getProductionPlan(order?.id ?? '', task?.task ?? '', 'olga')).items;
    await open('about', 'Signed in as');
    // Moves the start an hour ahead, 3,600,000 milliseconds from now, so that the screen opens
    // without fields for quantities.
    answer({ startTime: Date.now() + 3_600_000 });
    await open('routingTask', 'Your production plan starts');
    // A single read fails on the first return to the app. The screen has to stay as it was and try
    // again the next time.
    read.mockRejectedValueOnce({ status: 0 });
    comeBackAfter(1000);
    await whenReady();
    expect(seen()).toContain('Your production plan starts');
    // Without a change, the answer is the plan as it was read first, with its start in the past.
    answer({});
    comeBackAfter(1000);
    await expectScreen('Reject quantity');

    tap('.quantity', 'Reject');
    await waitFor(() => expect(document.activeElement?.matches('zq-input-number input')).toBe(true));
    await userEvent.keyboard('12');
    // The number serves as a sign: once 98,765 is on the screen, the new totals have been taken
    // over in the midst of the typing.
    answer({ actualQuantity: 98_765 });
    comeBackAfter(1000);
    await expectScreen('98,765');
    // Goes to whatever has the focus. Only if the field, its 12 and the cursor have outlived the
    // new totals does this make 123.
    await userEvent.keyboard('3');
    expect((document.activeElement as HTMLInputElement).value).toBe('123');
    read.mockRestore();
    // Takes away the three digits, so that no amount is kept for the tests that follow.
    await userEvent.keyboard('{Backspace}{Backspace}{Backspace}');
  });

  it('keeps the field in sight when the button appears below', async () => {
    // The window is so low that the bar with the button, which appears with the first amount,
    // takes the room where the field may stand.
    await page.viewport(320, 420);
    await openTask();
    tap('.quantity', 'Scrap');
    await waitFor(() => expect(document.activeElement?.matches('zq-input-number input')).toBe(true));
    const field = document.activeElement as HTMLInputElement;
    field.value = '7';
    field.dispatchEvent(new Event('input', { bubbles: true }));
    await waitFor(() => {
      const edge = find('.bottom-bar').getBoundingClientRect().top;
      // The field's lower edge may at most touch the bar's upper edge, or the bar would cover it.
      expect(field.getBoundingClientRect().bottom).toBeLessThanOrEqual(edge);
    });
    // Only the rows scroll, or the button would leave the window.
    expect(document.documentElement.scrollHeight).toBe(innerHeight);
    field.value = '';
    field.dispatchEvent(new Event('input', { bubbles: true }));
    await page.viewport(414, 896);
  });

  it('is not mixed with another work order that was opened since', async () => {
    await openTask();
    const known = App.getCurrentObject('workOrder');
    const { items } = await App.getService('work-order-rest').getWorkOrders('', 0, 100);
    await open('workOrderSearch', 'Work orders');
    // Another order becomes current while the task of the first one stays the current routing
    // task.
    App.setCurrentObject('workOrder', items.find(({ id }) => id !== known?.id) as WorkOrder);
    await open('routingTaskSearch', 'Routing tasks');
    // The first step leads from the order's tasks to the list. The second comes to the address of
    // the task, which is not part of the current order, so its state sends the app to the list
    // again.
    for (let step = 0; step < 2; step++) {
      const hasGoneBack = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }));
      history.back();
      await hasGoneBack;
      // The address of the task comes first, and leads on.
      await waitFor(() => expect(location.search).toBe('?root=workOrderSearch'));
      await expectScreen('Work orders');
    }
  });

  it('leads back past what is done with', async () => {
    await open('about', 'Signed in as');
    await open('workOrderSearch', 'Work orders');
    await openTask();
    await enterRejects(1);
    tap('.bottom-bar button');
    await expectScreen('Work orders');
    // The way here was about, list, task and list again. One step has to pass over the finished
    // task and the list before it.
    history.back();
    await expectScreen('Signed in as');
  });

  it('counts an amount that is being corrected as it will be saved', async () => {
    await openTask();
    await enterRejects(1250);
    find('zq-input-number input').focus();
    // Takes the last digit off, 1250 to 125, while the field keeps the focus. The added amount has
    // to follow before the field is left, and Tab must not alter it.
    await userEvent.keyboard('{End}{Backspace}');
    const getAdded = () => find('.quantity:nth-of-type(3) .quantity-added').textContent;
    expect(getAdded()).toBe('125');
    await userEvent.tab();
    expect(getAdded()).toBe('125');
    // An amount of 0 withdraws the entry, which would otherwise be there at the next opening.
    find<HTMLElementTagNameMap['zq-input-number']>('zq-input-number').value = 0;
    await whenReady();
  });

  it('saves nothing while something else than an amount stands in the field', async () => {
    const readTotal = await openTask();
    const total = await readTotal();
    await enterRejects(2);
    tap('.quantity', 'Scrap');
    await whenReady();
    const field = find<HTMLInputElement>('zq-input-number input');
    // An amount can't be below 0. The 2 rejects entered before are valid, but they must not be
    // sent without the rest.
    field.value = '-1';
    field.dispatchEvent(new Event('input', { bubbles: true }));
    tap('.bottom-bar button');
    await whenReady();
    expect(await readTotal()).toBe(total);

    // What was entered is there again.
    App.goBack();
    // An earlier test ended on the about screen, and the tasks since were opened from there, so
    // one step back reaches it.
    await expectScreen('Signed in as');
    await openTask();
    expect(find('.quantity:nth-of-type(3) .quantity-added').textContent).toBe('2');
  });

  it('keeps a report that failed, unless the server has got it after all', async () => {
    await openTask();
    await enterRejects(3);
    await tellServer({ failure: 500 });
    tap('.bottom-bar button');
    await closeDialog('Your report was not saved.');
    await tellServer({});
    await openTask();
    // Gives the entered amounts in the order of the rows, with the rejects in the middle, so 3
    // rejects read as 0, 3, 0.
    const getEntered = () =>
      Array.from(document.querySelectorAll('.quantity-added'), (cell) => cell.textContent);
    await waitFor(() => expect(getEntered()).toEqual(['0', '3', '0']));

    await tellServer({ failure: 500 });
    tap('.bottom-bar button');
    await closeDialog('Your report was not saved.');
    await tellServer({});
    const service = App.getService('work-order-rest');
    const [order, task] = [App.getCurrentObject('workOrder'), App.getCurrentObject('routingTask')];
    const { items } = await service.getProductionPlan(order?.id ?? '', task?.task ?? '', 'olga');
    // Books the same 3 rejects past the app, while the phone still holds the report as failed. The
    // server adds what it gets to the totals, so the three quantities copied from the plan have to
    // be overridden.
    await service.updateProductionPlan(items[0].id, {
      ...items[0],
      actualQuantity: 0,
      rejectQuantity: 3,
      scrapQuantity: 0,
    });
    await openTask();
    await closeDialog('the totals have changed since. Check whether they include it: Reject quantity: 3');
    // The app can't tell whether the changed totals include the report. It asks the user to check
    // and drops the entry, so that it isn't booked twice.
    expect(getEntered()).toEqual(['0', '0', '0']);
  });

  it('shows the totals with a report whose answer was lost, though older ones come late', async () => {
    const read = vi.spyOn(App.getService('work-order-rest'), 'getProductionPlan');
    const total = await (await openTask())();
    // The spy was there before the task was opened, so its last result is the read of the total
    // just above. It is used later as an answer that was overtaken.
    const older = read.mock.results.at(-1)?.value;
    let giveOlder = () => {};
    // Only the next read, which the return to the app brings about, stays open. Those after it
    // reach the server.
    read.mockReturnValueOnce(
      new Promise((resolve) => {
        giveOlder = () => resolve(older);
      }),
    );
    comeBackAfter(1000);
    await enterRejects(2);
    await tellServer({ losesAnswers: true });
    tap('.bottom-bar button');
    await closeDialog('the totals have changed since.');
    await tellServer({});
    // The older totals arrive when the lost report has already led to a newer read. They must not
    // push the 2 out again.
    giveOlder();
    await whenReady();
    expect(flatten(find('.quantity:nth-of-type(3) :nth-child(3)').textContent)).toBe(`${total + 2}`);
    read.mockRestore();
  });

  it('is reported once, though the answer was lost and the field still had the focus', async () => {
    await openTask();
    tap('.quantity', 'Reject');
    await waitFor(() => expect(document.activeElement?.matches('zq-input-number input')).toBe(true));
    // The number is typed but the field is never left: click(), as tap uses it, doesn't move the
    // focus. The amount has to be in the report all the same.
    await userEvent.keyboard('2');
    await waitFor(() => find('.bottom-bar'));
    await tellServer({ losesAnswers: true });
    tap('.bottom-bar button');
    await closeDialog('the totals have changed since.');
    await tellServer({});
    expect(location.search).toBe('?root=routingTask');
    // Nothing is left to save, so a second tap can't book the same amount again.
    expect(document.querySelector('.bottom-bar')).toBeNull();
  });

  it('that the user does not work on can not be opened', async () => {
    const { items } = await App.getService('work-order-rest').getWorkOrders('', 0, 100);
    const order = items.find(({ routingTasks }) => routingTasks.some(({ operators }) => !operators));
    App.setCurrentObject('workOrder', order as WorkOrder);
    await open('routingTaskSearch', 'You can only open tasks that you work on.');
    // A tap on the disabled row must leave the screen as it is.
    tap('.list-row.disabled');
    // Sets the task by hand, as no tap would. This way the state's own check is tested too, which
    // refuses a task that the user doesn't work on.
    App.setCurrentObject('routingTask', order?.routingTasks.find(({ operators }) => !operators) ?? null);
    App.goTo('routingTask');
    await expectScreen('Work orders');
  });
});

it('says in a warning what has failed, also where texts are large and the record has a long name', async () => {
  await page.viewport(320, 568);
  document.documentElement.style.fontSize = '200%';
  App.warn('A guard of Press 3 was opened while it ran', 'changeFailed', { status: 500 });
  await whenReady();
  // The large text must leave the content enough height to be read in, and the button below must
  // end within the 568 pixels of the window, or nobody could reach it.
  expect(find('.warning-dialog .zq-dialog-content').clientHeight).toBeGreaterThan(100);
  expect(find('.warning-dialog [slot="footer"]').getBoundingClientRect().bottom).toBeLessThan(568);
  document.documentElement.style.fontSize = '';
  await page.viewport(414, 896);
  await closeDialog('The change was not saved.');
});

describe('the end of a session', () => {
  /** Chooses another state of an incident, and gives the incident's name. */
  async function changeState(): Promise<string> {
    const incident = await findIncident(({ state, summary }) => state !== 'CLOSED' && summary !== '');
    await open('incidentSearch', 'Incidents');
    App.setCurrentObject('incident', incident);
    await open('incidentDetails', incident.summary);
    tap('.controls-select', 'State');
    await whenReady();
    return incident.summary;
  }

  // Is apart from changeState so that a test can first tell the server how to treat the write.
  function close(): void {
    find<HTMLElementTagNameMap['zq-combobox-one']>('zq-combobox-one')._selectItemByValue('CLOSED');
  }

  it('waits for what is on its way when the user signs out', async () => {
    // It would end the test.
    const reload = vi.spyOn(appPage, 'reload').mockImplementation(() => {});
    await changeState();
    await tellServer({ holdsWrites: true });
    close();
    await open('about', 'Signed in as');
    tap('.about zq-button button');
    await expectScreen('Loading');
    // The write is still held. A reload now would cut it off before its outcome is known.
    expect(reload).not.toHaveBeenCalled();
    await tellServer({});
    await waitFor(() => expect(reload).toHaveBeenCalledOnce());
    reload.mockRestore();
  });

  it('does not wait for ever, and says what had no answer, which leaves the choice to stay', async () => {
    const reload = vi.spyOn(appPage, 'reload').mockImplementation(() => {});
    const { noteWrite } = await import('../unanswered');
    // Leaves a note of a write to which no answer will ever come, so that signing out can only end
    // by giving up the wait.
    noteWrite('Press 3 is hot · State');
    await open('incidentSearch', 'Incidents');
    await open('about', 'Signed in as');
    const signOut = async () => {
      // The wait starts with the tap, so its timer has to be made on the fake clock for the jump
      // of ten seconds to reach it. The real timers must be back before waitFor, which needs them.
      vi.useFakeTimers();
      tap('.about zq-button button');
      vi.advanceTimersByTime(10_000);
      vi.useRealTimers();
      await waitFor(() => find('.warning-dialog'));
      await whenReady();
    };
    await signOut();
    // The way back from the warning means staying: the button can be used again, and the note is
    // kept for the next time.
    history.back();
    await waitFor(() => expect(find<HTMLButtonElement>('.about zq-button button').disabled).toBe(false));
    expect(JSON.stringify(localStorage)).toContain('Press 3 is hot');

    // This time the warning is confirmed by its button, which reloads the page and removes the
    // note.
    await signOut();
    await closeDialog('Press 3 is hot · State');
    await waitFor(() => expect(reload).toHaveBeenCalledOnce());
    expect(JSON.stringify(localStorage)).not.toContain('Press 3 is hot');
    reload.mockRestore();
  });

  it('by the server is followed by a word of what it has refused', async () => {
    const reload = vi.spyOn(appPage, 'reload').mockImplementation(() => {});
    const name = await changeState();
    await tellServer({ failure: 401 });
    close();
    await waitFor(() => expect(reload).toHaveBeenCalled());
    // The reload is only mocked, so the mark set for it is still there. Reading it also takes it
    // away, and the next start would not report an ended session.
    expect(takeSessionEnd()).toBe(true);
    await tellServer({});
    // As the next sign-in does, whose first screen may take long.
    const resolve = Context.getPageContext().getBusyContext().addBusyState({ description: 'a slow line' });
    // The value has not changed, but the subscribers run at once as if the screens had just been
    // shown after a sign-in.
    loggedIn.notifySubscribers(true);
    // As long as the page is busy, nobody has read the warning, so the note has to stay in the
    // storage. It goes once the warning has been shown.
    expect(JSON.stringify(localStorage)).toContain(`${name} ·`);
    resolve();
    await closeDialog(`• ${name} ·`);
    expect(JSON.stringify(localStorage)).not.toContain(`${name} ·`);
    reload.mockRestore();
  });
});
