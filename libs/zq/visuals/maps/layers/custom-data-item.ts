import { ItemContent, type ItemRenderer } from 'zqs/zqlumo-itemcontent';
import { Container, type Context, Rect, type Rectangle, Stroke } from 'zqs/zqlumo-toolkit';
import type { MapStyleDefaults, MarkerContext } from '../map-options';

/** In pixels, between the content and the ring around it. */
const GAP = 3;

/** What an application draws in place of a marker. It has its top left corner at the origin. */
export class LumoCustomDataItem extends Container {
  readonly #content = new ItemContent<MarkerContext>(this.context);
  #ring: Rect | null = null;
  #isSelected = false;
  #isHovered = false;
  #bounds: Rectangle | null = null;

  constructor(
    context: Context,
    private readonly styles: MapStyleDefaults['dataAreaDefaults'],
  ) {
    super(context);
    this.addChild(this.#content);
  }

  /** @param context a new one for each state */
  show(render: ItemRenderer<MarkerContext>, context: MarkerContext): void {
    this.#content.show(render, context);
  }

  /**
   * Goes on with the content of the same item in an older drawing. Both must stand in the page.
   * @param isSame whether there is nothing new to show, which could have another size
   */
  takeOver(previous: LumoCustomDataItem, isSame: boolean): void {
    this.#content.takeOver(previous.#content);
    if (isSame) this.#bounds = previous.#bounds;
  }

  /** Measured once, so that content that grows when it is selected stays where it is. Nothing while there is none. */
  getContentBounds(): Rectangle | null {
    if (!this.#bounds) {
      const bounds = this.#content.getDimensions();
      if (bounds.w > 0 && bounds.h > 0) this.#bounds = bounds;
    }
    return this.#bounds;
  }

  isSelected(): boolean {
    return this.#isSelected;
  }

  setSelected(isSelected: boolean): void {
    this.#isSelected = isSelected;
    this.#drawRing();
  }

  showHoverEffect(): void {
    this.#isHovered = true;
    this.#drawRing();
  }

  hideHoverEffect(): void {
    this.#isHovered = false;
    this.#drawRing();
  }

  #drawRing(): void {
    this.#ring?.removeFromParent();
    this.#ring?.destroy();
    this.#ring = null;
    const bounds = this.getContentBounds();
    if (!bounds || !(this.#isSelected || this.#isHovered)) return;
    const { hoverColor = '', selectedOuterColor = '' } = this.styles;
    const { x, y, w, h } = bounds;
    this.#ring = new Rect(this.context, x - GAP, y - GAP, w + 2 * GAP, h + 2 * GAP);
    this.#ring.setCornerRadius(GAP);
    this.#ring.setStroke(new Stroke(this.#isSelected ? selectedOuterColor : hoverColor, 1, 2));
    this.#ring.setMouseEnabled(false);
    this.addChild(this.#ring);
  }
}
