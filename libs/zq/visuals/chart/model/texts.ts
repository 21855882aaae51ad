/** Texts around the data. */
import type { Container, MultilineText, Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { hasData, hasInvalidTimeData } from './validity';

/** Says in the middle of the space that there is nothing to draw. */
export function renderEmptyText(chart: Chart, container: Container, space: Rectangle): MultilineText {
  const { emptyText, translations, _statusMessageStyle } = chart.getOptions();
  const isInvalid = hasData(chart) && hasInvalidTimeData(chart);
  const message = isInvalid ? translations?.labelInvalidData : emptyText || translations?.labelNoData;
  return chart.renderEmptyText(
    container,
    message ?? '',
    space,
    chart.getEventManager()!,
    _statusMessageStyle,
  );
}

/** A subtitle needs a title above it. */
export function areTitlesRendered(chart: Chart): boolean {
  const { title, footnote } = chart.getOptions();
  return Boolean(title?.text || footnote?.text);
}
