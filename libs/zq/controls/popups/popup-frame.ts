import type { EffectDescription } from 'zqs/zqanimation';
import type { ComponentOptions, OptionCallback, OptionFlags, SubIdLocator } from 'zqs/zqcomponentcore';
import { CustomElementUtils, ElementUtils } from 'zqs/zqcustomelement-utils';
import { services } from 'zqs/zqservices';
import { FloatingWidget } from './floating-widget';
import type { InitialFocus } from './popup-focus';
import type { Modality } from './popup-options';
import { PopupTail } from './position/popup-tail';
import type { AnyPosition } from './position/position';
import { coerceToTorvik } from './position/position-forms';

/** The effects with which a popup comes and goes. */
export interface PopupAnimation {
  open?: EffectDescription;
  close?: EffectDescription;
  /** Stands before the actions that "animateStart" and "animateEnd" name: "notewindow" gives "notewindow-open". */
  actionPrefix?: string;
}

export interface PopupWidgetOptions extends ComponentOptions {
  animation: PopupAnimation | null;
  autoDismiss: 'focusLoss' | 'none';
  chrome: 'default' | 'none';
  initialFocus: InitialFocus;
  modality: Modality;
  position: AnyPosition;
  tail: string;
  /** The role of the root, such as "dialog". */
  role?: string;
  open?: OptionCallback | null;
  close?: OptionCallback | null;
  /** Keeps the popup open by answering false. */
  beforeClose?: OptionCallback | null;
}

/** Below the launcher, from its start edge, and elsewhere when there is no room. */
const DEFAULT_POSITION: AnyPosition = { my: 'start top', at: 'start bottom', collision: 'flipfit' };

/** What a popup consists of: its root, the content that the page gave it, and a tail. */
export abstract class PopupFrame extends FloatingWidget {
  static override options: Partial<PopupWidgetOptions> = {
    autoDismiss: 'focusLoss',
    chrome: 'default',
    initialFocus: 'auto',
    modality: 'modeless',
    tail: 'none',
  };
  declare options: PopupWidgetOptions;
  declare _content: HTMLElement;
  declare _tail?: PopupTail;
  declare _hasGeneratedId: boolean;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    const [root] = this.element;
    this._content = document.createElement('div');
    this._content.className = 'zq-popup-content';
    this._content.setAttribute('role', 'presentation');
    // A press on its text leads the focus here, not to what is around the popup, and so the keys scroll it.
    this._content.tabIndex = -1;
    this._content.append(...root.childNodes);
    root.append(this._content);
    // It takes the focus where there is nothing inside to give it to.
    this.element.addClass('zq-popup zq-component').attr('tabindex', -1);
    this._setRole();
    this._setChrome();
    this.options.position = this._completePosition(this.options.position);
    this._hide();
  }

  override __getContentElement(): Element {
    return this._content;
  }

  override _AfterCreate(): void {
    super._AfterCreate();
    const [root] = this.element;
    // The launcher names the popup by its id.
    this._hasGeneratedId = !root.id;
    root.id = ElementUtils.getUniqueId(root.id);
    this._createTail();
  }

  /** A new record, so that no two popups share one. */
  _completePosition(position: AnyPosition): AnyPosition {
    return coerceToTorvik(position, DEFAULT_POSITION);
  }

  _setRole(): void {
    const { role } = this.options;
    if (role) this.element[0].setAttribute('role', role);
  }

  _show(): void {
    const [root] = this.element;
    root.style.display = '';
    root.removeAttribute('aria-hidden');
    services.components?.subtreeShown(this._content);
  }

  override _hide(): void {
    const [root] = this.element;
    if (root.style.display === 'none') return;
    root.style.display = 'none';
    root.setAttribute('aria-hidden', 'true');
    services.components?.subtreeHidden(this._content);
  }

  _setChrome(): void {
    const hasChrome = this.options.chrome !== 'none';
    this.element.toggleClass('zq-floating', hasChrome).toggleClass('zq-popup-no-chrome', !hasChrome);
  }

  _createTail(): void {
    const { tail: kind } = this.options;
    if (kind !== 'none') this._tail = new PopupTail(this.element[0], kind);
  }

  _destroyTail(): void {
    this._tail?.remove();
    this._tail = undefined;
  }

  override _GetContextMenu(): Element | null {
    if (!this._IsCustomElement()) return super._GetContextMenu();
    const [menu] = CustomElementUtils.getSlotMap(this._content).contextMenu ?? [];
    return (menu as Element) ?? null;
  }

  /** The part "tail" is the tip that points at the launcher. */
  override getNodeBySubId(locator?: SubIdLocator | null): Element | null {
    if (locator?.subId === 'tail') return this._tail?.element ?? null;
    return super.getNodeBySubId(locator);
  }

  /** Names the part that a node belongs to. */
  override getSubIdByNode(node: Node): SubIdLocator | null {
    return this._tail?.element.contains(node) ? { subId: 'tail' } : super.getSubIdByNode(node);
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    super._setOption(name, name === 'position' ? this._completePosition(value as AnyPosition) : value, flags);
    if (name === 'chrome') this._setChrome();
    if (name === 'role') this._setRole();
    if (name === 'tail' && value !== this._tail?.kind) {
      this._destroyTail();
      this._createTail();
    }
    return this;
  }

  override _destroy(): void {
    // Closes the popup first.
    super._destroy();
    const [root] = this.element;
    this._destroyTail();
    if (this._hasGeneratedId) root.removeAttribute('id');
    this._content.replaceWith(...this._content.childNodes);
  }

  /** A plain element gets its own attributes back, but the content of a popup is nothing to show in the page. */
  override _RestoreAttributes(): void {
    super._RestoreAttributes();
    this._hide();
  }
}
