import { DomUtils } from 'zqs/zqdomutils';
import { CONTENT_CLASS, ICON_CLASS, LABEL_CLASS, TITLE_CLASS } from './navigation-classes';

const ICON = `.${ICON_CLASS}, .zq-component-icon`;

/** What shows the icon and label of an item: its link when it has one. */
export function findContent(item: HTMLElement, header: HTMLElement | null): HTMLElement {
  const parent = header ?? item;
  return parent.querySelector<HTMLElement>(':scope > a') ?? parent;
}

/** Puts the label of an item into an element of its own, which can be cut short or stand below the icon. */
export function wrapLabel(content: HTMLElement): HTMLElement | null {
  content.classList.add(CONTENT_CLASS);
  if (content.querySelector(`.${LABEL_CLASS}`)) return null;
  const label = document.createElement('span');
  label.className = LABEL_CLASS;
  label.append(...[...content.childNodes].filter((node) => !(node instanceof Element && node.matches(ICON))));
  content.append(label);
  return label;
}

/** The text by which an item is known elsewhere, such as in a menu. */
export function getLabelText(content: HTMLElement): string {
  const title = content.querySelector(`.${TITLE_CLASS}`) ?? content;
  const copy = title.cloneNode(true) as Element;
  for (const hidden of copy.querySelectorAll('.zq-helper-hidden-accessible')) hidden.remove();
  return copy.textContent?.trim() ?? '';
}

/** Goes where the link of a chosen item leads. */
export function followLink(content: HTMLElement): boolean {
  const href = DomUtils.toLinkAddress(content.getAttribute('href'));
  if (!href || href === '#') return false;
  const target = content.getAttribute('target') || '_self';
  if (target === '_self') window.location.assign(href);
  else window.open(href, target, target === '_blank' ? 'noopener' : undefined);
  return true;
}
