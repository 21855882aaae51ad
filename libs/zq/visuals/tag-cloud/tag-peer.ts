/*
 * Joins a drawn tag to its data for selection, focus, tips, links and dragging. It keeps whether
 * the tag can be selected and is selected; changes of look go on to the displayable, and each
 * change of that state rewrites the label for screen readers. The link and the role are settled
 * once in the constructor. What concerns other tags too, such as where the keyboard goes next or
 * what is dragged, is asked of the view.
 */
import { DomUtils } from 'zqs/zqdomutils';
import { getItemCategories, type ItemObject } from 'zqs/zqlumo-items';
import {
  Displayable,
  type LumoKeyboardEvent,
  type LumoKeyboardNavigable,
  type LumoMouseEvent,
  type LumoSelectable,
  type Rectangle,
  RingedObject,
  type RingKeeper,
  SelectionEffectUtils,
  type TipContent,
  ToolkitUtils,
} from 'zqs/zqlumo-toolkit';
import type { TagCloud } from './tag-cloud';
import type { LumoTagCloudItem } from './tag-item';
import { LumoTagCloudKeyboardHandler } from './tag-keyboard';
import { getTagId, type TagContext, type TagItem } from './tag-options';

/** What opens the address of a tag. One that isn't safe is none. */
function makeLink(url?: string | null): (() => void) | null {
  const address = DomUtils.toLinkAddress(url);
  return address ? ToolkitUtils.getLinkCallback('_blank', address) : null;
}

/** What a tag stands for. */
export class LumoTagCloudObjPeer
  extends RingedObject
  implements ItemObject, LumoKeyboardNavigable, LumoSelectable
{
  /**
   * Null without a usable address. The event manager then leaves Enter to the handling that all
   * items share, and adds no hover effect of its own.
   */
  readonly _linkCallback: (() => void) | null;
  _isSelected = false;
  _bSelectable = false;

  constructor(
    private readonly _view: TagCloud,
    private readonly _displayable: LumoTagCloudItem,
    private readonly _data: TagItem,
  ) {
    super();
    this._linkCallback = makeLink(_data.url);
    this._displayable.setAriaRole(this._linkCallback ? 'link' : 'img');
    if (this._linkCallback) this._displayable.setCursor(SelectionEffectUtils.getSelectingCursor());
    // At this point the tag can't be selected yet, so its label names no state until
    // setSelectable(true) is called.
    this.#updateAriaLabel();
  }

  getId(): unknown {
    return getTagId(this._data);
  }

  getItem(): TagItem {
    return this._data;
  }

  getDisplayable(): Displayable {
    return this._displayable;
  }

  getDisplayables(): readonly Displayable[] {
    return [this._displayable];
  }

  getCategories(): readonly string[] {
    return getItemCategories(this._data, this.getId());
  }

  // Selection

  setSelectable(isSelectable: boolean): void {
    this._bSelectable = isSelectable;
    if (isSelectable) this._displayable.setCursor(SelectionEffectUtils.getSelectingCursor());
    this.#updateAriaLabel();
  }

  isSelectable(): boolean {
    return this._bSelectable;
  }

  isSelected(): boolean {
    return this._isSelected;
  }

  setSelected(isSelected: boolean): void {
    this._isSelected = isSelected;
    this._displayable.setSelected(isSelected);
    // Has to follow the change of the field, since the label is made from it: a selected "Paint"
    // is read as "Paint, Selected".
    this.#updateAriaLabel();
  }

  showHoverEffect(): void {
    this._displayable.showHoverEffect();
  }

  hideHoverEffect(): void {
    this._displayable.hideHoverEffect();
  }

  // What there is to say

  /** What functions of the application are told. */
  getDataContext(): TagContext {
    const { label, value, color, _itemData: itemData } = this._data;
    // Missing data becomes plain values, so that label and color are strings in any case. The key
    // itemData is left out where it is undefined, but kept where it is null.
    return {
      id: this.getId(),
      label: label ?? '',
      value: value ?? null,
      color: color ?? '',
      ...(itemData !== undefined && { itemData }),
    };
  }

  getDatatip(): TipContent | true | null {
    const renderer = this._view.getOptions().tooltip?.renderer;
    // A renderer has the last word: if it gives nothing there is no tip, and shortDesc isn't
    // asked.
    if (renderer) {
      const manager = this._view.getCtx().getTooltipManager();
      return manager.getCustomTooltip(renderer, this.getDataContext()) ?? null;
    }
    return Displayable.resolveShortDesc(this._data.shortDesc, () => this.getDataContext()) ?? null;
  }

  /** All of a label that is cut. */
  getTooltip(): string | null {
    return this._displayable.isTruncated() ? this._displayable.getUntruncatedTextString() : null;
  }

  getDatatipColor(): string | null {
    return this._data.color || null;
  }

  getAriaLabel(): string {
    const { stateSelected, stateUnselected } = this._view.getOptions().translations ?? {};
    const states = this._bSelectable ? [this._isSelected ? stateSelected : stateUnselected] : [];
    const { shortDesc, label } = this._data;
    // An empty shortDesc gives way to the label. The context is passed as a function, to be built
    // when it is called for.
    return Displayable.generateAriaLabel(shortDesc || label, states, () => this.getDataContext());
  }

  // The keyboard

  getNextNavigable(event: LumoKeyboardEvent | LumoMouseEvent): LumoTagCloudObjPeer | null {
    const handler = this._view.getEventManager()?.getKeyboardHandler();
    // A mouse event has no keyCode. For it, and for keys that the handler counts as multiple
    // selection, the answer is this tag itself, so nothing moves on.
    if (!('keyCode' in event) || handler?.isMultiSelectEvent(event)) return this;
    return LumoTagCloudKeyboardHandler.getNextNavigable(this, event, this._view.getObjects());
  }

  getKeyboardBoundingBox(target?: Displayable | null): Rectangle {
    return this._displayable.getDimensions(target ?? this._view.getCtx().getStage());
  }

  getTargetElem(): Element {
    return this._displayable.getElem();
  }

  protected override showRing(ring: RingKeeper): void {
    ring.show(this._view, this._displayable.getDimensions(this._view), 1);
  }

  // Dragging

  getDragTransferable(): unknown[] {
    return this._view.getDragRowKeys(this);
  }

  getDragFeedback(): readonly Displayable[] {
    return this._view.getDragFeedback();
  }

  #updateAriaLabel(): void {
    this._displayable.setAriaProperty('label', this.getAriaLabel());
  }
}
