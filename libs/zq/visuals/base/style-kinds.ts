import type { PlainRecord } from 'zqs/zqcore-base';
import { CSSStyle } from 'zqs/zqlumo-toolkit';

/** Texts that were any smaller could not be read. In pixels. */
const SMALLEST_FONT = 9;

/** How browsers tell of a background that nobody has set. */
const TRANSPARENT = 'rgba(0, 0, 0, 0)';

/** What a probe has from around its element, and not from its class. */
export type InheritedStyle = Pick<CSSStyleDeclaration, 'color' | 'fontFamily' | 'fontStyle' | 'fontWeight'>;

type KindReader = (probe: Element, inherited: InheritedStyle) => unknown;

/** These labels fit their font to the room, and contrast with what lies below them. */
const METRIC_LABEL_CLASS = 'zq-gauge-metric-label';
/** These headers say by their weight what level they are of. */
const NODE_HEADER_CLASS = 'zq-treemap-node-header';

function getIgnoredProperties({ classList }: Element): string[] {
  if (classList.contains(METRIC_LABEL_CLASS)) return ['fontSize', 'color'];
  return classList.contains(NODE_HEADER_CLASS) ? ['fontWeight'] : [];
}

/** Only what the theme says of the class. What it leaves alone is for the component to choose. */
function readTextStyle(probe: Element, inherited: InheritedStyle): PlainRecord {
  const { color, fontFamily, fontSize, fontStyle, fontWeight } = getComputedStyle(probe);
  const style: PlainRecord = {};
  if (fontFamily !== inherited.fontFamily) style.fontFamily = fontFamily.replaceAll('"', "'");
  if (!fontSize.endsWith('px') || Number.parseFloat(fontSize) >= SMALLEST_FONT) style.fontSize = fontSize;
  if (fontWeight !== inherited.fontWeight) style.fontWeight = fontWeight;
  if (color !== inherited.color) style.color = color;
  if (fontStyle !== inherited.fontStyle) style.fontStyle = fontStyle;
  for (const name of getIgnoredProperties(probe)) delete style[name];
  return style;
}

function readBackgroundStyle(probe: Element): PlainRecord {
  const { backgroundColor, borderTopColor, borderTopStyle, borderWidth } = getComputedStyle(probe);
  return {
    ...(borderTopStyle !== 'none' && { borderColor: borderTopColor, borderWidth }),
    ...(backgroundColor !== TRANSPARENT && { backgroundColor }),
  };
}

/** In milliseconds. A class that has no duration says nothing, and does not switch animations off. */
function readDuration(probe: Element): number | null {
  return CSSStyle.getTimeMilliseconds(getComputedStyle(probe).animationDuration) || null;
}

/** How to read what takes more than one property. */
export const STYLE_KINDS: ReadonlyMap<string, KindReader> = new Map<string, KindReader>([
  ['TEXT', readTextStyle],
  ['BACKGROUND', readBackgroundStyle],
  ['ANIM_DUR', readDuration],
]);

/** Whether values of the kind are records, which are completed instead of replaced. */
export function isStyleRecord(property?: string): boolean {
  return property === 'TEXT' || property === 'BACKGROUND';
}
