import { ElementUtils } from 'zqs/zqcustomelement-utils';
import type { ExpansionState } from './expansion-source';

export type IconState = ExpansionState | 'leaf';

/** The deepest level that has a style class. */
export const MAX_STYLE_DEPTH = 8;

const INDENT = 'zq-rowexpander-indent';
const ICON = 'zq-component-icon';
const CLICKABLE = 'zq-rowexpander-clickable';
const STATE_CLASSES: Record<IconState, string[]> = {
  collapsed: [ICON, CLICKABLE, 'zq-rowexpander-expand-icon', 'zq-icon-directional'],
  expanded: [ICON, CLICKABLE, 'zq-rowexpander-collapse-icon'],
  loading: [ICON, 'zq-rowexpander-lazyload-icon'],
  leaf: ['zq-rowexpander-leaf-icon'],
};
const ALL_CLASSES = Object.values(STATE_CLASSES).flat();
const CELL = 'td, th, [role="gridcell"], [role="rowheader"], [role="cell"]';

/** Divides an indentation into levels that have a style class. */
export function divideLevel(level: number): number[] {
  if (level < MAX_STYLE_DEPTH) return [level];
  const whole = Array.from({ length: Math.floor(level / MAX_STYLE_DEPTH) }, () => MAX_STYLE_DEPTH);
  return [...whole, level % MAX_STYLE_DEPTH];
}

function makeSpacer(level: number): HTMLElement {
  const spacer = document.createElement('span');
  spacer.className = `${INDENT} zq-rowexpander-level-${level}`;
  return spacer;
}

/** What stands in the cell: the indentation, and the icon in an area as large as a finger. */
export class ExpanderIcon {
  readonly link = document.createElement('a');
  readonly #touchArea = document.createElement('span');
  readonly #spacer = document.createElement('span');

  constructor(private readonly parent: HTMLElement) {
    this.link.id = ElementUtils.getUniqueId();
    this.#touchArea.className = 'zq-rowexpander-touch-area';
    this.#touchArea.append(this.link);
    this.#spacer.className = 'zq-rowexpander-icon-spacer';
    this.#spacer.append(this.#touchArea);
  }

  /** @param depth 1 at the top level */
  show(state: IconState, depth: number, label: string): void {
    const { link } = this;
    const isLeaf = state === 'leaf';
    const wasLeaf = link.getAttribute('role') === 'img';
    for (const spacer of this.parent.querySelectorAll(`.${INDENT}`)) spacer.remove();
    // The icon stays where it is, since an element that moves loses the focus.
    if (!this.#spacer.parentNode) this.parent.append(this.#spacer);
    this.#spacer.before(...divideLevel(depth - 1).map(makeSpacer));
    // A click that opens the row doesn't select it as well.
    this.#touchArea.dataset.zqClickthrough = isLeaf ? 'enabled' : 'disabled';
    link.setAttribute('href', isLeaf ? '' : '#');
    link.setAttribute('role', isLeaf ? 'img' : 'button');
    link.setAttribute('aria-label', label);
    link.setAttribute('aria-labelledby', isLeaf ? link.id : this.#getCellId());
    // The component around a branch may have taken its icon out of the tab order.
    if (isLeaf) link.tabIndex = -1;
    else if (wasLeaf) link.removeAttribute('tabindex');
    this.showState(state);
  }

  showState(state: IconState): void {
    const { link } = this;
    link.classList.remove(...ALL_CLASSES);
    link.classList.add(...STATE_CLASSES[state]);
    if (state === 'leaf') link.removeAttribute('aria-expanded');
    else if (state !== 'loading') link.setAttribute('aria-expanded', String(state === 'expanded'));
  }

  /** The cell says which row the icon is for, and the level, which the icon in it is labelled with. */
  #getCellId(): string {
    const cell = this.parent.closest(CELL) ?? this.parent.parentElement ?? this.parent;
    cell.id ||= ElementUtils.getUniqueId();
    return cell.id;
  }
}
