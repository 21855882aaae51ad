import { coverScreen } from '../../way';

let shown: object | undefined;

/** Tells by another object each time that choices show; nothing while none do. */
export function getShownChoices(): object | undefined {
  return shown;
}

/** Lets Back close the choices that a field is about to show over the screen. */
export async function coverChoices({ target }: Event): Promise<void> {
  // They show only when nobody keeps them closed.
  await Promise.resolve();
  const field = (target as Element).querySelector('[aria-expanded="true"]');
  if (!field) return;
  const uncover = coverScreen(() =>
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })),
  );
  const observer = new MutationObserver(() => {
    observer.disconnect();
    if (shown === observer) shown = undefined;
    uncover();
  });
  observer.observe(field, { attributeFilter: ['aria-expanded'] });
  shown = observer;
}
