import type { ComponentChildren, RefObject } from 'preact';
import { useEffect, useLayoutEffect, useMemo, useReducer, useRef, useState } from 'preact/hooks';
import { getPressedKey } from 'zqs/zqpressedkey';
import { useId } from '../focus/use-id';
import type { Handlers } from '../input/toggle';
import { useAnimation } from '../motion/use-animation';
import { classNames } from '../style/class-names';
import { Floating } from './floating';
import { type OffsetValue, positionToPlacement } from './placements';
import css from './tooltip.module.css';
import { getNextState, type TooltipState } from './tooltip-states';
import { makeTriggers, type Point } from './tooltip-triggers';
import type { Anchor } from './use-floating';

export type TooltipPosition =
  'top' | 'bottom' | 'start' | 'end' | 'top-start' | 'top-end' | 'bottom-start' | 'bottom-end';

export interface TooltipOptions {
  /** Without a text there is no tip. */
  text?: string | null;
  /** Default: "bottom". */
  position?: TooltipPosition;
  isDisabled?: boolean;
  /** What the tip follows along each axis. Default: the element. */
  anchor?: { x: 'element' | 'pointer'; y: 'element' | 'pointer' };
  offset?: OffsetValue;
  /** "datatip" is for values that change while the pointer moves. Default: "tooltip". */
  variant?: 'tooltip' | 'datatip';
}

export interface ControlledTooltipOptions extends TooltipOptions {
  isOpen?: boolean;
  /** Hears that the tip wants to open or close. */
  onToggle?(detail: { value: boolean }): void;
}

export interface TooltipResult {
  /** To be rendered somewhere: the tip while it is to be seen. */
  tooltipContent: ComponentChildren;
  /** For the element that has the tip. */
  tooltipProps: Handlers;
}

/** Milliseconds that the pointer or the focus rests before the tip comes; values come at once. */
const OPEN_DELAY = { tooltip: 400, datatip: 0 };
/** Milliseconds in which the pointer can get from the element onto the tip. */
const CLOSE_DELAY = { tooltip: 150, datatip: 0 };

const NO_OFFSET: OffsetValue = { mainAxis: 0, crossAxis: 0 };
const GAP: OffsetValue = { mainAxis: 4, crossAxis: 0 };
const AT_ELEMENT = { x: 'element', y: 'element' } as const;

/** What the tip needs to know of the element that has it. It changes without a render. */
interface Place {
  element?: HTMLElement;
  pointer?: Point;
  /** Moves the tip, while there is one. */
  follow?(): void;
}

/** Shows a text beside an element for as long as its owner says so. */
export function useTooltipControlled(options: ControlledTooltipOptions): TooltipResult {
  const { text, variant = 'tooltip', isOpen = false } = options;
  const isDisabled = options.isDisabled || !text;
  const id = useId();
  const [state, dispatch] = useReducer<TooltipState, Parameters<typeof getNextState>[1]>(
    getNextState,
    'unmounted',
  );
  const latest = useRef(options);
  latest.current = options;
  const place = useRef<Place>({}).current;
  const { anchorHandlers, tipHandlers, reset } = useMemo(
    () =>
      makeTriggers(
        {
          toggle: (value) => latest.current.onToggle?.({ value }),
          move(element, pointer) {
            Object.assign(place, { element, pointer });
            place.follow?.();
          },
        },
        () => latest.current.variant !== 'datatip',
      ),
    [],
  );

  useEffect(() => {
    if (isDisabled) reset();
    dispatch(isDisabled ? 'disable' : isOpen ? 'open' : 'close');
  }, [isDisabled, isOpen]);

  const delay = state === 'mountPending' ? OPEN_DELAY : state === 'unmountPending' ? CLOSE_DELAY : undefined;
  useEffect(() => {
    if (!delay) return;
    const timer = setTimeout(() => dispatch('timeout'), delay[variant]);
    return () => clearTimeout(timer);
  }, [delay, variant]);

  const isShown = !isDisabled && state !== 'unmounted' && state !== 'mountPending';
  return {
    tooltipContent: isShown && (
      <Tip
        {...options}
        id={id}
        place={place}
        handlers={tipHandlers}
        isLeaving={state === 'unmounting'}
        onTransitionEnd={() => dispatch('transitionEnd')}
        onEscape={() => latest.current.onToggle?.({ value: false })}
      />
    ),
    tooltipProps: isDisabled ? NO_PROPS : { ...anchorHandlers, 'aria-describedby': id },
  };
}

const NO_PROPS: Handlers = {};

/** Shows a text beside an element while the user points at it, touches it or has come to it by keyboard. */
export function useTooltip(options: TooltipOptions): TooltipResult {
  const [isOpen, setIsOpen] = useState(false);
  return useTooltipControlled({ ...options, isOpen, onToggle: ({ value }) => setIsOpen(value) });
}

interface TipProps extends ControlledTooltipOptions {
  id: string;
  place: Place;
  handlers: Handlers;
  isLeaving: boolean;
  onTransitionEnd(): void;
  onEscape(): void;
}

const ANIMATIONS = {
  entering: { from: { opacity: 0 }, to: { opacity: 1 } },
  leaving: { to: { opacity: 0 } },
};

function Tip(props: TipProps) {
  const { id, place, text, position = 'bottom', anchor = AT_ELEMENT, variant = 'tooltip', offset } = props;
  const [moves, follow] = useReducer<number, void>((count) => count + 1, 0);
  useLayoutEffect(() => {
    if (anchor.x === 'pointer' || anchor.y === 'pointer') place.follow = () => follow();
    return () => {
      place.follow = undefined;
    };
  }, [anchor.x, anchor.y]);
  useEscape(props.onEscape);
  const anchorRef = useRef<Anchor>(null);
  anchorRef.current ??= makeAnchor(place, anchor, id);
  return (
    <Floating
      anchorRef={anchorRef as RefObject<Anchor>}
      placement={positionToPlacement(position)}
      offsetValue={offset ?? (variant === 'tooltip' ? GAP : NO_OFFSET)}
      moves={moves}
      holdsControls={false}
    >
      <Surface {...props} id={id} variant={variant}>
        {text}
      </Surface>
    </Floating>
  );
}

function Surface({
  id,
  variant,
  handlers,
  isLeaving,
  onTransitionEnd,
  children,
}: TipProps & { children: ComponentChildren }) {
  const { nodeRef } = useAnimation<HTMLDivElement>(isLeaving ? 'leaving' : 'entering', {
    animationStates: ANIMATIONS,
    onAnimationEnd: onTransitionEnd,
  });
  return (
    <div
      ref={nodeRef}
      id={id}
      role="tooltip"
      class={classNames([css.tooltip, variant === 'datatip' && css.datatip])}
      {...handlers}
    >
      {children}
    </div>
  );
}

/** Wherever the focus is, since the pointer may have opened the tip. */
function useEscape(handler: () => void): void {
  const latest = useRef(handler);
  latest.current = handler;
  useEffect(() => {
    const handleKey = (event: KeyboardEvent) => {
      if (getPressedKey(event) === 'Escape') latest.current();
    };
    document.addEventListener('keydown', handleKey, { capture: true });
    return () => document.removeEventListener('keydown', handleKey, { capture: true });
  }, []);
}

/** The element, or a place that has the pointer's position along one axis or both. */
function makeAnchor(place: Place, follows: NonNullable<TooltipOptions['anchor']>, tipId: string): Anchor {
  // An owner may open the tip before anything has happened to the element.
  const element = place.element ?? (document.querySelector(`[aria-describedby~="${tipId}"]`) as HTMLElement);
  if (follows.x === 'element' && follows.y === 'element') return element;
  return {
    contextElement: element,
    getBoundingClientRect() {
      const box = element.getBoundingClientRect();
      const { pointer } = place;
      const isAtX = pointer && follows.x === 'pointer';
      const isAtY = pointer && follows.y === 'pointer';
      return new DOMRect(
        isAtX ? pointer.x : box.x,
        isAtY ? pointer.y : box.y,
        isAtX ? 0 : box.width,
        isAtY ? 0 : box.height,
      );
    },
  };
}
