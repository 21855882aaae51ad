/*
 * Shows sliders and range sliders in many states, from markup in a string bound to a small class.
 * Six sliders share speed and three range sliders share range, so a change made through one shows
 * in the others and in the text below.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqslider';

export const view = `
<div class="states">
  <zq-slider label-hint="Speed" value="{{speed}}" transient-value="{{moving}}" step="5"></zq-slider>
  <zq-slider label-hint="From the greatest" type="fromMax" value="{{speed}}"></zq-slider>
  <zq-slider label-hint="Without a filled part" type="single" value="{{speed}}"></zq-slider>
  <zq-slider label-hint="Disabled" value="{{speed}}" disabled></zq-slider>
  <zq-slider label-hint="Read only" value="{{speed}}" readonly></zq-slider>
  <zq-slider label-hint="Beyond its bounds" value="120" help.instruction="It may be moved back"></zq-slider>
  <zq-range-slider label-hint="Temperature" value="{{range}}" min="-20" max="60"></zq-range-slider>
  <zq-range-slider label-hint="Open at its ends" min="-20" max="60"></zq-range-slider>
  <zq-range-slider label-hint="Disabled" value="{{range}}" min="-20" max="60" disabled></zq-range-slider>
  <zq-slider label-hint="Upright" orientation="vertical" value="{{speed}}"></zq-slider>
  <zq-range-slider label-hint="Upright" orientation="vertical" value="{{range}}" min="-20" max="60"></zq-range-slider>
</div>
<p>Speed <zq-bind-text value="[[speed]]"></zq-bind-text>, now <zq-bind-text value="[[moving]]"></zq-bind-text>;
  temperature <zq-bind-text value="[[range().start + ' to ' + range().end]]"></zq-bind-text></p>`;

export default class Sliders {
  readonly speed = ko.observable(35);
  /**
   * Takes the transient value of the first slider alone, and starts equal to speed.
   */
  readonly moving = ko.observable(35);
  /**
   * The text reads start and end without a check, so this must hold an object, never null. Both
   * numbers lie within the bounds -20 and 60.
   */
  readonly range = ko.observable({ start: 10, end: 35 });
}
