/** A document without a window: copies of custom elements don't come to life in it. */
const lifelessDocument = document.implementation.createHTMLDocument('');

/**
 * Copies an element so that it looks the same elsewhere in the page and does nothing. It stands in empty copies of
 * its parents, without boxes of their own, since style rules often name those.
 */
export function takePicture(element: Element): Element {
  let picture = copyTree(element);
  const { style } = picture;
  Object.assign(style, { position: 'static', margin: '0', transform: 'none', animation: 'none' });
  for (
    let parent = element.parentElement;
    parent && parent !== document.body;
    parent = parent.parentElement
  ) {
    const shell = makeLifeless(lifelessDocument.importNode(parent, false), parent);
    shell.style.display = 'contents';
    shell.append(picture);
    picture = shell;
  }
  return picture;
}

function copyTree(element: Element): HTMLElement {
  const copy = lifelessDocument.importNode(element, true);
  const copies = [copy, ...copy.querySelectorAll('*')];
  const originals = [element, ...element.querySelectorAll('*')];
  const [picture] = copies.map((node, i) => makeLifeless(node, originals[i]));
  setSize(picture, element);
  return picture;
}

function makeLifeless(copy: Element, original: Element): HTMLElement {
  // Two elements with one id, or one more radio button in a group, would disturb the page.
  copy.removeAttribute('id');
  copy.removeAttribute('name');
  if (original instanceof HTMLTableCellElement) setSize(copy as HTMLElement, original);
  if (original instanceof HTMLCanvasElement && original.width && original.height) {
    (copy as HTMLCanvasElement).getContext('2d')?.drawImage(original, 0, 0);
  }
  if (!original.localName.includes('-')) return copy as HTMLElement;

  const plain = document.createElement('div');
  for (const { name, value } of copy.attributes) plain.setAttribute(name, value);
  plain.style.display = getComputedStyle(original).display;
  plain.append(...copy.childNodes);
  copy.replaceWith(plain);
  return plain;
}

function setSize(copy: HTMLElement, original: Element): void {
  const { width, height } = original.getBoundingClientRect();
  // An element that was made only for the picture has no size yet.
  if (width === 0) return;
  Object.assign(copy.style, { boxSizing: 'border-box', width: `${width}px`, height: `${height}px` });
}
