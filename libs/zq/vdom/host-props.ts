import type { PlainRecord } from 'zqs/zqcore-base';
import { AttributeUtils } from 'zqs/zqcustomelement-utils';

/** Writes a prop in its own way. Answers false to leave it to the common one. */
export type PropertyOverride = (
  element: HTMLElement,
  name: string,
  value: unknown,
  oldValue: unknown,
  isSvg: boolean,
) => boolean;

export type Styles = Record<string, string | number | null | undefined>;

/** Events for which elements have no property that tells the name's letter case. */
const EVENTS_WITHOUT_PROPERTY = /^on(focus|composition|touch)/;

function toCssName(styleName: string): string {
  return styleName.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
}

/** Sets one style. A plain number means pixels, except where the style takes plain numbers. */
export function setStyle(style: CSSStyleDeclaration, key: string, value: Styles[string]): void {
  if (key.startsWith('-')) {
    style.setProperty(key, value == null ? '' : String(value));
    return;
  }
  const isLength = typeof value === 'number' && !CSS.supports(toCssName(key), String(value));
  (style as unknown as Styles)[key] = isLength ? `${value}px` : (value ?? '');
}

/** Sets the styles that differ, and leaves all others of the element alone. */
export function diffStyles(style: CSSStyleDeclaration, styles: Styles, oldStyles: Styles): void {
  for (const key of Object.keys(oldStyles)) if (!(key in styles)) setStyle(style, key, null);
  for (const [key, value] of Object.entries(styles)) {
    if (value !== oldStyles[key]) setStyle(style, key, value);
  }
}

function setListener(element: HTMLElement, property: string, listener: unknown, oldListener: unknown): void {
  const name = property.replace(/(?<!Pointer)Capture$/, '');
  const lowerCaseName = name.toLowerCase();
  const isNative = lowerCaseName in element || EVENTS_WITHOUT_PROPERTY.test(lowerCaseName);
  const type = isNative ? lowerCaseName.slice(2) : AttributeUtils.eventListenerPropertyToEventType(name);
  const capture = name !== property;
  if (oldListener) element.removeEventListener(type, oldListener as EventListener, capture);
  if (listener) element.addEventListener(type, listener as EventListener, capture);
}

/** Properties that would take false for a value, such as the tab index 0, where it means that there is none. */
const ATTRIBUTES_ONLY = ['role', 'tabIndex'];

function writeProperty(
  element: HTMLElement,
  name: string,
  value: unknown,
  oldValue: unknown,
  isSvg: boolean,
): void {
  const attribute = AttributeUtils.getGlobalAttrForProp(name) ?? name;
  const isProperty = !isSvg && name in element && !ATTRIBUTES_ONLY.includes(name);
  const isAbsent = value == null || (value === false && !isProperty && !name.includes('-'));
  if (name.startsWith('on')) setListener(element, name, value, oldValue);
  else if (isAbsent) element.removeAttribute(attribute);
  else if (isProperty) (element as unknown as PlainRecord)[name] = value;
  else element.setAttribute(attribute, String(value));
}

/** Writes what differs between two records of props to an element that no virtual tree owns. */
export function diffProps(
  element: HTMLElement,
  newProps: PlainRecord,
  oldProps: PlainRecord,
  isSvg: boolean,
  isHydrating: boolean,
  override: PropertyOverride,
): void {
  const write = (name: string, value: unknown) => {
    const oldValue = oldProps[name];
    if (!override(element, name, value, oldValue, isSvg))
      writeProperty(element, name, value, oldValue, isSvg);
  };
  for (const name of Object.keys(oldProps)) {
    if (!(name in newProps) && name !== 'children' && name !== 'key') write(name, null);
  }
  for (const [name, value] of Object.entries(newProps)) {
    if (value === oldProps[name] || ['children', 'key', 'value', 'checked'].includes(name)) continue;
    if (!isHydrating || typeof value === 'function') write(name, value);
  }
}
