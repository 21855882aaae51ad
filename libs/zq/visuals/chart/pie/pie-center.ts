/** What stands in the middle of a pie. */
import { CSSStyle, JsonUtils } from 'zqs/zqlumo-toolkit';
import { formatVal } from '../model/formats';
import type { ChartOptions, PieCenterOptions } from '../model/options';
import type { PieFrame } from './pie-frame';

const CLASS_NAME = 'zq-chart-pie-center';

/** The options of the middle, with those of the older form. */
export function getPieCenterOptions(_pie: PieFrame, options: ChartOptions): PieCenterOptions {
  const center = JsonUtils.clone(options.pieCenter, null, { converter: true });
  const { text, style } = options.pieCenterLabel ?? {};
  if (text) center.label = text;
  if (style) center.labelStyle = new CSSStyle(style);
  return center;
}

/** Puts the application's content, or else the label, over the drawing. */
export function renderPieCenter(pie: PieFrame): void {
  const { chart } = pie;
  const center = getPieCenterOptions(pie, chart.getOptions());
  const holder = document.createElement('div');
  holder.className = CLASS_NAME;
  if (!fillHolder(pie, center, holder)) return;
  const { x, y, w, h } = pie.getCenterSpace();
  const { style } = holder;
  style.position = 'absolute';
  style.display = 'grid';
  style.placeContent = 'center';
  style.textAlign = 'center';
  style.left = `${x}px`;
  style.top = `${y}px`;
  style.width = `${w}px`;
  style.height = `${h}px`;
  chart.pieCenterDiv?.remove();
  chart.pieCenterDiv = holder;
  chart.getCtx().getContainer().append(holder);
}

/** Whether there is anything to show. */
function fillHolder(pie: PieFrame, center: PieCenterOptions, holder: HTMLElement): boolean {
  const label = getLabelText(pie, center);
  if (center.renderer) {
    const { w: width, h: height } = pie.getCenterSpace();
    const context = { label, totalValue: pie.getTotalValue(), width, height, parentElement: holder };
    const content = center.renderer({ ...(pie.getCtx().fixRendererContext?.(context) ?? context) });
    // Texts come from the data, so they never turn into markup.
    if (content) holder.append(content);
    return holder.hasChildNodes();
  }
  if (!label) return false;
  const text = document.createElement('span');
  text.textContent = label;
  new CSSStyle(center.labelStyle).applyStylesToElement(text);
  holder.append(text);
  return true;
}

function getLabelText({ chart }: PieFrame, { label, converter, scaling }: PieCenterOptions): string {
  return typeof label === 'number' ? formatVal(chart, { converter, scaling }, label) : (label ?? '');
}
