/** What a message tells, and how it comes and goes. */
export interface MessageRecord {
  summary?: string;
  detail?: string;
  /** Gives the message its colour, icon and category. Default: "error". */
  severity?: 'confirmation' | 'info' | 'warning' | 'error' | 'fatal' | 'none';
  /** Stands before the summary in place of the word for the severity. */
  category?: string;
  /** The address of a picture that takes the place of the severity's icon. */
  icon?: string;
  /** When it happened, as an ISO text. */
  timestamp?: string;
  /** "defaults" beeps; an address is played. Default: "none". */
  sound?: string;
  /**
   * Milliseconds after which the message closes by itself, unless the mouse is on it or the focus in it; "on" leaves the
   * time to the toolkit. Default: "off".
   */
  autoTimeout?: 'on' | 'off' | number;
  /** "none" leaves the closing to the page. By default there is a button, and Escape and swipes close, too. */
  closeAffordance?: 'defaults' | 'none';
}

export interface MessageTexts {
  /** The words for the severities. */
  categories?: Record<string, string>;
  labelCloseIcon?: string;
}

export interface MessageProps {
  /** What the message tells. One that the user has closed shows again when it gets another text. */
  message?: MessageRecord;
  /** Whether the message shows its category. Default: "auto". */
  displayOptions?: { category?: 'auto' | 'none' };
  /** Texts that replace the toolkit's own. */
  translations?: MessageTexts;
}
