/** `zq-highlight-text` shows a text, and marks in it what somebody looks for. */
import { CustomElementBridge, type DefinitionalElementContext } from 'zqs/zqcomponentcore';
import { splitAtMatches } from 'zqs/zqtextmatches';

export interface HighlightTextProps {
  /** The text to show. */
  text?: string;
  /** What to mark wherever it occurs, in capitals or not. */
  matchText?: string;
}

/** What `zq-highlight-text` shows: pieces of text, the matches among them in marks. */
export function markMatches(text: string, term: string): (Text | HTMLElement)[] {
  return splitAtMatches(text, term).map((part, i) => {
    if (i % 2 === 0) return document.createTextNode(part);
    const mark = document.createElement('mark');
    mark.className = 'zq-highlight-text-match';
    mark.textContent = part;
    return mark;
  });
}

class zqHighlightText {
  constructor(private readonly context: DefinitionalElementContext<HighlightTextProps>) {}

  updateDOM(): void {
    const { text = '', matchText = '' } = this.context.props;
    this.context.element.replaceChildren(...markMatches(text, matchText));
  }
}

declare global {
  interface TorvikComponents {
    /** A text in which the places stand out that match what somebody looks for. */
    'zq-highlight-text': { props: HighlightTextProps };
  }
}

CustomElementBridge.register('zq-highlight-text', {
  metadata: {
    properties: { text: { type: 'string' }, matchText: { type: 'string' } },
    extension: { _CONSTRUCTOR: zqHighlightText },
  },
});
