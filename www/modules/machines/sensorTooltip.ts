import { IntlNumberConverter } from 'zqs/zqconverter-number';
import App from '../../app';
import { formatTime } from '../../formatTime';

/** What the chart tells of the item under the finger. */
export interface SensorContext {
  id?: unknown;
  label?: string;
  value?: number;
  low?: number;
  high?: number;
  x?: number;
  y?: number;
}

/** Writes a number as the axes beside it do. */
function writeNumber(value = 0, minimumFractionDigits = 0): string {
  return new IntlNumberConverter({ minimumFractionDigits, maximumFractionDigits: 2 }).format(value);
}

/** Explains an item of the sensor chart, in lines. */
export function explainItem({ id, label = '', value, low, high, x, y }: SensorContext): string {
  const [kind] = String(id ?? '').split('-');
  if (kind === 'stateChanges') {
    const parameters = { state: label.toLowerCase(), time: formatTime(value) };
    return App.getTranslatedText('stateChangesTooltip', parameters);
  }
  if (kind === 'productsManufactured') {
    const parameters = { product: label, startTime: formatTime(low), endTime: formatTime(high) };
    return App.getTranslatedText('productsManufacturedTooltip', parameters);
  }
  if (kind === 'behindPlan')
    return [App.getTranslatedText('behindPlan'), formatTime(x), `${writeNumber(value)}%`].join('\n');
  return x && y ? [formatTime(x), writeNumber(y, 2)].join('\n') : '';
}
