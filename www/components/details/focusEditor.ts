import { Context } from 'zqs/zqcontext';

/**
 * Goes on in the field that a tap has opened, or at the row once it closes: what was tapped has gone, and with it the
 * place of keyboard and screen reader.
 */
export async function focusEditor(rows: Element | null): Promise<void> {
  await Context.getPageContext().getBusyContext().whenReady();
  const field = rows?.querySelector<HTMLInputElement>('.fact-editor input');
  if (field?.role === 'combobox') {
    openChoices(field);
  } else if (field) {
    field.focus();
    field.select();
  } else if (document.activeElement === document.body) {
    rows?.querySelector<HTMLElement>('button')?.focus();
  }
}

/** Keeps the field in sight in which somebody types. */
export async function showField(): Promise<void> {
  await Context.getPageContext().getBusyContext().whenReady();
  document.activeElement?.closest('.fact-editor > *')?.scrollIntoView({ block: 'nearest' });
}

/** Shows the choices as a tap beside the text does, which leaves the room of the phone's keyboard to them. */
function openChoices(field: HTMLInputElement): void {
  // Another tap would close them.
  if (field.ariaExpanded === 'true') return;
  field.parentElement?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
}
