export interface PickOptions {
  /** File-name extensions and types, as a file input takes them. Without them, any file can be chosen. */
  accept?: string[] | null;
  selectionMode?: 'single' | 'multiple';
  /** Which camera or recorder a phone is to offer in place of its files. */
  capture?: 'none' | 'environment' | 'user' | 'implementation';
}

/** Opens the platform's file chooser. Nobody is called when the user chooses nothing. */
export function pickFiles(
  callback: (files: FileList) => void,
  { accept, selectionMode, capture }: PickOptions,
): void {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = accept?.join() ?? '';
  input.multiple = selectionMode === 'multiple';
  // Without a value, the phone decides which camera it offers.
  if (capture && capture !== 'none')
    input.setAttribute('capture', capture === 'implementation' ? '' : capture);
  input.addEventListener('change', () => callback(input.files as FileList), { once: true });
  // Phones may forget an input that isn't in the page, with what the user is about to choose.
  input.hidden = true;
  for (const end of ['change', 'cancel']) input.addEventListener(end, () => input.remove());
  document.body.append(input);
  input.click();
}
