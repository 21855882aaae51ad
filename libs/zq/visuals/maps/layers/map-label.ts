import {
  type Container,
  type Context,
  type CSSStyle,
  Line,
  type Matrix,
  OutputText,
  Point,
  type Rectangle,
  Stroke,
  TextUtils,
} from 'zqs/zqlumo-toolkit';

/** The name of an area, which stands on it as long as there is room. */
export class LumoMapLabel extends OutputText {
  constructor(context: Context, text: string, style: CSSStyle) {
    super(context, text);
    this.setCSSStyle(style);
    this.alignCenter();
    this.alignMiddle();
    this.setMouseEnabled(false);
  }
}

/** In pixels, between a label and the line that leads from it. */
const LEADER_GAP = 3;
/** In pixels. No line of text is lower, so that most labels needn't be measured. */
const LOWEST_LINE = 9;

/** On an area, whose colour labels stand out from, and beside it. */
interface LabelStyles {
  inside: CSSStyle;
  outside: CSSStyle;
}

/** What is shown now. */
interface Choice {
  text: string;
  box: Rectangle;
}

/** What is known of a label, which is drawn only while it is shown: a map may have thousands. */
export class LabelPlace {
  #label: LumoMapLabel | null = null;
  /** Leads from a label beside its area to the area. */
  #leader: Line | null = null;
  #sizes?: { widths: readonly number[]; height: number };

  /**
   * @param texts of which the first is shown that there is room for
   * @param boxes where the label may stand, in coordinates of the map: on the area first
   * @param isAlwaysShown also where it is larger than its boxes
   */
  constructor(
    private readonly container: Container,
    private readonly texts: readonly string[],
    private readonly styles: LabelStyles,
    private readonly boxes: readonly Rectangle[],
    private readonly isAlwaysShown = false,
  ) {}

  getText(): string {
    return this.texts[0];
  }

  /** @param style for another colour of the area */
  recolor(style: CSSStyle): void {
    if (style.getStyle('color') !== this.styles.inside.getStyle('color') && !this.#leader) {
      this.#label?.setCSSStyle(style);
    }
    this.styles.inside = style;
  }

  /** @param matrix of the map, whose translation the container has already */
  update(matrix: Matrix): void {
    const zoom = matrix.getA();
    const choice = this.#choose(zoom);
    const isInside = choice?.box === this.boxes[0];
    // A label that crosses the border of its area has another colour.
    if (!choice || isInside === (this.#leader !== null)) this.reset();
    if (!choice) return;
    this.#label ??= this.#draw(choice.text, isInside ? this.styles.inside : this.styles.outside);
    if (this.#label.getTextString() !== choice.text) this.#label.setTextString(choice.text);
    const { x, y } = choice.box.getCenter();
    this.#label.setTranslate(x * zoom, y * zoom);
    if (!isInside) this.#drawLeader(new Point(x * zoom, y * zoom), zoom);
  }

  /** Takes the label out of the drawing. */
  reset(): void {
    for (const part of [this.#label, this.#leader]) {
      part?.removeFromParent();
      part?.destroy();
    }
    this.#label = null;
    this.#leader = null;
  }

  #draw(text: string, style: CSSStyle): LumoMapLabel {
    const label = new LumoMapLabel(this.container.getCtx(), text, style);
    this.container.addChild(label);
    return label;
  }

  /** From the side of the label that faces the area. */
  #drawLeader({ x, y }: Point, zoom: number): void {
    const area = this.boxes[0].getCenter();
    const [areaX, areaY] = [area.x * zoom, area.y * zoom];
    const width = this.#label?.getDimensions().w ?? 0;
    const start = x + (Math.sign(areaX - x) * width) / 2 + Math.sign(areaX - x) * LEADER_GAP;
    if (!this.#leader) {
      this.#leader = new Line(this.container.getCtx(), 0, 0, 0, 0);
      this.#leader.setStroke(new Stroke(this.styles.outside.getStyle('color') ?? 'currentColor', 0.6, 1));
      this.#leader.setMouseEnabled(false);
      this.container.addChild(this.#leader);
    }
    this.#leader.setX1(start).setY1(y).setX2(areaX).setY2(areaY);
  }

  #choose(zoom: number): Choice | null {
    const fitting = this.boxes.find(({ h }) => h * zoom >= LOWEST_LINE);
    if (!fitting && !this.isAlwaysShown) return null;
    const context = this.container.getCtx();
    const { inside } = this.styles;
    this.#sizes ??= {
      widths: this.texts.map((text) => TextUtils.getTextStringWidth(context, text, inside)),
      height: TextUtils.getTextStringHeight(context, inside),
    };
    const { widths, height } = this.#sizes;
    for (const box of this.boxes) {
      const index = widths.findIndex((width) => width <= box.w * zoom && height <= box.h * zoom);
      if (index >= 0) return { text: this.texts[index], box };
    }
    return this.isAlwaysShown ? { text: this.texts[this.texts.length - 1], box: this.boxes[0] } : null;
  }
}
