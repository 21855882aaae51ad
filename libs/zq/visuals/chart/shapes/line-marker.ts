import { type Context, type Fill, SimpleMarker } from 'zqs/zqlumo-toolkit';

/** The marker of a point on a line that shows none by itself. It can be pointed at, and appears when it is used. */
export class LumoChartLineMarker extends SimpleMarker {
  /**
   * @param shownFill how it is filled while it is hovered or selected
   * @param isFillShared whether its group gives it a transparent fill for the rest of the time
   */
  constructor(
    context: Context,
    shape: string,
    cx: number,
    cy: number,
    size: number,
    private readonly shownFill: Fill,
    private readonly isFillShared = false,
  ) {
    super(context, shape, cx, cy, size, size);
    this.#showFill(false);
  }

  override showHoverEffect(): void {
    this.#showFill(true);
    super.showHoverEffect();
  }

  override hideHoverEffect(): void {
    super.hideHoverEffect();
    this.#showFill(this.isSelected());
  }

  override setSelected(selected: boolean): void {
    this.#showFill(selected || this.isHoverEffectShown());
    super.setSelected(selected);
  }

  #showFill(isShown: boolean): void {
    this.setFill(isShown ? this.shownFill : null);
    // Unlike no fill, it takes the pointer. The group of the markers may say it for all of them.
    if (!isShown) this.SetSvgProperty('fill', this.isFillShared ? null : 'transparent');
  }
}
