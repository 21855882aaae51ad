import { EventFactory } from '../input/component-events';
import type { Displayable } from '../scene/displayable';
import { type EventCallback, type FiredEvent, ListenerList } from '../scene/listener-list';
import type { LumoContext } from '../scene/rendering-context';
import { sceneServices } from '../scene/scene-services';
import { LumoCustomTooltip } from './action-popup';
import { LumoCustomTooltipEventHandler } from './action-popup-events';
import { LumoHtmlRichTooltipManager } from './action-popup-host';

/** What the popup tells when it opens and when it closes. */
export interface ActionTooltipEvent extends FiredEvent {
  target: Displayable | null;
}

/** Opens and closes the popup with the commands of one drawing. */
export class LumoCustomTooltipManager {
  readonly #popup: LumoCustomTooltip;
  readonly #listeners = new Map<string, ListenerList>();
  #host: LumoHtmlRichTooltipManager | null = null;
  /** The drawing whose clicks are heard. The host makes another one after it was released. */
  #heardContext: LumoContext | null = null;
  /** Ends the popup when the user turns to something else. */
  #dismissal: AbortController | null = null;
  private _actionPopupObj: Displayable | null = null;

  constructor(
    private readonly _context: LumoContext,
    private readonly _id: string,
  ) {
    this.#popup = new LumoCustomTooltip(_context, _id);
  }

  /** Every kind of line break becomes one, and none stands at an end. */
  static _formatTextString(text?: string | null): string {
    return (text ?? '')
      .replaceAll('\n', '<br>')
      .split('<br>')
      .filter((line) => line !== '')
      .join('\n');
  }

  getActionTooltip(): LumoCustomTooltip {
    return this.#popup;
  }

  /** What the popup was last opened for. */
  getActionPopupObj(): Displayable | null {
    return this._actionPopupObj;
  }

  /** Whether there are any commands to show. */
  displayActionPopup(): boolean {
    return this.#popup.getMenuItems().length > 0;
  }

  startActionPopupAtPosition(
    pageX: number,
    pageY: number,
    targetObj: Displayable | null,
    _alignment?: unknown,
  ): void {
    const host = this.GetRichTooltipManager();
    const { DEFAULT_BORDER_COLOR } = LumoCustomTooltip;
    host.getTooltipElem().style.borderColor = this.#popup.getTooltipBorderColor() ?? DEFAULT_BORDER_COLOR;
    host.showRichElementAtPosition(pageX, pageY, this.#popup, true, false);
    this._actionPopupObj = targetObj;
    this.#dismissal ??= this.#awaitDismissal();
    this.FireListener(EventFactory.newActionTooltipEvent('actionTooltipStarted', targetObj));
  }

  closeActionTooltip(): void {
    if (!this.#dismissal) return;
    this.#dismissal.abort();
    this.#dismissal = null;
    this.#host?.hideTooltip();
    this.FireListener(EventFactory.newActionTooltipEvent('actionTooltipClosed', this._actionPopupObj));
  }

  /** Takes all commands out. */
  clearActionTooltip(): void {
    this.#popup.clear();
  }

  hideTooltip(): void {
    this.closeActionTooltip();
  }

  /** Takes the popup's element off the page. The next popup brings its own back. */
  release(): void {
    this.closeActionTooltip();
    this.#host?.release();
    this.#heardContext = null;
  }

  addTooltipEventListener(type: string, listener: EventCallback, receiver?: unknown): void {
    const listeners = this.#listeners.get(type) ?? new ListenerList();
    this.#listeners.set(type, listeners);
    listeners.add(listener, receiver);
  }

  removeTooltipEventListener(type: string, listener: EventCallback, receiver?: unknown): void {
    this.#listeners.get(type)?.remove(listener, receiver);
  }

  FireListener(event: FiredEvent): void {
    this.#listeners.get(event.type)?.fire(event);
  }

  /** The element that the popup is drawn in. */
  GetRichTooltipManager(): LumoHtmlRichTooltipManager {
    this.#host ??= new LumoHtmlRichTooltipManager(this._context, `${this._id}Tooltip`);
    const context = this.#host.GetStoredContext();
    if (context && context !== this.#heardContext) {
      new LumoCustomTooltipEventHandler(context, this).addListeners(context.getStage());
      this.#heardContext = context;
    }
    return this.#host;
  }

  #awaitDismissal(): AbortController {
    const dismissal = new AbortController();
    const options = { capture: true, signal: dismissal.signal };
    const closeOutside = ({ target }: Event) => {
      const isInside = [this._context.getContainer(), this.#host?.getTooltipElem()].some((element) =>
        element?.contains(target as Node),
      );
      // The component itself closes the popup, and remembers that it did.
      if (!isInside) this.closeActionTooltip();
    };
    document.addEventListener('pointerdown', closeOutside, options);
    document.addEventListener('keydown', ({ key }) => key === 'Escape' && this.closeActionTooltip(), options);
    return dismissal;
  }
}

sceneServices.createCustomTooltipManager = (context, id) => new LumoCustomTooltipManager(context, id);
