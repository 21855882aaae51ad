/*
 * Renders a list of messages as banners inside the page. useMessages keeps the element of each
 * message by its key and moves the focus, while MessagesManager keeps a removed message on the
 * page until its closing animation ends. Closing only reports the item to `onClose`; the banner
 * stays until the owner passes `data` without it.
 */
import type { Ref } from 'preact';
import type { RegionHandle } from '../focus/messages-focus-manager';
import { forwardRef } from '../surroundings/forward-ref';
import { GROWING } from './animations';
import { Message, type MessagesProps } from './message';
import css from './messages.module.css';
import { MessagesManager } from './messages-manager';
import { useMessages } from './use-messages';
import type { MessageItem } from './vocabulary';

export interface MessageBannerProps<Item extends MessageItem = MessageItem> extends MessagesProps<Item> {
  /** Whether the messages belong to a section of the page or to all of it. Default: "section". */
  type?: 'section' | 'page';
  ref?: Ref<RegionHandle>;
}

/** Messages across a section or across the page. */
export const MessageBanner = forwardRef(function MessageBanner<Item extends MessageItem>({
  ref,
  data,
  type = 'section',
  onClose,
  ...keys
}: MessageBannerProps<Item>) {
  // Changes need a new array: the effect that leads the focus on from a closed message depends on
  // the identity of `data`.
  const { rootRef, handlers, register } = useMessages(data, ref);
  return (
    <div ref={rootRef} class={type === 'section' ? css.section : undefined} {...handlers}>
      <MessagesManager data={data} animationStates={GROWING}>
        {({ item }) => (
          <Message
            {...keys}
            ref={register(item.key)}
            item={item}
            variant="banner"
            onClose={() => onClose?.(item)}
          />
        )}
      </MessagesManager>
    </div>
  );
});
