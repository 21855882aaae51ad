/*
 * Tests the popup component in a real browser as a user meets it: by mouse, keys, touch and
 * scrolling, with the focus and the page's layout as evidence. Before each test the page is built
 * anew with a launcher and a popup without animation, so opening and closing show their effect at
 * once. Tests that need an animation set their own and end it by hand. Where a popup reacts to the
 * page only later, they wait with `whenReady` or poll until the effect is there.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { DomUtils } from 'zqs/zqdomutils';
import 'zqs/zqinputtext';
import $ from 'zqs/zqjquery';
import { disableAllFocusableElements } from 'zqs/zqkeyboardfocus-utils';
import { Logger } from 'zqs/zqlogger';
import 'zqs/zqinputtext';
import 'zqs/zqpopup';
import { ZOrderUtils } from 'zqs/zqpopupcore';
import { tap } from '../../../test/fingers';
import { whenReady } from '../../../test/page';
import { expectNoTraces, find } from './fixtures';

type PopupElement = HTMLElementTagNameMap['zq-popup'];

let launcher: HTMLElement;
let popup: PopupElement;

beforeEach(async () => {
  document.body.innerHTML = `
    <main data-zq-binding-provider="none" style="padding: 100px">
      <input id="other"><p id="page">Page</p>
      <button id="launcher" aria-describedby="a b">Open</button>
      <zq-popup id="popup"><p>Text</p><button id="first">OK</button><button id="last">Cancel</button></zq-popup>
    </main>`;
  // The components need time to come to life, and the popup's properties are set only after that.
  await whenReady();
  launcher = find('#launcher');
  popup = find('#popup');
  popup.animation = null;
});

it('shows at its launcher, which it describes meanwhile', async () => {
  const log: string[] = [];
  for (const type of ['zqOpen', 'zqBeforeClose', 'zqClose'])
    popup.addEventListener(type, () => log.push(type));
  expect(getComputedStyle(popup).display).toBe('none');
  expect(popup.getAttribute('aria-hidden')).toBe('true');

  popup.open(launcher);
  expect(popup.isOpen()).toBe(true);
  expect(popup.hasAttribute('aria-hidden')).toBe(false);
  // The popup adds its id behind the two that the launcher has already. Closing must take away
  // just this one, so `a b` is expected again below.
  expect(launcher.getAttribute('aria-describedby')).toBe('a b popup');
  const [box, launcherBox] = [popup, launcher].map((element) => element.getBoundingClientRect());
  expect(box.left).toBeCloseTo(launcherBox.left, 0);
  expect(box.top).toBeGreaterThan(launcherBox.bottom);

  // Escape has to work from the launcher too, not only with the focus inside the popup.
  launcher.focus();
  await userEvent.keyboard('{Escape}');
  expect(log).toEqual(['zqOpen', 'zqBeforeClose', 'zqClose']);
  expect(launcher.getAttribute('aria-describedby')).toBe('a b');
  expect(getComputedStyle(popup).display).toBe('none');
  expectNoTraces();
});

it('stands beside a mark in a drawing, or beside the icon in a button, which gets the focus back', async () => {
  const drawing = '<svg width="60" height="60"><circle cx="30" cy="30" r="20" /></svg>';
  launcher.innerHTML = drawing;
  launcher.insertAdjacentHTML('afterend', drawing);
  // How far the popup's left edge is from that of the element, and its top from the element's
  // lower edge, in whole pixels.
  const getDistance = (element: Element) => {
    const [box, place] = [popup, element].map((part) => part.getBoundingClientRect());
    return [box.left - place.left, box.top - place.bottom].map(Math.round);
  };
  // In the order of the page, so the first circle is the one inside the launcher and the second
  // belongs to the drawing behind it.
  const [icon, mark] = document.querySelectorAll('circle');
  popup.open(launcher);
  // Serves as the measure: the popup must keep the same distance from a mark as from an ordinary
  // button.
  const distance = getDistance(launcher);
  popup.close();
  popup.open(mark as Element as HTMLElement);
  expect(getDistance(mark)).toEqual(distance);
  popup.close();
  popup.open(icon as Element as HTMLElement);
  // For an icon the popup stands at the button around it, and that button also gets the focus
  // below, which the circle itself couldn't take.
  expect(getDistance(launcher)).toEqual(distance);
  find('#first').focus();
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(launcher);
});

describe('the user who goes on elsewhere', () => {
  beforeEach(() => popup.open(launcher));

  it('closes it by a press, and keeps the focus at the launcher', async () => {
    find('#first').focus();
    await userEvent.click(find('#page'));
    expect(popup.isOpen()).toBe(false);
    expect(document.activeElement).toBe(launcher);
  });

  // The check at the start of each round judges the press before it. So `last` and `launcher` must
  // leave the popup open, and only `save` closes it.
  it('closes it by a press on something disabled, unless that is in the popup or its launcher', async () => {
    find('main').insertAdjacentHTML('beforeend', '<button id="save" disabled><i>Save</i></button>');
    Object.assign(launcher, { disabled: true });
    Object.assign(find('#last'), { disabled: true });
    for (const id of ['last', 'launcher', 'save']) {
      expect(popup.isOpen()).toBe(true);
      await userEvent.click(find(`#${id}`), { force: true });
    }
    expect(popup.isOpen()).toBe(false);
  });

  it('leaves the focus to what is around something disabled that is pressed', async () => {
    const main = find('main');
    // Makes `main` focusable. As the disabled field can't take the focus, the browser gives it to
    // the nearest element around it that can, and the popup must not pull it back to the launcher.
    main.tabIndex = 0;
    Object.assign(find('#other'), { disabled: true });
    find('#first').focus();
    await userEvent.click(find('#other'), { force: true });
    expect(popup.isOpen()).toBe(false);
    expect(document.activeElement).toBe(main);
  });

  // A field may check or store its value when it loses the focus, so `blur` has to come while the
  // popup is still open.
  it('has the field that loses the focus checked first', async () => {
    const log: string[] = [];
    find('#first').addEventListener('blur', () => log.push('blur'));
    popup.addEventListener('zqClose', () => log.push('close'));
    find('#first').focus();
    await userEvent.click(find('#other'));
    expect(log).toEqual(['blur', 'close']);
    expect(document.activeElement).toBe(find('#other'));
  });

  it('closes it by Escape, also after a press on its text', async () => {
    await userEvent.click(find('#popup p'));
    await userEvent.keyboard('{Escape}');
    expect(popup.isOpen()).toBe(false);
    expect(document.activeElement).toBe(launcher);
  });

  it('closes it by a press after one on its text, and isn’t led back, which might open it again', async () => {
    await userEvent.click(find('#popup p'));
    await userEvent.click(find('#page'));
    expect(popup.isOpen()).toBe(false);
    // The press on the text took the focus from the page's controls. Leading it back to the
    // launcher now could set off a listener there that opens the popup.
    expect(document.activeElement).toBe(document.body);
  });

  it.each(['', '<input>'])(
    'scrolls a long text by the keys after a press on it, also beside "%s"',
    async (field) => {
      find('#popup .zq-popup-content').innerHTML = `<p style="height: 3000px">Text</p>${field}`;
      // Clicks near the top on purpose. The middle of the text is 1500px down, and a driver that
      // scrolls to what it clicks would move the content itself, so the key would prove nothing.
      await userEvent.click(find('#popup p'), { position: { x: 5, y: 50 } });
      await userEvent.keyboard('{PageDown}');
      // Browsers may scroll smoothly, so the key takes effect only after a while.
      await expect.poll(() => find('#popup .zq-popup-content').scrollTop).toBeGreaterThan(0);
    },
  );

  it('goes on by Tab from its text to what is in it, and backwards to the launcher', async () => {
    await userEvent.click(find('#popup p'));
    await userEvent.keyboard('{Tab}');
    expect(document.activeElement).toBe(find('#first'));
    await userEvent.click(find('#popup p'));
    await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
    // Backwards from the text there is nothing focusable left in the popup, so the way leads out
    // to the launcher.
    expect(document.activeElement).toBe(launcher);
  });

  it('goes on by Tab behind the launcher from a text with nothing to go to', async () => {
    launcher.insertAdjacentHTML('afterend', '<input id="next">');
    // Replaces the buttons too, which leaves nothing in the popup for Tab to reach.
    find('#popup .zq-popup-content').textContent = 'Text';
    await userEvent.click(popup);
    await userEvent.keyboard('{Tab}');
    expect(document.activeElement?.id).toBe('next');
  });

  it('goes on by Tab inside a component with a shadow root', async () => {
    const host = document.createElement('div');
    const root = host.attachShadow({ mode: 'open' });
    root.innerHTML = '<input id="name"><input id="place">';
    find('#popup .zq-popup-content').replaceChildren(host);
    root.getElementById('name')!.focus();
    await userEvent.tab();
    // For the document the focus is at the host both before and after Tab. Only the shadow root
    // tells which of the two fields has it.
    expect(root.activeElement?.id).toBe('place');
  });

  it('leaves it open in the popup and in its launcher, or where it doesn’t mind', async () => {
    await userEvent.click(find('#popup p'));
    await userEvent.click(launcher);
    expect(popup.isOpen()).toBe(true);
    popup.autoDismiss = 'none';
    await userEvent.click(find('#page'));
    expect(popup.isOpen()).toBe(true);
    // With `none` the press before changed nothing. The same press now closes the popup, so the
    // new value counts without opening it again.
    popup.autoDismiss = 'focusLoss';
    await userEvent.click(find('#page'));
    expect(popup.isOpen()).toBe(false);
  });

  it('leaves it open in its launcher inside a shadow root, but not beside that', async () => {
    const host = find('main').appendChild(document.createElement('div'));
    const root = host.attachShadow({ mode: 'open' });
    root.innerHTML = '<p id="text">Text</p>';
    // The launcher moves while the popup is open. Seen from the document, an event from the
    // launcher and one from the text beside it have the same target, the host, so the two can be
    // told apart only by the path of the event.
    root.append(launcher);
    // Not every driver finds its way into a shadow root.
    const press = (element: Element) =>
      element.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, composed: true }));
    press(launcher);
    expect(popup.isOpen()).toBe(true);
    press(root.getElementById('text')!);
    expect(popup.isOpen()).toBe(false);
  });
});

function tapOn(element: Element): Promise<void> {
  const { left, top } = element.getBoundingClientRect();
  // Touches a point 5px in from the upper left corner.
  return tap({ x: left + 5, y: top + 5 });
}

it('leaves the page as it is while that is pressed, and tells then what was typed there', async () => {
  find('#first').outerHTML = '<zq-input-text id="name"></zq-input-text>';
  await whenReady();
  const told: unknown[] = [];
  find('#name').addEventListener('valueChanged', (event) => told.push((event as CustomEvent).detail.value));
  popup.open(launcher);
  find('#name input').focus();
  // The text is typed but the field hasn't told it yet, as that happens only when it is left.
  await userEvent.keyboard('Press 4');
  popup.addEventListener('zqBeforeClose', () => told.push('asked'));
  // Unlike a real press, a dispatched event moves no focus. So the browser doesn't make the field
  // tell its value here; it comes with the closing of the popup, after `asked`.
  find('#page').dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  await whenReady();
  expect(told).toEqual(['asked', 'Press 4']);
});

it('closes when a finger goes on to a button that takes no focus', async () => {
  // Makes the popup listen to touches whatever the machine has. The spy is taken back at the end,
  // or later tests would run with it.
  const touchSupport = vi.spyOn(DomUtils, 'isTouchSupported').mockReturnValue(true);
  const button = find('main').appendChild(document.createElement('button'));
  button.textContent = 'Next';
  // Keeps the focus where it is, so the popup can't learn from a lost focus that the user has gone
  // on. It must be closed by the time the click arrives.
  button.addEventListener('mousedown', (event) => event.preventDefault());
  button.addEventListener('click', () => expect(popup.isOpen()).toBe(false));
  popup.open(launcher);
  for (const [element, staysOpen] of [
    [find('#first'), true],
    [launcher, true],
    [button, false],
  ] as const) {
    // Listens before the tap, since the click may follow it at once or only after a delay. `once`
    // keeps rounds from mixing.
    const clicked = new Promise((resolve) => element.addEventListener('click', resolve, { once: true }));
    await tapOn(element);
    await clicked;
    expect(popup.isOpen()).toBe(staysOpen);
  }
  touchSupport.mockRestore();
});

it('stays open when the tap that opened it from another has brought it under the finger', async () => {
  const touchSupport = vi.spyOn(DomUtils, 'isTouchSupported').mockReturnValue(true);
  const field = find('#first');
  const list = document.createElement('zq-popup');
  list.textContent = 'Choices';
  launcher.after(list);
  await whenReady();
  // Lays the list over the field, with the upper corners together, so that it comes to lie right
  // where the finger is.
  Object.assign(list, { animation: null, position: { my: 'start top', at: 'start top', of: field } });
  // The `mousedown` of a tap comes before its `click`, so the list is already there when the click
  // arrives.
  field.addEventListener('mousedown', () => list.open(field));
  popup.open(launcher);
  // Waits at the document, as the click may go to the list instead of the field that was touched.
  const clicked = new Promise((resolve) => document.addEventListener('click', resolve, { once: true }));
  await tapOn(field);
  await clicked;
  // The click must count neither as one outside the popup nor as one outside the list that was
  // opened from it.
  expect([list.isOpen(), popup.isOpen()]).toEqual([true, true]);
  touchSupport.mockRestore();
});

it('follows a launcher that others push away', async () => {
  popup.open(launcher);
  const { top } = popup.getBoundingClientRect();
  launcher.insertAdjacentHTML('beforebegin', '<p id="news" style="height: 70px; margin: 0">News</p>');
  // Measured from where the popup stood at first: more than 60 of the 70px once the news is there,
  // and 0 after it has gone.
  const way = () => popup.getBoundingClientRect().top - top;
  await vi.waitFor(() => expect(way()).toBeGreaterThan(60));
  find('#news').remove();
  // No event of scrolling or resizing tells of such a shift, so the popup has to notice the new
  // place of its launcher by other means, in both directions.
  await vi.waitFor(() => expect(way()).toBeCloseTo(0, 0));
});

it('leaves the focus to a field that the page adds and focuses once it is open', async () => {
  const field = document.createElement('zq-input-text');
  // The field comes in while `zqOpen` is being told, before the popup has dealt with its own
  // initial focus. That would go to `#first` and must now hold back.
  popup.addEventListener('zqOpen', () => {
    find('#first').after(field);
    field.focus();
  });
  popup.initialFocus = 'firstFocusable';
  popup.open(launcher);
  await whenReady();
  // The component may hand the focus to an input inside itself, so being somewhere within it is
  // enough.
  expect(field.contains(document.activeElement)).toBe(true);
});

it('gives the focus back to a control that its collection has taken out of the tab order', async () => {
  const frame = document.createElement('div');
  launcher.before(frame);
  frame.append(launcher);
  // Takes the launcher out of the tab order. A search for what Tab can reach would find nothing in
  // the frame to give the focus back to.
  disableAllFocusableElements(frame);
  popup.open(frame);
  find('#first').focus();
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(launcher);
});

it('goes with a launcher that is scrolled out of sight, unless the user works in it', async () => {
  const list = document.createElement('div');
  list.style.cssText = 'height: 50px; overflow: auto';
  launcher.before(list);
  // The list shows 50px and holds a paragraph of 500px below the launcher, so scrolling by 200
  // moves the launcher out of sight.
  list.append(launcher, Object.assign(document.createElement('p'), { style: 'height: 500px' }));
  popup.open(launcher);
  // With the focus in the popup it has to stay, and it moves up along with its launcher.
  find('#first').focus();
  list.scrollTop = 200;
  const { top } = popup.getBoundingClientRect();
  await vi.waitFor(() => expect(popup.getBoundingClientRect().top).toBeLessThan(top));
  expect(popup.isOpen()).toBe(true);
  list.scrollTop = 0;
  await vi.waitFor(() => expect(popup.getBoundingClientRect().top).toBeCloseTo(top, 0));
  // Now the user is no longer in the popup, so the same scrolling by 200 has to close it.
  launcher.focus();
  // Some browsers scroll to the focus only with the next frame.
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  list.scrollTop = 200;
  await vi.waitFor(() => expect(popup.isOpen()).toBe(false));
});

it('goes with a launcher that is scrolled out of sight with the page', async () => {
  find('main').style.height = '5000px';
  popup.open(launcher);
  const { top } = popup.getBoundingClientRect();
  scrollTo(0, 50);
  // After 50px the launcher is still in sight, as `main` has a padding of 100px above it. The
  // popup just moves up by the same 50.
  await vi.waitFor(() => expect(popup.getBoundingClientRect().top).toBeCloseTo(top - 50, 0));
  expect(popup.isOpen()).toBe(true);
  scrollTo(0, 1000);
  // After 1000px the lower edge of the launcher lies above `scrollY`, which counts as out of sight
  // even though no element clips it.
  await vi.waitFor(() => expect(popup.isOpen()).toBe(false));
});

it('stays when the page moves it to something out of sight, before scrolling there', async () => {
  find('main').style.height = '5000px';
  scrollTo(0, 1000);
  popup.open(document.body, { my: 'center', at: 'center', of: 'window' });
  // The launcher is far above the visible part at this moment. A target that is out of sight from
  // the start must not be taken for one that the user has scrolled away.
  popup.position = { of: '#launcher' };
  await whenReady();
  scrollTo(0, 0);
  await vi.waitFor(() => expect(popup.getBoundingClientRect().top).toBeLessThan(300));
  expect(popup.isOpen()).toBe(true);
});

it('stays open when a listener refuses, unless its surroundings go', async () => {
  popup.addEventListener('zqBeforeClose', (event) => event.preventDefault());
  popup.open(launcher);
  popup.close();
  expect(popup.isOpen()).toBe(true);
  // A refused closing must leave everything as in an open popup, including the description at the
  // launcher.
  expect(launcher.getAttribute('aria-describedby')).toBe('a b popup');
  // Here the listener is still there but can't hold the popup, which has lost its place in the
  // page.
  popup.remove();
  await whenReady();
  expect(popup.isOpen()).toBe(false);
  expectNoTraces();
});

it('takes what the page adds later into its content, and has its tail beside that', () => {
  popup.append('More');
  popup.tail = 'simple';
  // Lists first class and text of each child. `More` has gone into the content although it was
  // added to the popup itself, and the tail comes after it without text.
  expect(Array.from(popup.children, ({ classList, textContent }) => [classList[0], textContent])).toEqual([
    ['zq-popup-content', 'TextOKCancelMore'],
    ['zq-popup-tail', ''],
  ]);
});

it('changes children that it has taken in as any element does', () => {
  const [last, other] = [new Text('Last'), new Text('Other')];
  // As with any element, what is no node turns into text, so the number shows up as `5`.
  popup.append(5 as unknown as string, last);
  expect(popup.replaceChild(other, last)).toBe(last);
  expect(popup.textContent).toBe('TextOKCancel5Other');
  expect(popup.removeChild(other)).toBe(other);
  expect(popup.textContent).toBe('TextOKCancel5');
  // The text of the button is a grandchild, not a child, so the removal fails as in the DOM. The
  // content must be the same after all three failures.
  expect(() => popup.removeChild(find('#first').firstChild!)).toThrow(DOMException);
  expect(() => popup.removeChild(null!)).toThrow(TypeError);
  expect(() => popup.appendChild(null!)).toThrow(TypeError);
  expect(popup.textContent).toBe('TextOKCancel5');
});

it('shows what the page fills it with anew', () => {
  const [first, last] = [new Text('1'), new Text('2')];
  popup.innerHTML = '';
  popup.append(first);
  popup.append(last);
  expect(popup.textContent).toBe('12');
  // jQuery empties the element before it adds what it is given. `2` is in the popup at that time
  // and must come back alone, without `1`.
  $(popup).html(last as unknown as HTMLElement);
  expect(popup.textContent).toBe('2');
});

it('comes back with its place', async () => {
  const main = find('main');
  popup.open(launcher);
  // Takes away the launcher and the place of the open popup together, which closes it. Both return
  // as the same nodes, and the popup must be back among them.
  main.remove();
  await whenReady();
  document.body.append(main);
  await whenReady();
  popup.open(launcher);
  expect(popup.isOpen()).toBe(true);
  popup.close();
  expect(popup.previousElementSibling).toBe(launcher);
});

it('opens anew from the event of its closing', async () => {
  const left = () => popup.getBoundingClientRect().left;
  popup.open(launcher);
  const before = left();
  // Without `once` a later closing would open the popup yet again.
  popup.addEventListener('zqClose', () => popup.open(launcher), { once: true });
  popup.close();
  await whenReady();
  expect(popup.isOpen()).toBe(true);
  // The popup must be placed as at the first opening, with nothing left over from the closing that
  // it was opened from.
  expect(left()).toBe(before);
});

it('stays closed after a choice where the focus opens it', async () => {
  const field = find('#other');
  // Closing gives the focus back to this field, which sets off this listener again. That return
  // must not count as a wish to open.
  field.addEventListener('focus', () => popup.open(field));
  find('#first').addEventListener('click', () => popup.close());
  await userEvent.click(field);
  await userEvent.click(find('#first'));
  await whenReady();
  expect(popup.isOpen()).toBe(false);
  expect(document.activeElement).toBe(field);
});

it('opens anew when the page refuses what was typed there', async () => {
  const entry = document.createElement('input');
  // The browser reports the change when the field loses the focus, which happens in the middle of
  // closing. The wish to open must be kept until that is over.
  entry.addEventListener('change', () => popup.open(launcher));
  popup.append(entry);
  popup.open(launcher);
  await userEvent.type(entry, '?');
  await userEvent.keyboard('{Escape}');
  await whenReady();
  expect(popup.isOpen()).toBe(true);
});

describe('during its animation', () => {
  let end: () => void;

  beforeEach(() => {
    popup.animation = { open: 'fadeIn', close: 'fadeOut' };
    // Cancelling the event puts the test in charge of the animation. `end` is that of the latest
    // one, so after opening has ended and closing begun it ends the closing.
    popup.addEventListener('zqAnimateStart', (event) => {
      event.preventDefault();
      end = event.detail.endCallback as () => void;
    });
    // Messages about ignored and postponed calls are of this level and wouldn't reach the writer
    // otherwise.
    Logger.option('level', Logger.LEVEL_INFO);
  });

  it('drops the same wish and keeps another for later', async () => {
    const info = vi.fn();
    Logger.option('writer', { info });
    const log: string[] = [];
    for (const type of ['zqOpen', 'zqClose']) popup.addEventListener(type, () => log.push(type));
    popup.open(launcher);
    popup.open(launcher);
    popup.close();
    // The second `open` asks for what is already going on and is dropped. `close` asks for
    // something else and waits until the opening has ended.
    expect(info.mock.calls.map(([text]) => /ignored|invoked after/.exec(text)?.[0])).toEqual([
      'ignored',
      'invoked after',
    ]);
    expect(log).toEqual([]);
    end();
    await vi.waitFor(() => expect(log).toEqual(['zqOpen']));
    // The postponed closing has begun without another call, and this ends its animation.
    end();
    await vi.waitFor(() => expect(log).toEqual(['zqOpen', 'zqClose']));
    await whenReady();
    expectNoTraces();
  });

  it('takes a double click on the button that closes it for one', async () => {
    const press = vi.fn(() => popup.close());
    find('#first').addEventListener('click', press);
    popup.open(launcher);
    end();
    await vi.waitFor(() => expect(ZOrderUtils.getStatus(popup)).toBe(ZOrderUtils.STATUS.OPEN));
    // The first click starts the closing, whose animation stays unfinished. So the button is still
    // on show for the second click, which must not reach its listener.
    await userEvent.dblClick(find('#first'));
    expect(press).toHaveBeenCalledOnce();
    end();
    await whenReady();
    expect(popup.isOpen()).toBe(false);
  });

  it('follows what has grown since', async () => {
    // Puts the popup above the launcher with its lower edge fixed there. Without collision
    // handling it can't switch sides, which would spoil the comparison.
    popup.position = { my: { vertical: 'bottom' }, at: { vertical: 'top' }, collision: 'none' };
    popup.open(launcher);
    const { bottom } = popup.getBoundingClientRect();
    find('#popup p').style.height = '60px';
    // A taller text pushes the lower edge down over the launcher. Once the animation ends, the
    // popup must be placed anew, so that this edge is back where it was.
    end();
    await vi.waitFor(() => expect(popup.getBoundingClientRect().bottom).toBeCloseTo(bottom, 0));
  });
});

it('keeps its content to itself when the widget on a plain element ends', () => {
  const element = $('<div style="color: red"><p>Text</p></div>').appendTo(document.body);
  const call = (...args: unknown[]) =>
    (element as JQuery & { zqPopup(...args: unknown[]): void }).zqPopup(...args);
  call();
  call('open', launcher);
  call('destroy');
  // Nothing of the widget stays around the paragraph, and the element's own color is kept. It does
  // remain hidden, both to the eye and to screen readers.
  expect(element[0].outerHTML).toBe(
    '<div style="color: red; display: none;" aria-hidden="true"><p>Text</p></div>',
  );
});

it('is reached by Tab as if it stood right behind its launcher', async () => {
  launcher.insertAdjacentHTML('afterend', '<input id="next">');
  popup.open(launcher);
  launcher.focus();
  const way: (string | undefined)[] = [];
  // Starts at the launcher: Tab enters at `first`, Shift+Tab goes back, and three more Tabs pass
  // `first` and `last` and leave for `next`. There the focus is outside popup and launcher, so the
  // popup closes.
  for (const shift of [false, true, false, false, false]) {
    await userEvent.tab({ shift });
    way.push(document.activeElement?.id);
  }
  expect(way).toEqual(['first', 'launcher', 'first', 'last', 'next']);
  expect(popup.isOpen()).toBe(false);
});

describe('a modal one', () => {
  beforeEach(() => {
    popup.modality = 'modal';
    popup.open(launcher);
  });

  it('covers the page and keeps the focus inside', async () => {
    expect(find('main').getAttribute('aria-hidden')).toBe('true');
    find('#last').focus();
    // In a modeless popup Tab would go on behind the launcher from here. In a modal one it runs in
    // a circle, from last to first and back.
    await userEvent.tab();
    expect(document.activeElement).toBe(find('#first'));
    await userEvent.tab({ shift: true });
    expect(document.activeElement).toBe(find('#last'));
    // The change has to take effect while the popup is open: the overlay goes and the page can be
    // read again, before anything is closed.
    popup.modality = 'modeless';
    expect(document.querySelector('.zq-popup-overlay')).toBeNull();
    expect(find('main').hasAttribute('aria-hidden')).toBe(false);
    popup.close();
    expectNoTraces();
  });
});
