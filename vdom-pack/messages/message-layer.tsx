import type { ComponentChildren, CSSProperties } from 'preact';
import { WindowOverlay } from '../floating/window-overlay';
import { stringLiteralArray } from '../shared/lists';
import { useIsRtl } from '../surroundings/environment';

/** The edge or corner of the window at which toasts stand. */
export const positions = stringLiteralArray([
  'top-start',
  'top',
  'top-end',
  'bottom-start',
  'bottom',
  'bottom-end',
]);
export type MessagePosition = (typeof positions)[number];

const HORIZONTAL_OFFSET = 'var(--zq-c-PRIVATE-DO-NOT-USE-notification-horizontal-offset, 0px)';
const VERTICAL_OFFSET = 'var(--zq-c-PRIVATE-DO-NOT-USE-notification-vertical-offset, 0px)';

function getStyle(position: MessagePosition, isRtl: boolean): CSSProperties {
  const [vertical, horizontal] = position.split('-');
  const style = { position: 'absolute', width: 'max-content' } as const;
  const place = { ...style, [vertical]: VERTICAL_OFFSET };
  if (!horizontal)
    return { ...place, left: `calc(50% + ${HORIZONTAL_OFFSET})`, transform: 'translateX(-50%)' };
  return { ...place, [(horizontal === 'start') === isRtl ? 'right' : 'left']: HORIZONTAL_OFFSET };
}

/**
 * Puts toasts at an edge of the window, above the page and without keeping anybody from it. Only what takes pointer
 * events by itself gets them, as toasts do.
 */
export function MessageLayer({
  position = 'bottom',
  children,
}: {
  position?: MessagePosition;
  children?: ComponentChildren;
}) {
  return (
    <WindowOverlay>
      <div style={getStyle(position, useIsRtl())}>{children}</div>
    </WindowOverlay>
  );
}
