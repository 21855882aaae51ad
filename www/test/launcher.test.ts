/*
 * Covers the launcher from sign-in data to a ready device: roles, server addresses, request
 * headers, preloading and waiting for the phone bridge. Each test gets a fresh launcher, so a role
 * or token set in one does not reach the next through it. The header tests call jQuery's global
 * beforeSend hook directly, and the phone tests put a bridge on the window and remove it
 * afterwards.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import $ from 'zqs/zqjquery';
import { Launcher } from '../launcher';
import { completeAddress } from '../modules/login/login';
import { loadPhoneBridge } from '../phone';
import { plantUrl } from './app-page';

let launcher: Launcher;
beforeEach(() => {
  launcher = new Launcher(plantUrl, 'olga', 'plant');
});

// The administrator role wins although it is listed second, and an unknown role falls back to
// viewer.
it.each([
  [['IoTTechnician', 'IoTAdministrator'], 'IOT_ADMINISTRATOR'],
  [['IoTMachineOperator'], 'IOT_MACHINE_OPERATOR'],
  [['Gardener'], 'IOT_VIEWER'],
])('gives users with the roles %s the role %s', (userRoles, role) => {
  launcher.setUserRoles({ userRoles });
  expect(launcher.role).toBe(role);
});

// A missing scheme becomes https, except for localhost, which gets http. Blanks and the trailing
// slash go, but a path such as /monitor stays.
it.each([
  ['plant.example', 'https://plant.example'],
  [' localhost:8080/ ', 'http://localhost:8080'],
  ['http://plant.example/monitor/', 'http://plant.example/monitor'],
])('completes the address %s', (typed, address) => {
  expect(completeAddress(typed)).toBe(address);
});

describe('requests', () => {
  /** The headers that a request to the address would get. */
  function getHeaders(url: string): Record<string, string> {
    const headers: Record<string, string> = {};
    const request = {
      setRequestHeader: (name: string, value: string) => Object.assign(headers, { [name]: value }),
    };
    // The fake request only collects headers, so nothing is sent.
    ($.ajaxSettings.beforeSend as unknown as (request: object, settings: object) => void)(request, { url });
    return headers;
  }

  it('to the signed-in server carry who asks', () => {
    const url = `${launcher.HOST}/x/incidents/7`;
    // toEqual compares the whole set, so this also proves that no token header is sent before a
    // token is set.
    expect(getHeaders(url)).toEqual({
      Authorization: `Basic ${btoa('olga:plant')}`,
      'X-Kestavo-Application-Context': 'QV',
    });
    launcher.csrfToken = 'token';
    expect(getHeaders(`${launcher.HOST}/x/incident/7`)).toEqual({
      Authorization: `Basic ${btoa('olga:plant')}`,
      'X-CSRF-TOKEN': 'token',
    });
  });

  it('to anybody else carry nothing', () => {
    // The path resembles that of a server request, so the host must decide; credentials must not
    // reach another one.
    expect(getHeaders('https://elsewhere.example/incidents/7')).toEqual({});
  });
});

it('loads the user, and the token for later requests', async () => {
  await launcher.preload();
  expect([launcher.user?.userName, launcher.role]).toEqual(['olga', 'IOT_MACHINE_OPERATOR']);
  expect(launcher.csrfToken).toMatch(/^[\da-f-]{36}$/);
});

it('waits for the phone where there is one', async () => {
  const ready = vi.fn();
  window.phoneBridge = { alert: vi.fn() };
  const wait = launcher.waitDevice().then(ready);
  // Lets pending promise callbacks run, so a wait that had resolved at once would already have
  // called ready.
  await Promise.resolve();
  expect(ready).not.toHaveBeenCalled();
  document.dispatchEvent(new Event('deviceready'));
  await wait;
  delete window.phoneBridge;
});

it('waits for the script of the phone, where the app was built for one', async () => {
  // The script loads asynchronously, so the bridge does not exist yet when waitDevice is called.
  loadPhoneBridge('data:text/javascript,window.phoneBridge = {}');
  const bridge = launcher.waitDevice().then(() => window.phoneBridge);
  const isReady = vi.fn();
  bridge.then(isReady);
  // An event sent before anyone listens is lost, so each retry sends it again until the wait ends.
  await vi.waitFor(() => {
    document.dispatchEvent(new Event('deviceready'));
    expect(isReady).toHaveBeenCalled();
  });
  expect(await bridge).toEqual({});
  delete window.phoneBridge;
});
