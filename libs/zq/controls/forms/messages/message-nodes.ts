/** Makes the nodes for what fields tell their users. */
import { DomUtils } from 'zqs/zqdomutils';
import { Message } from 'zqs/zqmessaging';
import { Translations } from 'zqs/zqtranslation';

function makeElement(tag: string, className: string, ...content: (Node | string)[]): HTMLElement {
  const element = document.createElement(tag);
  element.className = className;
  element.append(...content);
  return element;
}

/** Text stays text. Only help that an application marked as markup is shown as such, after it was cleaned. */
export function makeText(text: string, isMarkupAllowed = false): Node {
  const isMarkup = isMarkupAllowed && DomUtils.isHTMLContent(text);
  if (!isMarkup) return makeElement('span', '', text);
  return DomUtils.cleanHtml(text.slice('<html>'.length, -'</html>'.length));
}

/** One thing to know about a field; nothing for an empty text. */
export function makeHint(kind: string, text?: string | null, isMarkupAllowed = false): HTMLElement[] {
  if (!text) return [];
  return [
    makeElement('div', `zq-form-control-hint zq-form-control-hint-${kind}`, makeText(text, isMarkupAllowed)),
  ];
}

/** The icon of a message. Its name tells those who don't see it how serious the message is. */
function makeSeverityIcon(severity: string): HTMLElement {
  const icon = makeElement('span', `zq-component-icon zq-message-icon zq-message-icon-${severity}`);
  icon.setAttribute('role', 'img');
  icon.setAttribute('aria-label', Translations.getTranslatedString(`zq-message.${severity}`));
  return icon;
}

/** Whether the detail of a message says all that there is to say. */
function isDetailEnough(message: Message): boolean {
  const { ComponentMessage } = Message;
  return Boolean(message.detail) && !(message instanceof ComponentMessage && message._options.isSummaryOwn);
}

/** @param isSummaryShown also shows the summary of a message whose detail says it all */
export function makeMessages(messages: readonly Message[], isSummaryShown = false): HTMLElement[] {
  return messages.map((message) => {
    const { summary, detail, severity } = message;
    const type = Message.getSeverityType(severity);
    const look = type === 'fatal' ? 'error' : type;
    const text = makeElement('div', 'zq-message-text');
    if (summary && (isSummaryShown || !isDetailEnough(message))) {
      text.append(makeElement('div', detail ? 'zq-message-summary' : 'zq-message-detail', summary));
    }
    if (detail) text.append(makeElement('div', 'zq-message-detail', detail));
    return makeElement('div', `zq-message-entry zq-message-${look}`, makeSeverityIcon(type), text);
  });
}
