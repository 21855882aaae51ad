/*
 * Draws samples of text layout together with thin guides and outlined boxes that make the
 * measurements visible. Each sheet places texts at known points or within a known room, then asks
 * the text for its dimensions and outlines them. Where a text must fit a room, the toolkit's
 * fitting function receives the stage, and the box is drawn only if it reports success. The class
 * pairs the sheets with titles for the view of the shared drawing module.
 */
import {
  BackgroundMultilineText,
  BackgroundOutputText,
  type Container,
  type Context,
  CSSStyle,
  type HorizontalAlignment,
  Line,
  MultilineText,
  OutputText,
  Rect,
  Stroke,
  TextUtils,
  ToolkitUtils,
  type VerticalAlignment,
} from 'zqs/zqlumo-toolkit';
import type { Draw } from '../../drawing';
import '../../icons.css';

const GUIDE = new Stroke('#c8590f', 0.6, 1);
const LONG_TEXT = 'The press brake stands still because the light curtain was interrupted';

/**
 * Takes the context from the container, so a caller needs to pass only the place to draw into.
 */
function drawLine(container: Container, x1: number, y1: number, x2: number, y2: number): void {
  const line = new Line(container.getCtx(), x1, y1, x2, y2);
  line.setStroke(GUIDE);
  line.setPixelHinting(true);
  container.addChild(line);
}

/** Outlines the box that a text says it has. */
function drawBox(context: Context, text: OutputText | MultilineText | BackgroundOutputText): void {
  // Measured against the stage and added to the stage, so box and text share one coordinate
  // system. Call it after position, alignment and style are set, as the box does not follow later
  // changes.
  const { x, y, w, h } = text.getDimensions(context.getStage());
  const box = new Rect(context, x, y, w, h);
  box.setSolidStroke('#0a6aa1', 0.4, 1);
  context.getStage().addChild(box);
}

const drawAlignments: Draw = (context, width) => {
  const stage = context.getStage();
  const rows: VerticalAlignment[] = ['top', 'middle', 'central', 'bottom', 'auto'];
  const columns: HorizontalAlignment[] = ['left', 'center', 'right'];
  // Guides run through the anchor points of the texts: 50, 150 and 250 for a width of 300. The
  // text loop below repeats the formula, so both must change together.
  columns.forEach((_, i) => {
    drawLine(stage, ((i + 0.5) * width) / 3, 0, ((i + 0.5) * width) / 3, 240);
  });
  rows.forEach((vertical, row) => {
    // Rows lie 46 pixels apart from 24 to 208, which the vertical guides of 240 pixels cover.
    const y = 24 + row * 46;
    drawLine(stage, 0, y, width, y);
    columns.forEach((horizontal, column) => {
      const text = new OutputText(context, `Åg ${vertical}`, ((column + 0.5) * width) / 3, y);
      text.setVertAlignment(vertical);
      text.setHorizAlignment(horizontal);
      stage.addChild(text);
      drawBox(context, text);
    });
  });
};

const drawFitted: Draw = (context, width) => {
  const stage = context.getStage();
  // Each share is taken from the width less 20 pixels: at width 320 the rooms are 300, 180, 90 and
  // 36 pixels. The vertical guide marks the end of the room even when nothing fits.
  [1, 0.6, 0.3, 0.12].forEach((part, i) => {
    const text = new OutputText(context, 'Hall 3, line 12: press brake', 10, 10 + i * 28);
    const room = (width - 20) * part;
    if (TextUtils.fitText(text, room, 30, stage)) drawBox(context, text);
    drawLine(stage, 10 + room, 8 + i * 28, 10 + room, 30 + i * 28);
  });
  // The size is computed for the same words and the same bold style that are drawn below; a
  // different text or weight would no longer match these bounds.
  const bounds = { w: width - 20, h: 70 };
  const style = new CSSStyle('font-weight: bold; color: #00745a');
  style.setFontSize('font-size', TextUtils.getOptimalFontSize(context, '1,284 pieces', style, bounds));
  const large = new OutputText(context, '1,284 pieces', 10, 130);
  large.setCSSStyle(style);
  stage.addChild(large);
  drawBox(context, large);
};

const drawLines: Draw = (context, width) => {
  const stage = context.getStage();
  const third = width / 3;
  const aligned: VerticalAlignment[] = ['top', 'middle', 'bottom'];
  drawLine(stage, 0, 80, width, 80);
  // All three texts hang on the guide at y 80 and differ in which part of them touches it. With
  // width 300 each has a third of 100 pixels and may use 88, leaving 6 on either side.
  aligned.forEach((alignment, i) => {
    const text = new MultilineText(context, LONG_TEXT, (i + 0.5) * third, 80);
    text.alignCenter();
    text.setVertAlignment(alignment);
    text.setMaxLines(4);
    if (TextUtils.fitText(text, third - 12, 90, stage)) drawBox(context, text);
  });
  const kept = new MultilineText(context, 'One line\n\nand another, which is long', 10, 180, null, true);
  if (TextUtils.fitText(kept, third, 60, stage)) drawBox(context, kept);
};

const drawGrounds: Draw = (context, width) => {
  const stage = context.getStage();
  const styles = [
    'background-color: #0a506b',
    'background-color: #fdf0d5; border-color: #6a4000; border-width: 1px; border-radius: 6px',
    'border-color: #901c15; border-width: 2px; color: #901c15',
  ];
  // The lines start 32 pixels apart, at y 12, 44 and 76, which leaves the block of text below its
  // own space.
  styles.forEach((style, i) => {
    const text = new BackgroundOutputText(
      context,
      `Line ${i + 1} runs`,
      12,
      12 + i * 32,
      new CSSStyle(style),
    );
    stage.addChild(text);
  });
  // Centred on the middle of the sheet and fitted into its width less 24, so 12 pixels stay free
  // on each side.
  const block = new BackgroundMultilineText(context, LONG_TEXT, width / 2, 115, new CSSStyle(styles[1]));
  block.alignCenter();
  TextUtils.fitText(block, width - 24, 90, stage);
  // The icons are drawn as texts whose style is derived from these class names, at x 30 and 70.
  ['gallery-add', 'gallery-next zq-icon-directional'].forEach((name, i) => {
    const options = {
      style: ToolkitUtils.getIconStyle(context, name),
      size: 24,
      pos: { x: 30 + i * 40, y: 212 },
    };
    stage.addChild(OutputText.createIcon(context, options));
  });
};

export { drawingsView as view } from '../../drawing';

export default class Texts {
  readonly drawings = [
    { title: 'Alignments: the boxes are what layouts reckon with', draw: drawAlignments },
    { title: 'Fitted into a width, and into a box', draw: drawFitted },
    { title: 'Several lines', draw: drawLines },
    { title: 'On a ground, and icons', draw: drawGrounds },
  ];
}
