import { Agent, type Container, type OutputText, Rectangle, SimpleObjPeer } from 'zqs/zqlumo-toolkit';
import type { NBox } from './n-box';
import { getColDims, getRowDims } from './n-box-layout';
import { getColLabelStyle, getRowLabelStyle } from './n-box-styles';
import { drawLabel, drawUpwardLabel, getLineHeight } from './n-box-texts';

/** Pixels above and below a line of text together. */
const LINE_PADDING = 6;
/** Pixels that keep a long text from running into the next one. */
const LABEL_MARGIN = 3;

/**
 * Writes what the rows mean before them, and what the columns mean below them.
 * @param space loses the room that this takes, and is left to the cells
 */
export function renderAxes(nbox: NBox, container: Container, space: Rectangle): void {
  const { data } = nbox.drawing;
  const { rowsTitle, columnsTitle, styleDefaults } = data.options;
  const { rows, columns } = data.grid;
  const { rowsTitleStyle, columnsTitleStyle, rowLabelStyle, columnLabelStyle } = styleDefaults;
  const isRtl = Agent.isRightToLeft(nbox.getCtx());

  const measure = (isThere: unknown, style: typeof rowLabelStyle) =>
    isThere ? getLineHeight(container, style, LINE_PADDING) : 0;
  const rowsTitleSize = measure(rowsTitle, rowsTitleStyle);
  const columnsTitleSize = measure(columnsTitle, columnsTitleStyle);
  const rowSize = measure(
    rows.some(({ label }) => label),
    rowLabelStyle,
  );
  const columnSize = measure(
    columns.some(({ label }) => label),
    columnLabelStyle,
  );
  const { x, y } = space;
  const [end, before] = [x + space.w, rowsTitleSize + rowSize];
  space.w = Math.max(space.w - before, 0);
  space.h = Math.max(space.h - columnsTitleSize - columnSize, 0);
  if (!isRtl) space.x += before;
  const bottom = y + space.h;

  /** Lets people read all of a label that is cut. */
  const addTip = (label: OutputText | null) => {
    if (!label?.isTruncated()) return;
    nbox.getEventManager()?.associate(label, new SimpleObjPeer(label.getUntruncatedTextString()));
  };
  const drawRowText = (
    text: typeof rowsTitle,
    start: number,
    w: number,
    row: Rectangle,
    style = rowsTitleStyle,
  ) => {
    const left = isRtl ? end - start - w : x + start;
    const box = new Rectangle(left, row.y + LABEL_MARGIN, w, row.h - 2 * LABEL_MARGIN);
    addTip(drawUpwardLabel(container, text, box, style));
  };
  drawRowText(rowsTitle, 0, rowsTitleSize, space);
  rows.forEach(({ label }, i) => {
    drawRowText(label, rowsTitleSize, rowSize, getRowDims(data.grid, i, space), getRowLabelStyle(data, i));
  });
  const titleBox = new Rectangle(space.x, bottom + columnSize, space.w, columnsTitleSize);
  addTip(drawLabel(container, columnsTitle, titleBox, columnsTitleStyle));
  columns.forEach(({ label }, i) => {
    const column = getColDims(data.grid, i, space, isRtl);
    const box = new Rectangle(column.x + LABEL_MARGIN, bottom, column.w - 2 * LABEL_MARGIN, columnSize);
    addTip(drawLabel(container, label, box, getColLabelStyle(data, i)));
  });
}
