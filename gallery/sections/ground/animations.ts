/*
 * Offers one button per animation effect and plays the chosen one on a single stage element.
 */
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import { AnimationUtils } from 'zqs/zqanimation';

export const view = `
<h2>Effects</h2>
<p class="gallery-row">
  <zq-bind-for-each data="[[effects]]">
    <template data-zq-as="effect">
      <zq-button label="[[effect.data]]" on-zq-action="[[() => play(effect.data)]]"></zq-button>
    </template>
  </zq-bind-for-each>
</p>
<div id="stage" style="width: 12rem; padding: 3rem; background: var(--zq-color-accent-subtle)">Stage</div>`;

export default class Animations {
  /**
   * The constant assertion keeps the names as literal types. Widened to plain strings, they could
   * no longer index AnimationUtils in play with type checking.
   */
  readonly effects = ['fadeIn', 'slideIn', 'zoomIn', 'expand', 'flipIn', 'ripple'] as const;

  readonly play = (effect: Animations['effects'][number]) =>
    AnimationUtils[effect](document.getElementById('stage') as HTMLElement);
}
