import type { OptionFlags } from 'zqs/zqcomponentcore';
import { CollectionUtils, type PlainRecord } from 'zqs/zqcore-base';
import { LocatorWidget } from './locators';
import { LumoJsonPath } from './option-path';

/** Lists and records are often changed and then set again, so the same one may mean something new. */
function mayHaveChangedInside(value: unknown): boolean {
  return Array.isArray(value) || CollectionUtils.isPlainObject(value);
}

/** Brings changes of options into the drawing, in the cheapest way that shows them. */
export abstract class OptionChangesWidget extends LocatorWidget {
  static override options: object = {};

  override _setOptions(options: object, flags: OptionFlags = {}): this {
    // Listeners may set options of their own meanwhile, which are not the user's.
    const isByUser = this._bUserDrivenChange;
    this._bUserDrivenChange = false;
    const current = this.options as PlainRecord;
    const previous = Object.fromEntries(Object.keys(options).map((name) => [name, current[name]]));
    super._setOptions(options, flags);
    // Some are set before there is a component.
    if (!this._component) return this;
    const changes = Object.entries(options).filter(([name, value]) =>
      this._isChange(name, previous[name], value),
    );
    if (changes.length > 0) this._showChanges(Object.fromEntries(changes), isByUser, flags.subkey);
    return this;
  }

  _isChange(name: string, previousValue: unknown, value: unknown): boolean {
    if (!this._CompareOptionValues(name, previousValue, value)) return true;
    // What the component has written back comes back from the page.
    return mayHaveChangedInside(value) && !this._IsWrittenBack(name);
  }

  _showChanges(options: PlainRecord, isByUser: boolean, subkey?: string): void {
    this._OptionChangeHandler(options, isByUser);
    this._followSize();
    this._ProcessOptions();
    if (isByUser) {
      this._keepInPass(options, subkey);
      return;
    }
    if (this._renderNeeded) return;
    const withoutRender = [...this._GetEventTypes(), ...this._GetOptimizedOptions()];
    const needsRender = Object.keys(options).some((name) => !withoutRender.includes(name));
    if (needsRender || !this._isUpToDate()) this._RequestRender();
    else this._UpdateNoRenderOptions(options);
  }

  /** Brings options into the form that the component knows. */
  abstract _ProcessOptions(): void;

  /** Options that only hold callbacks for events. */
  _GetEventTypes(): string[] {
    return ['create', 'destroy', 'optionChange'];
  }

  /** Options whose changes the component takes without drawing anew. */
  _GetOptimizedOptions(): string[] {
    return ['highlightedCategories', 'selection', 'dataCursorPosition', 'scrollPosition'];
  }

  /**
   * Forgets what was made of the old values.
   * @param _isByUser whether the change was made in the drawing, and not by the page
   */
  _OptionChangeHandler(options: PlainRecord, _isByUser: boolean): void {
    for (const name of Object.keys(this._GetSimpleDataProviderConfigs())) {
      if (!Object.hasOwn(options, name)) continue;
      this._DataProviderHandler.release(name);
      this._ClearDataProviderState(name);
    }
  }

  _UpdateNoRenderOptions(options: PlainRecord): void {
    const { _component: component } = this;
    const { highlightedCategories, selection, dataCursorPosition, scrollPosition } = options;
    if ('highlightedCategories' in options) component?.highlight((highlightedCategories ?? []) as string[]);
    if ('selection' in options) component?.select((selection ?? []) as unknown[]);
    if ('dataCursorPosition' in options) component?.positionDataCursor?.(dataCursorPosition);
    // Without a place, people stay where they are.
    if (scrollPosition !== undefined) component?.scroll?.(scrollPosition);
  }

  /** A pass that still waits copied its options before the user's change, which it must not undo. */
  _keepInPass(options: PlainRecord, subkey?: string): void {
    if (!this._optionsCopy) return;
    for (const name of Object.keys(options)) {
      const path = [name, ...(subkey?.split('.') ?? [])].join('/');
      new LumoJsonPath(this._optionsCopy, path).setValue(new LumoJsonPath(options, path).getValue(), true);
    }
  }
}
