import type { CSSProperties, Ref } from 'preact';
import { forwardRef } from '../surroundings/forward-ref';

/** What the library's step for tails has found out. */
export interface TailPlace {
  x?: number;
  y?: number;
  /** Pixels between the tail and the anchor's middle, when it can't stand there; positive when that lies further on. */
  centerOffset: number;
}

/** The side of the anchor on which the panel stands. */
type PanelSide = 'top' | 'right' | 'bottom' | 'left';

export interface TailStyles {
  outer: CSSProperties;
  inner: CSSProperties;
}

const OUTER_SIZE = 8;
/** A thin line shows on both legs of the outer triangle. Browsers round the widths of borders, so it's a whole number. */
const INNER_SIZE = 7;
const BORDER_WIDTH = 1;
/** From a corner to the middle of the triangle that fills it, along either edge. */
const CORNER_INSET = OUTER_SIZE / 2 / Math.SQRT2 - BORDER_WIDTH;

const OUTER_COLOR =
  'var(--zq-c-PRIVATE-DO-NOT-USE-popup-border-color, rgba(var(--zq-c-PRIVATE-DO-NOT-USE-palette-neutral-rgb-90), 0.1))';
const INNER_COLOR = 'var(--zq-c-PRIVATE-DO-NOT-USE-popup-bg-color)';

/** A triangle that points down. Its box is twice as wide as it is high. */
function drawTriangle(size: number, color: string): CSSProperties {
  const leg = `${size}px solid transparent`;
  return {
    position: 'absolute',
    width: 0,
    height: 0,
    borderTop: `${size}px solid ${color}`,
    borderLeft: leg,
    borderRight: leg,
  };
}

/** Clockwise, in eighths of a turn from where the triangle points by itself. */
const turn = (eighths: number): CSSProperties => ({ transform: `rotate(${eighths * 45}deg)` });

/** The side of the panel that faces the anchor, and the turn towards it. */
const FACING = {
  top: { edge: 'bottom', turns: 0 },
  right: { edge: 'left', turns: 2 },
  bottom: { edge: 'top', turns: 4 },
  left: { edge: 'right', turns: 6 },
} as const;

const CORNER_TURNS = { bottomLeft: 1, topLeft: 3, topRight: 5, bottomRight: 7 };

/** In the middle of the panel's edge, or as near to the anchor's middle as the panel reaches. */
function standAtEdge(side: PanelSide, { x, y, centerOffset }: TailPlace): CSSProperties {
  const { edge, turns } = FACING[side];
  const towards = Math.sign(centerOffset);
  const isVertical = side === 'top' || side === 'bottom';
  return {
    ...(isVertical
      ? { left: (x as number) + towards, [edge]: -OUTER_SIZE }
      : { top: (y as number) - 2 * towards, [edge]: -1.5 * OUTER_SIZE }),
    ...turn(turns),
  };
}

/** On the panel's corner next to the anchor, which it makes sharp. */
function standAtCorner(side: PanelSide, { centerOffset }: TailPlace): CSSProperties {
  const isVertical = side === 'top' || side === 'bottom';
  const isFurther = centerOffset > 0;
  const vertical = isVertical ? FACING[side].edge : isFurther ? 'bottom' : 'top';
  const horizontal = isVertical ? (isFurther ? 'right' : 'left') : FACING[side].edge;
  const corner = `${vertical}${horizontal === 'left' ? 'Left' : 'Right'}` as keyof typeof CORNER_TURNS;
  return {
    [vertical]: CORNER_INSET - OUTER_SIZE / 2,
    [horizontal]: CORNER_INSET - OUTER_SIZE,
    ...turn(CORNER_TURNS[corner]),
  };
}

/** The styles of both triangles; none while the place along the panel's edge is unknown. */
export function getTailStyles(side: PanelSide, place: TailPlace, isCorner: boolean): TailStyles | undefined {
  const along = side === 'top' || side === 'bottom' ? place.x : place.y;
  if (along === undefined) return undefined;
  const stand = isCorner ? standAtCorner(side, place) : standAtEdge(side, place);
  return {
    outer: { ...drawTriangle(OUTER_SIZE, OUTER_COLOR), ...stand },
    inner: { ...drawTriangle(INNER_SIZE, INNER_COLOR), left: -INNER_SIZE, top: -OUTER_SIZE },
  };
}

/** A triangle that shows to what a panel belongs, with a line around it like the panel's own. */
export const FloatingTail = forwardRef(
  ({ ref, styles }: { ref?: Ref<HTMLDivElement>; styles?: TailStyles }) => (
    // Measured before it has a place.
    <div ref={ref} style={styles?.outer ?? drawTriangle(OUTER_SIZE, 'transparent')}>
      {' '}
      <div style={styles?.inner} />{' '}
    </div>
  ),
);
