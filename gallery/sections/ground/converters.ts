import ko from 'knockout';
import 'zqs/zqbindings';
import { IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import { IntlNumberConverter } from 'zqs/zqconverter-number';

export const view = `
<h2>What people read and type</h2>
<div class="states">
  <zq-bind-for-each data="[[fields]]">
    <template data-zq-as="field">
      <figure>
        <figcaption><zq-bind-text value="[[field.data.label]]"></zq-bind-text></figcaption>
        <input data-bind="value: field.data.text, attr: { 'aria-label': field.data.label }" />
        <p><zq-bind-text value="[[field.data.result]]"></zq-bind-text></p>
      </figure>
    </template>
  </zq-bind-for-each>
</div>`;

interface Converter {
  format(value: unknown): string;
  parse(text: string): unknown;
}

function makeField(label: string, converter: Converter, value: unknown) {
  const text = ko.observable(converter.format(value));
  const result = ko.pureComputed(() => {
    try {
      return `reads ${JSON.stringify(converter.parse(text()))}`;
    } catch (error) {
      return (error as Error).message;
    }
  });
  return { label, text, result };
}

export default class Converters {
  readonly fields = [
    makeField('A number', new IntlNumberConverter(), 1234.5),
    makeField('An amount', new IntlNumberConverter({ style: 'currency', currency: 'EUR' }), 1234.5),
    makeField('A share', new IntlNumberConverter({ style: 'percent' }), 0.25),
    makeField('A date', new IntlDateTimeConverter({ dateStyle: 'medium' }), '2026-05-04'),
  ];
}
