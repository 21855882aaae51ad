import { AnimationUtils } from 'zqs/zqanimation';
import type { OptionFlags } from 'zqs/zqcomponentcore';
import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import { getPressedKey } from 'zqs/zqpressedkey';
import { getDismissal } from './dismissal';
import { getOpenPopupLayer } from './layers';
import { moveTo, placePopup } from './place-popup';
import { PopupAssistance } from './popup-assistance';
import { deriveInitialFocus, tabToLauncher, wrapTab } from './popup-focus';
import { PopupFrame } from './popup-frame';
import { addDescribedBy, getFocusTarget, removeDescribedBy, resolveLauncher } from './popup-launcher';
import { type ElementOrCollection, MODALITY, type PopupEvents } from './popup-options';
import { PopupService } from './popup-service';
import { getStatus, STATUS, setStatus } from './popup-status';
import { type Edge, getFacingEdge, getTailClass } from './popup-tail';
import type { AnyPosition, Place, PositionFeedback } from './position';
import { PositionUtils } from './position-utils';
import { type Operation, PopupWhenReadyMediator } from './when-ready';

const LAYER_CLASS = 'zq-popup-layer';
/** For a popup that nothing launched. */
const MIDDLE_OF_WINDOW: AnyPosition = { my: 'center', at: 'center', of: 'window', collision: 'fit' };

/** Opens its content beside a launcher, in a layer above the page, and closes it when the user works elsewhere. */
export class PopupWidget extends PopupFrame {
  declare _events: PopupEvents;
  declare _whenReady?: PopupWhenReadyMediator;
  declare _launcher?: HTMLElement;
  /** The position that `open` was given, until the popup closes or gets another. */
  declare _openPosition?: AnyPosition | null;
  /** The size that the popup was placed for, in pixels. */
  declare _placedSize?: { width: number; height: number };
  /** Ends what listens to the keys while the popup is open. */
  declare _interaction?: AbortController;
  declare _assistance?: PopupAssistance;
  /** Whether the popup closes without asking anyone and without an animation. */
  declare _isClosingImplicitly: boolean;
  /** Whether the focus has gone to where it is to stay. */
  declare _leavesFocus: boolean;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._isClosingImplicitly = false;
    this._leavesFocus = false;
    this._handleResize = this._handleResize.bind(this);
    this._handleKey = this._handleKey.bind(this);
    this._events = {
      beforeOpen: () => this._beforeOpenHandler(),
      afterOpen: () => this._afterOpenHandler(),
      beforeClose: () => this._beforeCloseHandler(),
      afterClose: () => this._afterCloseHandler(),
      close: () => this._closeImplicitly(),
      remove: () => this._surrogateRemoveHandler(),
      refresh: () => this._followTarget(),
      autoDismiss: (event) => this._dismissalHandler(event),
    };
  }

  /** The service moves the popup about in the page. */
  override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  /**
   * Opens the popup.
   * @param launcher what it belongs to: an element, a collection or a selector. Default: what has the focus.
   * @param position where it stands this time
   */
  open(launcher?: string | ElementOrCollection | null, position?: AnyPosition | null): void {
    const [root] = this.element;
    if (this._whenReady?.isOperationPending(this, 'open', 'open', [launcher, position])) return;
    if (getOpenPopupLayer(root)) return;
    this._launcher = resolveLauncher(launcher, root);
    this._openPosition = position;
    this._setWhenReady('open');
    if (this._launcher) addDescribedBy(this._launcher, root.id);
    PopupService.getInstance().open({
      popup: root,
      launcher: this._launcher,
      events: this._events,
      modality: this.options.modality,
      layerSelectors: this._getLayerClasses(),
      customElement: this._IsCustomElement(),
    });
  }

  /** Closes the popup, unless a listener for "beforeClose" refuses. */
  close(): void {
    const [root] = this.element;
    if (this._whenReady?.isOperationPending(this, 'close', 'close', [])) return;
    if (getStatus(root) !== STATUS.OPEN) return;
    setStatus(root, STATUS.BEFORE_CLOSE);
    const isRefused = !this._trigger('beforeClose');
    // A listener may even have taken the popup out of the page.
    if (getStatus(root) !== STATUS.BEFORE_CLOSE) return;
    if (isRefused) setStatus(root, STATUS.OPEN);
    else {
      this._endInteraction();
      PopupService.getInstance().close({ popup: root });
    }
  }

  /** Whether the popup shows, also while it opens or closes. */
  isOpen(): boolean {
    return getOpenPopupLayer(this.element[0]) !== undefined;
  }

  /** Takes in that the target of the popup may have moved, or that the page has another context menu for it. */
  override refresh(): void {
    super.refresh();
    this._followTarget();
  }

  /** What the popup has the focus on, or would give it to. */
  override GetFocusElement(): HTMLElement {
    const [root] = this.element;
    const { activeElement } = document;
    if (activeElement && root.contains(activeElement)) return activeElement as HTMLElement;
    const isContentFirst = this._deriveInitialFocus() === 'firstFocusable';
    const element = isContentFirst ? FocusUtils.getFirstTabStop(this._content) : null;
    if (element) return element;
    const closeLink = this._assistance?.getCloseLink();
    if (!closeLink) root.tabIndex = -1;
    return closeLink ?? root;
  }

  /** The element has no focus events to pass on: those of its content bubble as they should. */
  override __getFocusElement(): HTMLElement {
    return this.element[0];
  }

  _deriveInitialFocus() {
    const { initialFocus, modality } = this.options;
    return deriveInitialFocus(initialFocus, modality === MODALITY.MODAL);
  }

  /** Closes the popup at once, also while it opens or closes. */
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
    else this.element.remove();
  }

  _beforeOpenHandler(): Promise<void> | undefined {
    this._show();
    this._place();
    return this._animate('open');
  }

  _afterOpenHandler(): void {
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
        content: this._content,
        launcher: this._launcher,
        isFocusOutside,
      });
    }
    this._trigger('open');
    // A listener may have closed the popup again.
    if (initialFocus !== 'none' && getStatus(root) === STATUS.OPEN) this.GetFocusElement().focus();
  }

  _beforeCloseHandler(): Promise<void> | undefined {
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

  _afterCloseHandler(): void {
    if (this._launcher) removeDescribedBy(this._launcher, this.element[0].id);
    this._launcher = undefined;
    this._openPosition = undefined;
    this._trigger('close');
  }

  /** Gives the page back what the open popup had of the user's work. */
  _endInteraction(): void {
    this._setWhenReady('close');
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
    this._leavesFocus = dismissal === 'closeWithoutFocus';
    this.close();
    this._leavesFocus = false;
  }

  _handleKey(event: KeyboardEvent): void {
    const [root] = this.element;
    if (event.defaultPrevented) return;
    if (getPressedKey(event) === 'Escape') {
      event.preventDefault();
      this.close();
    } else if (!root.contains(event.target as Node)) return;
    else if (this.options.modality === MODALITY.MODAL) wrapTab(event, root);
    else if (this._launcher) tabToLauncher(event, root, this._launcher);
  }

  _animate(action: 'open' | 'close'): Promise<void> | undefined {
    const [root] = this.element;
    const { actionPrefix, [action]: effects } = this.options.animation ?? {};
    if (!effects) return undefined;
    const name = actionPrefix ? `${actionPrefix}-${action}` : action;
    const placedEffects = PositionUtils.addTransformOriginAnimationEffectsOption(root, effects);
    return AnimationUtils.startAnimation(root, name, placedEffects, this);
  }

  _getPosition(): AnyPosition {
    // The offset of one position means nothing to the other.
    const openPosition = this._openPosition && { offset: undefined, ...this._openPosition };
    const position = { ...this.options.position, ...openPosition };
    const of = position.of ?? this._launcher;
    return of ? ({ ...position, of } as AnyPosition) : MIDDLE_OF_WINDOW;
  }

  /** Answers false when the page doesn't have what the popup is to stand at. */
  _place(): boolean {
    const [root] = this.element;
    const position = this._getPosition();
    const using = (place: Place, feedback: PositionFeedback) => {
      const { width, height } = feedback.element;
      this._placedSize = { width, height };
      const edge = getFacingEdge(feedback);
      const pointingPlace = this._tail?.pointAtTarget(place, feedback, edge) ?? place;
      const finalPlace = keepDistance(root, pointingPlace, edge);
      if (position.using) position.using(finalPlace, feedback);
      else moveTo(root, finalPlace);
    };
    return placePopup(root, { ...position, using });
  }

  /** A popup that is larger than the window keeps its place, so that the page can scroll through it. */
  _reposition(): boolean {
    const { width = 0, height = 0 } = this._placedSize ?? {};
    return width <= window.innerWidth && height <= window.innerHeight && this._place();
  }

  _followTarget(): void {
    if (!this.isOpen() || !this._reposition()) return;
    PopupService.getInstance().triggerOnDescendents(this.element, 'refresh');
  }

  _handleResize(width: number, height: number): void {
    const { width: placedWidth = 0, height: placedHeight = 0 } = this._placedSize ?? {};
    // The first call tells the size from before the animation, unless the content has grown since.
    if (Math.abs(width - placedWidth) < 1 && Math.abs(height - placedHeight) < 1) return;
    this._placedSize = { width, height };
    this._followTarget();
  }

  _getLayerClasses(): string {
    const { tail } = this.options;
    return tail === 'none' ? LAYER_CLASS : `${LAYER_CLASS} ${getTailClass(tail)}`;
  }

  _setWhenReady(operation: Operation): void {
    this._whenReady?.destroy();
    this._whenReady =
      operation === 'none'
        ? undefined
        : new PopupWhenReadyMediator(this.element, operation, this.widgetName, this._IsCustomElement());
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    const popup = this.element;
    const service = PopupService.getInstance();
    super._setOption(name, value, flags);
    switch (name) {
      case 'position':
        this._openPosition = undefined;
        this._followTarget();
        break;
      case 'tail':
        service.changeOptions({ popup, layerSelectors: this._getLayerClasses() });
        this._followTarget();
        break;
      case 'modality':
        service.changeOptions({ popup, modality: this.options.modality });
    }
    return this;
  }

  override _destroy(): void {
    this._closeImplicitly();
    this._setWhenReady('none');
    super._destroy();
  }
}

/** Moves a popup away from its target by the margin that the theme gives it. */
function keepDistance(root: HTMLElement, { left, top }: Place, edge?: Edge): Place {
  const distance = Number.parseFloat(getComputedStyle(root).marginTop);
  return {
    left: left + (edge === 'left' ? distance : edge === 'right' ? -distance : 0),
    top: top + (edge === 'top' ? distance : edge === 'bottom' ? -distance : 0),
  };
}
