import type { Rectangle } from '../geometry/rectangle';
import type { Container } from '../scene/container';
import type { CSSStyle } from '../style/css-style';
import { MultilineText } from '../text/multiline-text';
import { fitText } from '../text/text-fitting';
import { TextUtils } from '../text/text-utils';

/** Draws a message in the middle of a space. Part of it is better than nothing, so it is cut if need be. */
export function drawEmptyText(
  container: Container,
  message: string,
  space: Rectangle,
  style?: CSSStyle | null,
): MultilineText {
  const { x, y } = space.getCenter();
  const text = new MultilineText(container.getCtx(), message, x, y);
  text.setClassName('zq-lumo-empty-text');
  if (style) text.setCSSStyle(style);
  text.alignCenter();
  text.alignMiddle();
  text.setMaxLines(Math.max(Math.floor(space.h / text.getLineHeight()), 1));
  const width = space.w - 2 * TextUtils.EMPTY_TEXT_BUFFER;
  if (fitText(text, width, Number.POSITIVE_INFINITY, container, 0)) {
    // Nothing else tells a screen reader that there is no data.
    for (const line of text._getTextLines()) line.setAriaProperty('hidden', null, true);
  }
  return text;
}
