import { CSSStyle, type Displayable } from 'zqs/zqlumo-toolkit';

const classes = new Map<string, string>();

/** The theme's class for a part, such as "zq-gantt-row-label" for "rowLabel". */
export function getStyleClass(key: string): string {
  let name = classes.get(key);
  if (!name) {
    name = `zq-gantt-${key.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`;
    classes.set(key, name);
  }
  return name;
}

/** Gives a part the style that the application wants, which may stand in its data, in place of the last one. */
export function applyOwnStyle(part: Displayable, style?: string | object | null): void {
  const record = typeof style === 'string' ? CSSStyle.cssStringToObject(style) : style;
  if (record || part.getStyle()) part.setStyle(record);
}
