/*
 * Runs message banners and toasts in a real browser and checks how they take focus, are announced,
 * go away, use templates and play sounds. Most tests render through show, keep the result in the
 * shared host and pass new props with showAgain, which updates the same tree, so component state
 * and DOM nodes live on between renders. Messages arrive, leave and are announced with a delay, so
 * the tests poll for a state before they press the next key or compare. Small helpers such as
 * formatTimestamp and isValidValueForProp are called directly.
 */
import { type ComponentProps, createRef, render } from 'preact';
import { useState } from 'preact/hooks';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqpopupcore';
import { Logger } from 'zqs/zqlogger';
import { SoundUtils } from 'zqs/zqsoundutils';
import { useMessageFocusManager } from '../focus/messages-focus-manager';
import { LiveRegion } from '../messages/live-region';
import { MessageBanner } from '../messages/message-banner';
import { MessageToast } from '../messages/message-toast';
import { MessagesManager } from '../messages/messages-manager';
import { getRenderer, getRendererWithoutIndex } from '../messages/renderers';
import { playSound } from '../messages/sound';
import { formatTimestamp } from '../messages/timestamp';
import { isValidValueForProp, type MessageItem } from '../messages/vocabulary';
import { MessagesContext } from '../surroundings/messages-context';
import { show, showAgain } from './fixtures';

/**
 * Tests that render assign this, and the hook below renders null into it. That unmounts the
 * components and runs their cleanups, so messages and listeners of one test don't reach into the
 * next.
 */
let host: HTMLElement;
afterEach(() => render(null, host));

/**
 * The key doubles as the summary, so the text found on the page tells which item a message came
 * from.
 */
const makeItem = (key: string): MessageItem => ({ key, data: { severity: 'info', summary: key } });
/**
 * Searches the whole document, so messages count wherever their list puts them.
 */
const getTexts = () => [...document.querySelectorAll('[role="alert"]')].map((message) => message.textContent);
/**
 * An input has no text content, so the empty string falls through to the tag name and gives
 * 'INPUT'. When nothing has the focus, the active element is the body and the result is the text
 * of the page.
 */
const getFocused = () => document.activeElement?.textContent || document.activeElement?.tagName;

/** Takes messages out when the user closes them. */
function Owner({ of: List, keys }: { of: typeof MessageBanner | typeof MessageToast; keys: string[] }) {
  const [closed, setClosed] = useState<unknown[]>([]);
  // Filtered anew at each render: a key that was closed once stays out, even if the parent goes on
  // passing it.
  const data = keys.filter((key) => !closed.includes(key)).map(makeItem);
  return <List data={data} onClose={({ key }) => setClosed([...closed, key])} />;
}

describe('the keyboard', () => {
  // The last list has no messages, and the F6 test expects no stop for it.
  const Page = ({ toasts }: { toasts: string[] }) => (
    <>
      <input />
      <Owner of={MessageBanner} keys={['banner']} />
      <Owner of={MessageToast} keys={toasts} />
      <Owner of={MessageBanner} keys={[]} />
    </>
  );
  // Waits for the banner and both toasts before it focuses the input, since F6 can only lead to
  // messages that are there. The input is the place that the keyboard has to return to.
  beforeEach(async () => {
    host = show(<Page toasts={['one', 'two']} />);
    await expect.poll(getTexts).toHaveLength(3);
    host.querySelector('input')!.focus();
  });

  it('goes from region to region and back with F6', async () => {
    // The toasts come first although they stand after the banner in the markup. The third press
    // finds no further region and returns to the input.
    const visited: unknown[] = [];
    for (let step = 0; step < 3; step++) {
      await userEvent.keyboard('{F6}');
      visited.push(getFocused());
    }
    expect(visited).toEqual(['one', 'banner', 'INPUT']);
  });

  it('goes back with Escape, also when there are new messages', async () => {
    await userEvent.keyboard('{F6}{F6}');
    expect(getFocused()).toBe('banner');
    // The toast arrives while the focus is in the banner. The new render must neither move the
    // focus nor make the list forget where Escape leads.
    showAgain(host, <Page toasts={['one', 'two', 'three']} />);
    await expect.poll(getTexts).toHaveLength(4);
    await userEvent.keyboard('{Escape}');
    expect(getFocused()).toBe('INPUT');
  });

  it('goes on from a closed message to the next, and from the last to where it was', async () => {
    // F6 reaches toast 'one', Tab goes on to its button and Enter closes it. The focus moves only
    // after the owner has dropped the item, hence the poll.
    await userEvent.keyboard('{F6}{Tab}{Enter}');
    await expect.poll(getFocused).toBe('two');
    await userEvent.keyboard('{Tab}{Enter}');
    await expect.poll(getFocused).toBe('INPUT');
    await expect.poll(getTexts).toEqual(['banner']);
    // The toast region is empty now, so a single F6 goes straight to the banner.
    await userEvent.keyboard('{F6}');
    expect(getFocused()).toBe('banner');
  });

  it('is kept in a toast until it leaves that, each time anew', async () => {
    // The second round shows that leaving has cleared everything away and that entering sets it up
    // again.
    for (let time = 0; time < 2; time++) {
      await userEvent.keyboard('{F6}');
      expect(getFocused()).toBe('one');
      await expect.poll(() => document.querySelectorAll('[class*="guard"]').length).toBe(2);
      // Going back from the first toast wraps round to the last one. The focus lands on something
      // inside it, so closest looks up the message around it.
      await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
      expect(document.activeElement?.closest('[role="alert"]')?.textContent).toBe('two');
      await userEvent.keyboard('{Escape}');
      expect(getFocused()).toBe('INPUT');
      // Without this wait the next round could count guards that are left over from this one.
      await expect.poll(() => document.querySelectorAll('[class*="guard"]').length).toBe(0);
    }
  });
});

it('leads to messages of an application’s own, and back', async () => {
  const message = createRef<HTMLButtonElement>();
  // The hook gets a plain object in place of a component's ref: it relies on focus, which returns
  // true once it has moved the focus, and on contains.
  const region = {
    focus() {
      message.current!.focus();
      return true;
    },
    contains: (element?: Element | null) => element === message.current,
  };
  const Own = () => {
    const { handlers } = useMessageFocusManager({ current: region });
    return (
      <div {...handlers}>
        <button ref={message} type="button">
          own
        </button>
      </div>
    );
  };
  host = show(
    <>
      <input />
      <Own />
    </>,
  );
  host.querySelector('input')!.focus();
  // Each way back starts from the input again, so the second round also shows that the first left
  // nothing behind.
  for (const wayBack of ['{F6}', '{Escape}']) {
    await userEvent.keyboard('{F6}');
    expect(getFocused()).toBe('own');
    await userEvent.keyboard(wayBack);
    expect(getFocused()).toBe('INPUT');
  }
});

it('leaves the focus in a message that changes its place', async () => {
  host = show(<MessageBanner data={['a', 'b', 'c'].map(makeItem)} />);
  // Skips the first button and takes the second, which belongs to message 'b'.
  const [, button] = host.querySelectorAll('button');
  button.focus();
  // Here 'b' keeps the middle place while its neighbours swap; the next render moves it to the
  // front. A browser drops the focus of a node that is taken out and inserted again, so the check
  // fails if the list lets that happen to 'b' and doesn't restore it.
  showAgain(host, <MessageBanner data={['c', 'b', 'a'].map(makeItem)} />);
  showAgain(host, <MessageBanner data={['b', 'a', 'c'].map(makeItem)} />);
  expect(document.activeElement).toBe(button);
});

it('tells of each new toast, though with the same words', async () => {
  const region = () => host.querySelector('[aria-live]')?.textContent;
  host = show(<MessageToast data={[makeItem('1')]} />);
  await expect.poll(region).toContain('F6');
  // The last two come so soon after one another that they are told of together.
  for (const arrivals of [['12'], ['123', '1234']]) {
    // Read before the new toasts arrive. The wait below ends once the region holds text that isn't
    // part of this, so an emptied or shortened region doesn't end it.
    const earlier = region();
    // Spreading the string makes each character a key: '12' gives toasts 1 and 2. For ['123',
    // '1234'] two renders follow without a wait between them.
    for (const keys of arrivals) showAgain(host, <MessageToast data={[...keys].map(makeItem)} />);
    // What only loses something isn't heard.
    await expect.poll(() => earlier?.includes(region() ?? '')).toBe(false);
    expect(region()).toContain('F6');
  }
  showAgain(host, <MessageToast data={[]} />);
  await expect.poll(region).toBe('All messages are closed.');
  // What is left of them is in nobody's way.
  const { left, top } = document.querySelector('[class*="toasts"]')!.getBoundingClientRect();
  // Hit-tests a point one pixel inside the emptied container. Something else must be found there,
  // or clicks on the page below would be swallowed.
  expect(document.elementFromPoint(left + 1, top + 1)?.closest('[class*="toasts"]')).toBeNull();
});

it('keeps a message where it was until it has been seen to go', async () => {
  const onMessageWillRemove = vi.fn();
  const resolve = vi.fn();
  const addBusyState = vi.fn(() => resolve);
  const animationStates = { exiting: { to: { opacity: 0 } } };
  const Messages = ({ keys }: { keys: string[] }) => (
    <MessagesContext.Provider value={{ addBusyState }}>
      <MessagesManager
        data={keys.map(makeItem)}
        animationStates={animationStates}
        onMessageWillRemove={onMessageWillRemove}
      >
        {({ item }) => item.data.summary}
      </MessagesManager>
    </MessagesContext.Provider>
  );
  host = show(<Messages keys={['a', 'b', 'c']} />);
  // One render drops 'b' and adds 'd'. Until its exit animation is over, 'b' must keep its place
  // between 'a' and 'c', which gives 'abcd' and then 'acd'.
  showAgain(host, <Messages keys={['a', 'c', 'd']} />);
  expect(host.textContent).toBe('abcd');
  await expect.poll(() => host.textContent).toBe('acd');
  // The callback gets the key, the index that the message had before it left, and its element.
  expect(onMessageWillRemove.mock.calls).toEqual([['b', 1, expect.any(HTMLElement)]]);
  // Compares counts, as the number of animations isn't fixed here. A busy state that is never
  // resolved would make them differ.
  expect(resolve).toHaveBeenCalledTimes(addBusyState.mock.calls.length);
});

describe('templates', () => {
  const item = makeItem('k');
  const renderers = { bold: vi.fn(() => 'bold') };

  it('are chosen by name or by message', () => {
    expect(getRenderer(item, 'bold', renderers, 'Type')).toBe(renderers.bold);
    expect(getRenderer(item, () => null, renderers, 'Type')).toBeUndefined();
    expect(getRenderer(item, 'bold', undefined, 'Type')).toBeUndefined();
    // Every plain object inherits a member called constructor, so a bare lookup by name would find
    // a function here. Names have to be the object's own to count as templates.
    const text = 'constructor is not a valid template name for the message with key=k';
    expect(() => getRenderer(item, 'constructor', renderers, 'Type')).toThrow(text);
    // The renderer must get the item without its index, and the record that was passed in must
    // keep it.
    const record = { index: 1, ...item };
    getRendererWithoutIndex(item, 'bold', renderers, 'Type')?.(record);
    expect(renderers.bold).toHaveBeenCalledWith(item);
    expect(record.index).toBe(1);
  });

  it('that don’t exist take no message off the page', () => {
    const log = vi.spyOn(Logger, 'error').mockReturnValue();
    const props: ComponentProps<typeof MessageBanner> = {
      data: [
        { key: 1, data: { detail: 'as a text' } },
        { key: 2, data: { detail: 'by template' } },
      ],
      renderers,
      // Names a template that doesn't exist for the first message only. That one falls back to its
      // plain detail and logs a single error; the second is rendered by its template.
      detailRendererKey: ({ key }) => (key === 1 ? 'missing' : 'bold'),
    };
    host = show(<MessageBanner {...props} />);
    expect(getTexts()).toEqual(['as a text', 'bold']);
    expect(log).toHaveBeenCalledOnce();
  });
});

// A timestamp has to be an ISO string that names a real date: the thirteenth month has the right
// shape but fails, and a Date object fails although it holds a valid time.
it.each([
  ['', 'string', false],
  [5, 'string', false],
  ['x', 'string', true],
  ['fatal', 'severity', false],
  ['info', 'severity', true],
  ['2026-12-01T08:30:00Z', 'timestamp', true],
  ['2026-13-41T08:30:00Z', 'timestamp', false],
  ['1 December 2026', 'timestamp', false],
  [new Date(), 'timestamp', false],
] as const)('can show %j as a %s: %s', (value, kind, expected) => {
  expect(isValidValueForProp(value, kind)).toBe(expected);
});

const DARK = '--zq-color-text: white; --zq-color-text-secondary: white; --zq-color-surface: #123';

it.each([
  ['color: white; background: #123', ''],
  [DARK, ''],
  [DARK, 'zq-color-invert'],
])('can be read on a page with the colours "%s", in a part of the class "%s"', async (colors, className) => {
  document.body.style.cssText = colors;
  const data: MessageItem[] = [
    { key: 1, data: { severity: 'none', summary: 'Press 4', detail: 'It stands.' } },
  ];
  host = show([<MessageBanner key="banner" data={data} />, <MessageToast key="toast" data={data} />]);
  host.className = className;
  await expect.poll(getTexts).toHaveLength(2);
  // Takes the largest number in the computed colour as its brightness. The surface #123 is rgb(17,
  // 34, 51) and gives 51, white gives 255, and their distance of 204 passes the limit of 150.
  const getLight = (color: string) => Math.max(...color.match(/\d+/g)!.map(Number));
  for (const message of document.querySelectorAll('[role="alert"]')) {
    const ground = getLight(getComputedStyle(message).backgroundColor);
    // Looks at each element inside the message, whether it has text or not; the class name shows
    // up in a failure to tell which one it was.
    for (const part of message.querySelectorAll('*'))
      expect(Math.abs(getLight(getComputedStyle(part).color) - ground), part.className).toBeGreaterThan(150);
  }
});

// By default these locales bring other digits or calendars, such as the Buddhist year 2569 for
// 2026. The pattern wants Latin digits and the Gregorian year, as day, year and minutes in that
// order.
it.each(['ar-EG', 'ar-SA', 'th'])('tell their time in %s as all other texts do', (locale) => {
  expect(formatTimestamp('2026-03-15T09:45:00', locale)).toMatch(/15.*26.*45/);
});

it('goes on without a sound that can’t be played', async () => {
  const warn = vi.spyOn(Logger, 'warn').mockReturnValue();
  // This player throws at once while the one below rejects later, and with a string instead of an
  // Error. Both failures must end as a warning and not reach the caller.
  vi.spyOn(SoundUtils, 'playDefaultNotificationSound').mockImplementation(() => {
    throw new Error('mute');
  });
  const play = vi.spyOn(SoundUtils, 'playAudioFromURL').mockRejectedValue('gone');
  vi.spyOn(Logger, 'error').mockReturnValue();
  await playSound('none');
  await playSound('javascript:alert(1)');
  expect(play).not.toHaveBeenCalled();
  await playSound('default');
  await playSound('/beep.mp3');
  expect(warn.mock.calls).toEqual([
    ['Failed to play the default sound. Error: mute.'],
    ['Failed to play the audio from the url /beep.mp3. gone.'],
  ]);
});

it('tells only texts that stay', async () => {
  host = show(<LiveRegion>one</LiveRegion>);
  // The text is held back at first, which gives the next render time to replace it before it is
  // told.
  expect(host.textContent).toBe('');
  const heard = vi.fn();
  const observer = new MutationObserver(() => heard(host.textContent));
  // Both options are needed with subtree: childList reports a text node that is added,
  // characterData one whose text changes.
  observer.observe(host, { childList: true, characterData: true, subtree: true });
  showAgain(host, <LiveRegion>two</LiveRegion>);
  await expect.poll(() => heard.mock.calls.flat()).toContain('two');
  // Only means something after the wait above: once 'two' has been told, 'one' would have come
  // before it.
  expect(heard.mock.calls.flat()).not.toContain('one');
  observer.disconnect();
});
