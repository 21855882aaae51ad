import {
  Agent,
  BackgroundMultilineText,
  BackgroundOutputText,
  type Container,
  CSSStyle,
  MultilineText,
  OutputText,
  type Rectangle,
  type StyleSource,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import type { PlainPoint } from '../layout/geometry';
import { CalcLabelMatrix, type LabelPlace } from './label-place';

type LabelText = OutputText | BackgroundOutputText | MultilineText;

function createText(owner: Container, text: string, style: CSSStyle): LabelText {
  const context = owner.getCtx();
  const hasGround = style.hasBackgroundStyles();
  // A break at the very start makes no second line.
  if (text.indexOf('\n') > 0) {
    return hasGround
      ? new BackgroundMultilineText(context, text, 0, 0, style, null, true)
      : new MultilineText(context, text, 0, 0, null, true);
  }
  return hasGround
    ? new BackgroundOutputText(context, text, 0, 0, style)
    : new OutputText(context, text, 0, 0);
}

function isHorizontal(alignment?: string | null): alignment is 'left' | 'center' | 'right' {
  return alignment === 'left' || alignment === 'center' || alignment === 'right';
}

function isVertical(alignment?: string | null): alignment is 'top' | 'middle' | 'bottom' {
  return alignment === 'top' || alignment === 'middle' || alignment === 'bottom';
}

/** The text of a node or a link. */
export class DiagramLabel {
  /** As long as nobody aligns it otherwise. */
  readonly #bounds: Rectangle;

  private constructor(
    readonly text: LabelText,
    private readonly halign: 'left' | 'right',
  ) {
    this.#bounds = text.getDimensions();
  }

  /**
   * Draws a text into a node or a link. Without one, or with no room for any of it, there is no label.
   * @param style its maximum width or its width is that of the room
   */
  static create(owner: Container, text?: string | null, style?: StyleSource): DiagramLabel | null {
    if (!text) return null;
    const textStyle = new CSSStyle(style);
    const display = createText(owner, text, textStyle);
    display.setCSSStyle(textStyle);
    const halign = Agent.isRightToLeft(owner.getCtx()) ? 'right' : 'left';
    display.setHorizAlignment(halign);
    display.setVertAlignment('top');
    const limit = textStyle.getMaxWidth() ?? textStyle.getWidth();
    if (limit === null) owner.addChild(display);
    else {
      const width = CSSStyle.toNumber(limit);
      if (!(width > 0 && TextUtils.fitText(display, width, Number.POSITIVE_INFINITY, owner))) return null;
    }
    return new DiagramLabel(display, halign);
  }

  /** In its own coordinates, before any layout aligns it. */
  getBounds(): Rectangle {
    return this.#bounds;
  }

  /** @param valign for "baseline", the first line stands on its y */
  setLabelAlignments(halign?: string | null, valign?: string | null): void {
    if (isHorizontal(halign)) this.text.setHorizAlignment(halign);
    if (valign === 'baseline')
      this.text.setVertAlignment(this.text instanceof MultilineText ? 'top' : 'auto');
    else if (isVertical(valign)) this.text.setVertAlignment(valign);
  }

  /** @param origin of the node or link that the label is in, in the coordinates of the place */
  place({ position, ...place }: LabelPlace, origin: PlainPoint): void {
    this.setLabelAlignments(place.halign ?? this.halign, place.valign ?? 'top');
    const inside = position && { x: position.x - origin.x, y: position.y - origin.y };
    this.text.setMatrix(CalcLabelMatrix({ ...place, position: inside }));
  }
}
