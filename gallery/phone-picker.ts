/** Stands in for the picker of a phone, which an app's bridge puts into the window. */
interface Wish {
  date: Date;
  mode: 'date' | 'time' | 'datetime';
}

const TYPES = { date: 'date', time: 'time', datetime: 'datetime-local' };

function write(date: Date, mode: Wish['mode']): string {
  // The ISO text is in UTC, so the time is shifted first to make it show local digits: two hours
  // ahead of UTC, 10:00 UTC is written as 12:00. The cut at 16 characters drops the seconds.
  const local = new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 16);
  const [day, time] = local.split('T');
  return { date: day, time, datetime: local }[mode];
}

function read(text: string, { date, mode }: Wish): Date {
  if (mode === 'datetime') return new Date(text);
  // A date alone would be read as UTC, so midnight is added to make it local. A time alone keeps
  // the day of the wish.
  return new Date(mode === 'date' ? `${text}T00:00` : `${write(date, 'date')}T${text}`);
}

export function showPhonePicker(
  wish: Wish,
  pick: (date: Date) => void,
  fail: (reason: string) => void,
): void {
  const dialog = document.createElement('dialog');
  const form = document.createElement('form');
  form.method = 'dialog';
  const input = document.createElement('input');
  input.type = TYPES[wish.mode];
  input.value = write(wish.date, wish.mode);
  const buttons = ['Cancel', 'OK'].map((label) => {
    const button = document.createElement('button');
    button.textContent = button.value = label;
    return button;
  });
  form.append(input, ...buttons);
  dialog.append(form);
  document.body.append(dialog);
  dialog.addEventListener('close', () => {
    dialog.remove();
    // The dialog returns the value of the button pressed. Escape leaves it empty and so counts as
    // cancelling, as does OK without a value.
    if (dialog.returnValue === 'OK' && input.value) pick(read(input.value, wish));
    else fail('cancelled by user');
  });
  dialog.showModal();
}
