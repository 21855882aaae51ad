/** Reads and writes the declarations of an inline style. */
import { ColorUtils } from './colors';

/** What stands between two semicolons, of which quoted texts and addresses may hold some of their own. */
const DECLARATION = /(?:[^;("']|\((?:"[^"]*"|'[^']*'|[^)"'])*\)|"[^"]*"|'[^']*')+/g;

export function parseStyleString(
  text: string | null | undefined,
  onDeclaration: (name: string, value: string) => void,
): void {
  for (const declaration of text?.match(DECLARATION) ?? []) {
    const colon = declaration.indexOf(':');
    const name = declaration.slice(0, colon).trim();
    const value = declaration.slice(colon + 1).trim();
    if (colon > 0 && name && value) onDeclaration(name, value);
  }
}

/** "border-color" for "borderColor". */
export function toCssName(property: string): string {
  return property.replace(/([a-z])(?=[A-Z])/g, '$1-').toLowerCase();
}

/** Writes an inline style. In drawings a plain number means pixels, but not every browser takes it without the unit. */
export function writeStyle(element: HTMLElement | SVGElement, name: string, value: unknown): void {
  const { style } = element;
  const isPaint = name === 'fill' || name === 'stroke';
  const text = isPaint ? ColorUtils.fixColorForPlatform(String(value), null).color : String(value);
  style.setProperty(name, text);
  if (!(element instanceof SVGElement) || text === '' || Number.isNaN(Number(text))) return;
  if (Number(style.getPropertyValue(name)) !== Number(text)) style.setProperty(name, `${text}px`);
}

/** "borderColor" for "border-color". */
export function cssStringToObjectProperty(name: string): string {
  return name.replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase());
}

export function cssStringToObject(text?: string | null): Record<string, string> {
  const entries: [string, string][] = [];
  parseStyleString(text, (name, value) => entries.push([cssStringToObjectProperty(name), value]));
  return Object.fromEntries(entries);
}

export function cssObjectToString(properties: object): string {
  return Object.entries(properties)
    .filter(([, value]) => value != null)
    .map(([property, value]) => `${toCssName(property)}: ${value};`)
    .join(' ');
}
