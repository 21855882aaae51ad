/** Shows a modal warning with one button, which closes it. */
export function showWarningDialog(title: string, message: string, buttonText: string): void {
  const dialog = document.createElement('dialog');
  dialog.className = 'warning-dialog';
  const heading = document.createElement('h2');
  heading.textContent = title;
  const text = document.createElement('p');
  text.textContent = message;
  const form = document.createElement('form');
  form.method = 'dialog';
  const button = document.createElement('button');
  button.className = 'greenbutton';
  button.textContent = buttonText;
  form.append(button);
  dialog.append(heading, text, form);
  dialog.addEventListener('close', () => dialog.remove());
  document.body.append(dialog);
  dialog.showModal();
}
