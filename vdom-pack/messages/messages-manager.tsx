import type { ComponentChildren } from 'preact';
import type { AnimationStates, AnimationStyles } from '../motion/use-animation';
import { NO_ELEMENT, Transition, TransitionGroup } from './transition-group';
import type { MessageItem } from './vocabulary';

/** Messages come and go at once. */
export const DEFAULT_ANIMATION_STATES: AnimationStates = {};

export interface MessagesManagerProps<Item extends MessageItem> {
  data: readonly Item[];
  animationStates?: AnimationStates;
  initialAnimationStyles?: AnimationStyles;
  /** A message is about to leave the page, at the end of its animation. */
  onMessageWillRemove?(key: Item['key'], index: number, element: HTMLElement): void;
  children(message: { index: number; item: Item }): ComponentChildren;
}

/** Renders messages in their order, and those that are gone until they have been seen to go. */
export function MessagesManager<Item extends MessageItem>({
  data,
  animationStates = DEFAULT_ANIMATION_STATES,
  initialAnimationStyles,
  onMessageWillRemove,
  children,
}: MessagesManagerProps<Item>) {
  return (
    <TransitionGroup elementType={NO_ELEMENT}>
      {data.map((item, index) => (
        <Transition
          key={item.key}
          animationStates={animationStates}
          initialAnimationStyles={initialAnimationStyles}
          metadata={{ index, key: item.key }}
          onExit={(element, metadata) =>
            metadata && onMessageWillRemove?.(metadata.key, metadata.index, element)
          }
        >
          {children({ index, item })}
        </Transition>
      ))}
    </TransitionGroup>
  );
}
