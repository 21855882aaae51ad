/*
 * Binds one chosen colour to a spectrum and several palettes, so a choice in one shows in the
 * others. The spectrum also reports the colour that is passing by during a movement, and both are
 * printed.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import { Color } from 'zqs/zqcolor';
import 'zqs/zqcolorpalette';
import 'zqs/zqcolorspectrum';

export const view = `
<div class="states">
  <zq-color-spectrum label-hint="Machine colour" value="{{color}}" transient-value="{{moving}}"></zq-color-spectrum>
  <zq-color-spectrum label-hint="Disabled" value="{{color}}" disabled></zq-color-spectrum>
</div>
<p>Chosen <zq-bind-text value="[[color]]"></zq-bind-text>, now <zq-bind-text value="[[moving]]"></zq-bind-text></p>
<div class="states">
  <zq-color-palette label-hint="Marks" value="{{color}}" palette="{{palette}}"></zq-color-palette>
  <zq-color-palette label-hint="Small" value="{{color}}" palette="[[palette]]" swatch-size="sm"></zq-color-palette>
  <zq-color-palette label-hint="Tiny" value="{{color}}" palette="[[palette]]" swatch-size="xs"></zq-color-palette>
  <zq-color-palette label-hint="List" value="{{color}}" palette="[[palette]]" swatch-size="sm" layout="list">
  </zq-color-palette>
  <zq-color-palette label-hint="Disabled" value="{{color}}" palette="[[palette]]" disabled></zq-color-palette>
</div>`;

export default class Colors {
  /**
   * Has the same red, green and blue as the first palette entry, #1a73b4, but is only 80 percent
   * opaque.
   */
  readonly color = ko.observable(new Color('rgba(26, 115, 180, 0.8)'));
  /**
   * Undefined until the spectrum reports its first passing colour.
   */
  readonly moving = ko.observable<Color>();
  /**
   * The label is optional, as the last two entries show.
   */
  readonly palette = ko.observable([
    { color: new Color('#1a73b4'), label: 'Running' },
    { color: new Color('#c8590f'), label: 'Set-up' },
    { color: new Color('#b3261e'), label: 'Stopped' },
    { color: new Color('#00745a') },
    { color: new Color('transparent') },
  ]);
}
