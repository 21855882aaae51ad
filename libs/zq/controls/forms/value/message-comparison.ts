import { Message } from 'zqs/zqmessaging';

function isSame(message: Message, other: Message): boolean {
  return (
    message.summary === other.summary &&
    message.detail === other.detail &&
    Message.getSeverityLevel(message.severity) === Message.getSeverityLevel(other.severity)
  );
}

/** Whether two lists tell the user the same, in any order. Each message has a partner of its own. */
export function areSameMessages(messages: readonly Message[], others: readonly Message[]): boolean {
  if (messages.length !== others.length) return false;
  const unmatched = [...others];
  return messages.every((message) => {
    const index = unmatched.findIndex((other) => isSame(message, other));
    if (index >= 0) unmatched.splice(index, 1);
    return index >= 0;
  });
}
