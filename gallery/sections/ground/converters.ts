/*
 * Pairs text fields with converters, so that what is read differs from what is stored. Each entry
 * carries its own converter and observable; the field writes the parsed value back, and the line
 * below prints it as JSON.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import { IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import 'zqs/zqinputtext';

export const view = `
<h2>What people read and type</h2>
<div class="states">
  <zq-bind-for-each data="[[fields]]">
    <template data-zq-as="field">
      <div>
        <zq-input-text label-hint="[[field.data.label]]" converter="[[field.data.converter]]"
          value="{{field.data.value}}"></zq-input-text>
        <p>The value is <zq-bind-text value="[[JSON.stringify(field.data.value())]]"></zq-bind-text></p>
      </div>
    </template>
  </zq-bind-for-each>
</div>`;

export default class Converters {
  /**
   * JSON tells the stored types apart: the first prints 1234.5 as a number, the date prints
   * "2026-05-04" in quotes. The share is stored as a fraction, so 0.25 reads as 25 percent.
   */
  readonly fields = [
    { label: 'A number', converter: new IntlNumberConverter(), value: ko.observable(1234.5) },
    {
      label: 'An amount',
      converter: new IntlNumberConverter({ style: 'currency', currency: 'EUR' }),
      value: ko.observable(1234.5),
    },
    {
      label: 'A share',
      converter: new IntlNumberConverter({ style: 'percent' }),
      value: ko.observable(0.25),
    },
    {
      label: 'A date',
      converter: new IntlDateTimeConverter({ dateStyle: 'medium' }),
      value: ko.observable('2026-05-04'),
    },
  ];
}
