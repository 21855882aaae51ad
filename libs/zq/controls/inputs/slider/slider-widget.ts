import { DomUtils } from 'zqs/zqdomutils';
import { SliderBarWidget } from './slider-bar';
import { getKeyTarget, handlePress, isMovingKey, type MovableSlider } from './slider-gestures';
import type { ThumbValues } from './slider-values';

/** Lets the user choose a number, or two, by moving thumbs along a bar. It becomes the value when they let go. */
export class SliderWidget extends SliderBarWidget {
  /** The thumb in the user's hand, and where it is. */
  declare _held?: { index: number; value: number };
  /** Of two thumbs in one place, the one that was moved last moves again. */
  declare _lastIndex: number;
  /** While a pointer is down. */
  declare _stopFollowing?: () => void;

  override _ComponentCreate(): void {
    this._lastIndex = 0;
    super._ComponentCreate();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    if (this._held) this._cancel();
  }

  override _destroySliderDom(): void {
    this._letGo();
    super._destroySliderDom();
  }

  /** The held thumb stays in the hand, where the new scale has room for it. */
  override _followScale(): void {
    const { _held: held } = this;
    if (held) held.value = this._scale.align(held.value);
    super._followScale();
  }

  /** The page may set the value while a thumb is in the hand. */
  override _SetRawValue(value: unknown, event?: unknown): void {
    super._SetRawValue(this._held ? this._getValueForm().write(this._getMovedValues()) : value, event);
  }

  override _setupEvents(): void {
    const { container, thumbs } = this._parts;
    container.addEventListener('pointerdown', (event) => this._handlePress(event));
    thumbs.forEach((thumb, index) => {
      thumb.addEventListener('keydown', (event) => this._handleKeyDown(event, index));
      thumb.addEventListener('keyup', (event) => isMovingKey(event) && this._release(event));
      // The key will be let go somewhere else.
      thumb.addEventListener('blur', (event) => this._stopFollowing ?? this._release(event));
    });
  }

  _canMove(): boolean {
    return !this.options.disabled && !this.options.readOnly;
  }

  _getMovable(): MovableSlider {
    return {
      parts: this._parts,
      isVertical: this._isVertical(),
      getScale: () => this._scale,
      findThumb: (value) => this._findThumb(value),
      hold: (index) => {
        this._hold(index);
        // The pointer shows where the user is.
        this._parts.thumbs[index].classList.remove('zq-focus-highlight');
      },
      move: (value, event) => {
        this._holdFreeThumb(value);
        this._move(value, event);
      },
      enter: (event) => this._enter(event),
      release: (event) => this._release(event),
      cancel: () => this._cancel(),
    };
  }

  _handlePress(press: PointerEvent): void {
    if (!this._canMove() || press.button !== 0 || !press.isPrimary) return;
    // The focus goes to the thumb.
    press.preventDefault();
    this._stopFollowing = handlePress(this._getMovable(), press);
  }

  _handleKeyDown(event: KeyboardEvent, index: number): void {
    const isShortcut = event.altKey || DomUtils.isMetaKeyPressed(event);
    if (!this._canMove() || !isMovingKey(event) || isShortcut) return;
    event.preventDefault();
    const value = getKeyTarget(this._getMovable(), this._getShownValue(index), event);
    this._hold(index);
    this._move(value, event);
  }

  /** The thumb that is nearest to a number. */
  _findThumb(value: number): number {
    if (this._parts.thumbs.length === 1) return 0;
    const [first, second] = [0, 1].map((index) => Math.abs(value - this._getShownValue(index)));
    if (first !== second) return first < second ? 0 : 1;
    return this._getShownValue(1) === this._scale.min ? 1 : this._lastIndex;
  }

  _hold(index: number): void {
    const thumb = this._parts.thumbs[index];
    thumb.focus({ preventScroll: true });
    this._parts.showActive(thumb);
    this._held = { index, value: this._getShownValue(index) };
  }

  /** Of two thumbs in one place, only one can go to either side, whichever of them the pointer has got. */
  _holdFreeThumb(target: number): void {
    const [start, end] = this._values.map((value) => value !== null && this._scale.align(value));
    const { _held: held } = this;
    if (start !== end || held?.value !== start || target === start) return;
    const free = target < held.value ? 0 : 1;
    if (free === held.index) return;
    // The other one hasn't moved, so there is nothing to enter when it loses the focus.
    this._held = undefined;
    this._hold(free);
  }

  /** Thumbs don't pass each other. An end that isn't set limits nothing. */
  _move(value: number, event: Event): void {
    const { _held: held, _values: values } = this;
    if (!held) return;
    const other = values[1 - held.index] ?? null;
    const isLimited = other !== null && values[held.index] !== null;
    const limit = held.index === 0 ? Math.min : Math.max;
    held.value = isLimited ? limit(value, other) : value;
    this._showValues();
    this._SetRawValue(this._getValueForm().write(this._getMovedValues()), event);
  }

  /** The other value may have changed meanwhile. */
  _getMovedValues(): ThumbValues {
    const { _held: held, _values: values } = this;
    return values.map((value, index) => (index === held?.index ? held.value : value));
  }

  override _getShownValue(index: number): number {
    return this._held?.index === index ? this._held.value : super._getShownValue(index);
  }

  _enter(event: Event): void {
    this._lastIndex = this._held?.index ?? this._lastIndex;
    this._values = this._getMovedValues();
    this._SetValue(this._GetDisplayValue(), event, { doValueChangeCheck: false });
  }

  _release(event: Event): void {
    if (!this._held) return;
    // The application may have locked the slider meanwhile.
    if (!this._canMove()) {
      this._cancel();
      return;
    }
    this._enter(event);
    this._letGo();
    this._showValues();
    // The page may have made another value of it.
    this._SetRawValue(this._GetDisplayValue());
  }

  _cancel(): void {
    this._letGo();
    this._Refresh('value', this.options.value, true);
  }

  _letGo(): void {
    this._stopFollowing?.();
    this._stopFollowing = undefined;
    this._held = undefined;
    this._parts.showActive();
  }
}
