import { AnimationUtils } from 'zqs/zqanimation';
import type { OptionFlags } from 'zqs/zqcomponentcore';
import { keepAwaitedFocus } from 'zqs/zqcustomelement-utils';
import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import { getPressedKey } from 'zqs/zqpressedkey';
import { getDismissal } from './dismissal';
import { getOpenPopupLayer } from './layers/layers';
import { PopupAssistance } from './popup-assistance';
import { deriveInitialFocus, letKeysScroll, tabIntoPopup, tabToLauncher, wrapTab } from './popup-focus';
import { addDescribedBy, getFocusTarget, removeDescribedBy, resolveLauncher } from './popup-launcher';
import { type ElementOrCollection, MODALITY } from './popup-options';
import { PopupPlacement } from './popup-placement';
import { PopupService } from './popup-service';
import { getStatus, STATUS } from './popup-status';
import { getTailClass } from './position/popup-tail';
import type { AnyPosition } from './position/position';
import { PositionUtils } from './position/position-utils';

const LAYER_CLASS = 'zq-popup-layer';

/** Opens its content beside a launcher, in a layer above the page, and closes it when the user works elsewhere. */
export class PopupWidget extends PopupPlacement {
  /** Ends what listens to the keys while the popup is open. */
  declare _interaction?: AbortController;
  declare _assistance?: PopupAssistance;
  /** Whether the focus has gone to where it is to stay. */
  declare _leavesFocus: boolean;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._leavesFocus = false;
    this._handleKey = this._handleKey.bind(this);
    this._events.autoDismiss = (event) => this._dismissalHandler(event);
  }

  /**
   * Opens the popup.
   * @param launcher what it belongs to: an element, a collection or a selector. Default: what has the focus.
   * @param position where it stands this time
   */
  open(launcher?: string | ElementOrCollection | null, position?: AnyPosition | null): void {
    const [root] = this.element;
    // Where the focus of its launcher opens a popup, it stays closed when it gives that back. Before, fields in it tell
    // what was typed there, and a page that refuses this may open it again.
    if (getStatus(root) === STATUS.BEFORE_CLOSE && FocusUtils.containsFocus(this._launcher)) return;
    if (this._isOperationPending('open', [launcher, position]) || this.isOpen()) return;
    this._launcher = resolveLauncher(launcher, root);
    this._openPosition = position;
    this._setWhenReady('open');
    if (this._launcher) addDescribedBy(this._launcher, root.id);
    PopupService.getInstance().open({
      popup: root,
      launcher: this._launcher,
      events: this._events,
      modality: this.options.modality,
      leavesFocus: this.options.initialFocus === 'none',
      layerSelectors: this._getLayerClasses(),
      customElement: this._IsCustomElement(),
    });
  }

  /** Takes in that the target of the popup may have moved, or that the page has another context menu for it. */
  override refresh(): void {
    super.refresh();
    this._adjustPosition();
  }

  /** What the popup has the focus on, or would give it to. */
  override GetFocusElement(): HTMLElement {
    const [root] = this.element;
    const { activeElement } = document;
    if (activeElement && root.contains(activeElement)) return activeElement as HTMLElement;
    const isContentFirst = this._deriveInitialFocus() === 'firstFocusable';
    const element = isContentFirst ? FocusUtils.getFirstTabStop(this._content) : null;
    if (element) return element;
    return this._assistance?.getCloseLink() ?? root;
  }

  _deriveInitialFocus() {
    const { initialFocus, modality } = this.options;
    return deriveInitialFocus(initialFocus, modality === MODALITY.MODAL);
  }

  override _beforeOpenHandler(): Promise<void> | undefined {
    this._show();
    this._place();
    return this._animate('open');
  }

  override _afterOpenHandler(): void {
    const [root] = this.element;
    const initialFocus = this._deriveInitialFocus();
    DomUtils.addResizeListener(root, this._handleResize, 0, true);
    this._interaction = new AbortController();
    for (const element of [root, this._launcher]) {
      element?.addEventListener('keydown', this._handleKey, { signal: this._interaction.signal });
    }
    // Who wants no focus for the popup leads it there by other ways.
    if (this.options.initialFocus !== 'none') {
      const isFocusOutside = initialFocus === 'none';
      this._assistance = new PopupAssistance(this, {
        id: root.id,
        content: this._content,
        launcher: this._launcher,
        isFocusOutside,
      });
    }
    this._trigger('open');
    // A listener may have closed the popup again.
    if (initialFocus === 'none' || getStatus(root) !== STATUS.OPEN) return;
    this.GetFocusElement().focus();
    keepAwaitedFocus(root);
  }

  override _beforeCloseHandler(): Promise<void> | undefined {
    const [root] = this.element;
    DomUtils.removeResizeListener(root, this._handleResize);
    const layer = getOpenPopupLayer(root);
    const animation = this._isClosingImplicitly ? undefined : this._animate('close');
    if (!animation) this._hide();
    // The popup may have been torn out of its animation, and even be open again.
    return animation?.then(() => {
      if (getOpenPopupLayer(root) === layer) this._hide();
    });
  }

  override _afterCloseHandler(event?: Event): void {
    if (this._launcher) removeDescribedBy(this._launcher, this.element[0].id);
    this._launcher = undefined;
    this._openPosition = undefined;
    super._afterCloseHandler(event);
  }

  override _endInteraction(): void {
    super._endInteraction();
    this._interaction?.abort();
    this._restoreFocus();
    this._assistance?.destroy();
    this._assistance = undefined;
  }

  _restoreFocus(): void {
    const isInside = getOpenPopupLayer(this.element[0])?.contains(document.activeElement);
    if (isInside && !this._leavesFocus && this._launcher) getFocusTarget(this._launcher)?.focus();
  }

  _dismissalHandler(event: Event): void {
    const [root] = this.element;
    if (this.options.autoDismiss !== 'focusLoss' || getStatus(root) !== STATUS.OPEN) return;
    if (this._assistance?.isOnEnterLink(event)) return;
    const dismissal = getDismissal(event, root, this._launcher);
    if (dismissal === 'stay') return;
    // Who has only pressed on its text goes on from there, not from the launcher.
    const isOnText =
      this._deriveInitialFocus() === 'none' &&
      [root, this._content].includes(document.activeElement as HTMLElement);
    this._leavesFocus = isOnText || dismissal === 'closeWithoutFocus';
    this.close();
    this._leavesFocus = false;
  }

  /** Whoever scrolls the launcher away goes on elsewhere, unless the work is in the popup. */
  override _adjustPosition(): void {
    const wasInSight = !this._isTargetOutOfSight;
    super._adjustPosition();
    const isLeft = wasInSight && this._isTargetOutOfSight && !FocusUtils.containsFocus(this.element[0]);
    if (isLeft && this.options.autoDismiss === 'focusLoss') this.close();
  }

  _handleKey(event: KeyboardEvent): void {
    const [root] = this.element;
    if (event.defaultPrevented) return;
    letKeysScroll(this._content, -1);
    // Tab goes on from the text as from the popup itself.
    const isOnText = document.activeElement === this._content && this._content.tabIndex < 0;
    if (isOnText && getPressedKey(event) === 'Tab') root.focus();
    if (getPressedKey(event) === 'Escape') {
      event.preventDefault();
      this.close();
    } else if (this.options.modality === MODALITY.MODAL) wrapTab(event, root);
    else if (!this._launcher) return;
    else if (root.contains(event.target as Node)) tabToLauncher(event, root, this._launcher);
    else if (this.options.initialFocus !== 'none') tabIntoPopup(event, this._content, this._launcher);
  }

  _animate(action: 'open' | 'close'): Promise<void> | undefined {
    const [root] = this.element;
    const { actionPrefix, [action]: effects } = this.options.animation ?? {};
    if (!effects) return undefined;
    const name = actionPrefix ? `${actionPrefix}-${action}` : action;
    const placedEffects = PositionUtils.addTransformOriginAnimationEffectsOption(root, effects);
    return AnimationUtils.startAnimation(root, name, placedEffects, this);
  }

  _getLayerClasses(): string {
    const { tail } = this.options;
    return tail === 'none' ? LAYER_CLASS : `${LAYER_CLASS} ${getTailClass(tail)}`;
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    const popup = this.element;
    const service = PopupService.getInstance();
    super._setOption(name, value, flags);
    switch (name) {
      case 'position':
        this._openPosition = undefined;
        // The page may be about to scroll to its new target.
        super._adjustPosition();
        break;
      case 'tail':
        service.changeOptions({ popup, layerSelectors: this._getLayerClasses() });
        this._adjustPosition();
        break;
      case 'modality':
        service.changeOptions({ popup, modality: this.options.modality });
    }
    return this;
  }
}
