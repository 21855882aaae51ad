import { CSSStyle, type StyleSource } from '../style/css-style';

/** What a tip shows: a text, whose line breaks may be written as "<br>", or nodes. */
export type TipContent = string | Node | readonly Node[];

const LINE_BREAK = /<br\s*\/?>|\r?\n/;

/** Puts texts in as texts, since they may come from anywhere. */
export function fillTip(element: HTMLElement, content: TipContent): void {
  if (typeof content !== 'string') {
    element.replaceChildren(...[content].flat());
    return;
  }
  const [first, ...others] = content.split(LINE_BREAK);
  element.replaceChildren(first, ...others.flatMap((line) => [document.createElement('br'), line]));
}

/** Makes an element of a tip, such as a table of values. */
export function createElement(
  tag: string,
  style?: StyleSource,
  content?: readonly Node[] | string | number | null,
  classNames?: readonly string[] | null,
): HTMLElement {
  const element = document.createElement(tag);
  if (style) new CSSStyle(style).applyStylesToElement(element);
  if (classNames) element.classList.add(...classNames);
  if (typeof content === 'object') element.append(...(content ?? []));
  else if (content !== undefined) element.append(String(content));
  return element;
}
