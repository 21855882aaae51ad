import type { OptionFlags } from 'zqs/zqcomponentcore';
import { Config } from 'zqs/zqconfig';
import { clamp } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import { followDrags } from 'zqs/zqpointerdrag';
import { type AnyPosition, PopupService, PositionUtils, placePopup } from 'zqs/zqpopupcore';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { DialogFrame } from './dialog-frame';
import { type ResizeDetail, zqResizable } from './resizable';

/** Where a dialog stands that isn't told otherwise. */
const MIDDLE_OF_WINDOW: AnyPosition = { my: 'center', at: 'center', of: 'window', collision: 'fit' };
const BOTTOM_OF_WINDOW: AnyPosition = { my: 'center bottom', at: 'center bottom', of: 'window' };
/** The part of the window that a sheet covers when it counts as covering all. */
const FULL = 0.95;
/** Milliseconds in which changes of size are taken together. */
const RESIZE_DELAY = 100;
/** What has its own use for a press in the header. */
export const CONTROLS = 'a, button, input, select, textarea, .zq-form-control, [draggable="true"]';

interface Point {
  left: number;
  top: number;
}

/** Knows where a dialog stands, and lets the user move and resize it. */
export abstract class DialogPlacement extends DialogFrame {
  declare _resizable?: zqResizable;
  declare _dragging?: AbortController;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._position = this._position.bind(this);
    this._handleGrowth = this._handleGrowth.bind(this);
    this._updateDragging();
  }

  /** Themes with sheets show them on phones, unless the page has a place of its own for the dialog. */
  _isSheetDisplay(): boolean {
    const hasSheets = ThemeUtils.getBehavior().includes('tamsel');
    return !this.options.position && hasSheets && Config.getDeviceRenderMode() === 'phone';
  }

  _isFullDisplay(): boolean {
    const { offsetHeight, offsetWidth } = this.element[0];
    const isFull = offsetHeight >= FULL * window.innerHeight && offsetWidth >= FULL * window.innerWidth;
    return isFull && this._isSheetDisplay();
  }

  _position(): void {
    const { position } = this.options;
    const wanted = this._isSheetDisplay()
      ? BOTTOM_OF_WINDOW
      : PositionUtils.coerceToTorvik(position ?? MIDDLE_OF_WINDOW, MIDDLE_OF_WINDOW);
    placePopup(this.element, wanted);
    this._positionDescendents();
  }

  /** What the user can move or resize keeps its place, and so does what doesn't fit into the window. */
  override _adjustPosition(): void {
    if (!this.isOpen()) return;
    const { classList, offsetHeight, offsetWidth } = this.element[0];
    const isFree = classList.contains('zq-draggable') || classList.contains('zq-resizable');
    if (isFree || offsetWidth > window.innerWidth || offsetHeight > window.innerHeight) {
      this._positionDescendents();
    } else this._position();
  }

  /** Popups that were opened from inside the dialog follow it. */
  _positionDescendents(): void {
    PopupService.getInstance().triggerOnDescendents(this.element, PopupService.EVENT.POPUP_REFRESH);
  }

  /** A window of another size, as when a phone is turned, gives every dialog a new place. */
  _followSize(isFollowing: boolean): void {
    const [root] = this.element;
    if (isFollowing) {
      DomUtils.addResizeListener(root, this._handleGrowth, RESIZE_DELAY);
      window.addEventListener('resize', this._position);
    } else {
      DomUtils.removeResizeListener(root, this._handleGrowth);
      window.removeEventListener('resize', this._position);
    }
  }

  /** Nobody could get to the buttons of a modal dialog that grows out of the window. */
  _handleGrowth(): void {
    const { classList } = this.element[0];
    const { bottom } = this.element[0].getBoundingClientRect();
    const isPulled = classList.contains('zq-dialog-resizing') || classList.contains('zq-dialog-dragging');
    if (!isPulled && this.isOpen() && bottom > window.innerHeight) this._position();
    else this._adjustPosition();
  }

  _updateDragging(): void {
    this._dragging?.abort();
    this._dragging = undefined;
    const isWanted = this.options.dragAffordance === 'title-bar';
    this.element.toggleClass('zq-draggable', isWanted);
    if (isWanted) this._makeDraggable();
  }

  _makeDraggable(): void {
    const [root] = this.element;
    this._dragging = new AbortController();
    let start: Point;
    let pageHeight: number;
    const report = (type: string, event: PointerEvent) => {
      const { left, top } = root.getBoundingClientRect();
      this._positionDescendents();
      this._trigger(type, event, {
        position: { left: root.offsetLeft, top: root.offsetTop },
        offset: { left: left + window.scrollX, top: top + window.scrollY },
      });
    };
    const steps = {
      canStart: ({ target }: PointerEvent) => !(target as Element).closest(CONTROLS),
      start: (event: PointerEvent) => {
        const { left, top } = getComputedStyle(root);
        start = { left: Number.parseFloat(left), top: Number.parseFloat(top) };
        // The dialog itself makes the page longer as soon as it stands out of it.
        pageHeight = document.documentElement.scrollHeight;
        root.classList.add('zq-dialog-dragging');
        report('dragStart', event);
      },
      move: (x: number, y: number, event: PointerEvent) => {
        // The header must stay in reach: behind a modal dialog, nobody can scroll to it.
        const { clientWidth, clientHeight } = document.documentElement;
        // A page may have fixed it to the window.
        const layer = root.offsetParent?.getBoundingClientRect() ?? new DOMRect();
        const right = clientWidth - root.offsetWidth;
        const bottom = Math.min(
          clientHeight - this._header.offsetHeight,
          pageHeight - window.scrollY - root.offsetHeight,
        );
        root.style.left = `${clamp(start.left + x, -layer.left, right - layer.left)}px`;
        root.style.top = `${clamp(start.top + y, -layer.top, bottom - layer.top)}px`;
        report('drag', event);
      },
      end: (event: PointerEvent) => {
        this._keepPlace();
        root.classList.remove('zq-dialog-dragging');
        report('dragStop', event);
      },
    };
    followDrags(this._header, steps, this._dragging.signal);
  }

  /** From now on the dialog belongs where the user has left it. */
  _keepPlace(): void {
    const { left, top } = this.element[0].getBoundingClientRect();
    const corner = { horizontal: 'left', vertical: 'top' } as const;
    this.options.position = {
      my: corner,
      at: corner,
      offset: { x: Math.max(0, left), y: Math.max(0, top) },
      of: 'window',
    };
  }

  _makeResizable(): void {
    this._destroyResizable();
    if (this.options.resizeBehavior !== 'resizable') return;
    const [root] = this.element;
    const style = getComputedStyle(root);
    const { clientWidth, clientHeight } = root.offsetParent ?? document.documentElement;
    const toPixels = (length: string, whole: number) =>
      (Number.parseFloat(length) || 0) * (length.endsWith('%') ? whole / 100 : 1);
    const report = (type: string) => (event: PointerEvent, detail: ResizeDetail) => {
      root.classList.toggle('zq-dialog-resizing', type !== 'resizeStop');
      this._trigger(type, event, detail);
    };
    this._resizable = new zqResizable(root, {
      handles: 'n,e,s,w,se,sw,ne,nw',
      containment: 'document',
      minWidth: Math.max(10, toPixels(style.minWidth, clientWidth)),
      minHeight: Math.max(10, toPixels(style.minHeight, clientHeight)),
      maxWidth: toPixels(style.maxWidth, clientWidth) || null,
      maxHeight: toPixels(style.maxHeight, clientHeight) || null,
      start: report('resizeStart'),
      resize: report('resize'),
      stop: report('resizeStop'),
    });
  }

  _destroyResizable(): void {
    this._resizable?.destroy();
    this._resizable = undefined;
  }

  /** The user may still pull at a dialog that closes. */
  _endPulling(): void {
    this._destroyResizable();
    this._updateDragging();
    this.element.removeClass('zq-dialog-dragging zq-dialog-resizing');
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    super._setOption(name, value, flags);
    if (name === 'dragAffordance') this._updateDragging();
    if (name === 'position' && this.isOpen()) this._position();
    if (name === 'resizeBehavior' && this.isOpen()) this._makeResizable();
    return this;
  }

  override _destroy(): void {
    super._destroy();
    this._dragging?.abort();
    this._destroyResizable();
  }
}
