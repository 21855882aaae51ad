/*
 * Draws one message of a list, as a banner or a toast, from the data of its item. Severity and
 * templates are settled first: a template for the icon takes the place of the severity's icon, and
 * details without a template are shown as plain text. The message doesn't remove itself; its
 * button calls `onClose`, and the owner of the list then takes the item out of `data`. Its element
 * can take the focus from code but not by Tab, which useMessages relies on.
 */
import type { Ref } from 'preact';
import { useEffect } from 'preact/hooks';
import { classNames } from '../style/class-names';
import { forwardRef } from '../surroundings/forward-ref';
import { usePackTexts } from '../surroundings/texts';
import {
  MessageCloseButton,
  MessageCustomStartIcon,
  MessageDetail,
  MessageStartIcon,
  MessageSummary,
  MessageTimestamp,
} from './message-parts';
import css from './messages.module.css';
import { findRenderer, type RendererIdentifier, type Renderers } from './renderers';
import { playSound } from './sound';
import { isValidValueForProp, type MessageItem, type Severity } from './vocabulary';

/** What the lists of messages share. */
export interface MessagesProps<Item extends MessageItem> {
  data: readonly Item[];
  /** The user wants to close a message, which the owner then takes out of `data`. */
  onClose?(item: Item): void;
  /** The template for the details: its name, or a function that gives one for each message. */
  detailRendererKey?: RendererIdentifier;
  renderers?: Renderers;
}

interface MessageProps extends Omit<MessagesProps<MessageItem>, 'data' | 'onClose'> {
  ref?: Ref<HTMLDivElement>;
  item: MessageItem;
  variant: 'banner' | 'toast';
  startIconRendererKey?: RendererIdentifier;
  /**
   * Takes no item, as the lists bind theirs when they render the message.
   */
  onClose?(): void;
}

/** Applications may know more severities. What they mean is hardly good. */
function getSeverity({ severity }: MessageItem['data']): Severity {
  // The result also picks a text that is called as a function, so a severity without one would
  // throw while rendering.
  return isValidValueForProp(severity, 'severity') ? (severity as Severity) : 'error';
}

/** A single banner or toast. */
export const Message = forwardRef(({ ref, item, variant, renderers, onClose, ...keys }: MessageProps) => {
  const texts = usePackTexts();
  // Without a `closeAffordance` the message gets a close button; a value other than "on" leaves it
  // out.
  const { summary, timestamp, sound, closeAffordance = 'on' } = item.data;
  const severity = getSeverity(item.data);
  const type = variant === 'banner' ? 'MessageBanner' : 'MessageToast';
  // A name that isn't among the renderers is logged and gives undefined, so the icon of the
  // severity appears after all. `type` only names the component in that error.
  const iconRenderer = findRenderer(item, keys.startIconRendererKey, renderers, type);
  // The empty list plays the sound once, when the message appears. New data under the same key
  // doesn't play it again.
  useEffect(() => {
    if (isValidValueForProp(sound)) playSound(sound);
  }, []);
  const titles = { [severity]: severity === 'none' ? undefined : texts[`message_${severity}`]() };
  return (
    <div
      ref={ref}
      role="alert"
      tabIndex={-1}
      class={classNames([
        'zq-message-container',
        `zq-message-${severity}`,
        css.message,
        css[`${variant}Message`],
      ])}
    >
      {iconRenderer && <MessageCustomStartIcon item={item} renderer={iconRenderer} />}
      {!iconRenderer && severity !== 'none' && (
        <MessageStartIcon severity={severity} variant={variant} translations={titles} />
      )}
      <div class={classNames(['zq-message-text-parts', css.content])}>
        <div class={css.header}>
          {isValidValueForProp(summary) && <MessageSummary text={summary} variant={variant} />}
          {isValidValueForProp(timestamp, 'timestamp') && (
            <MessageTimestamp value={timestamp} variant={variant} />
          )}
        </div>
        <MessageDetail
          item={item}
          variant={variant}
          renderer={findRenderer(item, keys.detailRendererKey, renderers, type)}
        />
      </div>
      {closeAffordance === 'on' && (
        <MessageCloseButton title={texts.message_close()} variant={variant} onAction={onClose} />
      )}
    </div>
  );
});
