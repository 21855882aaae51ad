/*
 * Shows on a header whether what is below it is expanded, going by the header's metadata, and
 * turns a toggle into a request event. A toggle changes only the element, not the metadata, so the
 * next dressing goes by the metadata again.
 */
import type { PlainRecord } from 'zqs/zqcore-base';
import { describeHeader } from '../engine/contexts';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { GridFeature } from '../engine/grid-feature';
import type { GridHeader, GridItem } from '../engine/grid-items';
import { CLASSES } from '../style-classes';
import { describeSize } from './spoken-labels';

type State = 'expanded' | 'collapsed';

/** Lets users ask for what is below a header. The application expands its data. */
export class GridDisclosure implements GridFeature {
  constructor(private readonly grid: LumoDataGrid) {}

  toggle(header: GridHeader, event: Event): boolean {
    const state = getState(header);
    if (!state) return false;
    // Read from the element, not the metadata: two toggles in a row on a collapsed header ask to
    // expand, then to collapse, even if the data hasn't changed in between.
    const isExpanding = header.element.ariaExpanded !== 'true';
    this.#show(header, isExpanding ? 'expanded' : 'collapsed');
    const detail = { item: describeHeader(header), axis: header.axis };
    this.grid.fireEvent(isExpanding ? 'expandRequest' : 'collapseRequest', event, detail);
    return true;
  }

  dress(item: GridItem): void {
    if (item.type !== 'header') return;
    const state = getState(item);
    const { treeDepth } = (item.metadata.metadata ?? {}) as PlainRecord;
    // An element may be dressed again, and would otherwise gather a second icon or keep one after
    // its state has gone.
    item.element.querySelector(`:scope > .${CLASSES.disclosureIcon}`)?.remove();
    item.element.style.setProperty('--zq-datagrid-depth', String(treeDepth ?? 0));
    // A depth of 0 still marks a tree header; only an undefined one doesn't.
    item.element.classList.toggle('zq-datagrid-tree-header', treeDepth !== undefined);
    if (!state) {
      item.element.ariaExpanded = null;
      return;
    }
    const icon = document.createElement('span');
    icon.className = `zq-component-icon zq-icon-directional ${CLASSES.disclosureIcon}`;
    icon.setAttribute('aria-hidden', 'true');
    item.element.prepend(icon);
    // Has to follow the prepending, as it looks the icon up in the element to set its tip.
    this.#show(item, state);
  }

  /** The older trees expand and collapse by themselves, and only tell of it. */
  follow(state: State): void {
    const { grid } = this;
    grid.announcer.announce(
      grid.getText(state === 'expanded' ? 'accessibleRowExpanded' : 'accessibleRowCollapsed'),
    );
    describeSize(grid);
  }

  /** The tip names what a click would do. */
  #show({ element }: GridHeader, state: State): void {
    const isExpanded = state === 'expanded';
    element.ariaExpanded = String(isExpanded);
    const icon = element.querySelector<HTMLElement>(`:scope > .${CLASSES.disclosureIcon}`);
    if (icon) icon.title = this.grid.getText(isExpanded ? 'collapsedText' : 'expandedText');
  }
}

function getState({ metadata }: GridHeader): State | undefined {
  // Other values, or no metadata, mean that there is nothing to toggle.
  const { expanded } = (metadata.metadata ?? {}) as PlainRecord;
  return expanded === 'expanded' || expanded === 'collapsed' ? expanded : undefined;
}
