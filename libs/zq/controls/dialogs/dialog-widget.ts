import { AnimationUtils, type EffectDescription } from 'zqs/zqanimation';
import type { OptionFlags } from 'zqs/zqcomponentcore';
import { FocusUtils } from 'zqs/zqfocusutils';
import $ from 'zqs/zqjquery';
import {
  type Operation,
  type PopupEvents,
  PopupService,
  PopupWhenReadyMediator,
  wrapTab,
  ZOrderUtils,
} from 'zqs/zqpopupcore';
import { getPressedKey } from 'zqs/zqpressedkey';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { DialogPlacement } from './dialog-placement';

const { STATUS, getStatus, setStatus } = ZOrderUtils;
const SHEET_ANIMATING_CLASS = 'zq-dialog-sheet-animating';
const OPENING_CLASS = 'zq-animate-open';

/** What the service carries from `close` to the end of the closing. */
interface CloseContext {
  closeEvent?: Event;
}

interface Effects {
  open?: EffectDescription;
  close?: EffectDescription;
}

/** Opens a dialog above the page, keeps the focus in it, and gives it back. */
export class DialogWidget extends DialogPlacement {
  declare _events: PopupEvents;
  declare _whenReady?: PopupWhenReadyMediator;
  /** What had the focus before the dialog. */
  declare _opener: Element | null;
  declare _isClosingImplicitly: boolean;
  declare _isTitleBarPressed: boolean;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._isClosingImplicitly = false;
    this._isTitleBarPressed = false;
    this._opener = null;
    this._events = {
      beforeOpen: () => this._beforeOpenHandler(),
      afterOpen: () => this._afterOpenHandler(),
      beforeClose: () => this._beforeCloseHandler(),
      afterClose: ({ context }) => this._afterCloseHandler((context as CloseContext | undefined)?.closeEvent),
      close: () => this._closeImplicitly(),
      remove: () => this._surrogateRemoveHandler(),
      refresh: () => this._adjustPosition(),
    };
    this._focusable({ element: this.element, applyHighlight: true });
    this._on(this.element, { keydown: this._keydownHandler });
    this._on($(this._header), { mousedown: this._handlePress, mouseup: this._handleRelease });
  }

  override _AfterCreateEvent(): void {
    super._AfterCreateEvent();
    if (this.options.initialVisibility === 'show') this.open();
  }

  /** The service moves the dialog about in the page. */
  override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  open(): void {
    const [root] = this.element;
    if (this._isOperationPending('open', [])) return;
    if (this.isOpen() || !this._trigger('beforeOpen')) return;
    this._opener = document.activeElement;
    this._setWhenReady('open');
    PopupService.getInstance().open({
      popup: root,
      events: this._events,
      modality: this.options.modality,
      layerLevel: PopupService.LAYER_LEVEL.TOP_LEVEL,
      layerSelectors: 'zq-dialog-layer',
      customElement: this._IsCustomElement(),
    });
  }

  /** Closes the dialog, unless a listener for "beforeClose" refuses. */
  override close(event?: Event): void {
    const [root] = this.element;
    if (!this._isClosingImplicitly && this._isOperationPending('close', [event])) return;
    if (getStatus(root) !== STATUS.OPEN) return;
    setStatus(root, STATUS.BEFORE_CLOSE);
    const isRefused = !this._trigger('beforeClose', event) && !this._isClosingImplicitly;
    // A listener may even have taken the dialog out of the page.
    if (getStatus(root) !== STATUS.BEFORE_CLOSE) return;
    if (isRefused) {
      setStatus(root, STATUS.OPEN);
      return;
    }
    this._setWhenReady('close');
    PopupService.getInstance().close({ popup: root, context: { closeEvent: event } });
  }

  /** Whether the dialog shows, also while it opens or closes. */
  override isOpen(): boolean {
    return ZOrderUtils.isPopupOpen(this.element);
  }

  override GetFocusElement(): HTMLElement {
    const [root] = this.element;
    if (this._isTitleBarPressed) return root;
    return (
      root.querySelector<HTMLElement>('[autofocus]') ??
      FocusUtils.getFirstTabStop(this._body) ??
      (this._footer && FocusUtils.getFirstTabStop(this._footer)) ??
      this._closeWrapper?.querySelector('button') ??
      root
    );
  }

  /** The element has no focus events to pass on: those of its content bubble as they should. */
  override __getFocusElement(): HTMLElement {
    return this.element[0];
  }

  // What the service calls

  _beforeOpenHandler(): Promise<void> | undefined {
    const [root] = this.element;
    document.body.classList.toggle(SHEET_ANIMATING_CLASS, this._isSheetDisplay());
    this._show();
    root.classList.toggle('zq-dialog-full', this._isFullDisplay());
    this._position();
    this._followSize(true);
    root.parentElement?.classList.add(OPENING_CLASS);
    return this._animate('open');
  }

  _afterOpenHandler(): void {
    const [root] = this.element;
    root.parentElement?.classList.remove(OPENING_CLASS);
    document.body.classList.remove(SHEET_ANIMATING_CLASS);
    this._makeResizable();
    this._trigger('open');
    // A listener may have closed the dialog again.
    if (getStatus(root) !== STATUS.OPEN) return;
    this.GetFocusElement().focus();
    this._trigger('focus');
  }

  _beforeCloseHandler(): Promise<void> | undefined {
    const [root] = this.element;
    const animation = this._isClosingImplicitly ? undefined : this._animate('close');
    this._followSize(false);
    this._destroyResizable();
    if (!animation) {
      this._hide();
      return undefined;
    }
    document.body.classList.toggle(SHEET_ANIMATING_CLASS, this._isSheetDisplay());
    const layer = root.parentElement;
    return animation.then(() => {
      // The dialog may have been torn out of its animation, and even be open again.
      if (root.parentElement === layer) this._hide();
    });
  }

  _afterCloseHandler(closeEvent?: Event): void {
    document.body.classList.remove(SHEET_ANIMATING_CLASS);
    this._returnFocus();
    this._trigger('close', closeEvent);
  }

  /** Closes the dialog at once, also while it opens or closes. */
  _closeImplicitly(): void {
    if (!this.isOpen()) return;
    const [root] = this.element;
    this._isClosingImplicitly = true;
    if (getStatus(root) === STATUS.OPEN) {
      setStatus(root, STATUS.BEFORE_CLOSE);
      this._trigger('beforeClose');
    }
    this._setWhenReady('close');
    this._hide();
    PopupService.getInstance().closeImplicitly({ popup: root });
    this._isClosingImplicitly = false;
  }

  /** The place of an element may come back with its view. A widget on a plain element ends with its place. */
  _surrogateRemoveHandler(): void {
    if (this._IsCustomElement()) this._closeImplicitly();
    else this.element.remove();
  }

  /** Never leaves the focus on something hidden. */
  _returnFocus(): void {
    const { activeElement } = document;
    const isElsewhere = activeElement !== document.body && !this.element[0].contains(activeElement);
    let target = this._opener;
    this._opener = null;
    if (isElsewhere) return;
    while (target && !FocusUtils.isFocusable(target as HTMLElement)) target = target.parentElement;
    if (target) (target as HTMLElement).focus();
    else (activeElement as HTMLElement | null)?.blur();
  }

  // Keys and pointer

  _keydownHandler(jQueryEvent: JQuery.TriggeredEvent): void {
    const event = jQueryEvent.originalEvent as KeyboardEvent;
    if (getPressedKey(event) !== 'Escape') wrapTab(event, this.element[0]);
    else if (this.options.cancelBehavior !== 'none' && !event.defaultPrevented) {
      event.preventDefault();
      event.stopImmediatePropagation();
      this.close(event);
    }
  }

  /** What is moved has the focus. A press on the close button leaves it alone, or its click might miss. */
  _handlePress({ target }: JQuery.TriggeredEvent): void {
    this._isTitleBarPressed = true;
    if (!this._closeWrapper?.contains(target)) this.element[0].focus();
  }

  _handleRelease(): void {
    this._isTitleBarPressed = false;
  }

  // Animations and readiness

  _animate(action: 'open' | 'close'): Promise<void> | undefined {
    const { animation = {} } =
      ThemeUtils.parseJSONFromFontFamily<{ animation?: Effects & { sheet?: Effects; normal?: Effects } }>(
        'zq-dialog-option-defaults',
      ) ?? {};
    const isSheet = this._isSheetDisplay() && !this._isFullDisplay();
    const effects = (isSheet && animation.sheet) || animation.normal || animation;
    const effect = effects[action];
    return effect ? AnimationUtils.startAnimation(this.element[0], action, effect, this) : undefined;
  }

  _setWhenReady(operation: Operation): void {
    this._whenReady?.destroy();
    this._whenReady =
      operation === 'none'
        ? undefined
        : new PopupWhenReadyMediator(this.element, operation, 'zqDialog', this._IsCustomElement());
  }

  _isOperationPending(operation: 'open' | 'close', args: unknown[]): boolean {
    return this._whenReady?.isOperationPending(this, operation, operation, args) ?? false;
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    super._setOption(name, value, flags);
    if (name === 'modality') {
      PopupService.getInstance().changeOptions({ popup: this.element, modality: this.options.modality });
    }
    return this;
  }

  override _destroy(): void {
    this._closeImplicitly();
    this._setWhenReady('none');
    super._destroy();
  }
}
