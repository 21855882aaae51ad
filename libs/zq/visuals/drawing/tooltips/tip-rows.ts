import { ResourceUtils } from '../page/aria-text';
import type { CSSStyle } from '../style/css-style';
import { HtmlTooltipManager } from './html-tooltip';

/** A row of a table, or a text that begins with what parts it from the one before. */
export type TipRow = HTMLElement | string;

export interface TipStyles {
  label?: CSSStyle | null;
  value?: CSSStyle | null;
}

/** What a tip says line by line: as a table for the eye, or as one text for screen readers. */
export const TipRows = {
  /** @param label nothing for a value that needs no word @param pattern joins both in a text */
  add(
    rows: TipRow[],
    label: string | null | undefined,
    value: string,
    isTabular: boolean,
    pattern = '{0}: {1}',
    styles: TipStyles = {},
  ): void {
    if (isTabular) {
      const { createElement } = HtmlTooltipManager;
      const cells = [
        createElement('td', styles.label, label ?? '', ['zq-lumo-datatip-label']),
        createElement('td', styles.value, value, ['zq-lumo-datatip-value']),
      ];
      rows.push(createElement('tr', null, cells));
      return;
    }
    const part = label ? ResourceUtils.format(pattern, [label, value]) : value;
    rows.push(rows.length > 0 ? `; ${part}` : part);
  },

  /** Null if there are none. */
  join(rows: readonly TipRow[], isTabular: boolean): HTMLElement | string | null {
    if (rows.length === 0) return null;
    return isTabular
      ? HtmlTooltipManager.createElement('table', null, rows as HTMLElement[], ['zq-lumo-datatip-table'])
      : rows.join('');
  },
};
