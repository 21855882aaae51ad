/*
 * Drives date, time and date-time fields in a real browser, by keys, mouse, touch and a simulated
 * phone picker, and compares value, text, focus and the open picker afterwards. Most tests bind a
 * field with `show`, which ties it to a `value` observable, then act on the field and read the
 * result from that observable. The helpers for days look into whichever picker is open at the
 * moment, so they need one to be open. For native pickers `usePhone` puts an object on `window`,
 * and a hook after each test removes it together with the date preferences. The viewport is shared
 * by the tests, and those that narrow it set it back themselves.
 */
import ko from 'knockout';
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import 'zqs/zqbindings';
import { Context } from 'zqs/zqcontext';
import { type DateTimeConverterOptions, IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import { setDateTimePreferences } from 'zqs/zqconverter-preferences';
import { IntlConverterUtils, KesI18nUtils } from 'zqs/zqconverterutils-i18n';
import 'zqs/zqdatetimepicker';
import $ from 'zqs/zqjquery';
import { getLogicalChildPopup } from 'zqs/zqkeyboardfocus-utils';
import { Logger } from 'zqs/zqlogger';
import { flick } from '../../../test/fingers';
import { bind, switchLocale, whenReady } from '../../../test/page';

type Field = HTMLElementTagNameMap['zq-input-date' | 'zq-input-time' | 'zq-input-date-time'];

/**
 * Binds one field and hands back what the tests work with. `replace` changes only the first ">",
 * so the markup has to start with the field's own tag: `<zq-input-date><button>` gets the value
 * attribute on the field alone. A plain `value` in the view model becomes the start of an
 * observable, which is spread last and so takes its place; without one the field starts with null.
 */
async function show(markup: string, viewModel: { value?: string | null } & Record<string, unknown> = {}) {
  const value = ko.observable(viewModel.value ?? null);
  const main = await bind(markup.replace('>', ' value="{{value}}">'), { ...viewModel, value });
  const field = main.querySelector<Field>('zq-input-date, zq-input-time, zq-input-date-time')!;
  return { value, field, main, input: field.querySelector('input')! };
}

/**
 * A picker that is marked as hidden doesn't count, so null means that the user sees none.
 */
function findOpenPicker(): HTMLElement | null {
  return document.querySelector<HTMLElement>('.zq-picker:not([aria-hidden])');
}

/**
 * Finds a day by its spoken label, the full date in the current language. The converter is made on
 * each call and so follows a switched locale. Only days that the calendar shows at the moment can
 * be found; for another one the result is null in spite of its type.
 */
function getDay(date: string): HTMLElement {
  const label = new IntlDateTimeConverter({ dateStyle: 'full' }).format(date);
  return findOpenPicker()!.querySelector<HTMLElement>(`[aria-label="${label}"]`)!;
}

/**
 * Gives the number in the marked cell as text, without month or year, and undefined where no day
 * is marked.
 */
function getMarkedDay(): string | null | undefined {
  return findOpenPicker()!.querySelector('td.zq-selected')?.textContent;
}

/**
 * One opening of the phone's picker: the options that the field passed, and the two callbacks by
 * which the phone answers.
 */
interface PhonePicker {
  options: Record<string, unknown> & { date: Date };
  pick(date?: Date): void;
  fail(reason: string): void;
}

/** A phone whose picker waits until the test has an answer. */
function usePhone(): PhonePicker[] {
  // Each opening adds an entry, so the tests address them in order: `pickers[0]` is the first one,
  // and the length tells how often the field has asked.
  const pickers: PhonePicker[] = [];
  const datePicker = {
    // Nothing is answered here. For the field the picker stays open until the test calls `pick` or
    // `fail`.
    show: (options: PhonePicker['options'], pick: PhonePicker['pick'], fail: PhonePicker['fail']) =>
      pickers.push({ options, pick, fail }),
  };
  // The field looks for the phone's picker on `window`, so this has to happen before the field is
  // shown.
  Object.assign(window, { datePicker });
  return pickers;
}

/**
 * Taken while the module loads, before the hook below changes the viewport, so that the old size
 * can be restored at the end.
 */
const size = [innerWidth, innerHeight] as const;

// Wide enough for pickers beside their fields.
beforeAll(() => page.viewport(1000, 800));
afterAll(() => page.viewport(...size));

// Both are global and would otherwise reach the next test. Deleting a property that was never set
// does no harm, so tests without a phone need no exception.
afterEach(() => {
  Reflect.deleteProperty(window, 'datePicker');
  setDateTimePreferences({});
});

const SHORT: DateTimeConverterOptions = { dateStyle: 'short', timeStyle: 'short' };
/**
 * Zones are named explicitly, so the expected texts don't depend on the zone of the machine that
 * runs the tests.
 */
const IN_BERLIN = { ...SHORT, timeZone: 'Europe/Berlin' };
const IN_NEW_YORK = { ...SHORT, timeZone: 'America/New_York' };
/**
 * With two digits for the year the text doesn't tell the century, so the field has to find it
 * elsewhere.
 */
const TWO_DIGITS: DateTimeConverterOptions = { day: '2-digit', month: '2-digit', year: '2-digit' };
/**
 * The text tells no year at all; combined with a weekday or a time below.
 */
const WITHOUT_YEAR: DateTimeConverterOptions = { day: 'numeric', month: 'short' };

// Runs the whole table once per way, with the same expectations for both.
describe.each(['calendar', 'phone'])('a day that is picked by %s', (way) => {
  // A pick replaces the day as seen on the field's clock and keeps the time of day. In the first
  // row for Berlin, 23:30 UTC on the 10th is 0:30 on the 11th, so picking the 12th gives 0:30 on
  // the 12th, which is 23:30 UTC on the 11th. On the night of the clock change 2:30 doesn't exist
  // in New York, so 3:30 with the new offset is expected.
  it.each([
    // name, converter, value, the day that it shows, the day picked, text and value afterwards
    ['date', {}, '2024-05-14', '14', '2024-05-20', '5/20/2024', '2024-05-20'],
    ['date', TWO_DIGITS, '1945-03-10', '10', '1945-03-12', '03/12/45', '1945-03-12'],
    [
      'date',
      { ...WITHOUT_YEAR, weekday: 'short' },
      '2019-01-05',
      '5',
      '2019-01-12',
      'Sat, Jan 12',
      '2019-01-12',
    ],
    // In Berlin it is the next day already.
    [
      'date-time',
      IN_BERLIN,
      '2024-01-10T23:30:00Z',
      '11',
      '2024-01-12',
      '1/12/24, 12:30 AM',
      '2024-01-11T23:30:00Z',
    ],
    // In UTC it is still the old year. The short form has two digits for it.
    [
      'date-time',
      IN_BERLIN,
      '1947-01-04T23:30:00+01:00',
      '4',
      '1947-01-01',
      '1/1/47, 11:30 PM',
      '1947-01-01T23:30:00+01:00',
    ],
    // The clocks go on from 2:00 to 3:00 that night, and the offset changes.
    [
      'date-time',
      IN_NEW_YORK,
      '2024-03-09T02:30:00-05:00',
      '9',
      '2024-03-10',
      '3/10/24, 3:30 AM',
      '2024-03-10T03:30:00-04:00',
    ],
    [
      'date-time',
      IN_NEW_YORK,
      '2024-03-08T14:30:00-05:00',
      '8',
      '2024-03-20',
      '3/20/24, 2:30 PM',
      '2024-03-20T14:30:00-04:00',
    ],
  ] as const)(
    'in a %s field with %o, for %s, is what its user saw',
    async (name, options, start, marked, day, text, end) => {
      // For the calendar the list stays empty and is not read.
      const phone = way === 'phone' ? usePhone() : [];
      const mode = way === 'phone' ? 'native' : 'torvik';
      const { value, field, input } = await show(
        `<zq-input-${name} converter="[[converter]]" render-mode="${mode}"></zq-input-${name}>`,
        { value: start, converter: new IntlDateTimeConverter(options) },
      );
      field.show();
      if (way === 'phone') {
        // The phone knows only local dates, so the field's clock has to be in the local parts of
        // this one: `getDate()` is 11 in the row for Berlin wherever the test runs.
        const { date } = phone[0].options;
        expect(String(date.getDate())).toBe(marked);
        // Puts the picked day before the time of day that the phone was given. Without an offset
        // the text is read as local time, just as a phone would build it.
        const picked = new Date(`${day}T${KesI18nUtils.dateToLocalIso(date).split('T')[1]}`);
        // In the form for dates, phones tell midnight.
        if (name === 'date') picked.setHours(0, 0);
        phone[0].pick(picked);
      } else {
        expect(getMarkedDay()).toBe(marked);
        // In a date field the click is the choice. With a time, it is only held until the button
        // for done is pressed.
        getDay(day).click();
        if (name === 'date-time')
          findOpenPicker()!.querySelector<HTMLElement>('.zq-datetimepicker-done')!.click();
      }
      // Compares moments and not texts, since the same moment can be written with Z or with an
      // offset.
      const toInstant = (isoString: string) => IntlConverterUtils.isoToLocalDate(isoString).getTime();
      // Intl may put a narrow no-break space before AM and PM, which `\s` matches and turns into a
      // plain one.
      expect(input.value.replace(/\s/g, ' ')).toBe(text);
      expect(toInstant(value()!)).toBe(toInstant(end));
      // Leaving the field must not read its text anew.
      const entered = value();
      input.focus();
      input.blur();
      expect(value()).toBe(entered);
      // The phone's picker is not in the page, so there is no marked day to look for.
      if (way === 'phone') return;
      field.show();
      // Opened anew, the calendar has to mark the picked day. `Number` drops the leading zero:
      // "2024-01-01" gives "01" and then "1".
      expect(getMarkedDay()).toBe(String(Number(day.slice(-2))));
    },
  );
});

describe('a date', () => {
  it('keeps the year that was picked also when the field refuses it', async () => {
    const { value, field, input } = await show(
      '<zq-input-date converter="[[converter]]" min="1950-01-01"></zq-input-date>',
      { value: '1950-01-20', converter: new IntlDateTimeConverter(TWO_DIGITS) },
    );
    field.show();
    // The first day that may be chosen bounds the calendar, but the application may mean more by it.
    await userEvent.fill(input, '01/10/50');
    await userEvent.tab();
    // The digits 50 mean 1950, as in the value before, and not 2050.
    expect(value()).toBe('1950-01-10');
  });

  // The century is kept while the two digits are still 45. Four digits speak for themselves, and
  // with 46 the link to the old year is lost, so the result is 2046. A weekday has to agree with
  // the date: 12 March 1945 was a Monday, so with "Sun" the entry is not taken and the value stays
  // on the 10th.
  it.each([
    ['03/12/45', '1945-03-12'],
    ['3/12/2045', '2045-03-12'],
    ['03/10/46', '2046-03-10'],
    ['Mon, 03/12/45', '1945-03-12'],
    ['Mon, 03/12/46', '2046-03-12'],
    // In 2045 it is a Sunday.
    ['Sun, 03/12/45', '1945-03-10'],
  ])('keeps its century when "%s" is typed in place of "03/10/45"', async (text, date) => {
    const { value, input } = await show('<zq-input-date converter="[[converter]]"></zq-input-date>', {
      value: '1945-03-10',
      converter: new IntlDateTimeConverter(TWO_DIGITS),
    });
    await userEvent.fill(input, text);
    await userEvent.tab();
    expect(value()).toBe(date);
  });

  // With the day unchanged, a new time leaves the year at 2019, and a weekday that fits 2019
  // doesn't disturb that. Another day gets the current year, which is computed here so that the
  // test holds in later years too.
  it.each([
    ['Jan 5, 2:45 PM', '2019-01-05T14:45:00'],
    ['Sat, Jan 5, 2:45 PM', '2019-01-05T14:45:00'],
    ['Jan 6, 2:45 PM', `${new Date().getFullYear()}-01-06T14:45:00`],
  ])('keeps its year, which the field does not show, only for the same day: %s', async (text, end) => {
    const converter = new IntlDateTimeConverter({ ...WITHOUT_YEAR, hour: 'numeric', minute: '2-digit' });
    const { value, input } = await show(
      '<zq-input-date-time converter="[[converter]]"></zq-input-date-time>',
      { value: '2019-01-05T14:30:00', converter },
    );
    await userEvent.fill(input, text);
    await userEvent.tab();
    expect(value()).toBe(end);
  });

  it('keeps its calendar open while the page makes the same converter and attributes again', async () => {
    // Each call gives new objects with equal content, as a page does that renders again.
    const make = () => ({
      converter: new IntlDateTimeConverter(TWO_DIGITS),
      pickerAttributes: { class: 'wide' },
    });
    const { field } = await show('<zq-input-date></zq-input-date>');
    // The first set is assigned before the picker opens, so that the second one below differs in
    // identity only.
    Object.assign(field, make());
    await whenReady();
    field.show();
    const picker = findOpenPicker();
    Object.assign(field, make());
    await whenReady();
    // `toBe` compares the element itself: a picker that was closed and built again would fail
    // here.
    expect(findOpenPicker()).toBe(picker);
    // Without this, two nulls would satisfy the line above.
    expect(picker).not.toBeNull();
  });

  it('shows its placeholder only where the label makes room for it', async () => {
    const { field, input } = await show(
      '<zq-input-date label-hint="Day" placeholder="Any day"></zq-input-date>',
    );
    input.focus();
    expect(input.placeholder).toBe('Any day');
    field.show();
    // Puts the focus on a day in the calendar. The input loses it while the picker is still open,
    // and the placeholder has to go, since the label needs the room again.
    findOpenPicker()!.querySelector<HTMLElement>('[tabindex="0"]')!.focus();
    expect([field.classList.contains('zq-focus'), input.placeholder]).toEqual([false, '']);
  });

  it('opens by focus and closes by Escape, Tab and a choice', async () => {
    // The button gives Tab a place to go after the field.
    const { value, field, input } = await show('<zq-input-date></zq-input-date><button>Next</button>', {
      value: '2024-05-14',
    });
    await userEvent.click(input);
    expect([findOpenPicker()?.getAttribute('role'), input.getAttribute('aria-expanded')]).toEqual([
      'dialog',
      'true',
    ]);
    // Focus handling elsewhere asks for this link, because the picker need not be inside the field
    // in the page.
    expect(getLogicalChildPopup(field)).toBe(findOpenPicker());
    await userEvent.keyboard('{Escape}');
    expect([findOpenPicker(), document.activeElement]).toEqual([null, input]);
    // The arrow opens it, and the next one leads into it.
    await userEvent.keyboard('{ArrowDown}{ArrowDown}');
    expect(document.activeElement).toBe(getDay('2024-05-14'));
    // From the 14th one day to the right and one week down is the 22nd. Enter takes it, closes the
    // picker and gives the focus back to the input.
    await userEvent.keyboard('{ArrowRight}{ArrowDown}{Enter}');
    expect([findOpenPicker(), document.activeElement, value()]).toEqual([null, input, '2024-05-22']);
    await userEvent.tab();
    expect(document.activeElement).toBe(document.querySelector('button'));
    // From the calendar the way back leads through the field, which stays open meanwhile.
    await userEvent.tab({ shift: true });
    // Coming back by Tab has opened the picker, so one arrow is enough to get into the calendar.
    await userEvent.keyboard('{ArrowDown}');
    await userEvent.tab({ shift: true });
    // Together with the step before, five steps back lead from the day to the input.
    for (let i = 0; i < 4; i++) await userEvent.tab({ shift: true });
    expect([findOpenPicker()?.role, document.activeElement]).toEqual(['dialog', input]);
    // Forward from the input, Tab passes over the open calendar, goes on to the button and closes
    // the picker.
    await userEvent.tab();
    expect([findOpenPicker(), document.activeElement]).toEqual([null, document.querySelector('button')]);
  });

  it('opens while the page is still loading its settings', async () => {
    // Null stands for settings that have not arrived yet. The field has to open with what it has.
    const settings = ko.observable<object | null>(null);
    const { field } = await show('<zq-input-date date-picker="[[settings]]"></zq-input-date>', { settings });
    field.show();
    expect(findOpenPicker()).not.toBeNull();
  });

  it('opens by a finger without the keyboard of the phone, unless only its icon does so', async () => {
    // A device with touch points counts as one that is used by finger.
    vi.spyOn(navigator, 'maxTouchPoints', 'get').mockReturnValue(5);
    const { input, field } = await show('<zq-input-date></zq-input-date>');
    // A busy page would take the finger for one that was there long ago.
    vi.useFakeTimers({ toFake: ['performance'] });
    // Records for each touch whether the field has prevented the browser's default, which would be
    // the click and the focus that follow a tap.
    const ends: boolean[] = [];
    field.addEventListener('touchend', (event) => ends.push(event.defaultPrevented));
    // Scrolling that begins on the field.
    flick(input, 0, 300);
    expect(findOpenPicker()).toBeNull();
    flick(input, 0, 0);
    expect(findOpenPicker()).not.toBeNull();
    // The container has the focus instead of the input, because an input in focus would bring up
    // the keyboard.
    expect(document.activeElement).toBe(field.querySelector('.zq-text-field-container'));
    // A second tap on the open field closes the picker.
    flick(input, 0, 0);
    expect(findOpenPicker()).toBeNull();
    field.setProperty('datePicker.showOn', 'image');
    flick(input, 0, 0);
    // One entry for each touch: the scrolling is left to the browser, the two taps are handled by
    // the field, and the tap on the text is left alone again once only the icon opens the picker.
    expect([findOpenPicker(), ends]).toEqual([null, [false, true, true, false]]);
  });

  // The two widths stand for a picker beside the field and one on a small screen.
  it.each([1000, 390])(
    'is left once by who has picked by finger, after the last pick, in a window of %i pixels',
    async (width) => {
      await page.viewport(width, 800);
      vi.spyOn(navigator, 'maxTouchPoints', 'get').mockReturnValue(5);
      const saved: unknown[] = [];
      const { value, input, main } = await show('<zq-input-date on-blur="[[save]]"></zq-input-date>', {
        value: '2024-05-14',
        // Stores the value at the moment of the blur, so an early or repeated call shows up in the
        // list.
        save: () => saved.push(value()),
      });
      vi.useFakeTimers({ toFake: ['performance'] });
      // Picks twice. Between the picks the focus moves about between field and picker, and none of
      // that may count as leaving.
      for (const day of ['2024-05-20', '2024-05-21']) {
        flick(input, 0, 0);
        getDay(day).click();
      }
      // An input outside the field takes the focus, which is the only real leaving here.
      const next = document.createElement('input');
      main.append(next);
      next.focus();
      expect(saved).toEqual(['2024-05-21']);
      // The hooks restore the size only after the last test, so it has to be done here.
      await page.viewport(1000, 800);
    },
  );

  it('is not changed by a second tap, and its picker can be left without a key, on small screens', async () => {
    await page.viewport(390, 800);
    const { value, field } = await show('<zq-input-date></zq-input-date>', { value: '2024-05-14' });
    field.show();
    // Sends a click with a chosen time. A real `timeStamp` is read-only, so its getter is replaced
    // on this one event; `detail: 1` marks a press of a pointer and not of a key.
    const tap = (timeStamp: number) => {
      const event = new MouseEvent('click', { bubbles: true, detail: 1 });
      vi.spyOn(event, 'timeStamp', 'get').mockReturnValue(timeStamp);
      getDay('2024-05-20').dispatchEvent(event);
    };
    // Only 100 ms after opening, the click may be the second half of a double tap on the field,
    // and it must not choose the day that happens to lie beneath.
    tap(performance.now() + 100);
    expect(value()).toBe('2024-05-14');
    // Screen readers find a way out that needs no key.
    page.getByRole('link', { name: 'Close the popup' }).element().dispatchEvent(new MouseEvent('click'));
    expect(findOpenPicker()).toBeNull();
    field.show();
    // Half a second later the same click is meant for the day.
    tap(performance.now() + 500);
    expect(value()).toBe('2024-05-20');
    await page.viewport(1000, 800);
  });

  it('can be emptied where no keyboard deletes its text, unless it is required', async () => {
    const findButton = (field: Field) => field.querySelector<HTMLElement>('.zq-inputdatetime-clear');
    const { value, field, input } = await show('<zq-input-date></zq-input-date>', { value: '2024-05-14' });
    // With a keyboard at hand the text can simply be deleted, so no button is offered.
    expect(findButton(field)).toBeNull();
    field.keyboardEdit = 'disabled';
    // The digit changes nothing, since typing is switched off, but Backspace still empties the
    // field as a whole.
    await userEvent.type(input, '5{Backspace}{Escape}');
    expect([value(), input.value]).toEqual([null, '']);

    vi.spyOn(navigator, 'maxTouchPoints', 'get').mockReturnValue(5);
    const { value: another, field: touched } = await show('<zq-input-date></zq-input-date>', {
      value: '2024-05-14',
    });
    // Being required takes the button away, and setting it back brings it again while the field
    // stays the same.
    touched.required = true;
    expect(findButton(touched)).toBeNull();
    touched.required = false;
    findButton(touched)!.click();
    // Once the field is empty there is nothing left to clear, so the button goes. Pressing it
    // doesn't open the picker either.
    expect([another(), findButton(touched), findOpenPicker()]).toEqual([null, null, null]);
  });

  it('takes what was typed, and leaves the focus to who clicks elsewhere', async () => {
    const { value, main, input } = await show('<zq-input-date></zq-input-date>', { value: '2024-05-14' });
    const other = document.createElement('input');
    // Where the picker doesn't cover it.
    main.prepend(other);
    await userEvent.click(input);
    // Typed with the picker open, so the click below has two things to do: take the text and close
    // the picker.
    await userEvent.fill(input, '6/3/2024');
    await userEvent.click(other);
    // The field doesn't call the focus back, although closing a picker otherwise returns it to the
    // input.
    expect([value(), findOpenPicker(), document.activeElement]).toEqual(['2024-06-03', null, other]);
  });

  it('leads the keys to a day that was typed with the pointer over the calendar', async () => {
    const { value, input } = await show('<zq-input-date></zq-input-date>', { value: '2024-05-14' });
    await userEvent.click(input);
    // The day under the pointer lies in another month than the typed one and must not become the
    // start for the keys.
    await userEvent.hover(getDay('2024-05-29'));
    await userEvent.fill(input, '6/3/2024');
    await userEvent.keyboard('{ArrowDown}');
    expect(document.activeElement).toBe(getDay('2024-06-03'));
    // Who has gone on to another day stays there.
    await userEvent.keyboard('{ArrowRight}');
    // A value from outside changes the text, while the focus stays on the day that the user has
    // reached.
    value('2024-07-01');
    // The text is updated asynchronously. Waiting for it makes sure that the calendar had the
    // chance to move before the focus is read.
    await vi.waitFor(() => expect(input.value).toBe('07/01/2024'));
    expect(document.activeElement).toBe(getDay('2024-06-04'));
  });

  it('begins its picker with what the field refuses', async () => {
    const { value, field, input } = await show('<zq-input-date max="2024-06-30"></zq-input-date>', {
      value: '2024-05-14',
    });
    await userEvent.click(input);
    await userEvent.fill(input, '7/4/2024');
    // The 4th of July is past the maximum, so Enter closes the picker but leaves the value as it
    // was.
    await userEvent.keyboard('{Enter}');
    expect([value(), findOpenPicker()]).toEqual(['2024-05-14', null]);
    field.show();
    // The calendar follows the refused text and not the value: the 4th is marked and can be
    // reached by Tab, so the user sees where the entry went wrong.
    expect([getMarkedDay(), getDay('2024-07-04').tabIndex]).toEqual(['4', 0]);
  });

  it('opens nothing when only the window gets the focus back', async () => {
    const { input } = await show('<zq-input-date></zq-input-date>');
    await userEvent.click(input);
    // Closes the picker first, so that one found later could only come from the focus event.
    await userEvent.keyboard('{Escape}');
    // The input stays the active element meanwhile.
    input.dispatchEvent(new FocusEvent('blur'));
    input.dispatchEvent(new FocusEvent('focus'));
    expect(findOpenPicker()).toBeNull();
  });

  it('opens nothing when a list that has moved it gives the focus back', async () => {
    const { field, input, main } = await show('<zq-input-date></zq-input-date>');
    await userEvent.click(input);
    await userEvent.keyboard('{Escape}');
    // Appending an element that is in the page removes and inserts it again, by which the input
    // loses the focus.
    main.append(field);
    input.focus();
    await whenReady();
    expect(findOpenPicker()).toBeNull();
    // After a real leaving the next click opens the picker as usual, so the silence before was
    // meant for that one return only.
    input.blur();
    await userEvent.click(input);
    expect(findOpenPicker()).not.toBeNull();
  });

  it('opens nothing when a page that refuses its entry gives the focus back', async () => {
    const { field, input } = await show('<zq-input-date></zq-input-date>');
    // Stands for a page that sends the user back as soon as the value changes.
    field.addEventListener('valueChanged', () => input.focus());
    await userEvent.click(input);
    // Escape closes the picker, the text goes into the input, and Tab takes it. That changes the
    // value and triggers the listener above.
    await userEvent.keyboard('{Escape}05/14/2024{Tab}');
    await whenReady();
    expect([document.activeElement, findOpenPicker()]).toEqual([input, null]);
  });

  it('lets the user choose what its limits and its application allow', async () => {
    // The formatter gets months from 1, while `Date` counts them from 0. Day 0 of the week is
    // Sunday.
    const closeSundays = ({ fullYear, month, date }: Record<string, number>) => ({
      disabled: new Date(fullYear, month - 1, date).getDay() === 0,
    });
    // Three sources of limits at once: `min`, the formatter and the meta data, where "*" stands
    // for any year. `max` is only a time, so it closes no day, and the 31st stays open.
    const { value, field, input } = await show(
      `<zq-input-date min="2024-05-10" max="T17:00" day-formatter="[[closeSundays]]"
        day-meta-data="[[days]]"></zq-input-date>`,
      {
        value: '2024-05-14',
        closeSundays,
        days: { '*': { 5: { 16: { disabled: true, className: 'a b' } } } },
      },
    );
    field.show();
    const isDisabled = (day: string) => getDay(day).getAttribute('aria-disabled') === 'true';
    // In order: before the minimum, the minimum itself, a Sunday, the day from the meta data, and
    // a free day.
    expect(['2024-05-09', '2024-05-10', '2024-05-12', '2024-05-16', '2024-05-31'].map(isDisabled)).toEqual([
      true,
      false,
      true,
      true,
      false,
    ]);
    // Both names in "a b" have to become classes of the cell, which is the parent of the labelled
    // element.
    expect(getDay('2024-05-16').parentElement!.classList.contains('b')).toBe(true);
    // On a closed day the keys go on.
    await userEvent.click(input);
    // The first arrow enters on the 14th, and two steps left reach the 12th, a Sunday. Closed days
    // can have the focus, else the keys would get stuck before them.
    await userEvent.keyboard('{ArrowDown}{ArrowLeft}{ArrowLeft}');
    expect(document.activeElement).toBe(getDay('2024-05-12'));
    // Enter on a closed day chooses nothing and leaves the picker open.
    await userEvent.keyboard('{Enter}');
    expect(findOpenPicker()).not.toBeNull();
    // The same day typed as text is refused too, and the old value stays.
    await userEvent.fill(input, '5/12/2024');
    await userEvent.tab();
    expect([value(), field.valid]).toEqual(['2024-05-14', 'invalidShown']);
  });

  it('goes no further than its years, neither by keys', async () => {
    const { value, field, input } = await show(
      '<zq-input-date date-picker.year-range="2020:2024"></zq-input-date>',
    );
    // Today is later.
    await userEvent.click(input);
    // Today is past the range, so the keys begin on its last day, and PageDown can't lead beyond
    // it.
    await userEvent.keyboard('{ArrowDown}{PageDown}{Enter}');
    expect(value()).toBe('2024-12-31');
    field.show();
    // The button for the next month is switched off at the end of the range, so the pointer can't
    // get further either.
    expect(field.getNodeBySubId({ subId: 'zq-datepicker-next-icon' })).toHaveProperty('disabled', true);
  });

  it('leads to other months and years', async () => {
    const { value, field } = await show('<zq-input-date></zq-input-date>', { value: '2024-02-29' });
    field.show();
    // Presses a control of the picker by its sub-id.
    const press = (subId: string) => (field.getNodeBySubId({ subId }) as HTMLElement).click();
    // Presses the link with exactly this text, be it a year, a month or a day.
    const choose = (text: string) =>
      [...findOpenPicker()!.querySelectorAll('a')].find((link) => link.textContent === text)!.click();
    // Goes from days to months, from months to years, and one page of years back. From there each
    // choice leads down again: 2015, July, then one month on to August and its 31st.
    press('zq-datepicker-month');
    press('zq-datepicker-year');
    press('zq-datepicker-prev-icon');
    choose('2015');
    choose('July');
    press('zq-datepicker-next-icon');
    choose('31');
    expect(value()).toBe('2015-08-31');
    const month = field.getNodeBySubId({ subId: 'zq-datepicker-month' })!;
    expect(field.getSubIdByNode(month)).toEqual({ subId: 'zq-datepicker-month' });
  });

  it('goes on while its value, its limits and its state change', async () => {
    const readonly = ko.observable(false);
    const min = ko.observable('2024-05-01');
    const { value, input } = await show(
      '<zq-input-date readonly="[[readonly]]" min="[[min]]"></zq-input-date>',
      {
        value: '2024-05-14',
        readonly,
        min,
      },
    );
    await userEvent.click(input);
    await userEvent.keyboard('{ArrowDown}{ArrowRight}');
    // Kept as an element, to compare it after the changes below and to press it when the picker is
    // closed.
    const day = getDay('2024-05-20');
    value('2024-05-17');
    min('2024-05-02');
    // The mark goes to the new value, while the focus stays on the 15th, where the keys had left
    // it.
    await vi.waitFor(() => expect(getMarkedDay()).toBe('17'));
    expect(document.activeElement).toBe(getDay('2024-05-15'));
    // A press that has begun on a day ends on the same one.
    expect(getDay('2024-05-20')).toBe(day);
    // A field that can't be changed any more closes its picker.
    readonly(true);
    await vi.waitFor(() => expect(findOpenPicker()).toBeNull());
    // This day comes from the closed picker. A late press on it must not reach the value.
    day.click();
    expect(value()).toBe('2024-05-17');
    // The focus comes back from the text that stood in for the input.
    readonly(false);
    await vi.waitFor(() => expect(document.activeElement).toBe(input));
    // The focus was given back by the field and not by the user, so it opens nothing.
    expect(findOpenPicker()).toBeNull();
  });

  it('closes with its page, and opens again when that comes back', async () => {
    const { main, field } = await show('<zq-input-date></zq-input-date>', { value: '2024-05-14' });
    field.show();
    // `moveBefore` moves an element without taking it out of the page, so its state survives and
    // the picker stays open. With null as the second argument the field goes to the end.
    main.moveBefore(field, null);
    expect(findOpenPicker()).not.toBeNull();
    // A real removal closes the picker, which would otherwise be left behind without its field.
    field.remove();
    expect(findOpenPicker()).toBeNull();
    main.append(field);
    field.show();
    expect(getMarkedDay()).toBe('14');
  });

  it('shows several months, and stays with them', async () => {
    const { field } = await show(
      `<zq-input-date date-picker.number-of-months="2" date-picker.current-month-pos="1"
        date-picker.week-display="number"></zq-input-date>`,
      { value: '2021-01-04' },
    );
    field.show();
    const getTitles = () =>
      [...findOpenPicker()!.querySelectorAll('table')].map((table) => table.getAttribute('aria-label'));
    // Positions count from 0, so the month of the value, January, stands second and December comes
    // before it.
    expect(getTitles()).toEqual(['December 2020', 'January 2021']);
    const [first, second] = findOpenPicker()!.querySelectorAll('tbody');
    // The first cell of a row is the number of its week. The week across New Year is the last row
    // of December and the first of January, and has the number 53 in both; the week of 4 January
    // is number 1, as in ISO 8601.
    expect([first.rows[4], second.rows[0], second.rows[1]].map((row) => row.cells[0].textContent)).toEqual([
      '53',
      '53',
      '1',
    ]);
    // One press goes on by a single month, not by the two on show.
    field.getNodeBySubId({ subId: 'zq-datepicker-next-icon' })!.dispatchEvent(new MouseEvent('click'));
    expect(getTitles()).toEqual(['January 2021', 'February 2021']);
  });

  it('speaks the language of the page', async () => {
    await switchLocale('ar');
    document.documentElement.dir = 'rtl';
    const { input } = await show('<zq-input-date></zq-input-date>', { value: '2024-05-14' });
    await userEvent.click(input);
    // From right to left the next day is on the left, so ArrowLeft goes from the 14th to the 15th.
    await userEvent.keyboard('{ArrowDown}{ArrowLeft}');
    expect(document.activeElement).toBe(getDay('2024-05-15'));
    // Weeks begin on Saturday there.
    await userEvent.keyboard('{Home}');
    // The 15th is a Wednesday, and the Saturday before it is the 11th.
    expect(document.activeElement).toBe(getDay('2024-05-11'));
  });

  it('is written as the user prefers it, and gets a converter where the application takes it away', async () => {
    setDateTimePreferences({ dateStyle: { short: 'dd.MM.yyyy' } });
    // Made by the application without options, this converter doesn't follow the preferences, as
    // the first text shows.
    const converter = ko.observable<unknown>(new IntlDateTimeConverter());
    const { input } = await show('<zq-input-date converter="{{converter}}"></zq-input-date>', {
      value: '2024-05-14',
      converter,
    });
    expect(input.value).toBe('5/14/2024');
    converter(null);
    // Without a converter from the application the field makes its own, which does follow the
    // preferences.
    await vi.waitFor(() => expect(input.value).toBe('14.05.2024'));
    // The binding is writable, so the field's own converter also arrives in the observable.
    await vi.waitFor(() => expect(converter()).toBeInstanceOf(IntlDateTimeConverter));
  });

  it('counts its limits once its converter has loaded', async () => {
    // The executor of a promise runs at once, so `load` is set before it is needed.
    let load!: (converter: IntlDateTimeConverter) => void;
    const converter = new Promise((resolve) => {
      load = resolve;
    });
    document.body.innerHTML =
      '<zq-input-date id="d1" converter="[[converter]]" min="2024-05-10" value="{{value}}"></zq-input-date>';
    const value = ko.observable('2024-05-14');
    ko.applyBindings({ converter, value }, document.body);
    const field = document.querySelector('zq-input-date')!;
    // While the converter is missing, the field keeps the page busy under a description with its
    // id, which tells whoever waits what is holding things up.
    await vi.waitFor(() =>
      expect(String(Context.getPageContext().getBusyContext())).toContain(
        'The page is waiting for async date converter loading for "d1" to finish',
      ),
    );
    load(new IntlDateTimeConverter());
    // Goes on only when the field has taken the converter.
    await Context.getPageContext().getBusyContext().whenReady();
    // One day before the minimum. It is refused only if the limit is applied with the late
    // converter.
    await userEvent.fill(field.querySelector('input')!, '5/9/2024');
    await userEvent.tab();
    expect([value(), field.valid]).toEqual(['2024-05-14', 'invalidShown']);
  });

  it('refuses what is picked when its converter could not be loaded', async () => {
    // Silences the message as well as recording it.
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    const converter = Promise.reject(new Error('offline'));
    const { value, field } = await show('<zq-input-date converter="[[converter]]"></zq-input-date>', {
      value: '2024-05-14',
      converter,
    });
    expect(error).toHaveBeenCalled();
    // The calendar opens even so, but a day picked in it can't become a value, and the field says
    // that it is invalid.
    field.show();
    getDay('2024-05-20').click();
    expect([value(), field.valid]).toEqual(['2024-05-14', 'invalidShown']);
  });

  it('reads the texts of an application’s own input', async () => {
    const markup = '<input id="due" value="14.05.2024" max="31.05.2024">';
    document.body.innerHTML = markup;
    const due = $('#due') as unknown as { zqInputDate(...args: unknown[]): unknown };
    // No value is passed: the widget reads `value` and `max` from the element's attributes through
    // this converter, so "14.05.2024" becomes "2024-05-14".
    due.zqInputDate({ converter: new IntlDateTimeConverter({ pattern: 'dd.MM.yyyy' }) });
    expect(['value', 'max'].map((name) => due.zqInputDate('option', name))).toEqual([
      '2024-05-14',
      '2024-05-31',
    ]);
    due.zqInputDate('show');
    getDay('2024-05-20').click();
    expect($('#due').val()).toBe('20.05.2024');
    due.zqInputDate('destroy');
    // Destroying gives back the markup as it was. The picked date lives in the input's property,
    // while `outerHTML` shows the attribute, which still has the first date.
    expect(document.querySelector('#due')!.outerHTML).toBe(markup);
  });

  it('stands in the page on an element that is no input', async () => {
    document.body.innerHTML = '<div id="due" class="page"></div>';
    const due = $('#due') as unknown as { zqInputDate(...args: unknown[]): unknown };
    due.zqInputDate({ value: '2024-05-14' });
    // Finds a day in the calendar that stands in the page, where the helpers for open pickers
    // don't look. `> *` accepts any element in the cell, because it need not be a link in each
    // state.
    const find = (day: number) =>
      [...document.querySelectorAll<HTMLElement>('#due td > *')].find(
        (link) => link.textContent === String(day),
      )!;
    // By a press, which also gives it the focus. Nothing may move then.
    await userEvent.click(find(20));
    expect(due.zqInputDate('option', 'value')).toBe('2024-05-20');
    due.zqInputDate('option', 'readOnly', true);
    // A calendar that may only be read still shows its days, but a press on one has no effect.
    find(21).click();
    expect(due.zqInputDate('option', 'value')).toBe('2024-05-20');
    due.zqInputDate('option', 'disabled', true);
    // When disabled, nothing in it may take the focus or be pressed.
    expect(document.querySelector('#due :is([tabindex="0"], button:enabled)')).toBeNull();
    due.zqInputDate('destroy');
    expect(document.body.innerHTML).toBe('<div id="due" class="page"></div>');
  });

  it('shows there what the page makes of a choice at once', async () => {
    document.body.innerHTML = '<div id="due"></div>';
    const due = $('#due') as unknown as { zqInputDate(...args: unknown[]): unknown };
    const correct = vi.fn(() => due.zqInputDate('option', 'value', '2024-07-01'));
    const optionChange = (_event: unknown, { option }: { option: string }) => {
      // Setting the value changes the option once more, so the count stops the handler from
      // correcting its own correction.
      if (option === 'value' && correct.mock.calls.length === 0) correct();
    };
    due.zqInputDate({ value: '2024-05-14', optionChange });
    await userEvent.click(document.querySelectorAll('#due td > a')[19]);
    // The calendar shows the 1st of July that the handler has set, and not the day that was
    // pressed.
    expect(document.querySelector('#due .zq-selected')?.textContent).toBe('1');
  });
});

describe('a time', () => {
  const getWheel = (name: string) => findOpenPicker()!.querySelector<HTMLElement>(`.zq-timepicker-${name}`)!;

  it('is what the wheels show when the user says so', async () => {
    const { value, field, input } = await show('<zq-input-time></zq-input-time>', { value: 'T10:07:00' });
    await userEvent.click(input);
    // The first arrow leads to the hours and the second turns them from 10 to 11. The value stays
    // until Enter.
    await userEvent.keyboard('{ArrowDown}{ArrowUp}');
    expect(value()).toBe('T10:07:00');
    await userEvent.keyboard('{Enter}');
    // The minute was left alone, so it is no multiple of five.
    expect([value(), findOpenPicker(), document.activeElement]).toEqual(['T11:07:00', null, input]);

    field.show();
    getWheel('minute').focus();
    // Digits turn the wheel directly to 45, and Escape then drops that.
    await userEvent.keyboard('45');
    await userEvent.keyboard('{Escape}');
    expect(value()).toBe('T11:07:00');
    field.show();
    // Opened again, the wheel begins with the value and not with the 45 that was dropped.
    expect(getWheel('minute').getAttribute('aria-valuenow')).toBe('07');
    getWheel('minute').focus();
    await userEvent.keyboard('45');
    // This time the button takes the typed minutes.
    (field.getNodeBySubId({ subId: 'zq-timepicker-ok-button' }) as HTMLElement).click();
    expect([value(), input.value.replace(/\s/, ' ')]).toEqual(['T11:45:00', '11:45 AM']);
  });

  it('turns with the wheel under the pointer, and back when nothing comes of it', async () => {
    const { value, field } = await show('<zq-input-time></zq-input-time>', { value: 'T10:00:00' });
    field.show();
    const wheel = getWheel('hour');
    const { left, top, height } = wheel.getBoundingClientRect();
    // Sends pointer events with times of their own, since the wheel judges by them how fast it was
    // moved. The position counts from the upper edge of the wheel, and the same pointer id ties
    // the events together.
    const send = (type: string, y: number, timeStamp = 0) => {
      const event = new PointerEvent(type, {
        bubbles: true,
        clientX: left + 5,
        clientY: top + y,
        pointerId: 7,
      });
      vi.spyOn(event, 'timeStamp', 'get').mockReturnValue(timeStamp);
      wheel.dispatchEvent(event);
    };
    // Five rows share the height, so this is the way for one hour.
    const slot = wheel.firstElementChild!.clientHeight / 5;
    // Slowly up by two hours, held still, and let go.
    send('pointerdown', height / 2);
    send('pointermove', height / 2 - slot, 500);
    send('pointermove', height / 2 - 2 * slot, 1000);
    // The pointer rests for a second before it is let go, so the wheel doesn't run on and stops at
    // 12.
    send('pointerup', height / 2 - 2 * slot, 2000);
    expect(wheel.getAttribute('aria-valuenow')).toBe('12');
    // A tap on the hour above.
    await vi.waitFor(() => expect(wheel.firstElementChild!.children[2].textContent).toBe('12'));
    send('pointerdown', height / 2 - slot, 3000);
    send('pointerup', height / 2 - slot, 3010);
    expect(wheel.getAttribute('aria-valuenow')).toBe('11');
    // A touch pad tells its way in small pieces.
    for (let i = 0; i < 12; i++) wheel.dispatchEvent(new WheelEvent('wheel', { deltaY: 10, bubbles: true }));
    // Twelve pieces of 10 add up to 120 and turn the wheel by two hours, from 11 past 12 to 1.
    expect(wheel.getAttribute('aria-valuenow')).toBe('01');
    // With Control, the browser zooms.
    wheel.dispatchEvent(new WheelEvent('wheel', { deltaY: 100, ctrlKey: true, bubbles: true }));
    expect(wheel.getAttribute('aria-valuenow')).toBe('01');
    // Cancelling drops the turns, and the value is still the one from the start.
    (field.getNodeBySubId({ subId: 'zq-timepicker-cancel-button' }) as HTMLElement).click();
    expect([value(), findOpenPicker()]).toEqual(['T10:00:00', null]);
  });

  it('is what was typed last, wherever its wheels were turned before', async () => {
    const { value, field, input } = await show('<zq-input-time></zq-input-time>', { value: 'T10:07:00' });
    await userEvent.click(input);
    // Turns the hours to 11 without taking them, to have something that the typed text must
    // override.
    await userEvent.keyboard('{ArrowDown}{ArrowUp}');
    await userEvent.fill(input, '2:30 PM');
    await userEvent.click(field.getNodeBySubId({ subId: 'zq-timepicker-ok-button' })!);
    expect([value(), findOpenPicker()]).toEqual(['T14:30:00', null]);
    // What can't be read isn't replaced either.
    await userEvent.fill(input, 'soon');
    field.show();
    await userEvent.click(field.getNodeBySubId({ subId: 'zq-timepicker-ok-button' })!);
    // The button neither writes the time of the wheels over the unreadable text nor changes the
    // value.
    expect([value(), input.value, field.valid]).toEqual(['T14:30:00', 'soon', 'invalidShown']);
  });

  it('begins within its limits, which hold for each day', async () => {
    const { value, field } = await show('<zq-input-time min="T06:30:00" max="T17:30:00"></zq-input-time>');
    field.show();
    // The field is empty, so the wheels begin with the earliest time allowed.
    expect(getWheel('hour').getAttribute('aria-valuenow')).toBe('06');
    getWheel('hour').focus();
    // One hour less would fall below the minimum, so Enter still gives 6:30.
    await userEvent.keyboard('{ArrowDown}{Enter}');
    expect(value()).toBe('T06:30:00');
  });

  it('keeps the steps of the theme when the page says something else of its wheels', async () => {
    const { value, field } = await show('<zq-input-time></zq-input-time>', { value: 'T10:00:00' });
    // This object replaces the settings as a whole and says nothing of steps. The step of five
    // minutes has to come from elsewhere.
    Object.assign(field, { timePicker: { footerLayout: '' } });
    field.show();
    getWheel('minute').focus();
    await userEvent.keyboard('{ArrowUp}{Enter}');
    expect(value()).toBe('T10:05:00');
  });

  it('opens nothing for what can’t be read', async () => {
    const { input } = await show('<zq-input-time time-picker.show-on="image"></zq-input-time>');
    await userEvent.click(input);
    // By click nothing opens because only the icon does so. The arrow would open the picker, but
    // not for a text that is no time.
    await userEvent.keyboard('soon{ArrowDown}');
    expect(findOpenPicker()).toBeNull();
  });
});

describe('a date with a time', () => {
  it('holds what is picked until the user is done', async () => {
    const { value, field, input } = await show('<zq-input-date-time></zq-input-date-time>', {
      value: '2024-05-14T10:07:00',
    });
    // Presses the button of this kind that is not hidden.
    const press = (name: string) =>
      findOpenPicker()!.querySelector<HTMLElement>(`.zq-datetimepicker-${name}:not([hidden])`)!.click();
    const getText = () => findOpenPicker()!.querySelector('.zq-datetimepicker-switcher-text')!.textContent;
    field.show();
    getDay('2024-05-20').click();
    // The picker's own text follows the pick, while the value still has the old day.
    expect([getText(), value()]).toEqual(['05/20/2024', '2024-05-14T10:07:00']);
    press('switch');
    await userEvent.keyboard('{ArrowUp}');
    expect(getText()?.replace(/\s/, ' ')).toBe('11:07 AM');
    press('cancel');
    // Cancelling drops the day and the hour together.
    expect([value(), findOpenPicker()]).toEqual(['2024-05-14T10:07:00', null]);

    await userEvent.click(input);
    // With Shift the arrow leads to the wheels instead of the calendar, so ArrowUp turns the hour
    // from 10 to 11.
    await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}{ArrowUp}');
    press('switch');
    getDay('2024-05-21').click();
    press('done');
    // Day and hour were chosen in different views and arrive together.
    expect([value(), document.activeElement]).toEqual(['2024-05-21T11:07:00', input]);
  });

  it('lets nothing show above its bar that scrolls past', async () => {
    const { field } = await show('<zq-input-date-time></zq-input-date-time>');
    field.show();
    const bar = findOpenPicker()!.querySelector('.zq-timepicker-header')!;
    // Looks at what the user would hit five pixels above the bar's box. Finding the bar itself
    // there means that it covers what scrolls behind it.
    const findAbove = () => {
      const { x, y, width } = bar.getBoundingClientRect();
      return document.elementFromPoint(x + width / 2, y - 5);
    };
    await vi.waitFor(() => expect(findAbove()).toBe(bar));
  });

  it('marks the day that is taken when its user is done', async () => {
    const { value, field } = await show('<zq-input-date-time min="2024-05-14"></zq-input-date-time>');
    // The limits end before today, so the empty field begins with the last day allowed.
    field.max = '2024-05-20';
    field.show();
    expect(getMarkedDay()).toBe('20');
    // Done without any pick takes the day that is marked, and the time comes from it too.
    findOpenPicker()!.querySelector<HTMLElement>('.zq-datetimepicker-done')!.click();
    expect(value()).toBe('2024-05-20T00:00:00');
  });

  // The cases are a selector for the button and a date for a day; a digit in the text tells them
  // apart.
  it.each(['.zq-datetimepicker-done', '2024-01-20'])(
    'takes what was typed before %s is pressed',
    async (pressed) => {
      const { value, input } = await show('<zq-input-date-time></zq-input-date-time>', {
        value: '2024-01-10T10:07:00',
      });
      await userEvent.click(input);
      await userEvent.fill(input, '2/3/2025, 4:15 PM');
      const isDay = /\d/.test(pressed);
      // The day is looked up while the calendar still shows January 2024. The click takes the text
      // first, so the value becomes the typed one in both cases.
      await userEvent.click(isDay ? getDay(pressed) : findOpenPicker()!.querySelector(pressed)!);
      expect(value()).toBe('2025-02-03T16:15:00');
      if (!isDay) return;
      await userEvent.click(findOpenPicker()!.querySelector('.zq-datetimepicker-done')!);
      // The pressed day is joined with the typed time, not with the 10:07 from before.
      expect(value()).toBe(`${pressed}T16:15:00`);
    },
  );

  it('turns its wheels to the present time', async () => {
    // Only `Date` is replaced, so waiting in the page goes on as usual. Month 4 is May.
    vi.useFakeTimers({ now: new Date(2024, 4, 14, 9, 41), toFake: ['Date'] });
    const { value, field } = await show('<zq-input-date-time></zq-input-date-time>', {
      value: '2024-05-10T16:15:00',
    });
    field.show();
    const press = (subId: string) => (field.getNodeBySubId({ subId }) as HTMLElement).click();
    // Turns the wheels to 9:41 but takes nothing yet, and doesn't touch the day, which stays the
    // 10th.
    press('zq-timepicker-now');
    expect(value()).toBe('2024-05-10T16:15:00');
    findOpenPicker()!.querySelector<HTMLElement>('.zq-datetimepicker-done')!.click();
    vi.useRealTimers();
    expect(value()).toBe('2024-05-10T09:41:00');
    field.setProperty('timePicker.footerLayout', '');
    field.show();
    expect(field.getNodeBySubId({ subId: 'zq-timepicker-now' })!.checkVisibility()).toBe(false);
  });

  it('leads the keys to the day that was typed', async () => {
    const { input } = await show('<zq-input-date-time></zq-input-date-time>', {
      value: '2024-01-10T10:07:00',
    });
    await userEvent.click(input);
    await userEvent.fill(input, '2/3/2025, 4:15 PM');
    await userEvent.keyboard('{ArrowDown}');
    expect(document.activeElement).toBe(getDay('2025-02-03'));
  });

  it('fits the time to the limits of the day', async () => {
    const { value, field } = await show('<zq-input-date-time min="2024-05-14T12:00"></zq-input-date-time>', {
      value: '2024-05-16T08:00:00',
    });
    field.show();
    getDay('2024-05-14').click();
    findOpenPicker()!.querySelector<HTMLElement>('.zq-datetimepicker-done')!.click();
    // At 8:00 the 14th would lie before the minimum, so the time moves up to 12:00 with the day.
    expect(value()).toBe('2024-05-14T12:00:00');
  });

  it('has a field of its own for the time beside a calendar in the page', async () => {
    const value = ko.observable('2024-05-14T10:07:00');
    // On a plain div the calendar stands in the page, and the input beside it is for the time
    // alone.
    const main = await bind(
      `<div data-bind="zqComponent: { component: 'zqInputDateTime', value: value }"></div>`,
      { value },
    );
    const input = main.querySelector('input')!;
    expect(input.value.replace(/\s/, ' ')).toBe('10:07 AM');
    [...main.querySelectorAll('a')].find((link) => link.textContent === '20')!.click();
    // A day picked in the page counts at once, without a button for done, and keeps the time.
    expect(value()).toBe('2024-05-20T10:07:00');
    await userEvent.fill(input, '2:15 PM');
    await userEvent.tab();
    expect(value()).toBe('2024-05-20T14:15:00');
    await userEvent.fill(input, '');
    await userEvent.tab();
    // A date-time can't do without its time, so an emptied input gets back the text of the value.
    expect([value(), input.value.replace(/\s/, ' ')]).toEqual(['2024-05-20T14:15:00', '02:15 PM']);
    value('2024-06-01T08:00:00');
    await vi.waitFor(() => expect(input.value).toMatch(/^0?8:00/));
    // The widget's methods are reached through the element that carries the binding.
    const widget = $(main.querySelector('[data-bind]')!) as unknown as {
      zqInputDateTime(...args: unknown[]): HTMLElement;
    };
    widget.zqInputDateTime('option', { keyboardEdit: 'disabled', translations: { okText: 'Take it' } });
    await userEvent.click(input);
    const ok = widget.zqInputDateTime('getNodeBySubId', { subId: 'zq-timepicker-ok-button' });
    // `inputMode` none keeps the phone's keyboard away. The changed label has to show on the
    // button in the open picker and not on one left over from before.
    expect([input.inputMode, ok.textContent, findOpenPicker()!.contains(ok)]).toEqual([
      'none',
      'Take it',
      true,
    ]);
    await userEvent.keyboard('{Escape}');
    await switchLocale('de');
    // The new locale reaches the text only by the refresh, and German writes 24 hours without AM.
    widget.zqInputDateTime('refresh');
    expect(input.value).toBe('08:00');
  });
});

describe('the phone’s picker', () => {
  const open = async (attributes = '', name = 'date') => {
    // The phone has to be there before the field is asked to open.
    const phone = usePhone();
    const shown = await show(`<zq-input-${name} render-mode="native" ${attributes}></zq-input-${name}>`, {
      value: name === 'time' ? 'T10:07:00' : '2024-05-14',
    });
    shown.field.show();
    return { ...shown, phone };
  };

  it('knows the limits and steps of the field', async () => {
    const { phone } = await open('min="2024-05-10"');
    // Limits are passed as milliseconds, while the start is a `Date` at local midnight.
    expect(phone[0].options).toEqual({
      date: new Date(2024, 4, 14),
      mode: 'date',
      minDate: new Date(2024, 4, 10).getTime(),
    });
    // Each call brings its own phone, so its list starts at 0 again.
    const { phone: others } = await open('time-picker.time-increment="00:15:00:000"', 'date-time');
    expect(others[0].options).toMatchObject({ mode: 'datetime', minuteInterval: 15 });
    const { phone: third } = await open('max="T17:00:00"', 'time');
    const { date, maxDate, mode } = third[0].options;
    // A limit that is only a time arrives on a full date, so just its hours are compared.
    expect([mode, date.getHours(), new Date(maxDate as number).getHours()]).toEqual(['time', 10, 17]);
  });

  it('begins with the clock of the newest converter', async () => {
    const phone = usePhone();
    const converter = ko.observable(new IntlDateTimeConverter(IN_BERLIN));
    const { field } = await show(
      '<zq-input-date-time render-mode="native" converter="[[converter]]"></zq-input-date-time>',
      { value: '2024-05-14T10:00:00Z', converter },
    );
    field.show();
    // Ends the first opening, since a field whose picker is still open would not ask the phone
    // again.
    phone[0].fail('cancelled');
    converter(new IntlDateTimeConverter(IN_NEW_YORK));
    await Context.getPageContext().getBusyContext().whenReady();
    field.show();
    // 10:00 UTC in May is 12:00 in Berlin and 6:00 in New York.
    expect(phone.map(({ options }) => options.date.getHours())).toEqual([12, 6]);
  });

  it('is open until it answers, and may answer with nothing', async () => {
    const { value, field, input, phone } = await open();
    // The picker is open already, so the phone must not be asked a second time.
    field.show();
    expect(phone).toHaveLength(1);
    // An invalid date is an answer without a day. The value stays, and the focus returns to the
    // input without opening the calendar.
    phone[0].pick(new Date(Number.NaN));
    expect([value(), document.activeElement, findOpenPicker()]).toEqual(['2024-05-14', input, null]);
    field.show();
    phone[1].fail('cancelled by user');
    field.show();
    const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
    // A failure for another reason than cancelling is logged, and the field can be opened again
    // after it.
    phone[2].fail('no such day');
    expect(error).toHaveBeenCalledWith('Error: native date or time picker failed: no such day');
    field.show();
    // An answer that nobody waits for any more.
    phone[0].pick(new Date(2020, 1, 1));
    expect(value()).toBe('2024-05-14');
    // The picker that is open now still counts, although an outdated one has answered in between.
    phone[3].pick(new Date(2024, 4, 20));
    expect(value()).toBe('2024-05-20');
  });
});
