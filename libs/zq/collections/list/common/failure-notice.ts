import { Translations } from 'zqs/zqtranslation';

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
  const button = document.createElement('button');
  button.type = 'button';
  button.className = 'zq-failure-notice zq-choosable';
  button.append(text, icon);
  button.addEventListener('click', tryAgain);
  const notice = document.createElement('div');
  notice.setAttribute('role', 'status');
  notice.append(button);
  return notice;
}
