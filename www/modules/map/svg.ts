const SVG = 'http://www.w3.org/2000/svg';

export function createSvg<N extends keyof SVGElementTagNameMap>(
  name: N,
  attributes: Record<string, string | number>,
  ...children: (Node | string)[]
): SVGElementTagNameMap[N] {
  const element = document.createElementNS(SVG, name);
  for (const [attribute, value] of Object.entries(attributes)) element.setAttribute(attribute, `${value}`);
  // Texts come from the server and stay texts.
  element.append(...children);
  return element;
}

/** The hidden drawing in which texts are measured. */
function getMeasuringText(): SVGTextElement {
  const existing = document.getElementById('dummyText');
  if (existing instanceof SVGTextElement) return existing;
  const text = createSvg('text', { id: 'dummyText' });
  document.body.append(createSvg('svg', { class: 'measuring', 'aria-hidden': 'true' }, text));
  return text;
}

/** A text that fits into a width in pixels, cut where it must be, and the width that it takes. */
export function getTruncatedText(
  text: string,
  maxWidth: number,
  className: string,
): { text: string; width: number } {
  const element = getMeasuringText();
  element.setAttribute('class', className);
  const measure = (measured: string) => {
    element.textContent = measured;
    return element.getComputedTextLength();
  };
  try {
    const width = measure(text);
    if (width <= maxWidth) return { text, width };
    let [fitting, tooLong] = [0, text.length - 1];
    while (tooLong - fitting > 1) {
      const middle = Math.floor((fitting + tooLong) / 2);
      if (measure(`${text.slice(0, middle)}…`) > maxWidth) tooLong = middle;
      else fitting = middle;
    }
    const cut = `${text.slice(0, fitting)}…`;
    return { text: cut, width: measure(cut) };
  } finally {
    element.textContent = '';
  }
}
