/** Fields for one line of text, for passwords and for several lines. */
export { InputBaseWidget } from './text/input-base';
export { InputPasswordWidget } from './text/password-input';
export { TextAreaWidget } from './text/text-area';
export { InputTextWidget, type VirtualKeyboard } from './text/text-input';
