/** What makes an option of the page a choice: an input and a label around the option. */
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import type { OptionElement } from 'zqs/zqoption';
import 'zqs/zqoption';
import { type ChoiceType, makeSpan } from './choice-item';

const ID_SUFFIXES = { checkbox: '|cb', radio: '|rb' };

/** @param groupName keeps the radios of a set together, and apart from those of others */
export function giveInput(option: OptionElement, type: ChoiceType, groupName: string): HTMLInputElement {
  option.id = ElementUtils.getUniqueId(option.id);
  const input = document.createElement('input');
  input.type = type;
  input.id = option.id + ID_SUFFIXES[type];
  input.disabled = Boolean(option.disabled);
  input.dataset.zqOptionId = option.id;
  if (type === 'radio') input.name = groupName;
  const label = document.createElement('label');
  label.htmlFor = input.id;
  const item = makeSpan('zq-choice-item');
  option.before(item);
  label.append(option);
  item.append(input, label);
  return input;
}

/** The option that an input stands for. An input of the page's own has none. */
export function findOption(input: HTMLInputElement): OptionElement | null {
  return input.closest('.zq-choice-item')?.querySelector<OptionElement>('zq-option') ?? null;
}
