import {
  Agent,
  Container,
  type Context,
  type CSSStyle,
  OutputText,
  type Rectangle,
  ResourceUtils,
  TextUtils,
} from 'zqs/zqlumo-toolkit';
import { findLongestWidth } from './breadcrumbs';
import type { TreeViewOptions } from './tree-options';

/** In pixels. */
const GAP = { toNodes: 6, betweenLabels: 24, inLabel: 4 };

type Piece = readonly [text: string, style: CSSStyle];

/** What a label says, such as "Size:" and "Costs". Nothing for one that the application doesn't have. */
function getPieces(name: string | undefined, value: string | null | undefined, options: TreeViewOptions) {
  const { _attributeTypeTextStyle, _attributeValueTextStyle } = options.styleDefaults;
  if (!value) return [];
  const pieces: Piece[] = [
    [
      ResourceUtils.format(options.translations?.labelAndValue ?? '', [name ?? '', '']),
      _attributeTypeTextStyle,
    ],
    [value, _attributeValueTextStyle],
  ];
  return [pieces];
}

function measure(context: Context, pieces: readonly Piece[]): number {
  const widths = pieces.map(([text, style]) => TextUtils.getTextStringWidth(context, text, style));
  return widths.reduce((sum, width) => sum + width + GAP.inLabel, 0);
}

/** Draws the texts one after the other. @returns the width that they take */
function drawPieces(context: Context, container: Container, pieces: readonly Piece[], room: number): number {
  let end = 0;
  for (const [text, style] of pieces) {
    const output = new OutputText(context, text, end);
    output.setCSSStyle(style);
    if (TextUtils.fitText(output, room - end, Number.POSITIVE_INFINITY, container)) {
      end += output.getDimensions().w + GAP.inLabel;
    }
  }
  return Math.max(end - GAP.inLabel, 0);
}

/** Where people read from the right, what was drawn from the left changes sides. */
function mirror(container: Container, width: number): void {
  for (let i = 0; i < container.getNumChildren(); i++) {
    const text = container.getChildAt(i) as OutputText;
    text.setX(width - text.getX() - text.getDimensions().w);
  }
}

export const LumoTreeLegendRenderer = {
  /** Says below the nodes what their sizes and colours stand for, and takes the room for it off the space. */
  render(context: Context, options: TreeViewOptions, space: Rectangle): Container | null {
    const { sizeLabel, colorLabel, translations = {} } = options;
    const labels = [
      ...getPieces(translations.labelSize, sizeLabel, options),
      ...getPieces(translations.labelColor, colorLabel, options),
    ];
    if (labels.length === 0) return null;
    const legend = new Container(context);
    const widths = labels.map((pieces) => measure(context, pieces));
    const room = findLongestWidth(widths, space.w - (labels.length - 1) * GAP.betweenLabels);
    const drawn = labels.map((pieces) => {
      const label = new Container(context);
      legend.addChild(label);
      const width = drawPieces(context, label, pieces, room);
      if (Agent.isRightToLeft(context)) mirror(label, width);
      return { label, width };
    });
    if (Agent.isRightToLeft(context)) drawn.reverse();
    const width = drawn.reduce((sum, label) => sum + label.width + GAP.betweenLabels, -GAP.betweenLabels);
    let x = 0;
    for (const { label, width: labelWidth } of drawn) {
      label.setTranslateX(x);
      x += labelWidth + GAP.betweenLabels;
    }
    const { _attributeTypeTextStyle: style } = options.styleDefaults;
    const height = TextUtils.getTextStringHeight(context, style);
    legend.setTranslate(space.x + (space.w - width) / 2, space.y + space.h - height);
    space.h -= height + GAP.toNodes;
    return legend;
  },
};
