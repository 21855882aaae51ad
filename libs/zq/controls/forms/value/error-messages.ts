import { type ComponentMessage, type ComponentMessageOptions, Message, type Severity } from 'zqs/zqmessaging';
import { Translations } from 'zqs/zqtranslation';

interface MessageRecord {
  summary?: string;
  detail?: string;
  severity?: Severity;
}

/** What an application, a converter or a validator may throw. */
interface Failure extends MessageRecord {
  message?: string;
  isSummaryOwn?: boolean;
  getMessage?(): MessageRecord;
  /** Some report several failures at once. */
  _messages?: readonly MessageRecord[];
}

function explain(failure: Failure): MessageRecord {
  if (typeof failure.getMessage === 'function') return failure.getMessage();
  const { summary, detail, message } = failure;
  return summary || detail ? { summary, detail } : { detail: message };
}

/** Whether what was thrown says something of the value, and not that nobody could find out about it. */
export function isVerdict(error: unknown): boolean {
  const { getMessage, summary, detail, _messages } = Object(error) as Failure;
  return typeof getMessage === 'function' || Boolean(summary || detail || _messages?.length);
}

/** The messages with which a field tells its user of a failure, whatever was thrown. */
export function toMessages(error: unknown, options: ComponentMessageOptions): ComponentMessage[] {
  const failure = Object(error) as Failure;
  const records = failure._messages?.length ? failure._messages : [explain(failure)];
  return records.map(
    ({ summary, detail, severity }) =>
      new Message.ComponentMessage(
        summary || Translations.getTranslatedString('zq-message.error'),
        detail || Translations.getTranslatedString('zq-converter.detail'),
        severity ?? Message.SEVERITY_LEVEL.ERROR,
        { ...options, isSummaryOwn: failure.isSummaryOwn || Boolean(summary && !detail) },
      ),
  );
}
