import {
  type ComponentOptions,
  createDynamicPropertyGetter,
  type DisplayOptions,
  type DynamicPropertyContext,
  type OptionFlags,
  setDefaultOptions,
} from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { Message } from 'zqs/zqmessaging';
import { ThemeUtils } from 'zqs/zqthemeutils';
import type { AsyncValidator } from 'zqs/zqvalidator-async';
import type { ConverterChoice } from '../value/converter-source';
import type { EntryOptions } from '../value/field-value';
import type { ValidState } from '../value/valid-state';
import type { ValidatorOption } from '../value/validator-hints';

/** A help text, and the address of a page that says more. */
export interface HelpHints {
  definition?: string | null;
  source?: string | null;
}

/** "reflow" and "efficient" show all assistance under the field, "compact" shows it in a window beside it. */
export type UserAssistanceDensity = 'reflow' | 'efficient' | 'compact';

export interface EditableValueOptions extends ComponentOptions {
  value?: unknown;
  /** What the field holds now, as it was typed. */
  rawValue?: unknown;
  converter?: ConverterChoice;
  validators?: readonly ValidatorOption[] | null;
  asyncValidators?: readonly AsyncValidator[] | null;
  required?: boolean | null;
  readOnly?: boolean | null;
  placeholder?: string | null;
  displayOptions?: DisplayOptions | null;
  /** Elements have an instruction, widgets the other two. */
  help?: (HelpHints & { instruction?: string }) | null;
  /** The help instruction of a widget. */
  title?: string | null;
  helpHints?: HelpHints | null;
  labelHint?: string | null;
  labelEdge?: string | null;
  /** The ids of the labels of an element, separated by blanks. */
  labelledBy?: string | null;
  describedBy?: string | null;
  userAssistanceDensity?: UserAssistanceDensity;
  virtualKeyboard?: string;
  messagesCustom: readonly Message[];
  messagesShown: readonly Message[];
  messagesHidden: readonly Message[];
  valid: ValidState;
  translations?: PlainRecord & { required?: RequiredTexts };
}

/** An application's texts for a value that is missing. */
export interface RequiredTexts {
  hint?: string | null;
  messageSummary?: string | null;
  messageDetail?: string | null;
}

export interface ValueFlags extends OptionFlags {
  _context?: OptionFlags['_context'] & {
    /** Leaves the application's messages, since the value follows from something else that was set. */
    doNotClearMessages?: boolean;
    /** The placeholder is a hint of the converter's, not the application's text. */
    internalMessagingSet?: boolean;
  };
}

/** How an entry is taken. The last two go with the value that comes of it. */
export interface SetValueOptions extends EntryOptions, Pick<ValueFlags, 'changed' | '_context'> {}

/** What had a field checked. Messages keep it. */
export const VALIDATION_CONTEXT = {
  VALUE_OPTION_CHANGE: 1,
  RESET_METHOD: 2,
  REFRESH_METHOD: 3,
  VALIDATE_METHOD: 4,
  CONVERTER_OPTION_CHANGE: 5,
  READONLY_OPTION_CHANGE: 6,
  RULE_OPTION_CHANGE: 7,
} as const;

/** With its label at these edges a field leaves it to what is around the field. */
export const PROVIDED_EDGES = { top: 'provided', start: 'provided' };

/** Reads an entry again though nobody has changed it. What the application says of the field stays true. */
export function toRecheckOptions(validationContext: number): SetValueOptions {
  return {
    doValueChangeCheck: false,
    doNotClearMessages: true,
    validationContext,
    _context: { doNotClearMessages: true },
  };
}

interface FormControlTheme {
  /** "use" lets the density of a field decide where its assistance shows, anything else its display options. */
  useUserAssistanceOptionDefault?: string;
  labelEdge?: string;
}

function getTheme(): FormControlTheme | null {
  return ThemeUtils.parseJSONFromFontFamily<FormControlTheme>('zq-form-control-option-defaults');
}

export function isDensityUsed(): boolean {
  return getTheme()?.useUserAssistanceOptionDefault === 'use';
}

/** Whether help and the mark of a required value belong beside the label, since the field has no room for them. */
export function isAssistanceAtLabel(density?: string): boolean {
  return !isDensityUsed() || density === 'compact';
}

/** In the cells of a table nothing may change the height of a row. */
function isInTable({ containers }: DynamicPropertyContext): boolean {
  return containers.includes('zqDataGrid') || containers.includes('zqTable');
}

function getDisplayOptions(context: DynamicPropertyContext): DisplayOptions {
  const isCrowded = !isDensityUsed() && isInTable(context);
  return {
    messages: [isCrowded ? 'notewindow' : 'inline'],
    converterHint: isDensityUsed() ? ['notewindow'] : ['placeholder', 'notewindow'],
    validatorHint: ['notewindow'],
    [context.isCustomElement ? 'helpInstruction' : 'title']: ['notewindow'],
  };
}

setDefaultOptions({
  editableValue: {
    displayOptions: createDynamicPropertyGetter(getDisplayOptions),
    help: createDynamicPropertyGetter(({ isCustomElement }) =>
      isCustomElement ? { instruction: '' } : { definition: null, source: null },
    ),
    labelEdge: createDynamicPropertyGetter(({ isCustomElement }) =>
      isCustomElement ? getTheme()?.labelEdge : undefined,
    ),
    userAssistanceDensity: createDynamicPropertyGetter((context) =>
      isInTable(context) ? 'compact' : 'reflow',
    ),
  },
});
