/*
 * Shows number fields with and without limits, steps and a currency. All but the price and the
 * empty field share one observable, so a new count appears in each, and the line below prints the
 * stored numbers.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import 'zqs/zqinputnumber';
import 'zqs/zqinputtext';

export const view = `
<div class="states">
  <zq-input-number label-hint="Pieces" value="{{pieces}}" min="0" max="2000" step="10"></zq-input-number>
  <zq-input-number label-hint="Without steps" value="{{pieces}}" step="0"></zq-input-number>
  <zq-input-text label-hint="A text beside it" value="Press 4"></zq-input-text>
  <zq-input-number label-hint="Disabled" value="{{pieces}}" disabled></zq-input-number>
  <zq-input-number label-hint="Read only" value="{{pieces}}" readonly></zq-input-number>
  <zq-input-number label-hint="Empty and required" required></zq-input-number>
  <zq-input-number label-hint="Price of a piece" value="{{price}}" step="0.05" converter="[[euros]]"></zq-input-number>
  <zq-input-number label-edge="none" label-hint="Width" value="{{pieces}}"></zq-input-number>
</div>
<p>Pieces <zq-bind-text value="[[pieces]]"></zq-bind-text>, price <zq-bind-text value="[[price]]"></zq-bind-text></p>`;

export default class Numbers {
  /**
   * Null stands for an emptied field. The start value fits the first field's steps: 125 steps of
   * 10 from 0.
   */
  readonly pieces = ko.observable<number | null>(1250);
  readonly price = ko.observable<number | null>(0.35);
  /**
   * Adds the currency only to what is shown; the observable keeps the bare 0.35.
   */
  readonly euros = new IntlNumberConverter({ style: 'currency', currency: 'EUR' });
}
