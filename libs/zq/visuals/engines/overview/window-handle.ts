import { Container, type Context, Line, OutputText, Rect, ToolkitUtils } from 'zqs/zqlumo-toolkit';

export type Side = 'left' | 'right' | 'top' | 'bottom';

export interface HandleLook {
  /** Pixels from the window's edge inwards. */
  size: number;
  fillColor: string;
  textureColor: string;
  /** The style classes of an icon, which takes the place of the texture. */
  iconClass: string | null;
  iconSize: number;
}

const IDS: Record<Side, string> = { left: 'lh', right: 'rh', top: 'th', bottom: 'bh' };
/** Pixels along the edge. */
const LENGTH = 36;
/** Pixels between the lines of the texture. */
const TEXTURE_GAP = 4;
/** Half the length of the lines. */
const TEXTURE_REACH = 10;

/** Lies on one side of the window and resizes it. */
export class WindowHandle extends Container {
  readonly #isVertical: boolean;
  readonly #isAtEnd: boolean;
  /** Takes the pointer all along the edge. */
  readonly #background: Rect;
  /** What people see of the handle, and the mark on it. */
  readonly #grip: Rect;
  readonly #mark: Container;
  #reach = 0;

  constructor(
    context: Context,
    side: Side,
    private readonly look: HandleLook,
  ) {
    super(context);
    this.#isVertical = side === 'top' || side === 'bottom';
    this.#isAtEnd = side === 'right' || side === 'bottom';
    this.#background = new Rect(context, 0, 0, 0, 0, `${IDS[side]}b`);
    this.#background.setInvisibleFill();
    this.#grip = new Rect(context, 0, 0, look.iconSize, look.iconSize, IDS[side]);
    this.#grip.setSolidFill(look.fillColor);
    this.#mark = look.iconClass ? this.#createIcon(look.iconClass) : this.#createTexture();
    this.#mark.setMouseEnabled(false);
    this.#grip.addChild(this.#mark);
    this.addChild(this.#background);
    this.addChild(this.#grip);
    this.setCursor(this.#isVertical ? 'ns-resize' : 'ew-resize');
  }

  getBackground(): Rect {
    return this.#background;
  }

  /** Puts the handle on its side of a window, in which some room is left between two of them. */
  place(width: number, height: number): void {
    const [depth, length] = this.#isVertical ? [height, width] : [width, height];
    const size = Math.min(this.look.size, depth / 3);
    const start = this.#isAtEnd ? depth - size : 0;
    this.setTranslate(this.#isVertical ? 0 : start, this.#isVertical ? start : 0);
    const [w, h] = this.#isVertical ? [length, size] : [size, length];
    const reach = this.#reach;
    this.#background.setX(-reach).setY(-reach);
    this.#background.setWidth(w + 2 * reach).setHeight(h + 2 * reach);
    this.#placeGrip(depth, length, size);
  }

  /** Whether the handle takes a point of the window, also where something else is drawn over it. */
  isAt(x: number, y: number): boolean {
    const [left, top] = [this.getTranslateX(), this.getTranslateY()];
    const [width, height] = [this.#background.getWidth(), this.#background.getHeight()];
    return x >= left && x <= left + width && y >= top && y <= top + height;
  }

  /** Lets the handle keep the pointer while it is dragged. @param reach pixels around it, from the next placing on */
  setReach(reach: number): void {
    this.#reach = reach;
  }

  /** In the middle of the edge, unless the window is too narrow for two of them. */
  #placeGrip(depth: number, edge: number, size: number): void {
    const { iconSize } = this.look;
    const length = Math.min(LENGTH, edge);
    this.#grip.setVisible(depth >= 2 * iconSize);
    const [along, across] = [(edge - length) / 2, this.#isAtEnd ? size - iconSize : 0];
    this.#grip.setTranslate(this.#isVertical ? along : across, this.#isVertical ? across : along);
    if (this.#isVertical) this.#grip.setWidth(length);
    else this.#grip.setHeight(length);
    this.#mark.setTranslate(this.#isVertical ? length / 2 : 0, this.#isVertical ? 0 : length / 2);
  }

  // Marks have their middle at the middle of the edge.

  #createIcon(classNames: string): Container {
    const { iconSize: size } = this.look;
    const style = ToolkitUtils.getIconStyle(this.context, classNames);
    const pos = this.#isVertical ? { x: 0, y: size / 2 } : { x: size / 2, y: 0 };
    const grippy = new Container(this.context, 'g', this.#isVertical ? 'vgrpy' : 'hgrpy');
    grippy.addChild(OutputText.createIcon(this.context, { style, size, pos }));
    return grippy;
  }

  #createTexture(): Container {
    const texture = new Container(this.context);
    const middle = this.look.iconSize / 2;
    for (const place of [middle - TEXTURE_GAP / 2, middle + TEXTURE_GAP / 2]) {
      const [x1, y1, x2, y2] = this.#isVertical
        ? [-TEXTURE_REACH, place, TEXTURE_REACH, place]
        : [place, -TEXTURE_REACH, place, TEXTURE_REACH];
      const line = new Line(this.context, x1, y1, x2, y2);
      line.setSolidStroke(this.look.textureColor, 1, 2);
      texture.addChild(line);
    }
    return texture;
  }
}
