import { Translations } from 'zqs/zqtranslation';

/** Milliseconds that screen readers need to notice a region before its content changes. */
const NOTICE_DELAY = 250;

/**
 * Says that rows are missing, on a button that tries again. Collections put it where the rows would have come. Those
 * that render virtual nodes write the same elements and classes.
 * @param text where the page may word it itself
 */
export function makeFailureNotice(
  tryAgain: () => void,
  text = Translations.getTranslatedString('zq-zqListView.msgFetchFailed'),
): HTMLElement {
  const icon = document.createElement('span');
  icon.className = 'zq-component-icon zq-failure-retry-icon';
  icon.setAttribute('role', 'img');
  icon.setAttribute('aria-label', Translations.getTranslatedString('zq-zqListView.accessibleTryAgain'));
  const button = document.createElement('button');
  button.type = 'button';
  button.className = 'zq-failure-notice zq-choosable';
  const message = document.createTextNode(text);
  button.append(message, icon);
  button.addEventListener('click', tryAgain);
  const notice = document.createElement('div');
  notice.setAttribute('role', 'status');
  notice.append(button);
  // Only what changes in a region gets spoken, also when it says the same again.
  setTimeout(() => message.replaceWith(text), NOTICE_DELAY);
  return notice;
}
