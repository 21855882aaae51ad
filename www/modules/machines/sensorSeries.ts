/*
 * Turns sensor readings and machine events into plain objects for a chart: curves, dashed lines
 * and shaded areas, all placed by time. State lines and product areas get ids of a kind, a hyphen
 * and a time, and explainItem chooses its text by the part before the first hyphen.
 */
import App from '../../app';
import type { Choice } from '../../components/details/choices';
import { BEHIND_PLAN, type MachineEvent, type MetricValue } from '../../services/elasticsearch/machineES';

/** The curve of one sensor. */
export function makeSensorSeries({ value: id, label }: Choice, values: MetricValue[]) {
  // A reading that lacks this sensor gives NaN, not 0, since Number(undefined) is NaN.
  return { id, name: label, items: values.map(({ time, data }) => ({ x: time, y: Number(data[id]) })) };
}

/** The percentages on the second axis. */
export function makeBehindPlanSeries(values: MetricValue[]) {
  return {
    id: BEHIND_PLAN,
    name: App.getTranslatedText('behindPlan'),
    assignedToY2: 'on',
    lineStyle: 'dashed',
    items: values.map(({ time, data }) => ({
      id: `${BEHIND_PLAN}-${time}`,
      x: time,
      y: Number(data[BEHIND_PLAN]),
    })),
  };
}

/** A line at each moment at which the machine's state has changed. */
export function markStateChanges(events: MachineEvent[]) {
  return events.map(({ eventTime, textValue = '' }) => ({
    id: `stateChanges-${eventTime}`,
    type: 'line',
    value: eventTime,
    text: App.translateWord(textValue),
    location: 'back',
    color: textValue === 'DOWN' ? 'var(--zq-color-danger)' : 'var(--zq-color-text-secondary)',
    lineStyle: 'dashed',
    displayInLegend: 'off',
  }));
}

/** The time that each product has taken. */
export function markProducts(events: MachineEvent[], now: number) {
  // An event without an end reaches to now. Shades alternate by index, 20% for the first and 10%
  // for the second, so that neighbours stay distinct.
  return events.map(({ eventTime, endTime = now, textValue }, i) => ({
    id: `productsManufactured-${eventTime}`,
    type: 'area',
    low: eventTime,
    high: endTime,
    text: textValue,
    location: 'back',
    color: i % 2 ? 'rgb(0 116 90 / 10%)' : 'rgb(0 116 90 / 20%)',
    displayInLegend: 'off',
  }));
}
