/*
 * Drives focus with real clicks and keys and checks where it lands, which classes and tab indexes
 * appear, and what is put back afterwards. Cases write their markup into the body first, then set
 * the helpers up, and only then move the focus, since listeners hear only of later changes. The
 * order of steps within a case matters, because many checks read the focus that the step before
 * left behind. The popup case replaces the shared popup service for its duration.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { LOGICAL_PARENT } from 'zqs/zqattributes';
import { DomUtils, type FocusHandler } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import $ from 'zqs/zqjquery';
import {
  disableAllFocusableElements,
  enableAllFocusableElements,
  getActionableElementsInNode,
  getFocusableElementsInNode,
  getLogicalChildPopup,
  skipScroller,
} from 'zqs/zqkeyboardfocus-utils';
import { services } from 'zqs/zqservices';
import { onNextTask } from 'zqs/zqtimerutils';
import { takeTabStop } from '../../test/page';

function find(selector: string): HTMLElement {
  return document.querySelector(selector) as HTMLElement;
}

describe('the focus classes', () => {
  // One button lies outside the paragraph and one inside, so moving between them makes the focus
  // enter and leave the paragraph.
  beforeEach(() => {
    document.body.innerHTML = '<button id="before"></button><p><button id="inner">Press</button></p>';
  });

  it('show on the element around the focus, with a highlight for the keyboard only', async () => {
    const afterToggle = vi.fn();
    // The classes go on the paragraph, which can't take the focus itself; it reacts to focus
    // events that bubble up from the button inside.
    DomUtils.makeFocusable({ element: $('p'), applyHighlight: true, afterToggle });
    await userEvent.click(find('#inner'));
    expect(find('p').className).toBe('zq-focus');
    await userEvent.tab({ shift: true });
    expect(find('p').className).toBe('');
    await userEvent.tab();
    expect(find('p').className).toBe('zq-focus zq-focus-highlight');
    expect(afterToggle.mock.calls).toEqual([['focusin'], ['focusout'], ['focusin']]);

    // Removal takes the classes off at once and also ends the listening, which the focus changes
    // that follow confirm.
    DomUtils.makeFocusable({ element: $('p'), remove: true });
    expect(find('p').className).toBe('');
    find('#before').focus();
    find('#inner').focus();
    expect(find('p').className).toBe('');
  });

  it('highlight what people lead by keys after a press, whatever the browser says', async () => {
    const setupHandlers = vi.fn<(focusIn: FocusHandler, focusOut: FocusHandler) => void>();
    DomUtils.makeFocusable({ element: $('p'), applyHighlight: true, setupHandlers });
    // The handlers are taken from the callback and called directly, so the highlight can be
    // checked without real focus events.
    const [[focusIn]] = setupHandlers.mock.calls;
    // The original is saved before the spy replaces it, because every selector other than the
    // denied one still has to be answered properly.
    const { matches } = Element.prototype;
    vi.spyOn(Element.prototype, 'matches').mockImplementation(function (this: Element, selector) {
      return selector !== ':focus-visible' && matches.call(this, selector);
    });
    await userEvent.click(find('#inner'));
    focusIn(find('p'));
    expect(find('p').className).toBe('zq-focus');
    // The browser still denies that the focus is visible, so the highlight can only come from the
    // key that was pressed after the click.
    await userEvent.keyboard('{ArrowDown}');
    focusIn(find('p'));
    expect(find('p').className).toBe('zq-focus zq-focus-highlight');
  });

  // Style sheets go by the pseudo-class and not by the classes, and here a script moves the focus.
  // The key before it must be enough for the browser to treat that focus as visible.
  it('show also in style sheets where a key has led after a press', async () => {
    find('#before').addEventListener('keydown', (event) => {
      event.preventDefault();
      find('#inner').focus();
    });
    await userEvent.click(find('#before'));
    await userEvent.keyboard('{ArrowDown}');
    expect(find('#inner').matches(':focus-visible')).toBe(true);
  });

  it('are left to a component that asks for the handlers', () => {
    const setupHandlers = vi.fn<(focusIn: FocusHandler, focusOut: FocusHandler) => void>();
    DomUtils.makeFocusable({ element: $('p'), setupHandlers });
    find('#inner').focus();
    // With setupHandlers given, makeFocusable attaches nothing itself, so focus has no effect
    // until the component adds listeners.
    expect(find('p').className).toBe('');
    const [handlers] = setupHandlers.mock.calls;
    // The handlers take an element; this turns them into listeners that take an event.
    const listeners = DomUtils.getPlainFocusHandlers(...handlers);
    find('p').addEventListener('focusin', listeners.focusIn);
    // The inner button already has the focus, so it must lose it first for a new focusin to arise.
    find('#before').focus();
    find('#inner').focus();
    expect(find('p').className).toBe('zq-focus');
  });
});

describe('the tab stops of a container', () => {
  it('are its first and last element that Tab reaches', () => {
    // Around the two expected stops are elements Tab passes over: one with tabindex -1, a disabled
    // one, one that isn't displayed, and a link without an address.
    document.body.innerHTML = `
      <div><i tabindex="-1"></i><button disabled></button><button style="display: none"></button>
        <input id="first"><a href="#" id="last">Link</a><a>No link</a></div>
      <section tabindex="0"></section><p></p>`;
    const container = find('div');
    expect(FocusUtils.getFirstTabStop(container)?.id).toBe('first');
    expect(FocusUtils.getLastTabStop(container)?.id).toBe('last');
    expect(FocusUtils.focusFirstTabStop(container)?.id).toBe('first');
    expect(FocusUtils.isFirstActiveElement(container)).toBe(true);
    expect(FocusUtils.isLastActiveElement(container)).toBe(false);
    expect(FocusUtils.containsFocus(container)).toBe(true);

    // A container that can take the focus but holds nothing is its own first stop, yet it has no
    // last one.
    expect(FocusUtils.getFirstTabStop(find('section'))).toBe(find('section'));
    expect(FocusUtils.getLastTabStop(find('section'))).toBeNull();
    expect(FocusUtils.focusFirstTabStop(find('p'))).toBeUndefined();
    expect(FocusUtils.isFirstActiveElement(find('p'))).toBe(false);
  });

  it('count the radio buttons of a set as one, which the chosen one stands for', () => {
    const radio = (id: string, classes = '') =>
      `<input type="radio" name="shift" id="${id}" class="zq-radio ${classes}">`;
    // The chosen button is marked by a class alone; none of the three has the checked attribute.
    document.body.innerHTML = `<div>${radio('early')}${radio('late', 'zq-selected')}${radio('night')}</div>`;
    expect(FocusUtils.getFirstTabStop(find('div'))?.id).toBe('late');
    expect(FocusUtils.getLastTabStop(find('div'))?.id).toBe('late');
    // The focused button isn't the chosen one, but since the set is a single stop, any of its
    // buttons counts as being at the start.
    find('#night').focus();
    expect(FocusUtils.isFirstActiveElement(find('div'))).toBe(true);
    // With none chosen, the set is entered at its near end: the first button going forwards, the
    // last going backwards.
    find('#late').classList.remove('zq-selected');
    expect(FocusUtils.getFirstTabStop(find('div'))?.id).toBe('early');
    expect(FocusUtils.getLastTabStop(find('div'))?.id).toBe('night');
  });

  it('are those that the browser goes to, also editable text and what unfolds', async () => {
    document.body.innerHTML = `
      <button id="before"></button><div><p contenteditable="true">Note</p><input>
        <details><summary>More</summary><a href="#">Folded away</a></details></div>`;
    const [note, more] = ['p', 'summary'].map(find);
    // Editable text and the summary belong to the list without a tabindex, while the link in the
    // closed details is left out because it isn't shown.
    expect(getFocusableElementsInNode(find('div'))).toEqual([note, find('input'), more]);
    expect([note, more].map(FocusUtils.isFocusable)).toEqual([true, true]);
    find('#before').focus();
    await userEvent.tab();
    expect(FocusUtils.isFirstActiveElement(find('div'))).toBe(true);
    await userEvent.tab();
    expect(FocusUtils.isLastActiveElement(find('div'))).toBe(false);
    await userEvent.tab();
    expect(FocusUtils.isLastActiveElement(find('div'))).toBe(true);
  });
});

describe('a press', () => {
  /** Safari on a Mac and an iPhone focuses only what has a tab index by the time all listeners have heard of the event. */
  function noteTabIndex(type: string, control: Element): Promise<boolean> {
    return new Promise((resolve) => {
      // The window is the last stop of a bubbling event, so listeners further in have already run
      // by then. This has to be set up before the click.
      window.addEventListener(type, () => resolve(control.hasAttribute('tabindex')), { once: true });
    });
  }

  // A label passes its press on as a click on its control, so that row looks at the tab index
  // during click instead of mousedown.
  it.each([
    ['a button', '<button><b>Press</b></button>', 'mousedown'],
    ['a link', '<a href="#"><b>Press</b></a>', 'mousedown'],
    ['a check box', '<input type="checkbox">', 'mousedown'],
    ['the control of a label', '<input type="radio" id="a"><label for="a"><b>Press</b></label>', 'click'],
  ])('gives the focus to %s in every browser', async (_what, markup, type) => {
    document.body.innerHTML = markup;
    const control = find('button, a, input');
    const hasTabIndex = noteTabIndex(type, control);
    // Where there is a nested element it takes the click, so the control has to be found from a
    // target inside it.
    await userEvent.click(document.querySelector('b') ?? control);
    expect(await hasTabIndex).toBe(true);
    expect(document.activeElement).toBe(control);
    // The tab index is only lent: it disappears some time after the press, and the markup must
    // then be exactly what it was.
    await vi.waitFor(() => expect(document.body.innerHTML).toBe(markup));
  });

  it('reaches a control in a shadow root', async () => {
    // The host shrinks to the width of its content, so a click in its middle hits the button.
    document.body.innerHTML = '<div style="width: max-content"></div>';
    // Outside the shadow root the event names the host as its target, so the pressed button has to
    // be found in another way.
    const root = find('div').attachShadow({ mode: 'open' });
    root.innerHTML = '<button>Press</button>';
    const hasTabIndex = noteTabIndex('mousedown', root.firstElementChild as Element);
    await userEvent.click(find('div'));
    expect(await hasTabIndex).toBe(true);
  });

  it('leaves the tab index that a component sets as the focus comes', async () => {
    document.body.innerHTML = '<button>Press</button>';
    const button = find('button');
    button.addEventListener('focus', () => {
      button.tabIndex = 0;
    });
    await userEvent.click(button);
    // Waiting for one more task gives a late clean-up the chance to run. It may remove only its
    // own tab index, not the 0 set on focus.
    await new Promise<void>(onNextTask);
    expect(button.getAttribute('tabindex')).toBe('0');
  });

  // A tab index on the link would let it draw the focus away from the text being edited.
  it('on a link in editable text leaves the focus with the text', async () => {
    document.body.innerHTML = '<p contenteditable="true">See the <a href="#">note</a></p>';
    await userEvent.click(find('a'));
    expect(document.activeElement).toBe(find('p'));
  });
});

it('leads Tab past an element that scrolls, to which presses give no focus', async () => {
  document.body.innerHTML = `<button id="before"></button>
    <div style="height: 90px; overflow: auto"><button id="inner"></button><p style="height: 200px"></p></div>`;
  const scroller = find('div');
  skipScroller(scroller);
  takeTabStop(scroller);
  expect(document.activeElement?.id).toBe('inner');
  // On its way back, Tab would stop there as well.
  const tabIndexes: (string | null)[] = [];
  const noteTabIndex = () => tabIndexes.push(scroller.getAttribute('tabindex'));
  // Listening in the capture phase notes the value just as the focus leaves the inner button; the
  // second note is taken after Tab has finished. Between them, the -1 that keeps Tab from stopping
  // at the scroller has gone again.
  document.addEventListener('focusout', noteTabIndex, { once: true, capture: true });
  await userEvent.tab({ shift: true });
  noteTabIndex();
  expect([document.activeElement?.id, tabIndexes]).toEqual(['before', ['-1', null]]);
  // A tabindex of -1 left on the scroller would let this click focus it. Without one, the focus
  // goes to the body.
  await userEvent.click(find('p'));
  expect(document.activeElement).toBe(document.body);
});

describe('the controls of an item', () => {
  beforeEach(() => {
    document.body.innerHTML = `
      <div><input aria-readonly="true"><button tabindex="3">Press</button><b tabindex="-1">Text</b>
        <button disabled>Off</button><button style="visibility: hidden">Hidden</button></div>`;
  });

  it('leave the tab order and come back as they were', () => {
    const item = find('div');
    const [input, button, hidden] = ['input', 'button', 'div [style]'].map(find);
    const before = item.innerHTML;
    expect(getFocusableElementsInNode(item)).toEqual([input, button]);
    // The third argument includes controls that can't be seen, such as the hidden button, which
    // the list of focusable ones leaves out.
    expect(disableAllFocusableElements(item, false, true)).toEqual([input, button, hidden]);
    expect([input.tabIndex, button.tabIndex]).toEqual([-1, -1]);
    expect(input.hasAttribute('aria-readonly')).toBe(false);
    // A second call finds nothing left to disable, and it must not overwrite the values remembered
    // by the first: the button later gets back its 3, not -1.
    expect(disableAllFocusableElements(item)).toEqual([]);
    expect(getFocusableElementsInNode(item)).toEqual([]);
    // Controls taken out of the tab order can still be found this way, so code can reach them
    // while Tab doesn't.
    expect(getActionableElementsInNode(item)).toEqual([input, button]);

    expect(enableAllFocusableElements(item)).toEqual([input, button, hidden]);
    expect([input.tabIndex, button.tabIndex]).toEqual([0, 3]);
    // Neither had a tabindex in the original markup, so whatever one they have now is taken off
    // before the comparison. The button keeps its own, which must be right as it stands.
    for (const element of [input, hidden]) element.removeAttribute('tabindex');
    expect(item.innerHTML).toBe(before);
  });

  it('may keep the focused one', () => {
    find('input').focus();
    // The second argument spares the control that has the focus, which would otherwise drop out of
    // the tab order while in use.
    expect(disableAllFocusableElements(find('div'), true)).not.toContain(find('input'));
    expect(find('input').tabIndex).toBe(0);
  });
});

it('finds the open popup that was launched from inside a component', () => {
  document.body.innerHTML = `
    <section><button></button></section><div id="layer"><ul></ul></div><div id="vlayer"><ol></ol></div>`;
  const component = find('section');
  const popups = {
    findOpenPopups: () => [$('#layer')],
    findOpenVPopups: () => [] as HTMLElement[],
    isOpen: () => true,
    getLayerHost: () => document.body,
  };
  const { popups: popupsBefore } = services;
  Object.assign(services, { popups });

  DomUtils.setLogicalParent($('ul'), $(component));
  // A launcher that is the component itself doesn't count; it has to lie inside.
  expect(getLogicalChildPopup(component)).toBeNull();
  DomUtils.setLogicalParent($('ul'), $('button'));
  expect(getLogicalChildPopup(component)).toBe(find('ul'));
  popups.isOpen = () => false;
  expect(getLogicalChildPopup(component)).toBeNull();
  // This kind of popup carries its launcher as a property of the layer. It is found although
  // isOpen still answers false, and the result is the element within the layer, not the layer.
  popups.findOpenVPopups = () => [Object.assign(find('#vlayer'), { [LOGICAL_PARENT]: find('button') })];
  expect(getLogicalChildPopup(component)).toBe(find('ol'));

  // The service object is shared, so the earlier entry goes back for whatever uses it next.
  services.popups = popupsBefore;
});
