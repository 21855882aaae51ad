/*
 * Puts a zoom-in and a zoom-out button into a container and takes them out again. The buttons are
 * kept in one array in the order they were added, and setEnabled relies on that order to tell them
 * apart. Rendering starts with a removal, so it can be repeated.
 */
import { type ButtonCallback, type Container, IconButton, ToolkitUtils } from 'zqs/zqlumo-toolkit';
import { Translations } from 'zqs/zqtranslation';

export interface ZoomButtonProps {
  /** Pixels. */
  imageSize: number;
  /** The style classes of the icon. */
  class: string;
  posX: number;
  posY: number;
}

/** The buttons that zoom in and out. */
export class ZoomControls {
  readonly #buttons: IconButton[] = [];

  constructor(private readonly container: Container) {}

  render(
    zoomIn: ZoomButtonProps,
    zoomOut: ZoomButtonProps,
    onZoomIn: () => void,
    onZoomOut: () => void,
  ): void {
    this.remove();
    this.#add('zoomin', 'labelZoomIn', zoomIn, onZoomIn);
    this.#add('zoomout', 'labelZoomOut', zoomOut, onZoomOut);
  }

  /** Lets people see where it goes no further. */
  setEnabled(canZoomIn: boolean, canZoomOut: boolean): void {
    // Zoom in has to be added first, or the two states would be swapped. Before a render or after
    // a removal both are undefined and nothing happens.
    const [zoomIn, zoomOut] = this.#buttons;
    zoomIn?.setEnabled(canZoomIn);
    zoomOut?.setEnabled(canZoomOut);
  }

  remove(): void {
    // splice(0) empties the array as it hands out the buttons, so a second call finds none to
    // destroy.
    for (const button of this.#buttons.splice(0)) {
      button.removeFromParent();
      button.destroy();
    }
  }

  #add(id: string, label: string, props: ZoomButtonProps, callback: ButtonCallback): void {
    const context = this.container.getCtx();
    const icon = { style: ToolkitUtils.getIconStyle(context, props.class), size: props.imageSize };
    const button = new IconButton(context, 'outlined', icon, null, id, callback);
    button.setTooltip(Translations.getTranslatedString(`zq-lumoBaseComponent.${label}`));
    button.setTranslate(props.posX, props.posY);
    this.container.addChild(button);
    this.#buttons.push(button);
  }
}
