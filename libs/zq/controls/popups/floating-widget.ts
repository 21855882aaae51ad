import ko from 'knockout';
import { BaseComponent } from 'zqs/zqcomponentcore';
import { tellEntryInside } from './dismissal';
import { getOpenPopupLayer } from './layers/layers';
import type { PopupEvents } from './popup-options';
import { PopupService } from './popup-service';
import { getStatus, STATUS, setStatus } from './popup-status';
import { type Operation, PopupWhenReadyMediator } from './when-ready';

/** What the service carries from `close` to the end of the closing. */
interface CloseContext {
  closeEvent?: Event;
}

/**
 * What popups and dialogs have in common: they open and close one thing after the other, ask their listeners before
 * they close, and go without asking when what they belong to goes.
 */
export abstract class FloatingWidget extends BaseComponent {
  /** What the service calls back. */
  declare _events: PopupEvents;
  declare _whenReady?: PopupWhenReadyMediator;
  /** Whether the widget closes without asking anyone and without an animation. */
  declare _isClosingImplicitly: boolean;

  abstract _beforeOpenHandler(): Promise<void> | undefined;
  abstract _afterOpenHandler(): void;
  abstract _beforeCloseHandler(): Promise<void> | undefined;
  abstract _adjustPosition(): void;
  abstract _hide(): void;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._isClosingImplicitly = false;
    this._events = {
      beforeOpen: () => this._beforeOpenHandler(),
      afterOpen: () => this._afterOpenHandler(),
      beforeClose: () => this._beforeCloseHandler(),
      afterClose: ({ context }) => this._afterCloseHandler((context as CloseContext | undefined)?.closeEvent),
      close: () => this._closeImplicitly(),
      remove: () => this._surrogateRemoveHandler(),
      refresh: () => this._adjustPosition(),
    };
  }

  /** The service moves the widget about in the page. */
  override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  /** The element has no focus events to pass on: those of its content bubble as they should. */
  override __getFocusElement(): HTMLElement {
    return this.element[0];
  }

  /** Whether the widget shows, also while it opens or closes. */
  isOpen(): boolean {
    return getOpenPopupLayer(this.element[0]) !== undefined;
  }

  /**
   * Closes the widget, unless a listener for "beforeClose" refuses.
   * @param event what the user did to close it
   */
  close(event?: Event): void {
    const [root] = this.element;
    // The page may close the widget in answer to the entry.
    tellEntryInside(root);
    if (this._isOperationPending('close', [event]) || getStatus(root) !== STATUS.OPEN) return;
    setStatus(root, STATUS.BEFORE_CLOSE);
    const isRefused = !this._trigger('beforeClose', event);
    // A listener may even have taken the widget out of the page.
    if (getStatus(root) !== STATUS.BEFORE_CLOSE) return;
    if (isRefused) setStatus(root, STATUS.OPEN);
    else {
      this._endInteraction();
      PopupService.getInstance().close({ popup: root, context: { closeEvent: event } });
    }
  }

  /** Closes the widget at once, also while it opens or closes. */
  _closeImplicitly(): void {
    const [root] = this.element;
    if (getStatus(root) === STATUS.OPEN) {
      setStatus(root, STATUS.BEFORE_CLOSE);
      this._trigger('beforeClose');
    }
    if (!this.isOpen()) return;
    this._isClosingImplicitly = true;
    this._endInteraction();
    this._hide();
    PopupService.getInstance().closeImplicitly({ popup: root });
    this._isClosingImplicitly = false;
  }

  /** The place of an element may come back with its view. A widget on a plain element ends with its place. */
  _surrogateRemoveHandler(): void {
    if (this._IsCustomElement()) this._closeImplicitly();
    else ko.removeNode(this.element[0]);
  }

  /** From now on the user can't work in the widget any more. */
  _endInteraction(): void {
    this._setWhenReady('close');
  }

  _afterCloseHandler(event?: Event): void {
    this._trigger('close', event);
  }

  _isOperationPending(operation: 'open' | 'close', args: unknown[]): boolean {
    return this._whenReady?.isOperationPending(this, operation, operation, args) ?? false;
  }

  _setWhenReady(operation: Operation): void {
    this._whenReady?.destroy();
    this._whenReady =
      operation === 'none'
        ? undefined
        : new PopupWhenReadyMediator(this.element, operation, this.widgetName, this._IsCustomElement());
  }

  override _destroy(): void {
    this._closeImplicitly();
    this._setWhenReady('none');
    super._destroy();
  }
}
