import type { ComponentChildren } from 'preact';
import { useLoadingIndicatorTimer } from '../input/timing';

export interface SkeletonContainerProps {
  /** Renders one row, by its number. */
  children?: (row: number) => ComponentChildren;
  /** Default: 1. */
  minimumCount?: number;
}

/** Shows rows that stand for others. What is there at once needs none, so they wait a moment. */
export function SkeletonContainer({ children, minimumCount = 1 }: SkeletonContainerProps) {
  const isVisible = useLoadingIndicatorTimer(true);
  if (!isVisible || !children) return null;
  return <div role="presentation">{Array.from({ length: minimumCount }, (_, row) => children(row))}</div>;
}
