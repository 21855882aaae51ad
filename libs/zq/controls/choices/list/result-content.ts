/** What shows of a choice in the list: the page's rendering, a copy of the page's option, or the label. */
import { BINDING_PROVIDER_ATTR } from 'zqs/zqattributes';
import type { PageData, PlainRecord } from 'zqs/zqcore-base';
import '../zqhighlighttext';
import type { Choice } from '../sources/choices';
import { getOwnNodes } from '../sources/element-choices';

/** What a renderer gets of a choice. */
export interface ChoiceContext {
  /** The element to fill, unless the renderer gives something to put in. */
  parentElement: HTMLElement;
  /** The record, row or option element of the choice. */
  data: PageData;
  /** Whether it is a choice, and no group of them. */
  leaf: boolean;
}

/**
 * Renders one choice. It gives an option or group element, or a record with the node to `insert`; anything else means
 * that it has filled `parentElement` itself.
 */
export type RenderChoice = (context: ChoiceContext) => unknown;

const OPTION_TAGS = ['ZQ-OPTION', 'ZQ-OPTGROUP'];
/** Where a rendered choice has the text in which matches are marked. */
const HIGHLIGHTER_SECTION = '.zq-listbox-highlighter-section';

/** Fills the element of a choice. */
export function fillWithChoice(parentElement: HTMLElement, choice: Choice, render?: RenderChoice): void {
  if (render) {
    const content = render({ parentElement, data: choice.item, leaf: !choice.children });
    parentElement.append(...toNodes(content));
  } else if (choice.item instanceof HTMLElement) {
    parentElement.append(...getOwnNodes(choice.item).map(copyNode));
  }
  const isEmpty = !parentElement.firstElementChild && parentElement.textContent?.trim() === '';
  if (isEmpty) parentElement.textContent = choice.option.label;
}

/** Texts are texts, never markup. */
function toNodes(content: unknown): (Node | string)[] {
  if (content instanceof Element && OPTION_TAGS.includes(content.tagName)) {
    if (!content.hasAttribute(BINDING_PROVIDER_ATTR)) content.setAttribute(BINDING_PROVIDER_ATTR, 'none');
    return [content];
  }
  const { insert } = (content ?? {}) as PlainRecord;
  if (insert == null) return [];
  return [insert instanceof Node ? insert : String(insert)];
}

/** The page's bindings stay with the original. */
function copyNode(node: Node): Node {
  const copy = node.cloneNode(true);
  if (copy instanceof Element) {
    for (const element of [copy, ...copy.querySelectorAll('[id]')]) element.removeAttribute('id');
  }
  return copy;
}

/** Marks a term in the texts of a choice. */
export function markTerm(label: HTMLElement, term: string): void {
  const section = label.querySelector(HIGHLIGHTER_SECTION) ?? label;
  const walker = document.createTreeWalker(section, NodeFilter.SHOW_TEXT);
  const texts: Node[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode);
  for (const text of texts as Text[]) {
    if (text.data.trim() === '') continue;
    const highlight = document.createElement('zq-highlight-text');
    highlight.setAttribute(BINDING_PROVIDER_ATTR, 'none');
    highlight.setAttribute('text', text.data);
    highlight.setAttribute('match-text', term);
    text.replaceWith(highlight);
  }
}
