/** The marks by which components are found in the page. */
import $ from 'zqs/zqjquery';

/** On the init node of every widget that has been created. */
export const INIT_NODE_CLASS = 'zq-component-initnode';

/** With this attribute a container tells the components inside it its widget name. */
export const _ZQ_CONTAINER_ATTR = 'data-zq-container';

/** Element data of an init node: the names of its widgets, in the order of their creation. */
const WIDGET_NAMES = 'zqWidgetNames';

export function getWidgetNames(element: Element): readonly string[] {
  return ($.data(element, WIDGET_NAMES) as string[] | undefined) ?? [];
}

export function _storeWidgetName(element: JQuery, widgetName: string): void {
  element.data(WIDGET_NAMES, [...getWidgetNames(element[0]), widgetName]);
}

export function _removeWidgetName(element: JQuery, widgetName: string): void {
  const names = [...getWidgetNames(element[0])];
  const index = names.indexOf(widgetName);
  if (index < 0) return;
  names.splice(index, 1);
  if (names.length > 0) element.data(WIDGET_NAMES, names);
  else element.removeData(WIDGET_NAMES);
}

/** The names of the containers around an element, the innermost first. */
export function _getSpecialContainerNames(element: Element): string[] {
  const names: string[] = [];
  for (let current: Element | null = element; current; current = current.parentElement) {
    const name = current.getAttribute(_ZQ_CONTAINER_ATTR);
    if (name !== null) names.push(name);
  }
  return names;
}
