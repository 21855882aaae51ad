import { afterEach, expect, it, vi } from 'vitest';

const frame = document.createElement('iframe');

afterEach(() => frame.remove());

/** The page in the frame and its window, which are others after each reload. */
const getPage = () => frame.contentDocument as Document;
const getWindow = () => frame.contentWindow as Window;

async function load(start: () => void): Promise<void> {
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  start();
  await loaded;
}

/** Waits until the page shows these texts and nothing else, also not of a view that leaves. */
async function expectScreen(...texts: string[]): Promise<void> {
  await vi.waitFor(() => {
    const shown = [...getPage().querySelectorAll('p, #open')].map((element) => element.textContent);
    expect(shown).toEqual(texts);
  });
}

it.each([
  ['router', 'still'],
  ['router', 'animated'],
  ['core-router', 'still'],
  ['core-router', 'animated'],
])('shows what the address says, through reload, back and forward (%s, %s)', async (page, name) => {
  const click = (id: string) => getPage().getElementById(id)?.click();
  frame.name = name;
  await load(() => {
    frame.src = new URL(`./pages/${page}.html`, import.meta.url).href;
    document.body.append(frame);
  });
  const animated = vi.fn();
  getPage().addEventListener('zqAnimateStart', animated);
  await expectScreen('home');
  click('to-incidents');
  await expectScreen('incidents', 'list');
  click('open');
  await expectScreen('incidents', 'details');
  expect(animated.mock.calls.length > 0).toBe(name === 'animated');

  await load(() => getWindow().location.reload());
  await expectScreen('incidents', 'details');
  getWindow().history.back();
  await expectScreen('incidents', 'list');
  getWindow().history.back();
  await expectScreen('home');
  getWindow().history.go(2);
  await expectScreen('incidents', 'details');

  // Of wishes that come faster than the page can follow, the last one counts.
  click('to-home');
  click('to-incidents');
  await expectScreen('incidents', 'list');
  click('to-home');
  await vi.waitFor(() => expect(getWindow().location.search).toContain('home'));
  getWindow().history.back();
  await expectScreen('incidents', 'list');
  await load(() => getWindow().location.reload());
  await expectScreen('incidents', 'list');
});
