/**
 * Lets a text that had to be cut show as a whole while the pointer is on an area.
 * @param signal ends it
 */
export function showCutText(text: HTMLElement, area: HTMLElement, signal: AbortSignal): void {
  const show = () => {
    if (area.title || text.scrollWidth <= text.clientWidth) return;
    area.title = text.textContent?.trim() ?? '';
    area.addEventListener('mouseleave', () => area.removeAttribute('title'), { once: true });
  };
  area.addEventListener('mouseenter', show, { signal });
}
