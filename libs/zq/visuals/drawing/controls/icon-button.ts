/*
 * Builds an icon button from three layers: a ground that the theme can style, the background shape
 * and the icon on top. Changes of state swap no drawings; they only rewrite the class names of the
 * whole button.
 */
import { roundedRectangle } from '../geometry/rounded-rectangle';
import { RingKeeper } from '../input/ring-keeper';
import { Agent } from '../page/agent';
import type { LumoContext } from '../scene/rendering-context';
import { Path } from '../shapes/path';
import type { Shape } from '../shapes/shape';
import type { IconOptions } from '../text/icon';
import { OutputText } from '../text/output-text';
import { type ButtonCallback, ControlButton } from './control-button';

/** Pixels between the icon and the edge of the ground behind it. */
const MARGIN = 4;

function createBackground(context: LumoContext, iconSize: number): Shape {
  // An icon of size 24 gets a square of 32 that runs from -4 to 28 on both axes, so the icon keeps
  // its origin at 0.
  const size = iconSize + 2 * MARGIN;
  const commands = roundedRectangle(-MARGIN, -MARGIN, size, size, MARGIN, MARGIN, MARGIN, MARGIN);
  const background = new Path(context, commands);
  background.setInvisibleFill();
  background.setPixelHinting(Agent.getDevicePixelRatio() > 1);
  return background;
}

/** A button with an icon. The theme draws its states. */
export class IconButton extends ControlButton {
  readonly #background: Shape;
  readonly #ring = new RingKeeper();

  /**
   * @param chroming how much the button stands out: "borderless" or "outlined"
   * @param background Default: a rounded square around the icon.
   */
  constructor(
    context: LumoContext,
    private readonly chroming: string,
    icon: IconOptions,
    background?: Shape | null,
    id?: unknown,
    callback?: ButtonCallback | null,
    callbackObj?: unknown,
  ) {
    super(context, id, callback, callbackObj);
    this.#background = background ?? createBackground(context, icon.size);
    // The copy carries the theme's class, while the original above it keeps its own look and gives
    // the focus ring its dimensions.
    const ground = this.#background.copyShape();
    ground.setClassName('zq-lumo-button-background');
    this.addChild(ground);
    this.addChild(this.#background);
    const glyph = OutputText.createIcon(context, icon);
    // The pointer passes through the icon to the shapes behind it.
    glyph.setMouseEnabled(false);
    this.addChild(glyph);
    this.setEnabled(true);
  }

  showKeyboardFocusEffect(): void {
    this.#ring.show(this, this.#background.getDimensions());
  }

  hideKeyboardFocusEffect(): void {
    this.#ring.hide();
  }

  protected override showState(): void {
    this._updateClasses();
  }

  _updateClasses(): void {
    const toggleClass = this.isToggled() ? 'zq-selected' : 'zq-unselected';
    // The conditions that fail leave false, which the filter drops. An enabled, outlined toggle
    // button that is selected and hovered gets "zq-lumo-button-outlined zq-selected zq-hover".
    const classes = [
      `zq-lumo-button-${this.chroming}`,
      this.isToggleEnabled() && toggleClass,
      !this.isEnabled() && 'zq-disabled',
      this.isOver && 'zq-hover',
      this.isDown && 'zq-active',
    ];
    this.setClassName(classes.filter(Boolean).join(' '));
  }
}
