import type { PaletteEntry } from './palette-entries';

export type SwatchSize = 'lg' | 'sm' | 'xs';

export interface SwatchLook {
  size: SwatchSize;
  /** The name of the colour that stands for none. */
  noneText: string;
  isLabelled: boolean;
  isDisabled: boolean;
  /** A colour as text, for one without a name. */
  format: (entry: PaletteEntry) => string;
}

const DISABLED_COLOR = '#eee';

/** Draws one of the colours. One that can't be seen stands for no colour at all, and shows that. */
export function makeSwatch(
  entry: PaletteEntry,
  { size, noneText, isLabelled, isDisabled, format }: SwatchLook,
): HTMLElement {
  const isNone = entry.color.getAlpha() === 0;
  const name = entry.label || (isNone ? noneText : format(entry));
  const element = makeDiv(`zq-colorpalette-swatch-entry zq-colorpalette-swatchsize-${size}`);
  const container = makeDiv('zq-colorpalette-swatch-container');
  const swatch = makeDiv('zq-colorpalette-swatch');
  if (isNone) swatch.append(makeDiv('zq-colorpalette-swatch-none-icon'));
  else swatch.style.backgroundColor = isDisabled ? DISABLED_COLOR : entry.color.toString();
  container.append(swatch);
  element.append(container);
  if (isLabelled) {
    const text = document.createElement('span');
    text.className = 'zq-colorpalette-swatch-text';
    text.textContent = name;
    element.classList.add('zq-colorpalette-swatch-showlabel');
    element.append(text);
  } else {
    swatch.title = name;
    swatch.setAttribute('role', 'img');
    swatch.setAttribute('aria-label', name);
  }
  return element;
}

function makeDiv(className: string): HTMLElement {
  const div = document.createElement('div');
  div.className = className;
  return div;
}
