/** The font of texts that say nothing of their own. */
export interface DefaultFont {
  /** In pixels, such as "14px". */
  size: string;
  family: string;
  weight: string;
}

let font: DefaultFont | undefined;

function readFont(): DefaultFont {
  const probe = document.createElement('meta');
  probe.style.font = 'var(--zq-font-weight-normal) var(--zq-font-size-small) var(--zq-font-family)';
  document.head.append(probe);
  const { fontSize, fontFamily, fontWeight } = getComputedStyle(probe);
  probe.remove();
  return { size: fontSize, family: fontFamily, weight: fontWeight };
}

/** The theme's font for labels. */
export function getDefaultFont(): DefaultFont {
  if (font) return font;
  const current = readFont();
  // Until the page has loaded, its style sheet may still come.
  if (document.readyState === 'complete') font = current;
  return current;
}
