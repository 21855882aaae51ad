/** Boxes whose layout stands in their properties. */
import type { ComponentChildren } from 'preact';
import { classNames } from '../style/class-names';
import {
  borderInterpolations,
  boxAlignmentInterpolations,
  dimensionInterpolations,
  flexboxInterpolations,
  flexitemInterpolations,
  gridInterpolations,
  mergeInterpolations,
} from '../style/interpolations';
import css from './layout.module.css';

interface Content {
  children?: ComponentChildren;
}

const interpolateFlex = mergeInterpolations([
  ...Object.values(dimensionInterpolations),
  ...Object.values(boxAlignmentInterpolations),
  ...Object.values(flexboxInterpolations),
  ...Object.values(flexitemInterpolations),
]);
export type FlexProps = Parameters<typeof interpolateFlex>[0] & Content;

/** Puts its children beside or below each other. */
export function Flex({ children, ...props }: FlexProps) {
  const { class: layout, ...style } = interpolateFlex(props);
  return (
    <div class={classNames([css.flex, layout])} style={style}>
      {children}
    </div>
  );
}

const interpolateGrid = mergeInterpolations([
  ...Object.values(gridInterpolations),
  ...Object.values(boxAlignmentInterpolations),
]);
export type GridProps = Parameters<typeof interpolateGrid>[0] & Content;

/** Puts its children into columns, row after row. */
export function Grid({ children, ...props }: GridProps) {
  const { class: layout, ...style } = interpolateGrid(props);
  return (
    <div class={classNames([css.grid, layout])} style={style}>
      {children}
    </div>
  );
}

/** Shows its children in the middle of all the room that there is, or of the size given. */
export function Center({ width = '100%', height = '100%', ...props }: FlexProps) {
  return <Flex {...props} justify="center" align="center" width={width} height={height} />;
}

const interpolateSpacer = mergeInterpolations([
  ...Object.values(dimensionInterpolations),
  flexitemInterpolations.flex,
]);
export type SpacerProps = Parameters<typeof interpolateSpacer>[0];

/** Keeps some room free. */
export function Spacer(props: SpacerProps) {
  const { class: layout, ...style } = interpolateSpacer(props);
  return <div class={layout} style={style} />;
}

/** A line between what stands above and below. */
export function Divider() {
  // biome-ignore lint/a11y/useSemanticElements: stands inside running text as well
  return <span role="separator" aria-orientation="horizontal" class={css.divider} />;
}

/** The shapes that most pictures and films have. */
export const ratios = ['1/1', '4/3', '3/2', '16/9', '2/1', '21/9', '3/4', '2/3', '9/16'] as const;

const interpolateWidth = mergeInterpolations([
  dimensionInterpolations.width,
  dimensionInterpolations.minWidth,
  dimensionInterpolations.maxWidth,
]);
export type AspectRatioProps = Parameters<typeof interpolateWidth>[0] &
  Content & {
    /** Width to height: one of `ratios`, or any other. Default: "1/1". */
    ratio?: (typeof ratios)[number] | (string & {});
  };

/** Keeps the shape of its content, however wide it is. */
export function AspectRatio({ ratio = '1/1', children, ...props }: AspectRatioProps) {
  const { class: _, ...style } = interpolateWidth(props);
  return (
    <div class={css.ratio} style={{ ...style, aspectRatio: ratio }}>
      {children}
    </div>
  );
}

const interpolateSkeleton = mergeInterpolations([
  ...Object.values(dimensionInterpolations),
  ...Object.values(borderInterpolations),
]);
export type SkeletonProps = Parameters<typeof interpolateSkeleton>[0];

/** Stands for something that is still on its way, and is about as large. */
export function Skeleton({ height = '1rem', ...props }: SkeletonProps) {
  const { class: layout, ...style } = interpolateSkeleton({ height, ...props });
  return <div class={classNames(['zq-animation-skeleton', layout])} style={style} aria-hidden="true" />;
}
