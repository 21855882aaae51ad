import { ThemeUtils } from 'zqs/zqthemeutils';

/** What the theme says of forms. */
export interface FormTheme {
  labelEdge?: string;
  direction?: string;
  colspanWrap?: string;
  /** The room between two columns, as a style length. */
  columnGap?: string;
}

export function getFormTheme(): FormTheme {
  return ThemeUtils.parseJSONFromFontFamily<FormTheme>('zq-form-layout-option-defaults') ?? {};
}

/**
 * The width of a label at the start of its field, so that the labels of all rows are equally wide. A share of the cell
 * must be smaller the more columns the cell spans.
 */
export function _computeStartLabelWidth(labelWidth: string, colspan = 1): string {
  const [, number, unit] = /^\s*([-+]?[\d.]+)(%|[a-z]*)\s*$/i.exec(labelWidth) ?? [];
  if (colspan <= 1 || !['vw', 'vmin', 'vmax', '%'].includes(unit)) return labelWidth;
  const share = Number(number) / colspan / 100;
  return `calc(${number}${unit} / ${colspan} - ${getFormTheme().columnGap ?? '0px'} * ${colspan - 1} * ${share})`;
}
