import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { DomUtils } from 'zqs/zqdomutils';
import { getIndexes } from '../engine/contexts';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import { findItem, type GridItem } from '../engine/grid-items';
import { CLASSES } from '../style-classes';
import { toCurrentCell } from './active-cell';
import { RESIZER_CLASS } from './resizing';

const CLICKED_ICONS = `.${CLASSES.sortIcon}, .${CLASSES.disclosureIcon}`;
const ICONS = `${CLICKED_ICONS}, .${RESIZER_CLASS}`;

/** Takes in presses and what the pointer is over. */
export class GridPointer {
  #hovered: HTMLElement[] = [];
  /** The last one. When it was refused, its default was prevented. */
  #pressed?: MouseEvent;

  constructor(private readonly grid: LumoDataGrid) {
    const { databody } = grid.frame;
    // A finger that scrolls makes no such event, but one that taps does.
    databody.addEventListener('mousedown', (event) => this.#press(event));
    databody.addEventListener('click', (event) => this.#click(event));
    databody.addEventListener('dblclick', (event) => this.#pressTwice(event));
    databody.addEventListener('mouseover', (event) => {
      if (!DomUtils.isCompatibilityMouseEvent(event)) this.#hover(event.target as Element);
    });
    databody.addEventListener('mouseleave', () => this.#hover(null));
    grid.drags.add((press, item) => {
      const isWanted =
        press.pointerType !== 'touch' && grid.selection.isMultiple() && item && !isForControl(press, item);
      // What is selected can be dragged, and the browser does that.
      if (!isWanted || item.type === 'label' || item.element.draggable) return undefined;
      if (item.type === 'header' && !grid.selection.canSelectBy(item)) return undefined;
      return {
        scrolls: true,
        move: ({ event }) => {
          if (!this.#pressed?.defaultPrevented)
            grid.selection.dragTo(grid.scrolling.getIndexesAt(event), item, event);
        },
        end: () => {},
      };
    });
  }

  #press(event: MouseEvent): void {
    const { grid } = this;
    this.#pressed = event;
    const item = grid.findItem(event.target);
    grid.active.isMenuDue = event.button === 2 && !event.defaultPrevented;
    if (event.defaultPrevented) return;
    if (!item) {
      this.#notePress('rest');
      if (!DomUtils.isMainPress(event) || !this.#isCorner(event.target)) return;
      if (grid.editing.close(event)) grid.selection.selectAll(event);
      else event.preventDefault();
      return;
    }
    if (!grid.editing.allowsPress(item, event)) {
      event.preventDefault();
      return;
    }
    if (grid.editing.isEdited(item)) return;
    const isControl = isForControl(event, item);
    const { active } = grid;
    this.#notePress('item');
    if (active.actionableMode.isOn() && !isControl) active.actionableMode.exit();
    if (!active.moveTo(toCurrentCell(item), event, true)) {
      event.preventDefault();
      return;
    }
    if (isControl) {
      // A menu is for its row, too. The middle button opens links.
      if (!DomUtils.isMainPress(event) && event.button !== 1) this.#select(item, event);
      return;
    }
    active.focus();
    // A mouse must not lose what it points at, but a finger wants to see what it has chosen.
    if (grid.touchHandles.areWanted() && item.type === 'cell') grid.scrolling.reveal(getIndexes(item));
    // What can be dragged stays selected until the click shows that it isn't.
    if (!item.element.draggable) this.#select(item, event);
  }

  /** Holds until the browser has given the focus to what was pressed. */
  #notePress(pressed: 'item' | 'rest'): void {
    const { active } = this.grid;
    active.pressed = pressed;
    setTimeout(() => {
      active.pressed = null;
    });
  }

  /** The icons in a header do something else. */
  #select(item: GridItem, event: MouseEvent): void {
    if (!(event.target as Element).closest(ICONS)) this.grid.selection.press(item, event);
  }

  #click(event: MouseEvent): void {
    const item = findItem(event.target, this.grid.root);
    const target = getClicked(event);
    if (item?.type !== 'header') return;
    if (item.element.draggable) this.#select(item, event);
    if (target.closest(`.${CLASSES.sortIcon}`)) this.grid.sorting.toggle(item, event);
    else if (target.closest(`.${CLASSES.disclosureIcon}`)) this.grid.disclosure.toggle(item, event);
    else return;
    event.preventDefault();
  }

  #pressTwice(event: MouseEvent): void {
    const item = findItem(event.target, this.grid.root);
    if (item?.type === 'cell' && !isForControl(event, item)) this.grid.editing.open(event);
  }

  /** Whether a press there is for everything. */
  #isCorner(target: EventTarget | null): boolean {
    return target === this.grid.frame.corners.topStart;
  }

  /** Shows what a click would select. */
  #hover(target: Element | null): void {
    const elements = target && !this.grid.drags.isDragging() ? this.#getHoverElements(target) : [];
    if (elements.length === this.#hovered.length && elements.every((each, i) => each === this.#hovered[i]))
      return;
    for (const element of this.#hovered) element.classList.remove(CLASSES.hover);
    for (const element of elements) element.classList.add(CLASSES.hover);
    this.#hovered = elements;
  }

  #getHoverElements(target: Element): HTMLElement[] {
    const { selection, frame } = this.grid;
    const item = this.grid.findItem(target);
    if (!item) return this.#isCorner(target) && selection.isMultiple() ? [frame.corners.topStart] : [];
    if (item.type === 'label') return selection.isMultiple() ? [item.element] : [];
    if (!selection.isEnabled()) return [];
    if (item.type === 'header') return selection.canSelectBy(item) ? [item.element] : [];
    if (!selection.isRowMode()) return [item.element];
    return [...new Set(item.row.cells.filter(Boolean))].map(({ element }) => element);
  }
}

/** The edge of a header that a finger can take hold of lies over the icon beside it, which a tap is for. */
function getClicked({ target, clientX, clientY }: MouseEvent): Element {
  const element = target as Element;
  if (element.closest(CLICKED_ICONS)) return element;
  const below = document.elementsFromPoint(clientX, clientY);
  return below.find(({ classList }) => !classList.contains(RESIZER_CLASS)) ?? element;
}

/** Whether a press is meant for something inside of the item. */
export function isForControl({ target }: Event, { element }: GridItem): boolean {
  return DataCollectionUtils.isElementOrAncestorFocusable(target as Element, (each) => each === element);
}
