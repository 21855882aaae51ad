import { mergeOptions, type ResizeOptions } from './effect-options';
import { runEffect } from './effect-runner';
import { unwrapRow, wrapRow } from './row-wrapping';

/** Lets an element grow to its height or width. Table rows grow in height only. */
export function expand(element: HTMLElement, options?: ResizeOptions): Promise<void> {
  const merged = mergeOptions('expand', options);
  return element instanceof HTMLTableRowElement
    ? resizeRow(element, merged, expandElement, 'endMaxHeight')
    : expandElement(element, merged);
}

/** Lets an element shrink away in height or width. Table rows shrink in height only. */
export function collapse(element: HTMLElement, options?: ResizeOptions): Promise<void> {
  const merged = mergeOptions('collapse', options);
  return element instanceof HTMLTableRowElement
    ? resizeRow(element, merged, collapseElement, 'startMaxHeight')
    : collapseElement(element, merged);
}

function expandElement(element: HTMLElement, options: ResizeOptions): Promise<void> {
  endCollapse(element);
  const [property, start, end] = getLimits(options);
  const effect = {
    start: { [property]: start || '0', overflow: 'hidden' },
    end: { [property]: end || getFullSize(element, property) },
    animated: [property],
  };
  return runEffect(element, effect, options);
}

function collapseElement(element: HTMLElement, options: ResizeOptions): Promise<void> {
  const [property, start, end] = getLimits(options);
  const effect = {
    start: { [property]: start || getFullSize(element, property), overflow: 'hidden' },
    end: { [property]: end || '0' },
    animated: [property],
    lasting: ['overflow'],
  };
  return runEffect(element, effect, options);
}

type LimitProperty = 'max-height' | 'max-width';

function getLimits(options: ResizeOptions): [property: LimitProperty, start?: string, end?: string] {
  return options.direction === 'width'
    ? ['max-width', options.startMaxWidth, options.endMaxWidth]
    : ['max-height', options.startMaxHeight, options.endMaxHeight];
}

function getFullSize(element: HTMLElement, property: LimitProperty): string {
  const limit = getComputedStyle(element).getPropertyValue(property);
  if (limit && limit !== 'none') return limit;
  return `${property === 'max-height' ? element.offsetHeight : element.offsetWidth}px`;
}

/** Takes away what a persistent collapse has left. The element would have no size to grow to, and shrink again. */
function endCollapse(element: HTMLElement): void {
  for (const property of ['max-height', 'max-width']) {
    if (Number.parseFloat(element.style.getPropertyValue(property)) !== 0) continue;
    element.style.removeProperty(property);
    element.style.removeProperty('overflow');
  }
}

/** The options of each row's latest effect. An earlier one that ends meanwhile must leave it the wrappers. */
const latestOptions = new WeakMap<HTMLTableRowElement, ResizeOptions>();

async function resizeRow(
  row: HTMLTableRowElement,
  options: ResizeOptions,
  resize: typeof expandElement,
  fullSizeLimit: 'startMaxHeight' | 'endMaxHeight',
): Promise<void> {
  latestOptions.set(row, options);
  const wrappers = wrapRow(row);
  if (resize === expandElement) wrappers.forEach(endCollapse);
  const cellOptions: ResizeOptions = {
    ...options,
    [fullSizeLimit]: options[fullSizeLimit] || `${row.offsetHeight}px`,
    direction: 'height',
    persist: 'all',
  };
  // From here on the wrappers alone decide how high the row is.
  row.style.height = '0';
  await Promise.all(wrappers.map((wrapper) => resize(wrapper, cellOptions)));
  if (options.persist !== 'all' && latestOptions.get(row) === options) unwrapRow(row);
}
