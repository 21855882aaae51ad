import 'zqs/zqbutton';
import 'zqs/zqdialog';
import { coverScreen } from './way';

/** Makes an element beside the bound page, which needs no bindings. */
function create<N extends 'zq-button' | 'zq-dialog'>(name: N): HTMLElementTagNameMap[N] {
  const element = document.createElement(name);
  element.dataset.zqBindingProvider = 'none';
  return element;
}

let reading: Promise<unknown> = Promise.resolve();

/** Resolves when the user has closed all warnings that were shown until now. */
export function whenWarningsAreRead(): Promise<unknown> {
  return reading;
}

/**
 * Shows a modal warning with one button, which closes it.
 * @returns whether it was closed by that, and not by Back or Escape
 */
export function showWarningDialog(title: string, message: string, buttonText: string): Promise<boolean> {
  const dialog = create('zq-dialog');
  dialog.className = 'warning-dialog';
  dialog.dialogTitle = title;
  dialog.cancelBehavior = 'escape';
  dialog.dragAffordance = 'none';
  dialog.initialVisibility = 'show';
  const text = document.createElement('p');
  text.textContent = message;
  const button = create('zq-button');
  button.slot = 'footer';
  button.label = buttonText;
  button.chroming = 'solid';
  let isAccepted = false;
  button.addEventListener('zqAction', () => {
    isAccepted = true;
    dialog.close();
  });
  dialog.append(text, button);
  document.body.append(dialog);
  const uncover = coverScreen(() => dialog.close());
  const isClosed = new Promise<boolean>((resolve) => {
    dialog.addEventListener('zqClose', () => {
      uncover();
      dialog.remove();
      resolve(isAccepted);
    });
  });
  reading = Promise.all([reading, isClosed]);
  return isClosed;
}
