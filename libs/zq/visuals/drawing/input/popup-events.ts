import { Translations } from 'zqs/zqtranslation';
import type { Point } from '../geometry/point';
import type { Displayable } from '../scene/displayable';
import { type CommandListener, LumoCustomTooltip, LumoCustomTooltipItem } from '../tooltips/action-popup';
import type { ActionTooltipEvent } from '../tooltips/action-popup-manager';
import { KeyboardEvents } from './keyboard-events';

/** Offers commands in a popup where a finger has no other way to ask for them. */
export abstract class PopupEvents extends KeyboardEvents {
  static readonly CLEAR_SELECTION_ACTION_TYPE = 'clearSelection';

  readonly CustomTooltipManager = this._context.getCustomTooltipManager();
  /** Whether the touch that goes on has closed a popup. It does nothing else. */
  protected _popupJustClosed = false;
  /** Whether the popup that has closed offered to clear the selection. The next tap beside all items won't. */
  protected _prevActionClear = false;
  #isInActionPopup = false;

  constructor(...args: ConstructorParameters<typeof KeyboardEvents>) {
    super(...args);
    const { CustomTooltipManager: manager } = this;
    manager.addTooltipEventListener('actionTooltipClosed', this.OnActionTooltipClosed, this);
    manager.addTooltipEventListener('actionTooltipStarted', this.OnActionTooltipStarted, this);
  }

  isInActionPopup(): boolean {
    return this.#isInActionPopup;
  }

  addActionTooltipMenuItem(
    id: string,
    text: string,
    listener?: CommandListener | null,
    receiver?: unknown,
  ): void {
    const item = new LumoCustomTooltipItem(this._context, id, text, listener, receiver);
    this.CustomTooltipManager.getActionTooltip().addMenuItem(item);
  }

  /** Lets the user confirm that several items are to be deselected. */
  addClearAllActionItem(): void {
    const popup = this.CustomTooltipManager.getActionTooltip();
    const id = PopupEvents.CLEAR_SELECTION_ACTION_TYPE;
    if (popup.getMenuItems().at(-1)?.getId() === id) return;
    this.addActionTooltipMenuItem(id, this.GetClearSelectionText(), this.#clearSelection, this);
    popup.setTooltipBorderColor(LumoCustomTooltip.DEFAULT_BORDER_COLOR);
  }

  GetClearSelectionText(): string {
    return Translations.getTranslatedString('zq-lumoBaseComponent.labelClearSelection');
  }

  /** Opens the popup at a place on the page if there is anything in it, and tells whether there is. */
  _processActionPopup(targetObj: Displayable | null, { x, y }: Point): boolean {
    if (!this.CustomTooltipManager.displayActionPopup()) {
      this.UpdateActionPopupHiddenFeedback(targetObj);
      return false;
    }
    this.SetupTouchTooltip(targetObj);
    this.UpdateActionPopupShownFeedback(targetObj);
    this.CustomTooltipManager.startActionPopupAtPosition(x, y, targetObj);
    return true;
  }

  /** Gives the popup the colour of what it is opened for, unless it has one. */
  SetupTouchTooltip(targetObj: Displayable | null): void {
    const popup = this.CustomTooltipManager.getActionTooltip();
    const color = this.GetLogicalObject(targetObj)?.getDatatipColor?.();
    if (popup.getTooltipBorderColor() === null) popup.setTooltipBorderColor(color);
  }

  /** A tip takes the place of commands that still wait to be shown. */
  override PrepareTooltip(): void {
    if (!this.#isInActionPopup) this.CustomTooltipManager.clearActionTooltip();
  }

  OnActionTooltipStarted(_event: ActionTooltipEvent): void {
    this.#isInActionPopup = true;
  }

  OnActionTooltipClosed({ target }: ActionTooltipEvent): void {
    this._popupJustClosed = true;
    this.#isInActionPopup = false;
    const popup = this.CustomTooltipManager.getActionTooltip();
    if (popup.containsMenuId(PopupEvents.CLEAR_SELECTION_ACTION_TYPE)) this._prevActionClear = true;
    this.CustomTooltipManager.clearActionTooltip();
    this.UpdateActionTooltipClosedFeedback(target);
  }

  UpdateActionPopupShownFeedback(_targetObj: Displayable | null): void {}

  UpdateActionPopupHiddenFeedback(_targetObj: Displayable | null): void {}

  UpdateActionTooltipLaunchedFeedback(_displayable: Displayable | null, _point: Point): void {}

  UpdateActionTooltipClosedFeedback(_target: Displayable | null): void {}

  protected releasePopup(): void {
    const { CustomTooltipManager: manager } = this;
    manager.removeTooltipEventListener('actionTooltipClosed', this.OnActionTooltipClosed, this);
    manager.removeTooltipEventListener('actionTooltipStarted', this.OnActionTooltipStarted, this);
  }

  #clearSelection(): void {
    if (this.getSelectionHandler()?.clearSelection()) this.fireSelectionEvent();
  }
}
