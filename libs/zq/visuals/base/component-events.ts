import type { Menu, OptionFlags } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { ContextMenuGesture } from 'zqs/zqgestureutils';
import { ProvidedDataWidget } from './provided-data';

/** An event of the component, with the members that its type has. */
export interface VisualEvent extends PlainRecord {
  type: string;
}

/** Turns what the user does in the drawing into changes of options and into the context menu. */
export abstract class ComponentEventsWidget extends ProvidedDataWidget {
  static override options: object = {};
  /** Set while an option is given a value that the drawing shows already. */
  declare _bUserDrivenChange: boolean;

  override _ComponentCreate(): void {
    this._bUserDrivenChange = false;
    super._ComponentCreate();
  }

  /** Called by the component. Elements follow events of their own first. */
  _HandleEvent(event: VisualEvent): void {
    switch (event.type) {
      case 'selection':
        this._UserOptionChange('selection', event.selection);
        break;
      case 'categoryHide':
      case 'categoryShow':
        this._UserOptionChange('hiddenCategories', event.hiddenCategories);
        break;
      case 'categoryHighlight':
        this._UserOptionChange('highlightedCategories', event.categories);
        break;
      case 'optionChange':
        this._UserOptionChange(String(event.key), event.value);
        break;
      case 'touchHoldRelease':
        if (this._contextMenuGestureInit) this._OpenContextMenu(event.nativeEvent as Event, 'touch');
        break;
      case 'lumoRender':
        this._Render();
        break;
      case 'ready':
        if (this._isUpToDate() && this._openings.size === 0 && !this._DataProviderHandler.isReading()) {
          this._MakeReady();
        }
    }
  }

  /** Writes back what the user has changed in the drawing. @param name may lead into a record: "minorAxis.scale" */
  _UserOptionChange(name: string, value: unknown): void {
    const flags: OptionFlags = {
      _context: { writeback: true, internalSet: true, skipEvent: name.startsWith('_') },
    };
    this._bUserDrivenChange = true;
    try {
      this._setAnyOption(name, value, flags);
    } finally {
      this._bUserDrivenChange = false;
    }
  }

  _setAnyOption(name: string, value: unknown, flags: OptionFlags): void {
    const setOption = this.option as (name: string, value: unknown, flags: OptionFlags) => unknown;
    setOption.call(this, name, value, flags);
  }

  /** For the keyboard, the menu opens at the item that the keyboard is at. A finger gets it when it is lifted. */
  override _NotifyContextMenuGesture(menu: Menu, event: Event, gesture: ContextMenuGesture): void {
    if (gesture === 'touch') return;
    if (gesture !== 'keyboard') {
      super._NotifyContextMenuGesture(menu, event, gesture);
      return;
    }
    const item = this._component?.getKeyboardFocus()?.getTargetElem?.();
    this._OpenContextMenu(event, gesture, { position: { at: item ? this._getCenter(item) : 'center' } });
  }

  /** The middle of something drawn, from the top left of the element. */
  _getCenter(item: Element): string {
    const { left, top, width, height } = item.getBoundingClientRect();
    const bounds = this.element[0].getBoundingClientRect();
    return `left+${left + width / 2 - bounds.left} top+${top + height / 2 - bounds.top}`;
  }
}
