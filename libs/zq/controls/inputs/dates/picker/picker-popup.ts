import { Config } from 'zqs/zqconfig';
import { DomUtils } from 'zqs/zqdomutils';
import { EditableValueUtils } from 'zqs/zqeditablevalue';
import $ from 'zqs/zqjquery';
import type { PopupWidget, PopupWidgetOptions } from 'zqs/zqpopup';
import 'zqs/zqpopup';
import { type AnyPosition, PopupSkipLink } from 'zqs/zqpopupcore';
import { getScreenRange, watchScreenRange } from 'zqs/zqresponsiveutils';
import type { PickerView } from './picker-view';

/** What a picker is opened with. */
export interface PickerLaunch {
  /** The frame of the field. What happens in it leaves the picker open. */
  frame: HTMLElement;
  /** What the field or the picker is called. */
  name: string;
  /** Whether the focus goes into the picker also where the field stays in sight. */
  takesFocus: boolean;
}

interface PickerPopupOptions {
  className: string;
  /** What the page wants on the root. */
  attributes?: { class?: string; style?: string } | null;
  /** Called before something that is pressed in the picker acts, other than a cell, which must not move then. */
  handlePress(event: Event): void;
  /** Called whenever the picker has closed. */
  handleClose(): void;
}

type PopupSource = {
  zqPopup(options: Partial<PopupWidgetOptions>): void;
  zqPopup(method: 'instance'): PopupWidget;
};

const SHEET_CLASS = 'zq-picker-sheet';
/** Hides where the focus is from those who don't need to know. */
const QUIET_CLASS = 'zq-picker-quiet';

/** Milliseconds in which the second of two quick taps comes. */
const SECOND_TAP_TIME = 350;

const AT_FIELD: AnyPosition = { my: 'start top', at: 'start bottom', collision: 'flipfit' };
const AT_WINDOW_EDGE: AnyPosition = {
  my: 'center bottom',
  at: 'center bottom',
  of: 'window',
  collision: 'none',
};

/** Phones have the small form in any position. */
export function isSmallScreen(): boolean {
  return getScreenRange() === 'sm' || Config.getDeviceRenderMode() === 'phone';
}

/** Holds a picker beside its field, or at the lower edge of a small screen, where all behind it is covered. */
export class PickerPopup {
  readonly root = document.createElement('div');
  readonly #popup: PopupWidget;
  #endWatch?: () => void;
  #isFocusWanted = false;
  #openTime = 0;

  constructor(
    private readonly view: PickerView,
    { className, attributes, handlePress, handleClose }: PickerPopupOptions,
  ) {
    this.root.className = `zq-picker ${className}`;
    // It belongs to its field, also for who looks for the component of one of its elements.
    this.root.setAttribute('data-zq-internal', '');
    this.root.append(view.element);
    const source = $(this.root) as unknown as PopupSource;
    source.zqPopup({
      role: 'dialog',
      initialFocus: 'none',
      animation: null,
      open: () => this.#handleOpen(),
      close: () => {
        this.#endWatch?.();
        this.#endWatch = undefined;
        handleClose();
      },
    });
    this.#popup = source.zqPopup('instance');
    EditableValueUtils.setPickerAttributes($(this.root), attributes);
    // Who uses a phone without seeing it has neither an Escape key nor the page behind the picker to press.
    const closeText = this.#popup.getTranslatedString('closeLink');
    new PopupSkipLink(view.element, closeText, () => this.close(), `${this.root.id}_closeLink`);
    // The field keeps the focus, and so doesn't enter what was typed there.
    this.root.addEventListener('mousedown', (event) => event.preventDefault());
    this.root.addEventListener('click', (event) => this.#refuseSecondTap(event), { capture: true });
    const isIn = ({ target }: Event, selector: string) => (target as Element).closest(selector) !== null;
    const handleClick = (event: Event) => isIn(event, 'td') || handlePress(event);
    this.root.addEventListener('click', handleClick, { capture: true });
    // Wheels turn with the press itself.
    const handlePointer = (event: Event) => isIn(event, '.zq-timepicker-wheel') && handlePress(event);
    this.root.addEventListener('pointerdown', handlePointer, { capture: true });
    const showFocus = () => this.root.classList.remove(QUIET_CLASS);
    this.root.addEventListener('keydown', showFocus, { capture: true });
  }

  /** Also while it closes and gives the focus back. */
  get isOpen(): boolean {
    return this.#popup.isOpen();
  }

  open({ frame, name, takesFocus }: PickerLaunch): void {
    this.#isFocusWanted = takesFocus;
    this.root.setAttribute('aria-label', name);
    this.root.classList.toggle(QUIET_CLASS, DomUtils.recentPointer());
    this.#fitScreen();
    this.#popup.open(frame);
    this.#openTime = performance.now();
    this.#endWatch = watchScreenRange(() => this.#fitScreen());
  }

  /** Leads the keys into the picker. */
  enter(): void {
    this.root.classList.remove(QUIET_CLASS);
    this.view.focus();
  }

  close(): void {
    this.#popup.close();
  }

  destroy(): void {
    if (this.isOpen) this.#popup._closeImplicitly();
    this.#popup.destroy();
  }

  #fitScreen(): void {
    const isSmall = isSmallScreen();
    this.root.classList.toggle(SHEET_CLASS, isSmall);
    this.#popup.option('position', isSmall ? AT_WINDOW_EDGE : AT_FIELD);
    this.#popup.option('modality', isSmall ? 'modal' : 'modeless');
    if (!this.isOpen) return;
    this.view.update();
    if (isSmall) this.view.focus({ preventScroll: true });
  }

  /** Whoever taps twice means the field, not the day that has come up above it meanwhile. Keys have no detail. */
  #refuseSecondTap(event: MouseEvent): void {
    const isEarly = event.timeStamp - this.#openTime < SECOND_TAP_TIME;
    if (!isEarly || event.detail === 0 || !this.root.classList.contains(SHEET_CLASS)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  #handleOpen(): void {
    // It may still be on its way into the window, which must not scroll there.
    if (this.#isFocusWanted || isSmallScreen()) this.view.focus({ preventScroll: true });
  }
}
