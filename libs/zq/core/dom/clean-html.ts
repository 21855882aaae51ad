import { Logger } from '../base/zqlogger';

/** The elements that messages and help texts may use. */
export const _LEGAL_ELEMENTS = new Set(
  (
    'A ABBR B BLOCKQUOTE BR CODE DD DEL DIV DL DT EM H1 H2 H3 H4 H5 H6 HR I INS KBD LI MARK OL P PRE Q S ' +
    'SAMP SMALL SPAN STRONG SUB SUP TABLE TBODY TD TFOOT TH THEAD TR U UL'
  ).split(' '),
);

export const _LEGAL_ATTRIBUTES = new Set(['class', 'colspan', 'dir', 'href', 'lang', 'rowspan', 'title']);

const WEB_PROTOCOLS = ['http:', 'https:'];
const MEDIA_PROTOCOLS = [...WEB_PROTOCOLS, 'data:', 'blob:'];
const LINK_PROTOCOLS = [...WEB_PROTOCOLS, 'mailto:', 'tel:'];

/** Whether an application marked the text as markup, by wrapping it in the tags of an html element. */
export function isHTMLContent(text: string): boolean {
  return text.startsWith('<html>') && text.endsWith('</html>');
}

/** Fails unless the link is relative or its protocol is allowed. */
export function validateURL(link: string, allowedProtocols = WEB_PROTOCOLS): void {
  const ownProtocol = 'relative:';
  const { protocol } = new URL(link, `${ownProtocol}//page`);
  if (protocol !== ownProtocol && !allowedProtocols.includes(protocol)) {
    throw new Error(`${protocol} is not a valid URL protocol`);
  }
}

function toAllowedAddress(
  address: string | null | undefined,
  protocols: string[],
  kind: string,
): string | undefined {
  if (!address) return undefined;
  try {
    validateURL(address, protocols);
    return address;
  } catch (error) {
    Logger.error(`The address of ${kind} is not allowed: %o`, error);
    return undefined;
  }
}

/** Gives the address of a picture or a sound, which may come from data, unless it leads to what must not be loaded. */
export function toMediaAddress(address?: string | null): string | undefined {
  return toAllowedAddress(address, MEDIA_PROTOCOLS, 'a picture or a sound');
}

/** Gives the address of a link, which may come from data, unless it would run what stands in it. */
export function toLinkAddress(address?: string | null): string | undefined {
  return toAllowedAddress(address, LINK_PROTOCOLS, 'a link');
}

function isLegalAttribute({ name, value }: Attr): boolean {
  if (!_LEGAL_ATTRIBUTES.has(name)) return false;
  if (name !== 'href') return true;
  try {
    validateURL(value);
    return true;
  } catch {
    return false;
  }
}

/**
 * Leaves only texts and legal elements with their legal attributes. Comments go too: they can hold bindings, which
 * would run once the page is bound.
 */
export function _cleanElementHtml(node: Node): void {
  for (const child of [...node.childNodes]) {
    if (child instanceof Text) continue;
    if (!(child instanceof Element && _LEGAL_ELEMENTS.has(child.nodeName))) {
      child.remove();
      continue;
    }
    for (const attribute of [...child.attributes]) {
      if (!isLegalAttribute(attribute)) child.removeAttributeNode(attribute);
    }
    _cleanElementHtml(child);
  }
}

/** Parses markup that an application supplied for its texts and gives what is legal of it, in a span. */
export function cleanHtml(markup: string): HTMLSpanElement {
  // The parser's document has no window: nothing in it loads or runs before it was cleaned.
  const { body } = new DOMParser().parseFromString(markup, 'text/html');
  _cleanElementHtml(body);
  const holder = document.createElement('span');
  holder.append(...body.childNodes);
  return holder;
}
