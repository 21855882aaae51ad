import type { SliderScale } from './slider-scale';

/** Names the part of the bar that the value takes. Another text than these shows none. */
export type SliderType = 'fromMin' | 'fromMax' | 'range' | (string & {});

const EDGE_CLASSES: Record<string, string> = {
  fromMin: 'zq-slider-range-min',
  fromMax: 'zq-slider-range-max',
};

/** The bar and the thumbs of a slider. */
export class SliderParts {
  readonly container: HTMLElement;
  readonly bar: HTMLElement;
  /** Lies over the bar where the value is. */
  readonly valueBar?: HTMLElement;
  readonly thumbs: readonly HTMLElement[];

  /** @param id that of the slider, from which the parts take theirs */
  constructor(
    private readonly type: SliderType,
    id: string,
  ) {
    this.container = make('div', 'zq-slider-container zq-form-control-container', `${id}|slider`);
    this.bar = make('div', 'zq-slider-bar', `${id}|bar`);
    const valueClass = `zq-slider-range zq-slider-bar-value ${EDGE_CLASSES[type] ?? ''}`.trim();
    if (type) this.valueBar = make('div', valueClass, `${id}|bar-value`);
    this.thumbs = (type === 'range' ? [0, 1] : [0]).map((index) => {
      const thumb = make('span', 'zq-slider-thumb ui-state-default', `${id}|thumb-${index}`);
      thumb.setAttribute('role', 'slider');
      thumb.dataset.zqSliderThumbIndex = String(index);
      return thumb;
    });
    this.container.append(this.bar, ...(this.valueBar ? [this.valueBar] : []), ...this.thumbs);
  }

  /** @param describe what to tell of a number to who doesn't see the slider, where that isn't the number */
  showValues(
    values: readonly number[],
    scale: SliderScale,
    describe: (value: number) => string | null,
  ): void {
    const fractions = values.map((value) => scale.toFraction(value));
    const [from, to] = this.#getExtent(fractions);
    this.container.style.setProperty('--zq-slider-from', String(from));
    this.container.style.setProperty('--zq-slider-to', String(to));
    this.thumbs.forEach((thumb, index) => {
      thumb.style.setProperty('--zq-slider-at', String(fractions[index]));
      setAttributes(thumb, {
        'aria-valuemin': String(scale.min),
        'aria-valuemax': String(scale.max),
        'aria-valuenow': String(values[index]),
        'aria-valuetext': describe(values[index]),
      });
    });
  }

  /** Where the value bar begins and ends. */
  #getExtent([first, second]: readonly number[]): [number, number] {
    if (this.type === 'fromMin') return [0, first];
    if (this.type === 'fromMax') return [first, 1];
    return [first, second ?? first];
  }

  showStates({ disabled, readOnlyText, isVertical }: ShownStates): void {
    for (const thumb of this.thumbs) {
      setAttributes(thumb, {
        'aria-orientation': isVertical ? 'vertical' : null,
        'aria-disabled': disabled ? 'true' : null,
        'aria-readonly': readOnlyText ? 'true' : null,
        tabindex: disabled ? null : '0',
        title: readOnlyText,
      });
    }
  }

  /** Shows a thumb in the hand of the user, or none. */
  showActive(active?: HTMLElement): void {
    for (const thumb of this.thumbs) thumb.classList.toggle('zq-active', thumb === active);
    this.valueBar?.classList.toggle('zq-active', active !== undefined);
  }
}

interface ShownStates {
  disabled: boolean;
  /** What says that the slider is only read, where it is. */
  readOnlyText: string | null;
  isVertical: boolean;
}

function make(name: string, className: string, id: string): HTMLElement {
  const element = document.createElement(name);
  element.className = className;
  element.id = id;
  return element;
}

function setAttributes(element: HTMLElement, attributes: Record<string, string | null>): void {
  for (const [name, value] of Object.entries(attributes)) {
    if (value === null) element.removeAttribute(name);
    else element.setAttribute(name, value);
  }
}
