import { getPressedKey } from 'zqs/zqpressedkey';
import type { ValueUpdateDetail } from '../shared/types';
import { isMeantForItems, type KeyExtractor } from './item-input';
import { isKeyGiven } from './keys';

/**
 * Lets the user choose one item of a collection, by click or Enter. `selectionProps` go on its root; without a change
 * handler there are none.
 */
export function useSingleSelection<K>(
  getKey: KeyExtractor<K>,
  selectedKey: K | undefined,
  onChange?: (detail: ValueUpdateDetail<K>) => void,
) {
  if (!onChange) return { selectionProps: {} };
  const choose = (event: Event) => {
    const key = getKey(event.target as Element);
    if (!isKeyGiven(key) || key === selectedKey) return;
    onChange({ value: key });
    if (event.type === 'click') event.stopPropagation();
  };
  const selectionProps = {
    onClick: choose,
    onKeyDown: (event: KeyboardEvent) => {
      if (getPressedKey(event) === 'Enter' && isMeantForItems(event, getKey)) event.preventDefault();
    },
    onKeyUp: (event: KeyboardEvent) => {
      if (getPressedKey(event) === 'Enter' && isMeantForItems(event, getKey)) choose(event);
    },
  };
  return { selectionProps };
}
