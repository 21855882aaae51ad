/*
 * Shows what a field says of its value as inline messages below it. The container turns each entry
 * into a message item without a close button and hands the items to MessagesManager, which calls
 * back for each one to have it drawn by ComponentMessage.
 */
import { classNames } from '../style/class-names';
import { usePackTexts } from '../surroundings/texts';
import { MessageDetail, MessageStartIcon } from './message-parts';
import css from './messages.module.css';
import { DEFAULT_ANIMATION_STATES, MessagesManager } from './messages-manager';
import type { MessageItem, Severity } from './vocabulary';

/** What a field says of its value. */
export interface ComponentMessageData {
  /** Default: "error". */
  severity?: Severity;
  detail?: string;
}

export interface ComponentMessageProps extends ComponentMessageData {
  /** Names the field for people who hear the message alone. */
  fieldLabel?: string;
}

/** A message below a field. */
export function ComponentMessage({ detail = '', fieldLabel, severity = 'error' }: ComponentMessageProps) {
  const texts = usePackTexts();
  // "none" has no text to look up, and no icon is drawn for it either.
  const word = severity === 'none' ? undefined : texts[`message_${severity}`]();
  // A label "Name" and the word "Error" give "Name Error"; if one is missing, the other stands
  // without a blank.
  const title = [fieldLabel, word].filter(Boolean).join(' ');
  return (
    <div class={classNames([css.inlineMessage, `zq-message-${severity}`])}>
      {severity !== 'none' && (
        <MessageStartIcon severity={severity} variant="inline" translations={{ [severity]: title }} />
      )}
      <MessageDetail item={{ key: 0, data: { detail } }} variant="inline" />
    </div>
  );
}

export interface ComponentMessageContainerProps {
  fieldLabel?: string;
  messages?: readonly ComponentMessageData[];
}

/** The messages of a field. */
export function ComponentMessageContainer({ fieldLabel, messages = [] }: ComponentMessageContainerProps) {
  // The place is the key: when the first of two messages goes, the second takes over key 0, and
  // key 1 is what leaves.
  const data = messages.map(
    ({ severity = 'error', detail }, key): MessageItem => ({
      key,
      data: { closeAffordance: 'off', severity, detail },
    }),
  );
  return (
    <div>
      <MessagesManager data={data} animationStates={DEFAULT_ANIMATION_STATES}>
        {({ item }) => <ComponentMessage {...item.data} fieldLabel={fieldLabel} />}
      </MessagesManager>
    </div>
  );
}
