import {
  autoUpdate,
  type ComputePositionReturn,
  computePosition,
  type Middleware,
  type MiddlewareData,
  offset,
  platform,
  type ReferenceElement,
} from '@floating-ui/dom';
import type { RefObject } from 'preact';
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { useIsRtl } from '../surroundings/environment';
import {
  type Direction,
  isCorner,
  logicalSide,
  makeOffset,
  type OffsetValue,
  type Placement,
  reverseLogicalSide,
} from './placements';

export {
  autoPlacement,
  detectOverflow,
  flip,
  hide,
  inline,
  limitShift,
  offset,
  shift,
  size,
} from '@floating-ui/dom';

/** An element, or anything that can tell a place in the window. */
export type Anchor = ReferenceElement;

export interface FloatingSettings {
  anchor: Anchor | null | undefined;
  /** The panel, which has to be there from the first render on. */
  panelRef: RefObject<HTMLElement>;
  placement: Placement;
  offsetValue?: OffsetValue;
  /** What the library does after it has put the panel there, such as flipping it to the side with more room. */
  steps?: Middleware[];
  /** Changes whenever an anchor that is no element has moved. */
  moves?: number;
}

export interface FloatingPosition {
  /** Where the panel stands now. */
  placement: Placement;
  /** What the step for tails has found out, where there is one. */
  arrow: MiddlewareData['arrow'];
  /** What the step "hide" has, where there is one. */
  hide?: { referenceHidden?: boolean; escaped?: boolean };
}

const NO_OFFSET: OffsetValue = { mainAxis: 0, crossAxis: 0 };

/** A reference to the value of the latest render. */
export function useLatestRef<Value>(value: Value): RefObject<Value> {
  const ref = useRef(value);
  useLayoutEffect(() => {
    ref.current = value;
  });
  return ref;
}

function toPosition(
  { placement: current, middlewareData }: ComputePositionReturn,
  placement: Placement,
  direction: Direction,
): FloatingPosition {
  const plain = reverseLogicalSide(current, direction);
  const { arrow, hide } = middlewareData;
  return {
    placement: isCorner(placement) ? (`${plain}-corner` as Placement) : plain,
    arrow,
    // Not how far it is hidden, which changes with each step of scrolling.
    hide: hide && { referenceHidden: hide.referenceHidden, escaped: hide.escaped },
  };
}

/**
 * Puts a panel, which has `position: fixed`, next to its anchor. It follows when either moves or changes its size, and
 * when the page scrolls. Nothing renders for that unless the panel changes sides or its tail moves.
 */
export function useFloating(settings: FloatingSettings): FloatingPosition | undefined {
  const { anchor, panelRef, placement, offsetValue: { mainAxis, crossAxis } = NO_OFFSET } = settings;
  const direction: Direction = useIsRtl() ? 'rtl' : 'ltr';
  const [position, setPosition] = useState<FloatingPosition | undefined>();
  const steps = useLatestRef(settings.steps ?? []);
  const follow = useRef<() => void>();
  useLayoutEffect(() => {
    const panel = panelRef.current;
    if (!anchor || !panel) return;
    let isCurrent = true;
    const update = async () => {
      const result = await computePosition(anchor, panel, {
        strategy: 'fixed',
        placement: logicalSide(placement, direction),
        middleware: [offset(makeOffset(placement, { mainAxis, crossAxis }, direction)), ...steps.current!],
        // The panel may stand in a part of the page that reads otherwise.
        platform: { ...platform, isRTL: () => direction === 'rtl' },
      });
      if (!isCurrent) return;
      // At once, since a render may come after the browser has painted.
      Object.assign(panel.style, { left: `${result.x}px`, top: `${result.y}px` });
      const next = toPosition(result, placement, direction);
      setPosition((last) => (JSON.stringify(last) === JSON.stringify(next) ? last : next));
    };
    const stop = autoUpdate(anchor, panel, update);
    follow.current = update;
    return () => {
      isCurrent = false;
      stop();
    };
  }, [anchor, placement, mainAxis, crossAxis, direction]);
  useLayoutEffect(() => {
    if (settings.moves) follow.current?.();
  }, [settings.moves]);
  return position;
}
