/** `zq-input-password`, and the widget `zqInputPassword`. */
import {
  __registerWidget,
  CustomElementBridge,
  type PropertyChanged,
  type ReadOnlyPropertyChanged,
} from 'zqs/zqcomponentcore';
import { setup as makeKeyboardButton } from 'zqs/zqnocompbutton';
import { addFieldPart, makeFieldButton } from './field-part';
import { InputBaseWidget, type InputOptions } from './input-base';
import {
  TEXT_FIELD_EXTENSION,
  TEXT_FIELD_METADATA,
  type TextFieldMethods,
  type TextFieldProps,
} from './text-field-element';

export interface InputPasswordProps extends TextFieldProps {
  /** Offers a button that shows the password while it is typed. Default: "visible". */
  maskIcon?: 'hidden' | 'visible';
  /** The value. */
  value?: string | null;
  onValueChanged?: PropertyChanged<string>;
  onRawValueChanged?: ReadOnlyPropertyChanged<string>;
}

/**
 * Adds only the option that this class reads itself; the rest of the text field's props reach the
 * widget through `InputOptions`.
 */
type PasswordOptions = InputOptions & Pick<InputPasswordProps, 'maskIcon'>;

/**
 * The icon carries one of these two classes at a time, and it names what the next click does: the
 * first while the password is masked, the second while it shows.
 */
const SHOW_CLASS = 'zq-inputpassword-show-password-icon';
const HIDE_CLASS = 'zq-inputpassword-hide-password-icon';

export class InputPasswordWidget extends InputBaseWidget {
  static override options: Partial<PasswordOptions> = { maskIcon: 'visible' };
  static readonly _MASK_ICON_SHOW_PASSWORD_LABEL_KEY = 'accessibleShowPassword';
  static readonly _MASK_ICON_HIDE_PASSWORD_LABEL_KEY = 'accessibleHidePassword';
  declare options: PasswordOptions;
  /**
   * Undefined while no button is offered. `_processMaskVisibilityIcon` alone sets and clears it
   * here, so that it can remove the old button before it adds another.
   */
  declare _maskPart?: HTMLElement;

  override get _ATTR_CHECK(): InputBaseWidget['_ATTR_CHECK'] {
    return [{ attr: 'type', setMandatory: 'password' }];
  }

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._processMaskVisibilityIcon();
    this._AddHoverable(this.widget());
  }

  /** Also while its user looks at it, a password is a secret. */
  override _IsConfidential(): boolean {
    return true;
  }

  /** Whoever goes on to the button hasn't left the field. A page that saves would take the button away. */
  override __takesFocus(part: HTMLElement): boolean {
    // Without a button the optional call gives undefined, which `Boolean` turns into false, so
    // that the base class alone decides.
    return super.__takesFocus(part) || Boolean(this._maskPart?.contains(part));
  }

  /** Masks the password: with no button to do so, nobody could any more. */
  _processMaskVisibilityIcon(): void {
    // Comes before the early return below: a field that turns read-only while its password shows
    // is masked again, though it gets no new button.
    this.element.attr('type', 'password');
    this._maskPart?.remove();
    this._maskPart = undefined;
    const { maskIcon, disabled, readOnly } = this.options;
    const container = this._GetFormControlContainer();
    // Only "hidden" turns the button off, so an undefined `maskIcon` still offers it.
    if (maskIcon === 'hidden' || disabled || readOnly || !container) return;
    // A new button always starts with the "show" icon and label, which fits the type set above.
    const label = this.getTranslatedString(InputPasswordWidget._MASK_ICON_SHOW_PASSWORD_LABEL_KEY);
    const anchor = makeFieldButton('zq-component-icon', SHOW_CLASS, label);
    // Puts the button in the tab order, so focus can move from the input to it; `__takesFocus`
    // counts that as staying in the field.
    anchor.tabIndex = 0;
    // The caret stays where it is.
    anchor.addEventListener('mousedown', (event) => event.preventDefault());
    anchor.addEventListener('click', () => this._onMaskVisibilityIconClickHandler());
    makeKeyboardButton(anchor);
    this._maskPart = addFieldPart(container, 'end', anchor);
  }

  /**
   * The input's type is the only record of the state. From "password", a click sets "text", puts
   * the "hide" class in place of the "show" one and takes the "hide" label; the next click
   * reverses all three. It needs the button to be in place.
   */
  _onMaskVisibilityIconClickHandler(): void {
    const anchor = this._GetFormControlContainer()!.querySelector('a.zq-component-icon')!;
    // Read before the type changes, because the icon and the label below depend on the old state.
    const isMasked = this.element.attr('type') === 'password';
    const { _MASK_ICON_SHOW_PASSWORD_LABEL_KEY: showKey, _MASK_ICON_HIDE_PASSWORD_LABEL_KEY: hideKey } =
      InputPasswordWidget;
    this.element.attr('type', isMasked ? 'text' : 'password');
    // `replace` does nothing when the old class is absent, so icon and type must change together.
    anchor.firstElementChild!.classList.replace(
      isMasked ? SHOW_CLASS : HIDE_CLASS,
      isMasked ? HIDE_CLASS : SHOW_CLASS,
    );
    anchor.setAttribute('aria-label', this.getTranslatedString(isMasked ? hideKey : showKey));
  }

  override _ResetComponentState(): void {
    super._ResetComponentState();
    this._processMaskVisibilityIcon();
  }

  override _AfterSetOption(...change: Parameters<InputBaseWidget['_AfterSetOption']>): void {
    super._AfterSetOption(...change);
    // Each of these options decides whether there is a button. Rebuilding it also masks a password
    // that shows, so other options don't trigger it here.
    if (['maskIcon', 'disabled', 'readOnly'].includes(change[0])) this._processMaskVisibilityIcon();
  }
}

__registerWidget('zq.zqInputPassword', InputBaseWidget, InputPasswordWidget);

declare global {
  interface TorvikComponents {
    /** A field for a password, which somebody can have shown while typing. */
    'zq-input-password': { props: InputPasswordProps; methods: TextFieldMethods };
  }
}

// The entries after each spread win over shared ones of the same name. `_WIDGET_NAME` has to match
// the name registered above, without its "zq." prefix.
CustomElementBridge.register('zq-input-password', {
  metadata: {
    ...TEXT_FIELD_METADATA,
    properties: {
      ...TEXT_FIELD_METADATA.properties,
      maskIcon: { type: 'string', enumValues: ['hidden', 'visible'] },
      value: { type: 'string|null', writeback: true },
      rawValue: { type: 'string', writeback: true, readOnly: true },
    },
    slots: { contextMenu: {} },
    extension: { ...TEXT_FIELD_EXTENSION, _WIDGET_NAME: 'zqInputPassword', _INNER_ELEM: 'input' },
  },
});
