import { ImageMarker, Stroke } from 'zqs/zqlumo-toolkit';

const HOVERED = new Stroke('#5c6872', 1, 2);
const SELECTED = new Stroke('#14212b', 1, 3);

/** A picture at a place. It has no outline to follow, so a border shows its state. */
export class LumoMapImageMarker extends ImageMarker {
  override setSelected(selected: boolean): void {
    super.setSelected(selected);
    this.#showState();
  }

  override showHoverEffect(): void {
    super.showHoverEffect();
    this.#showState();
  }

  override hideHoverEffect(): void {
    super.hideHoverEffect();
    this.#showState();
  }

  #showState(): void {
    const hovered = this.isHoverEffectShown() ? HOVERED : null;
    this.setStroke(this.isSelected() ? SELECTED : hovered);
  }
}
