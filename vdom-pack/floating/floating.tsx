import { arrow, flip, hide, limitShift, type Middleware, shift, size } from '@floating-ui/dom';
import type { ComponentChildren, Ref, RefObject } from 'preact';
import { useMemo, useRef } from 'preact/hooks';
import { useMergedRefs } from '../shared/refs';
import { classNames } from '../style/class-names';
import { useIsRtl } from '../surroundings/environment';
import { forwardRef } from '../surroundings/forward-ref';
import { Layer } from '../surroundings/layer';
import css from './floating.module.css';
import { isCorner, logicalSide, type OffsetValue, type Placement } from './placements';
import { FloatingTail, getTailStyles, type TailPlace, type TailStyles } from './tail';
import { type Anchor, useFloating } from './use-floating';

export interface FloatingProps {
  /** The panel's element. */
  ref?: Ref<HTMLDivElement>;
  /** What the panel stands at. */
  anchorRef: RefObject<Anchor>;
  /** Where at the anchor, as long as there is room for it. Default: "bottom-start". */
  placement?: Placement;
  /** Pixels between the anchor and the panel, and along the anchor's side. */
  offsetValue?: OffsetValue;
  /** Whether a tail points at the anchor. Default: false. */
  hasTail?: boolean;
  /**
   * Whether popups of the toolkit can open from the content. Tips, which only hold a text, do without. Default: true.
   */
  holdsControls?: boolean;
  /** Changes whenever an anchor that is no element has moved. */
  moves?: number;
  class?: string;
  children?: ComponentChildren;
}

/** Pixels that stay free at the edges of the window. */
const PADDING = 8;
/** Pixels between the tail and the panel's round corners. */
const TAIL_PADDING = 12;
/** For a tail on a corner: it reaches out half its width, so that the panel stays there at anchors of any size. */
const CORNER_TAIL_PADDING = -8;
/** The height in pixels up to which the panel fits the window, for content that scrolls. */
const ROOM = '--zq-c-PRIVATE-DO-NOT-USE-floating-room';

const STEPS: Middleware[] = [
  flip({ padding: PADDING }),
  shift({ padding: PADDING, limiter: limitShift() }),
  size({
    padding: PADDING,
    apply: ({ availableHeight, elements }) =>
      elements.floating.style.setProperty(ROOM, `${Math.floor(availableHeight)}px`),
  }),
  hide(),
];

/** A panel above the page, next to an element. */
export const Floating = forwardRef(({ ref, holdsControls = true, ...props }: FloatingProps) => {
  const { anchorRef } = props;
  const anchor = anchorRef.current;
  const logicalParentRef = anchor instanceof HTMLElement ? (anchorRef as RefObject<HTMLElement>) : undefined;
  return (
    <Layer logicalParentRef={logicalParentRef} modality={holdsControls ? 'modeless' : undefined}>
      <Panel {...props} panelRef={ref} />
    </Layer>
  );
});

function Panel({
  panelRef,
  anchorRef,
  placement = 'bottom-start',
  offsetValue,
  moves,
  hasTail = false,
  class: className,
  children,
}: Omit<FloatingProps, 'ref'> & { panelRef?: Ref<HTMLDivElement> }) {
  const ownRef = useRef<HTMLDivElement>(null);
  const ref = useMergedRefs(ownRef, panelRef);
  const tailRef = useRef<HTMLDivElement>(null);
  const isAtCorner = isCorner(placement);
  const steps = useMemo(() => {
    const padding = isAtCorner ? CORNER_TAIL_PADDING : TAIL_PADDING;
    return hasTail ? [...STEPS, arrow(() => ({ element: tailRef.current as Element, padding }))] : STEPS;
  }, [hasTail, isAtCorner]);
  const position = useFloating({
    anchor: anchorRef.current,
    panelRef: ownRef,
    placement,
    offsetValue,
    steps,
    moves,
  });
  const direction = useIsRtl() ? 'rtl' : 'ltr';
  const tailStyles = useRef<TailStyles | undefined>(undefined);
  if (position?.arrow) {
    const [side] = logicalSide(position.placement, direction).split('-') as ['top'];
    tailStyles.current = getTailStyles(side, position.arrow as TailPlace, isAtCorner) ?? tailStyles.current;
  }
  return (
    <div ref={ref} class={classNames([css.panel, className, position?.hide?.referenceHidden && css.away])}>
      {children}
      {hasTail && <FloatingTail ref={tailRef} styles={tailStyles.current} />}
    </div>
  );
}
