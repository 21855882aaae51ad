/*
 * Draws one place of a rating as an SVG star, whole or split. A ratio of exactly 0 or 1 gives a
 * single star; any ratio between lays an unselected and a selected star over each other, each
 * clipped to its share. Colour and disabled state pass through to the star, which turns them into
 * class names and inline variables.
 */
import { classNames } from '../style/class-names';
import css from './rating.module.css';

/** The colours that themes have for ratings. */
export const RATING_COLORS = ['gold', 'neutral'] as const;

const FILL =
  'm18 1 5.0061 11.9524 12.9939 1.0344-9.9 8.4215 3.0246 12.5917-11.1246-6.7476-11.12461 6.7476 3.02461-12.5917-9.9-8.4215 12.9939-1.0344z';
const OUTLINE =
  'm23.0061 12.9524-5.0061-11.9524-5.0061 11.9524-12.9939 1.0344 9.9 8.4215-3.02461 12.5917 11.12461-6.7476 11.1246 6.7476-3.0246-12.5917 9.9-8.4215zm10.5043 1.8394-8.5262 7.2528 2.6077 10.8562-9.5919-5.818-9.59192 5.818 2.60772-10.8562-8.52615-7.2528 11.19115-.891 4.3192-10.31227 4.3192 10.31227z';
const COLOR_VARIABLES = ['color-selected', 'border-color-selected', 'color-selected-readonly'];

interface StarLook {
  isDisabled?: boolean;
  /** One of `RATING_COLORS`, or any colour. */
  color?: string;
}

export interface RatingStarProps extends StarLook {
  isSelected: boolean;
  isReadOnly?: boolean;
}

export function RatingStar({ isSelected, isDisabled, isReadOnly, color }: RatingStarProps) {
  // Disabled wins over read-only. The result is part of a class name: a selected read-only star
  // looks up `selectedReadonlyColor` and `selectedReadonlyBorderColor`, so the stylesheet's names
  // must match.
  const condition = isDisabled ? 'Disabled' : isReadOnly ? 'Readonly' : '';
  const state = `${isSelected ? 'selected' : 'unselected'}${condition}`;
  // A named colour becomes a class, any other is written to all the variables inline, and without
  // a colour neither happens.
  const isNamed = RATING_COLORS.some((name) => name === color);
  const variables = COLOR_VARIABLES.map((name) => [`--zq-c-PRIVATE-DO-NOT-USE-rating-gauge-${name}`, color]);
  return (
    <svg
      viewBox="0 0 36 36"
      width="100%"
      height="100%"
      class={classNames([css.star, isNamed && `zq-c-rating-gauge-${color}`])}
      style={color && !isNamed ? Object.fromEntries(variables) : undefined}
      aria-hidden="true"
    >
      <g>
        <path class={css[`${state}Color`]} d={FILL} />
        <path class={css[`${state}BorderColor`]} d={OUTLINE} />
      </g>
    </svg>
  );
}

export interface RatingGaugeItemProps extends StarLook {
  /** How much of the star is filled, from 0 to 1. */
  fillRatio: number;
  isReadonly?: boolean;
  isRtl?: boolean;
}

/** One place of the row: a star, or parts of two. */
export function RatingGaugeItem({ fillRatio, isReadonly, isRtl = false, ...look }: RatingGaugeItemProps) {
  if (fillRatio === 0 || fillRatio === 1) {
    return (
      <div class={css.item}>
        <RatingStar {...look} isReadOnly={isReadonly} isSelected={fillRatio === 1} />
      </div>
    );
  }
  // With 0.3 the unselected star loses 30% at its start and the selected one 70% at its end, so
  // they meet without overlapping.
  const [filled, rest] = [fillRatio * 100, (1 - fillRatio) * 100];
  const showPart = (isSelected: boolean, hidden: number, isAtStart: boolean) => {
    // Right-to-left swaps the sides, since `inset` knows only physical ones.
    const [right, left] = isAtStart !== isRtl ? [hidden, 0] : [0, hidden];
    return (
      <div class={css.fraction} style={{ clipPath: `inset(0% ${right}% 0% ${left}%)` }}>
        <RatingStar {...look} isReadOnly={isReadonly} isSelected={isSelected} />
      </div>
    );
  };
  return (
    <div class={css.item}>
      {showPart(false, filled, false)}
      {showPart(true, rest, true)}
    </div>
  );
}
