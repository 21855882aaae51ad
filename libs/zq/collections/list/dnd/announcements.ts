import type { _zqListView } from '../engine/list-engine';
import type { DropPosition } from './drop-indicator';

const PLACES: Record<DropPosition, string> = {
  before: 'accessibleReorderBeforeItem',
  after: 'accessibleReorderAfterItem',
  inside: 'accessibleReorderInsideItem',
};

function getLabel(item: HTMLElement): string {
  return item.getAttribute('aria-label') ?? item.textContent?.trim() ?? '';
}

/** Says where items go that the user moves. */
export function announcePlace(engine: _zqListView, item: HTMLElement, position: DropPosition): void {
  engine.announcer.announce(engine.getTranslatedString(PLACES[position], { item: getLabel(item) }));
}

/** @param command what was done with the items, as the menu calls it */
export function announceItems(engine: _zqListView, command: string, items: HTMLElement[]): void {
  engine.announcer.announce([command, ...items.map(getLabel)].join(', '));
}
