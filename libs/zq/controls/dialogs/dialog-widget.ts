import { AnimationUtils, type EffectDescription } from 'zqs/zqanimation';
import type { OptionFlags } from 'zqs/zqcomponentcore';
import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import $ from 'zqs/zqjquery';
import {
  type FocusRegion,
  focusInside,
  focusRegions,
  isUserInside,
  letKeysScroll,
  PopupService,
  wrapTab,
  ZOrderUtils,
} from 'zqs/zqpopupcore';
import { getPressedKey } from 'zqs/zqpressedkey';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { CONTROLS, DialogPlacement } from './dialog-placement';

const { STATUS, getStatus } = ZOrderUtils;
const SHEET_ANIMATING_CLASS = 'zq-dialog-sheet-animating';
const OPENING_CLASS = 'zq-animate-open';

interface Effects {
  open?: EffectDescription;
  close?: EffectDescription;
}

/**
 * By dialog, what had the focus before it, and then each dialog that led to it with what had the focus before that.
 * Where keys have opened it, these come with all that they stood in, since a dialog may delete the row of its button.
 */
const openers = new WeakMap<Element, Element[]>();

/** The element and all around it, from the innermost. */
function getWay(element: Element | null): Element[] {
  return element ? [element, ...getWay(element.parentElement)] : [];
}

/** Whether it has gone for the user. A list may still be closing the gap of its item. */
const isGone = (element: Element) => element.closest('[inert]') !== null;
const takesFocus = (element: Element) => FocusUtils.isFocusable(element) && !isGone(element);

/** Opens a dialog above the page, keeps the focus in it, and gives it back. */
export class DialogWidget extends DialogPlacement {
  /** Where F6 finds a dialog that lets the user go on with the page. */
  declare _region: FocusRegion;
  declare _isTitleBarPressed: boolean;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._isTitleBarPressed = false;
    this._region = { element: this.element[0], focus: () => this._takeFocus() };
    this._focusable({ element: this.element, applyHighlight: true });
    this._on(this.element, { keydown: this._keydownHandler });
    this._on($(this._header), { mousedown: this._handlePress });
  }

  override _AfterCreateEvent(): void {
    super._AfterCreateEvent();
    if (this.options.initialVisibility === 'show') this.open();
  }

  /** Opens it. */
  open(): void {
    if (this._isOperationPending('open', []) || this.isOpen()) return;
    if (!this._trigger('beforeOpen')) return;
    this._rememberOpener();
    this._setWhenReady('open');
    PopupService.getInstance().open({
      popup: this.element,
      events: this._events,
      modality: this.options.modality,
      layerLevel: PopupService.LAYER_LEVEL.TOP_LEVEL,
      layerSelectors: 'zq-dialog-layer',
      customElement: this._IsCustomElement(),
    });
  }

  override _beforeOpenHandler(): Promise<void> | undefined {
    const [root] = this.element;
    document.body.classList.toggle(SHEET_ANIMATING_CLASS, this._isSheetDisplay());
    this._show();
    root.classList.toggle('zq-dialog-full', this._isFullDisplay());
    this._position();
    this._followSize(true);
    root.parentElement?.classList.add(OPENING_CLASS);
    return this._animate('open');
  }

  override _afterOpenHandler(): void {
    const [root] = this.element;
    root.parentElement?.classList.remove(OPENING_CLASS);
    document.body.classList.remove(SHEET_ANIMATING_CLASS);
    this._makeResizable();
    focusRegions.register(this._region);
    this._trigger('open');
    // A listener may have closed the dialog again.
    if (getStatus(root) !== STATUS.OPEN) return;
    // Tab has led who was faster than the dialog to its close button, and not to what comes first.
    const isAtCloseButton = this._closeWrapper?.contains(document.activeElement);
    if (isAtCloseButton || !isUserInside(root)) this._takeFocus();
    this._trigger('focus');
  }

  override _beforeCloseHandler(): Promise<void> | undefined {
    const [root] = this.element;
    const animation = this._isClosingImplicitly ? undefined : this._animate('close');
    this._followSize(false);
    this._endPulling();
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

  override _afterCloseHandler(event?: Event): void {
    document.body.classList.remove(SHEET_ANIMATING_CLASS);
    this._returnFocus();
    super._afterCloseHandler(event);
  }

  override _endInteraction(): void {
    super._endInteraction();
    focusRegions.unregister(this._region);
  }

  // The focus

  override GetFocusElement(): HTMLElement {
    const [root] = this.element;
    if (this._isTitleBarPressed) return root;
    return root.querySelector<HTMLElement>('[autofocus]') ?? this._findTabStop();
  }

  _findTabStop(): HTMLElement {
    return (
      FocusUtils.getFirstTabStop(this._body) ??
      (this._footer && FocusUtils.getFirstTabStop(this._footer)) ??
      this._closeWrapper?.querySelector('button') ??
      this.element[0]
    );
  }

  _takeFocus(): true {
    const [root] = this.element;
    // A page that fills the dialog anew throws out the parts that are asked first.
    const firstStop = FocusUtils.getFirstTabStop(root) ?? root;
    const target = this.GetFocusElement();
    const { scrollHeight, clientHeight } = this._container;
    // In a low window all of it scrolls, and people read the question before they answer it.
    const preventScroll = scrollHeight > clientHeight && this._footer?.contains(target);
    focusInside(root, [target, this._findTabStop(), firstStop], { preventScroll });
    return true;
  }

  /** One dialog may lead to the next and close, which leaves nothing there to come back to. */
  _rememberOpener(): void {
    const { activeElement } = document;
    const dialog = activeElement?.closest('.zq-dialog');
    const way = getWay(activeElement);
    // By mouse, people go on where they look. A list that gets the focus may scroll away from there.
    const opener = DomUtils.recentPointer() ? way.slice(0, 1) : way;
    const earlier = dialog ? [dialog, ...(openers.get(dialog) ?? [])] : [];
    openers.set(this.element[0], [...opener, ...earlier]);
  }

  /** Never leaves the focus on something hidden. */
  _returnFocus(): void {
    const [root] = this.element;
    const { activeElement } = document;
    const isElsewhere = activeElement !== document.body && !root.contains(activeElement);
    const candidates = openers.get(root) ?? [];
    openers.delete(root);
    if (isElsewhere) return;
    const [opener = null] = candidates;
    // A row has no tab stop while its list is without the focus, but the list hands that on to it.
    // A button that only shows under the pointer is hidden by now, and the list would lead from it to another row.
    const isThere =
      opener?.checkVisibility({ visibilityProperty: true }) &&
      !opener.matches(':disabled') &&
      !isGone(opener);
    const other = candidates.find(takesFocus) ?? (opener && isGone(opener) ? null : opener);
    let target = isThere ? opener : other;
    while (target && !takesFocus(target)) target = target.parentElement;
    if (target) (target as HTMLElement).focus({ preventScroll: target !== opener });
    else (activeElement as HTMLElement | null)?.blur();
  }

  _keydownHandler(jQueryEvent: JQuery.TriggeredEvent): void {
    const event = jQueryEvent.originalEvent as KeyboardEvent;
    letKeysScroll(this._body.parentElement as HTMLElement);
    // In a low window it scrolls in place of the content.
    letKeysScroll(this._container);
    if (getPressedKey(event) !== 'Escape') wrapTab(event, this.element[0]);
    else if (this.options.cancelBehavior !== 'none' && !event.defaultPrevented) {
      event.preventDefault();
      event.stopImmediatePropagation();
      this.close(event);
    }
  }

  /** What is moved has the focus. A press on a control leaves it alone, or its click might miss. */
  _handlePress({ target }: JQuery.TriggeredEvent): void {
    this._isTitleBarPressed = true;
    const release = () => {
      this._isTitleBarPressed = false;
    };
    // The pointer may have left the header by then.
    document.addEventListener('mouseup', release, { capture: true, once: true });
    if (!target.closest(CONTROLS)) this.element[0].focus();
  }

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

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    super._setOption(name, value, flags);
    if (name === 'modality') {
      PopupService.getInstance().changeOptions({ popup: this.element, modality: this.options.modality });
    }
    return this;
  }
}
