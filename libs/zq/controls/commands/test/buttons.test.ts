/*
 * Drives buttons, button sets and toolbars in a real browser by pointer, keys, scripts, Knockout
 * bindings and a Preact tree. It checks what people would notice: events raised, texts shown,
 * values written back and what Tab can reach. Most tests bind markup, act on it, wait where an
 * update comes later and then read the DOM. Places in the tab order are read from tabIndex, where
 * 0 is a stop and -1 is none. Some tests make buttons of plain elements through jQuery or setup
 * instead.
 */
import ko from 'knockout';
import { h, render } from 'preact';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import 'zqs/zqinputnumber';
import $ from 'zqs/zqjquery';
import 'zqs/zqmenu';
import { setup } from 'zqs/zqnocompbutton';
import 'zqs/zqpopup';
import 'zqs/zqswitch';
import 'zqs/zqtoolbar';
import { bind, whenReady } from '../../../test/page';

it('raises zqAction for pointer and keys, and never while disabled', async () => {
  const act = vi.fn();
  const isDisabled = ko.observable(false);
  await bind('<zq-button label="Save" disabled="[[isDisabled]]" on-zq-action="[[act]]"></zq-button>', {
    act,
    isDisabled,
  });
  const button = document.querySelector('zq-button')!;
  await userEvent.click(button);
  // The click has left the focus on the button, so Enter and the space after it press it again: 1
  // + 1 + 1 = 3 calls.
  await userEvent.keyboard('{Enter} ');
  expect(act).toHaveBeenCalledTimes(3);
  isDisabled(true);
  await whenReady();
  // Goes to the inner button by script, so that no pointer has to reach a disabled control. The
  // count must stay at 3.
  button.querySelector('button')!.click();
  expect(act).toHaveBeenCalledTimes(3);
  expect(button.classList).toContain('zq-disabled');
});

it.each([
  ['zq-button', 'zqAction'],
  ['zq-menu-button', 'zqBeforeOpen'],
  ['zq-switch', 'valueChanged'],
])('is pressed by a script, as %s, where people could press it', async (tag, effect) => {
  // One mock counts the clicks heard on the element, the other counts the effect and cancels it
  // where the event allows that.
  const [hear, act] = [vi.fn(), vi.fn((event: Event) => event.preventDefault())];
  const main = await bind(`<${tag}><zq-menu slot="menu"></zq-menu></${tag}>`);
  const button = main.firstElementChild as HTMLElement & { disabled: boolean };
  button.addEventListener('click', hear);
  // Listens in the capture phase, which also hears events from elements inside this one that do
  // not bubble.
  button.addEventListener(effect, act, true);
  button.click();
  await whenReady();
  // The pair holds clicks, then effects. One press must give exactly one of each, even if the
  // element passes the click on to a button within.
  expect([hear.mock.calls.length, act.mock.calls.length]).toEqual([1, 1]);
  // jQuery has its own way of triggering a click, so it is tried besides the native method. Both
  // counts go from 1 to 2.
  $(button).trigger('click');
  await whenReady();
  expect([hear.mock.calls.length, act.mock.calls.length]).toEqual([2, 2]);
  button.disabled = true;
  button.click();
  expect([hear.mock.calls.length, act.mock.calls.length]).toEqual([2, 2]);
});

it.each([
  ['zq-button', '.zq-button-text'],
  ['zq-menu-button', '.zq-button-text'],
  ['zq-menu-button', '.zq-menu-button-arrow'],
] as const)('takes a press on %s, at %s, whose label changes meanwhile', async (tag, part) => {
  // The style gives the part a size of its own, so that the pointer has something to hit even
  // where the part holds no text.
  const main = await bind(
    `<style>${part} { display: inline-block; min-width: 16px; height: 16px }</style>
     <input><${tag} label="Close"></${tag}>`,
  );
  const button = main.querySelector(tag)!;
  const hear = vi.fn();
  button.addEventListener('click', hear);
  const field = main.querySelector('input')!;
  field.focus();
  // Pressing the button takes the focus from the field, so the label changes between mouse down
  // and mouse up. The press must still arrive as one click.
  field.onblur = () => {
    button.label = 'Save';
  };
  await userEvent.click(button.querySelector(part)!);
  expect([button.textContent, hear.mock.calls.length]).toEqual(['Save', 1]);
});

it('says its new label also where the browser has translated the former one', async () => {
  const button = (await bind('<zq-button label="Save"></zq-button>')).querySelector('zq-button')!;
  // Does what a translating browser does: a font element takes the place of the text node. A label
  // written into the former node would no longer show, as that node has left the document.
  const translation = document.createElement('font');
  translation.append('Speichern');
  button.querySelector('.zq-button-text')!.firstChild!.replaceWith(translation);
  button.label = 'Close';
  expect(button.textContent).toBe('Close');
});

it('sends no form, unless it is a button of the page with a type of its own', async () => {
  const send = vi.fn((event: Event) => event.preventDefault());
  const main = await bind(
    `<form on-submit="[[send]]"><zq-input-number value="20"></zq-input-number><zq-button label="Save"></zq-button>
     <zq-menu-button label="More"></zq-menu-button><button id="plain"></button><button id="own" type="submit"></button></form>`,
    { send },
  );
  // HTML makes a button without a type a submit button. So #plain would send the form if zqButton
  // left it as it is, while #own asks for that by its attribute.
  ($('#plain, #own') as unknown as { zqButton(options: object): void }).zqButton({ label: 'Go' });
  // Takes in the buttons inside the components as well as #plain; only #own is left out.
  for (const button of main.querySelectorAll<HTMLElement>('button:not(#own)')) button.click();
  expect(send).not.toHaveBeenCalled();
  main.querySelector<HTMLElement>('#own')!.click();
  expect(send).toHaveBeenCalledOnce();
  main.querySelector('#own')!.remove();
  // The loop has also clicked any buttons inside this field, so its value is set anew. Enter must
  // then send the form, from 1 call to 2, and leave the 20 alone.
  const field = main.querySelector('zq-input-number')!;
  field.value = 20;
  main.querySelector('input')!.focus();
  await userEvent.keyboard('{Enter}');
  expect([send.mock.calls.length, field.value]).toEqual([2, 20]);
});

it('shows text and icons as its display says, and names an icon by its text', async () => {
  await bind('<zq-button label="Add" display="icons"><i slot="startIcon"></i></zq-button>', {});
  const button = document.querySelector('zq-button')!;
  // Finds the first class that tells the layout, such as zq-button-icon-only.
  const getLook = () => [...button.classList].find((name) => /^zq-button-(text|icon)/.test(name));
  expect([getLook(), button.querySelector('button')!.title]).toEqual(['zq-button-icon-only', 'Add']);
  button.label = 'Insert';
  expect(button.querySelector('button')!.title).toBe('Insert');
  button.display = 'all';
  // Once the text itself shows, the title is empty, so the same words are not given twice.
  expect([getLook(), button.querySelector('button')!.title]).toEqual(['zq-button-text-icon-start', '']);
});

it('keeps up with bound content, also while a label shows in its place', async () => {
  const [text, isNew] = [ko.observable('Open'), ko.observable(true)];
  // The line break stands inside the closing tag of zq-bind-text, so no white space gets between
  // the text and the mark. The exact comparison with 'Open!' depends on that.
  await bind(
    `<zq-button display="icons"><i slot="startIcon"></i><zq-bind-text value="[[text]]"></zq-bind-text
     ><zq-bind-if test="[[isNew]]"><b>!</b></zq-bind-if></zq-button>`,
    { text, isNew },
  );
  const button = document.querySelector('zq-button')!;
  expect(button.textContent).toBe('Open!');
  isNew(false);
  button.refresh();
  expect(button.textContent).toBe('Open');
  // While the label shows, the bound text and the mark change out of sight. Taking the label away
  // must bring back the content as it is by then, 'Close!', and not as it was when the label came.
  button.label = 'Other';
  text('Close');
  isNew(true);
  button.label = null;
  expect(button.textContent).toBe('Close!');
  // The pointer has to leave first, so that the hover below enters the button anew. The title is
  // read only after that, and must hold the text set in between.
  await userEvent.unhover(button);
  text('Shut');
  await userEvent.hover(button);
  expect(button.querySelector('button')!.title).toBe('Shut!');
});

it('has an icon while a binding gives it one', async () => {
  const isLocked = ko.observable(true);
  const icon = '<zq-bind-if test="[[isLocked]]"><i slot="startIcon">x</i></zq-bind-if>';
  await bind(`<zq-button label="Open">${icon}</zq-button>`, { isLocked });
  const button = document.querySelector('zq-button')!;
  expect(button.textContent).toBe('xOpen');
  // The icon goes without a call to refresh, and the next label must appear without its x. When
  // the icon returns, it joins the newer label: 'xClose'.
  isLocked(false);
  button.label = 'Close';
  expect(button.textContent).toBe('Close');
  isLocked(true);
  expect(button.textContent).toBe('xClose');
});

it.each(['zq-button', 'zq-menu-button'])(
  'has the icons and texts in a %s where a virtual-DOM tree puts them',
  async (tag) => {
    // The dataset entry becomes the attribute data-zq-binding-provider on the host, and must be
    // there before the first render puts a button inside.
    const host = document.createElement('main');
    host.dataset.zqBindingProvider = 'vdom';
    document.body.append(host);
    const show = async (start: string, text: string, end: string) => {
      const icons = { startIcon: start, endIcon: end };
      // An empty string adds no element for its slot. The icon's text is also its key, so going
      // from '+' to '-' makes Preact replace the element instead of changing the text in it.
      const nodes = Object.entries(icons).map(([slot, icon]) => icon && h('i', { slot, key: icon }, icon));
      render(h(tag, null, nodes, 'Sort', text), host);
      await whenReady();
      return host.textContent;
    };
    // Each call renders into the same host, so each line tests a step from the one before. The
    // third, for example, drops the start icon and the extra text and adds an end icon.
    expect(await show('+', '', '')).toBe('+Sort');
    expect(await show('-', ' all', '')).toBe('-Sort all');
    expect(await show('', '', '!')).toBe('Sort!');
    expect(await show('+', '', '?')).toBe('+Sort?');
    // With the page's icons gone, the arrow is what the menu button adds itself. It must have
    // survived the changes, and a plain button must have none.
    await show('', '', '');
    expect(host.querySelector('.zq-menu-button-arrow') !== null).toBe(tag === 'zq-menu-button');
    // Rendering null unmounts the tree.
    render(null, host);
  },
);

it('keeps the value of a set in step with the page, the user and options that come and go', async () => {
  const shifts = ko.observableArray(['early', 'late']);
  const shift = ko.observable<unknown>('late');
  const days = ko.observable<unknown>(['mo']);
  await bind(
    `<zq-buttonset-one value="{{shift}}"><zq-bind-for-each data="[[shifts]]"><template data-zq-as="row">
       <zq-option value="[[row.data]]"><zq-bind-text value="[[row.data]]"></zq-bind-text></zq-option>
     </template></zq-bind-for-each></zq-buttonset-one>
     <zq-buttonset-many value="{{days}}">
       <zq-option value="su">Su</zq-option><zq-option value="mo">Mo</zq-option>
     </zq-buttonset-many>`,
    { shifts, shift, days },
  );
  const getChosen = () =>
    [...document.querySelectorAll('zq-buttonset-one .zq-selected')].map((button) => button.textContent);
  expect(getChosen()).toEqual(['late']);
  // Takes out 'early' and puts 'night' in front, which leaves night and late. The first label is
  // then the new option.
  shifts.shift();
  shifts.unshift('night');
  await vi.waitFor(() => expect(document.querySelectorAll('zq-buttonset-one input')).toHaveLength(2));
  await userEvent.click(document.querySelector('zq-buttonset-one label')!);
  expect([shift(), getChosen()]).toEqual(['night', ['night']]);
  // 'mo' was chosen before 'su', yet the value lists them in the order of the options.
  await userEvent.click(document.querySelector('zq-buttonset-many label')!);
  expect(days()).toEqual(['su', 'mo']);
});

it('puts one button of a toolbar into the tab order and moves by arrows past what is disabled', async () => {
  await bind(
    `<zq-toolbar chroming="full">
       <zq-button label="a"></zq-button><zq-button label="b" disabled="true"></zq-button>
       <zq-buttonset-one value="d"><zq-option value="c">c</zq-option><zq-option value="d">d</zq-option></zq-buttonset-one>
       <zq-button label="e" chroming="solid"></zq-button>
     </zq-toolbar>`,
    {},
  );
  const stops = [...document.querySelectorAll<HTMLElement>('zq-toolbar :is(button, input)')];
  // Names each control by its place in the document, 'a' for index 0 to 'e' for 4. The markup must
  // therefore keep exactly these five in this order.
  const getStops = () => stops.flatMap(({ tabIndex }, i) => (tabIndex === 0 ? ['abcde'[i]] : []));
  expect(getStops()).toEqual(['a']);
  stops[0].focus();
  // From a the arrow passes the disabled b and lands on d, the checked radio at index 3, and not
  // on c, which comes first.
  await userEvent.keyboard('{ArrowRight}');
  // Browsers stop once at a group of radios.
  expect([getStops(), document.activeElement === stops[3]]).toEqual([['c', 'd'], true]);
  // The first arrow leaves the whole group for e, the second goes round the end to a.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}');
  expect(getStops()).toEqual(['a']);

  const toolbar = document.querySelector('zq-toolbar')!;
  const getChromings = () => [...document.querySelectorAll('zq-button')].map(({ chroming }) => chroming);
  // The third button has a chroming of its own and keeps it; the other two follow the toolbar.
  expect(getChromings()).toEqual(['full', 'full', 'solid']);
  toolbar.chroming = 'half';
  expect(getChromings()).toEqual(['half', 'half', 'solid']);
});

it('comes back by Tab to the option of a toolbar that was chosen last, by people or by the page', async () => {
  const main = await bind(
    `<zq-toolbar>
       <zq-buttonset-one value="c"><zq-option value="c">c</zq-option><zq-option value="d">d</zq-option></zq-buttonset-one>
     </zq-toolbar><button>Next</button>`,
  );
  const [first, second] = main.querySelectorAll('input');
  await userEvent.click(main.querySelectorAll('label')[1]);
  await userEvent.tab();
  expect(document.activeElement?.textContent).toBe('Next');
  await userEvent.tab({ shift: true });
  expect(document.activeElement).toBe(second);
  // Moves the focus out of the toolbar again before the page sets the value, so that coming back
  // has to find c, which is checked by then.
  await userEvent.tab();
  main.querySelector('zq-buttonset-one')!.value = 'c';
  await userEvent.tab({ shift: true });
  expect(document.activeElement).toBe(first);
});

it('walks by arrows through options of a toolbar of which none is chosen, and on', async () => {
  const main = await bind(
    `<zq-toolbar>
       <zq-buttonset-one><zq-option value="c">c</zq-option><zq-option value="d">d</zq-option></zq-buttonset-one>
       <zq-button label="e"></zq-button>
     </zq-toolbar>`,
  );
  main.querySelector('input')!.focus();
  // With no radio checked, each is a step of its own: c to d, then d to e.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}');
  expect(document.activeElement?.textContent).toBe('e');
});

it('keeps a button of a toolbar within reach that people press after a style has brought it back', async () => {
  const main = await bind(
    '<zq-toolbar><zq-button label="a"></zq-button><zq-button label="b" style="display: none"></zq-button></zq-toolbar>',
  );
  const [, button] = main.querySelectorAll('button');
  // The inner button's parent carries the style. Nothing is called on the toolbar after this, so
  // the focus alone must bring the button into the tab order.
  button.parentElement!.style.display = '';
  button.focus();
  expect(button.tabIndex).toBe(0);
});

it('keeps a toolbar within reach of the keyboard that was hidden, and whose button was disabled', async () => {
  const isBusy = ko.observable(false);
  const main = await bind(
    `<div style="display: none">
       <zq-toolbar><zq-button label="a" disabled="[[isBusy]]"></zq-button><zq-button label="b"></zq-button></zq-toolbar>
     </div>`,
    { isBusy },
  );
  const getStops = () =>
    [...main.querySelectorAll('button')].flatMap((button) =>
      button.tabIndex === 0 ? button.textContent : [],
    );
  // Inside a hidden element no button is a stop yet. Showing it must be enough to make a one.
  expect(getStops()).toEqual([]);
  main.querySelector('div')!.style.display = '';
  await vi.waitFor(() => expect(getStops()).toEqual(['a']));
  // Disabling the current stop must hand its place to b, or Tab would pass the toolbar by.
  isBusy(true);
  await vi.waitFor(() => expect(getStops()).toEqual(['b']));
});

it('leaves a disabled button of the page disabled', () => {
  document.body.innerHTML = '<button disabled>Go</button>';
  // No options are passed, so the state has to come from the element's own attribute.
  ($('button') as unknown as { zqButton(): void }).zqButton();
  expect($('button').prop('disabled')).toBe(true);
});

it('leaves the buttons of a popup in a toolbar to the popup', async () => {
  const main = await bind(
    `<zq-toolbar><zq-button id="more" label="More"></zq-button>
     <zq-popup id="popup"><zq-button label="Copy"></zq-button><zq-button label="Move"></zq-button></zq-popup></zq-toolbar>`,
  );
  const popup = main.querySelector('zq-popup')!;
  popup.open('#more');
  await whenReady();
  const stops = [...popup.querySelectorAll('button')];
  // A toolbar would leave only one of its own buttons at 0. Both are at 0 here, so Tab reaches
  // each of them.
  expect(stops.map(({ tabIndex }) => tabIndex)).toEqual([0, 0]);
  popup.close();
  await whenReady();
});

it('leaves the arrow keys to a field that stands in a toolbar', async () => {
  const main = await bind('<zq-toolbar><zq-button label="a"></zq-button><input value="abc"></zq-toolbar>');
  const input = main.querySelector('input')!;
  input.focus();
  // Puts the caret between b and c. If the field gets the key, the caret moves from 2 to 1 and the
  // focus stays.
  input.setSelectionRange(2, 2);
  await userEvent.keyboard('{ArrowLeft}');
  expect([document.activeElement, input.selectionStart]).toEqual([input, 1]);
});

it('keeps an element that it made a button from acting while that is disabled', async () => {
  document.body.innerHTML = '<span>Go</span>';
  const act = vi.fn();
  const span = $('span') as JQuery & { zqButton(...args: unknown[]): void };
  span.zqButton({ disabled: true });
  // jQuery runs the handlers of an element in the order they were bound, so one that zqButton has
  // bound to the click comes before this one.
  span.on('click', act);
  // A span has no disabled state in the browser, which would deliver this click. The single call
  // expected at the end is the one from Enter.
  span[0].click();
  expect([span[0].tabIndex, span.attr('aria-disabled')]).toEqual([-1, 'true']);
  span.zqButton('option', 'disabled', false);
  span[0].focus();
  await userEvent.keyboard('{Enter}');
  expect(act).toHaveBeenCalledOnce();
});

it('gives a plain element the keys of a button, but not those of what is in it', async () => {
  const element = document.createElement('div');
  const click = vi.fn();
  element.innerHTML = '<input>';
  element.tabIndex = 0;
  element.addEventListener('click', click);
  document.body.append(element);
  setup(element);
  element.focus();
  // A div gets no click from keys by itself, so both calls come from setup.
  await userEvent.keyboard('{Enter} ');
  expect(click).toHaveBeenCalledTimes(2);
  // Keys pressed in the field bubble up to the element, so setup must heed where they started. The
  // count stays at 2.
  element.querySelector('input')!.focus();
  await userEvent.keyboard('{Enter} ');
  expect(click).toHaveBeenCalledTimes(2);
});
