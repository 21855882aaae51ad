/** The words of the message family. */
import { stringLiteralArray } from '../shared/lists';

export const variants = stringLiteralArray(['banner', 'inline', 'toast']);
export type MessageVariant = (typeof variants)[number];

export const severities = stringLiteralArray(['error', 'warning', 'confirmation', 'info', 'none']);
export type Severity = (typeof severities)[number];

/** What a message tells. */
export interface MessageData {
  severity?: Severity;
  summary?: string;
  detail?: string;
  /** When it happened, as an ISO text. */
  timestamp?: string;
  /** "off" leaves the closing to the owner. Default: "on". */
  closeAffordance?: 'on' | 'off';
  /** "default" beeps; an address is played. Default: "none". */
  sound?: string;
}

/** A message among others. Its key stays the same while it is shown. */
export interface MessageItem<Data extends MessageData = MessageData> {
  key: string | number;
  data: Data;
}

const ISO_TIMESTAMP = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}(:\d{2}([.,]\d+)?)?(Z|[+-]\d{2}(:?\d{2})?)?$/;

/** Whether a message's field can be shown. Applications may write anything there. */
export function isValidValueForProp(
  value: unknown,
  kind: 'severity' | 'timestamp' | 'string' = 'string',
): value is string {
  if (typeof value !== 'string') return false;
  if (kind === 'severity') return (severities as string[]).includes(value);
  if (kind === 'timestamp') return ISO_TIMESTAMP.test(value) && !Number.isNaN(Date.parse(value));
  return value !== '';
}
