import { KeySetImpl } from 'zqs/zqkeysetimpl';
import ZqSet from 'zqs/zqset';
import type { LumoContext } from '../scene/rendering-context';
import { isSelectable, type LogicalObject, type LumoSelectable } from './logical-object';

type Target = LogicalObject | null | undefined;
type Selectable = LogicalObject & LumoSelectable;

function isUnrelated(target: Target): boolean {
  return target?.isUnrelatedToSelection?.() === true;
}

/** Groups also take what doesn't tell whether it can be selected alone. */
function mayBeSelected(target: Target): target is Selectable {
  return target?.setSelected !== undefined && target.isSelectable?.() !== false;
}

/** What is selected in one visualization, in the order in which it was chosen. */
export class SelectionHandler {
  static readonly TYPE_SINGLE = 'single';
  static readonly TYPE_MULTIPLE = 'multiple';

  #selection: Selectable[] = [];
  /** Belong to the selection too, though nothing that is drawn has them. */
  #hiddenIds: unknown[] = [];

  constructor(
    private readonly context: LumoContext,
    private readonly type: string,
  ) {}

  getType(): string {
    return this.type;
  }

  getSelection(): LogicalObject[] {
    return [...this.#selection];
  }

  getSelectedIds(): unknown[] {
    return [...this.#selection.map((target) => target.getId()), ...this.#hiddenIds];
  }

  getSelectedCount(): number {
    return this.#selection.length;
  }

  /**
   * Takes over a selection that was made elsewhere or before.
   * @param targets all that could be selected
   */
  processInitialSelections(ids?: readonly unknown[] | null, targets?: readonly Target[] | null): void {
    this.clearSelection(true);
    if (!ids || !targets) return;
    const distinctIds = [...new ZqSet(ids)];
    const targetsById = this.#findTargets(distinctIds, targets);
    for (const id of distinctIds) {
      const target = targetsById.get(id);
      if (target) this.#add(target, true);
      else this.#hiddenIds.push(id);
    }
  }

  /**
   * Follows a click, and tells whether it has changed the selection.
   * @param target nothing for a click beside all items
   * @param addToExisting keeps what else is selected, and takes away what was clicked twice
   */
  processClick(target: Target, addToExisting = false): boolean {
    if (isUnrelated(target)) return false;
    const isMulti = addToExisting && this.type === SelectionHandler.TYPE_MULTIPLE;
    if (!isSelectable(target)) return !isMulti && this.clearSelection();
    // Where one may be selected, several are only as a group, and the click means one of them.
    const isOneOfGroup = this.type === SelectionHandler.TYPE_SINGLE && this.#selection.length > 1;
    if (target.isSelected() && !isOneOfGroup) return addToExisting && this.#remove(target);
    if (!isMulti) this.clearSelection();
    this.#add(target);
    return true;
  }

  /** Selects all of a group, whatever the type. */
  processGroupSelection(targets?: readonly Target[] | null, addToExisting = false): void {
    if (!addToExisting) this.clearSelection();
    for (const target of targets ?? []) {
      if (!isUnrelated(target) && mayBeSelected(target) && !target.isSelected()) this.#add(target);
    }
  }

  /** Tells whether anything was selected, be it drawn or not. */
  clearSelection(isInitial = false): boolean {
    const hadSelection = this.#selection.length + this.#hiddenIds.length > 0;
    for (const target of this.#selection) target.setSelected(false, isInitial);
    this.#selection = [];
    this.#hiddenIds = [];
    return hadSelection;
  }

  processMouseOver(target: Target): void {
    if (isSelectable(target)) target.showHoverEffect?.();
  }

  processMouseOut(target: Target): void {
    if (isSelectable(target)) target.hideHoverEffect?.();
  }

  #findTargets(ids: readonly unknown[], targets: readonly Target[]): Map<unknown, Selectable> {
    const KeySet = this.context.KeySetImpl ?? KeySetImpl;
    const keys = new KeySet(ids);
    const found = new Map<unknown, Selectable>();
    for (const target of targets) {
      if (found.size === ids.length) break;
      if (!isSelectable(target)) continue;
      const id = keys.get(target.getId());
      if (id !== keys.NOT_A_KEY) found.set(id, target);
    }
    return found;
  }

  #add(target: Selectable, isInitial = false): void {
    target.setSelected(true, isInitial);
    this.#selection.push(target);
  }

  #remove(target: Selectable): boolean {
    target.setSelected(false);
    this.#selection = this.#selection.filter((other) => other !== target);
    return true;
  }
}
