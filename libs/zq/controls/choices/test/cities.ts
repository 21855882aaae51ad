/** Fields that offer cities, and what the user sees of them. */
import { bind } from '../../../test/page';

export const CITIES = [
  { value: 1, label: 'Berlin' },
  { value: 2, label: 'Bern' },
  { value: 3, label: 'Oslo' },
];

export async function showCombobox<T extends 'zq-combobox-one' | 'zq-combobox-many'>(
  tag: T,
  attributes: string,
  viewModel: object = {},
  content = '',
) {
  await bind(`<${tag} id="city" ${attributes}>${content}</${tag}>`, { options: CITIES, ...viewModel });
  const field = document.querySelector(tag)!;
  return { field, input: field.querySelector('input')! };
}

/** The texts of the open list. */
export function getResults(): (string | null)[] {
  const items = document.querySelectorAll<HTMLElement>('#zq-listbox-drop .zq-listbox-result-selectable');
  return [...items].filter((item) => item.offsetHeight > 0).map(({ textContent }) => textContent);
}
