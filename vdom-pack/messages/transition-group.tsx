/** Keeps what leaves a list in the page until it has been seen to go. */
import {
  Component,
  type ComponentChildren,
  type ComponentType,
  cloneElement,
  Fragment,
  h,
  isValidElement,
  toChildArray,
  type VNode,
} from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { type AnimationStates, type AnimationStyles, useAnimation } from '../motion/use-animation';
import { useMessagesContext } from '../surroundings/messages-context';

/** What the group tells each child. */
export interface TransitionState {
  isLeaving?: boolean;
  /** Takes a child that is leaving out of the page. */
  onExited?(): void;
}

interface Entry {
  node: VNode;
  isLeaving: boolean;
}

/** Puts those that are gone where they were among the others. */
function addLeaving(present: VNode[], earlier: readonly Entry[]): Entry[] {
  const entries = present.map((node) => ({ node, isLeaving: false }));
  const findPlace = ({ node }: Entry) => entries.findIndex((entry) => entry.node.key === node.key);
  for (const [place, entry] of earlier.entries()) {
    if (findPlace(entry) >= 0) continue;
    const placeBefore = place > 0 ? findPlace(earlier[place - 1]) : -1;
    entries.splice(placeBefore + 1, 0, { ...entry, isLeaving: true });
  }
  return entries;
}

interface TransitionGroupProps {
  /** The element around the children. Default: "div". */
  elementType?: string | ComponentType;
  /** Elements with keys that take `TransitionState`. */
  children?: ComponentChildren;
}

export class TransitionGroup extends Component<TransitionGroupProps, { entries: Entry[] }> {
  override state = { entries: [] };

  static override getDerivedStateFromProps(
    { children }: TransitionGroupProps,
    { entries }: { entries: Entry[] },
  ) {
    return { entries: addLeaving(toChildArray(children).filter(isValidElement), entries) };
  }

  override render({ elementType = 'div' }: TransitionGroupProps, { entries }: { entries: Entry[] }) {
    const children = entries.map((entry) =>
      cloneElement(entry.node, { isLeaving: entry.isLeaving, onExited: () => this.#remove(entry) }),
    );
    return h(elementType as ComponentType, null, children);
  }

  #remove({ node }: Entry): void {
    this.setState(({ entries }) => ({
      entries: entries.filter((entry) => !entry.isLeaving || entry.node.key !== node.key),
    }));
  }
}

/** For groups whose owner has an element for the children already. */
export const NO_ELEMENT = Fragment;

export interface TransitionProps<Metadata> extends TransitionState {
  /** How the element comes, as "entering", and goes, as "exiting". */
  animationStates?: AnimationStates;
  initialAnimationStyles?: AnimationStyles;
  metadata?: Metadata;
  /** The element has been seen to go. */
  onExit?(element: HTMLElement, metadata?: Metadata): void;
  children?: ComponentChildren;
}

/** An element that comes and goes by animations. The surroundings are busy meanwhile. */
export function Transition<Metadata>({
  isLeaving = false,
  onExited,
  animationStates,
  initialAnimationStyles,
  metadata,
  onExit,
  children,
}: TransitionProps<Metadata>) {
  const { addBusyState } = useMessagesContext();
  const resolve = useRef<() => void>();
  const finish = () => {
    resolve.current?.();
    resolve.current = undefined;
  };
  const state = isLeaving ? 'exiting' : 'entering';
  useLayoutEffect(() => {
    resolve.current = addBusyState?.(`a message is ${state}`);
    return finish;
  }, [state]);
  const { nodeRef } = useAnimation<HTMLDivElement>(state, {
    animationStates,
    onAnimationEnd() {
      finish();
      if (!isLeaving) return;
      onExit?.(nodeRef.current!, metadata);
      onExited?.();
    },
  });
  return (
    <div ref={nodeRef} style={initialAnimationStyles}>
      {children}
    </div>
  );
}
