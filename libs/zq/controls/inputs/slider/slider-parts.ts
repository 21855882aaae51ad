/** The bar and the thumbs of a slider. */
export interface SliderParts {
  container: HTMLElement;
  bar: HTMLElement;
  /** The part of the bar that the value takes; absent for a slider that shows none. */
  valueBar?: HTMLElement;
  thumbs: HTMLElement[];
}

export type SliderType = 'fromMin' | 'fromMax' | 'range' | 'single';

function make(name: string, className: string, id: string): HTMLElement {
  const element = document.createElement(name);
  element.className = className;
  element.id = id;
  return element;
}

/** @param id that of the element, from which the parts take theirs */
export function makeSliderParts(type: SliderType, id: string): SliderParts {
  const container = make('div', 'zq-slider-container zq-form-control-container', `${id}-slider-wrapper`);
  const bar = make('div', 'zq-slider-bar', `${id}-bar-back`);
  const edgeClass = {
    fromMin: ' zq-slider-range-min',
    fromMax: ' zq-slider-range-max',
    range: '',
    single: '',
  }[type];
  const valueBar =
    type === 'single'
      ? undefined
      : make('div', `zq-slider-range zq-slider-bar-value${edgeClass}`, `${id}-bar-value`);
  const thumbs = (type === 'range' ? [0, 1] : [0]).map((index) => {
    const thumb = make('span', 'zq-slider-thumb', `${id}-thumb-${index}`);
    thumb.setAttribute('role', 'slider');
    thumb.dataset.zqSliderThumbIndex = String(index);
    return thumb;
  });
  container.append(bar, ...(valueBar ? [valueBar] : []), ...thumbs);
  return { container, bar, valueBar, thumbs };
}
