import type { Ref } from 'preact';
import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { FocusTrap } from '../focus/focus-trap';
import type { RegionHandle } from '../focus/messages-focus-manager';
import { mergeProps } from '../input/merge-props';
import type { Handlers } from '../input/toggle';
import { forwardRef } from '../surroundings/forward-ref';
import { usePackTexts } from '../surroundings/texts';
import { GROWING } from './animations';
import { useLiveText } from './live-region';
import { Message, type MessagesProps } from './message';
import { MessageLayer, type MessagePosition } from './message-layer';
import css from './messages.module.css';
import { MessagesManager } from './messages-manager';
import type { RendererIdentifier } from './renderers';
import { useMessages } from './use-messages';
import type { MessageItem } from './vocabulary';

export type { MessageItem } from './vocabulary';

export interface MessageToastProps<Item extends MessageItem = MessageItem> extends MessagesProps<Item> {
  /** Where the messages stand in the window. Default: "bottom". */
  position?: MessagePosition;
  /** The template for the icons, as for the details. */
  startIconRendererKey?: RendererIdentifier;
  ref?: Ref<RegionHandle>;
}

/** Milliseconds within which toasts that come one after the other are told of together. */
const TOGETHER = 100;

/** Nobody gets the focus back from the trap: F6, Escape and closing lead on from the messages. */
const NOBODY = { current: null };

/** Messages that float above the page, which people go on using. */
export const MessageToast = forwardRef(function MessageToast<Item extends MessageItem>({
  ref,
  data,
  position,
  onClose,
  ...keys
}: MessageToastProps<Item>) {
  const [hasShown, setHasShown] = useState(false);
  const [isTrapping, setIsTrapping] = useState(false);
  const { rootRef, handlers, controller, register } = useMessages(data, ref, () => setIsTrapping(true));
  const news = useNews(data.length);
  // At once, or the order would change under the fingers of who is on the way already.
  useLayoutEffect(() => {
    if (data.length === 0) return;
    setHasShown(true);
    controller.prioritize();
  }, [data]);

  const root: Handlers = mergeProps<Handlers>(handlers, {
    onFocusOut({ relatedTarget }: FocusEvent) {
      // What is closed gives the focus to the next message after this.
      if (relatedTarget && !rootRef.current?.contains(relatedTarget as Node)) setIsTrapping(false);
    },
  });
  return (
    <>
      <span class="zq-helper-hidden-accessible" aria-live="polite" aria-atomic="true">
        {news}
      </span>
      {(hasShown || data.length > 0) && (
        <MessageLayer position={position}>
          <div ref={rootRef} class={css.toasts} {...root}>
            <FocusTrap isTrapping={isTrapping} restoreFocusRef={NOBODY}>
              <MessagesManager data={data} animationStates={GROWING}>
                {({ item }) => (
                  <Message
                    {...keys}
                    ref={register(item.key)}
                    item={item}
                    variant="toast"
                    onClose={() => onClose?.(item)}
                  />
                )}
              </MessagesManager>
            </FocusTrap>
          </div>
        </MessageLayer>
      )}
    </>
  );
});

/** What screen readers tell of toasts coming and going. */
function useNews(count: number): string {
  const texts = usePackTexts();
  const [news, setNews] = useState('');
  const toldNews = useLiveText(news, TOGETHER);
  const earlierCount = useRef(0);
  useEffect(() => {
    const earlier = earlierCount.current;
    earlierCount.current = count;
    if (count > earlier) {
      const text = texts.message_navigationToMessagesRegion();
      // Only what comes into the region is heard, not the same text again, nor one that has lost a blank.
      setNews(toldNews === `${text}\u00a0` ? `\u00a0${text}` : `${text}\u00a0`);
    } else if (count === 0) {
      setNews(earlier > 0 ? texts.messageToast_allMessagesClosed() : '');
    }
  }, [count]);
  return toldNews;
}
