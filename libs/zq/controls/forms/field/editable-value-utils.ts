import { AgentUtils } from 'zqs/zqcore-base';
import { getShowLoadingDelay } from 'zqs/zqloadingstatus';
import { Logger } from 'zqs/zqlogger';
import {
  _getCustomZqLabelElements,
  _getZqLabelAriaLabelledBy,
  _setDataZqInputIdAttrOnLabel,
} from '../labels/field-labels';
import { isPromise } from '../value/maybe-promise';
import { initializeOptionsFromDom, validateValueForOption } from './dom-options';
import {
  converterOptionOptions,
  type EditableValueWidget,
  readOnlyOptionOptions,
  refreshMethodOptions,
} from './editable-value';
import { _createOrUpdateReadonlyDiv, _setTabIndex, nameReadonlyDiv } from './readonly-text';
import { hasNoLabelFlag } from './value-labels';

const STYLE_REFUSED = `picker-attributes.style attribute violates the recommended
        Content Security Policy which disallows inline styles and is therefore ignored.
        Use the picker-attributes.class attribute instead.`;

/** Hands the page's attributes on to the popup in which the user of a field picks a value. */
function setPickerAttributes(picker?: JQuery, attributes?: { class?: string; style?: string } | null): void {
  if (!picker || !attributes) return;
  picker.first().addClass(attributes.class ?? '');
  if (attributes.style) Logger.error(STYLE_REFUSED);
}

/** Asks the phone for the keyboard that suits the field. Elsewhere special types would only bring arrows and such. */
function _SetInputType(this: EditableValueWidget, allowedTypes: readonly string[]): void {
  if (this._IsConfidential()) return;
  const { ANDROID, IOS, WINDOWSPHONE } = AgentUtils.OS;
  const { os } = AgentUtils.getAgentInfo();
  let type: string | undefined;
  if (os === ANDROID || os === IOS || os === WINDOWSPHONE) {
    const converter = this._GetConverter();
    const options = isPromise(converter) ? undefined : converter?.resolvedOptions?.();
    const { virtualKeyboardHint } = (options ?? {}) as { virtualKeyboardHint?: string };
    type = [this.options.virtualKeyboard, virtualKeyboardHint].find(
      (name) => name && allowedTypes.includes(name),
    );
  }
  this.element.attr('type', type ?? 'text');
}

/** Links the input of a field to other labels than before. */
function _labelledByUpdatedForInputComp(
  this: EditableValueWidget,
  labelledBy?: string | null,
  inputId?: string,
): void {
  if (inputId) _setDataZqInputIdAttrOnLabel(inputId, _getCustomZqLabelElements(labelledBy));
  nameReadonlyDiv.call(this);
}

/** What several kinds of fields do alike. Functions that begin with a capital or name a field are called on it. */
export const EditableValueUtils = {
  _createOrUpdateReadonlyDiv,
  _getCustomZqLabelElements,
  _getShowLoadingDelay: getShowLoadingDelay,
  _getZqLabelAriaLabelledBy,
  _labelledByUpdatedForInputComp,
  _setDataZqInputIdAttrOnLabel,
  _SetInputType,
  _setTabIndex,
  converterOptionOptions,
  hasNoLabelFlag,
  initializeOptionsFromDom,
  readOnlyOptionOptions,
  refreshMethodOptions,
  setPickerAttributes,
  validateValueForOption,
};
