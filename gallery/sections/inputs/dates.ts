/*
 * Shows fields for dates, times and both together, in the page, in a dialog and with the native
 * picker. Values are kept as ISO strings, and converters decide only how they are read and typed.
 * Several fields share an observable, so a date picked in one appears in the others, also between
 * the dialog and the page. The printed lines show the stored strings beside the formatted ones.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import { IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import 'zqs/zqbutton';
import 'zqs/zqdatetimepicker';
import 'zqs/zqdialog';
import 'zqs/zqformlayout';
import 'zqs/zqinputtext';
import { showPhonePicker } from '../../phone-picker';

/**
 * The last section creates its fields with a data-bind attribute on plain div elements instead of
 * custom tags, bound to the same observables.
 */
export const view = `
<h2>Dates</h2>
<div class="states">
  <zq-input-date label-hint="Due, but on no Sunday" value="{{due}}" min="[[tomorrow]]" day-formatter="[[closeSundays]]"></zq-input-date>
  <zq-input-date label-hint="Birthday" value="{{birthday}}" converter="[[twoDigits]]" max="[[tomorrow]]"></zq-input-date>
  <zq-input-date label-hint="Two months" value="{{inspection}}" date-picker="[[twoMonths]]"></zq-input-date>
  <zq-input-date label-hint="Only picked" value="{{inspection}}" keyboard-edit="disabled"></zq-input-date>
  <zq-input-date label-hint="Opened by its icon" value="{{inspection}}" date-picker.show-on="image"></zq-input-date>
  <zq-input-date label-hint="Required" required></zq-input-date>
  <zq-input-date label-hint="Disabled" value="{{inspection}}" disabled></zq-input-date>
  <zq-input-date label-hint="Read only" value="{{inspection}}" readonly></zq-input-date>
</div>
<p>Due <zq-bind-text value="[[due]]"></zq-bind-text>, birthday <zq-bind-text value="[[birthday]]"></zq-bind-text>,
  inspection <zq-bind-text value="[[inspection]]"></zq-bind-text></p>

<h2>Times</h2>
<div class="states">
  <zq-input-time label-hint="Break" value="{{pause}}"></zq-input-time>
  <zq-input-time label-hint="Quarter hours, 6:00 to 17:30" value="{{start}}" min="T06:00:00" max="T17:30:00"
    time-picker.time-increment="00:15:00:000"></zq-input-time>
  <zq-input-time label-hint="Disabled" value="{{pause}}" disabled></zq-input-time>
  <zq-input-time label-hint="Read only" value="{{pause}}" readonly></zq-input-time>
</div>
<p>Break <zq-bind-text value="[[pause]]"></zq-bind-text>, start <zq-bind-text value="[[start]]"></zq-bind-text></p>

<h2>Dates with times</h2>
<div class="states">
  <zq-input-date-time label-hint="Shift in New York" value="{{shift}}" converter="[[inNewYork]]"></zq-input-date-time>
  <zq-input-date-time label-hint="The same here" value="{{shift}}" converter="[[here]]"></zq-input-date-time>
  <zq-input-date-time label-hint="Next maintenance" value="{{maintenance}}" min="[[now]]"></zq-input-date-time>
  <zq-input-date-time label-hint="Disabled" value="{{shift}}" disabled></zq-input-date-time>
  <zq-input-date-time label-hint="Read only" value="{{shift}}" readonly></zq-input-date-time>
</div>
<p>Shift <zq-bind-text value="[[shift]]"></zq-bind-text>, maintenance <zq-bind-text value="[[maintenance]]"></zq-bind-text></p>

<h2>The phone’s own picker</h2>
<div class="states">
  <zq-input-date render-mode="native" label-hint="Inspection" value="{{inspection}}"></zq-input-date>
  <zq-input-time render-mode="native" label-hint="Break" value="{{pause}}"></zq-input-time>
  <zq-input-date-time render-mode="native" label-hint="Shift in New York" value="{{shift}}" converter="[[inNewYork]]"></zq-input-date-time>
</div>

<h2>In a dialog</h2>
<zq-button label="Plan a repair" on-zq-action="[[openDialog]]"></zq-button>
<zq-dialog id="repair" dialog-title="Plan a repair">
  <div slot="body">
    <zq-form-layout max-columns="1">
      <zq-input-text label-hint="Machine"></zq-input-text>
      <zq-input-date label-hint="Day" value="{{due}}" min="[[tomorrow]]"></zq-input-date>
      <zq-input-time label-hint="From" value="{{start}}"></zq-input-time>
      <zq-input-date-time label-hint="Done by" value="{{maintenance}}"></zq-input-date-time>
    </zq-form-layout>
  </div>
</zq-dialog>

<h2>In the page</h2>
<div class="states">
  <div aria-label="Inspection" data-bind="zqComponent: { component: 'zqInputDate', value: inspection }"></div>
  <div><div aria-label="Shift" data-bind="zqComponent: { component: 'zqInputDateTime', value: shift, converter: here }"></div></div>
</div>`;

/**
 * Milliseconds in a day: 24 × 60 × 60 × 1000.
 */
const DAY = 86_400_000;

export default class Dates {
  /**
   * Null stands for an empty field, here and in the observables below. The fields in the page and
   * in the dialog share it, along with the lower limit.
   */
  readonly due = ko.observable<string | null>(null);
  readonly birthday = ko.observable<string | null>('1945-03-12');
  readonly inspection = ko.observable<string | null>('2024-05-14');
  /**
   * A time alone starts with T and belongs to no day.
   */
  readonly pause = ko.observable<string | null>('T10:07:00');
  /**
   * Starts empty. The field in the page accepts 6:00 to 17:30 and offers steps of 15 minutes; the
   * one in the dialog shares the value but sets no limits.
   */
  readonly start = ko.observable<string | null>(null);
  /**
   * The Z marks a moment in UTC, so each converter can show it in its own zone.
   */
  readonly shift = ko.observable<string | null>('2024-01-10T23:30:00Z');
  readonly maintenance = ko.observable<string | null>(null);
  /**
   * Taken once at construction, so the lower limit for the maintenance doesn't move while the page
   * is open.
   */
  readonly now = new Date().toISOString();
  /**
   * The first ten characters of an ISO string are the date, counted in UTC. At 2026-05-04T10:00Z,
   * a day more gives 2026-05-05T10:00:00.000Z, and the slice leaves 2026-05-05.
   */
  readonly tomorrow = new Date(Date.now() + DAY).toISOString().slice(0, 10);
  readonly twoMonths = { numberOfMonths: 2, weekDisplay: 'number' };
  /**
   * Shortens only what is shown: the birthday ends or begins with 45, depending on the locale,
   * while the stored year remains 1945.
   */
  readonly twoDigits = new IntlDateTimeConverter({ day: '2-digit', month: '2-digit', year: '2-digit' });
  /** Without a zone of its own, what is picked would be a time on any clock, and no moment. */
  readonly here = new IntlDateTimeConverter({
    dateStyle: 'medium',
    timeStyle: 'short',
    isoStrFormat: 'zulu',
  });
  /**
   * New York is five hours behind UTC in January, so the shift stored as 23:30Z reads as 18:30 on
   * the same day.
   */
  readonly inNewYork = new IntlDateTimeConverter({
    dateStyle: 'medium',
    timeStyle: 'short',
    timeZone: 'America/New_York',
  });

  constructor() {
    // Sets a global that outlasts this instance and replaces a datePicker already there. Another
    // instance simply sets it again.
    Object.assign(window, { datePicker: { show: showPhonePicker } });
  }

  openDialog() {
    // The dialog must already be in the document, as the cast doesn't check for null.
    (document.getElementById('repair') as HTMLElementTagNameMap['zq-dialog']).open();
  }

  /**
   * Called for single days of the calendar. It doesn't use its instance, so it can be handed over
   * as a bare function.
   */
  closeSundays({ fullYear, month, date }: { fullYear: number; month: number; date: number }) {
    // The month arrives counted from 1, while Date counts from 0. For 3 May 2026 the call is new
    // Date(2026, 4, 3), whose getDay is 0, a Sunday, so the day is disabled.
    return { disabled: new Date(fullYear, month - 1, date).getDay() === 0 };
  }
}
