/**
 * Covers an element with a place for what moves there during an animation. What leaves its box is cut off, so
 * that it doesn't make the page larger.
 * @param parent the element from which the offsets of the covered one count
 */
export function createAnimationHost(covered: HTMLElement, parent: Element): HTMLElement {
  const host = document.createElement('div');
  host.className = 'zq-animation-host';
  const viewport = document.createElement('div');
  viewport.className = 'zq-animation-host-viewport';
  Object.assign(viewport.style, {
    position: 'absolute',
    top: `${covered.offsetTop}px`,
    left: `${covered.offsetLeft}px`,
    width: `${covered.offsetWidth}px`,
    height: `${covered.offsetHeight}px`,
  });
  viewport.append(host);
  parent.append(viewport);
  return host;
}
