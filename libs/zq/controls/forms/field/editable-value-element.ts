import type {
  DisplayOptions,
  MetadataOf,
  PropertyChanged,
  ReadOnlyPropertyChanged,
} from 'zqs/zqcomponentcore';
import type { Message } from 'zqs/zqmessaging';
import type { AsyncValidator } from 'zqs/zqvalidator-async';
import type { ConverterChoice } from '../value/converter-source';
import type { ValidState } from '../value/valid-state';
import type { ValidatorOption } from '../value/validator-hints';
import type { EditableValueWidget } from './editable-value';
import type { HelpHints, RequiredTexts, UserAssistanceDensity } from './value-options';

/**
 * What the elements of all fields have in common. Each adds its `value` and `rawValue`, whose types differ, and
 * `ALIASED_PROPS` to its metadata's extension.
 * @zqmetadata styleClasses [
 *   { name: 'zq-form-control-full-width', description: 'Gives the field all the width that there is.' },
 * ]
 */
export interface EditableValueProps {
  /** Turns the value into the text of the field and back. A promise of a converter will do. */
  converter?: ConverterChoice;
  /** Check what the user enters. All that refuse it tell the user why. */
  validators?: readonly ValidatorOption[] | null;
  /** Check, in their own time, what the other validators have passed. */
  asyncValidators?: readonly AsyncValidator[] | null;
  /** Whether the field must have a value. Default: false. */
  required?: boolean;
  /** Whether the field is out of use: it takes no focus, and nothing in it is checked. Default: false. */
  disabled?: boolean;
  /** Whether the field only shows its value. Default: that of the form around it, else false. */
  readonly?: boolean;
  /** The text of the field's own label. It also names the field where no label shows. */
  labelHint?: string;
  /** Where that label goes: into the field, nowhere, or where the form around the field puts it. */
  labelEdge?: 'inside' | 'none' | 'provided';
  /** How many columns of a form the field takes. Default: 1. */
  colspan?: number;
  /** The ids of `zq-label` elements, separated by blanks. Labels that name the field with `for` add theirs. */
  labelledBy?: string | null;
  /** The ids of elements that say more about the field, separated by blanks. */
  describedBy?: string | null;
  /** How much room the messages, hints and help of the field take. Default: "reflow", in tables "compact". */
  userAssistanceDensity?: UserAssistanceDensity;
  /** Where each of them shows, in themes that leave this to the fields. */
  displayOptions?: DisplayOptions;
  /** An instruction for who fills in the field. */
  help?: { instruction?: string };
  /** A help text for the field, and the address of a page that says more. */
  helpHints?: HelpHints;
  /** Messages of the application. They stay until the value changes. */
  messagesCustom?: readonly Message[];
  onMessagesCustomChanged?: PropertyChanged<readonly Message[]>;
  /** Whether the value can be sent, and whether the user knows why not. */
  onValidChanged?: ReadOnlyPropertyChanged<ValidState>;
  /** Texts that replace the toolkit's own. */
  translations?: { required?: RequiredTexts };
}

/** What page authors can ask of every field. */
export type EditableValueMethods = Pick<
  EditableValueWidget,
  'getNodeBySubId' | 'getSubIdByNode' | 'refresh' | 'reset' | 'showMessages' | 'validate'
>;

type PropertiesOf<P> = MetadataOf<P>['properties'];

const DISPLAY: PropertiesOf<{ kinds?: string | readonly string[] }>['kinds'] = {
  type: 'Array<string>|string',
};

const DISPLAY_OPTIONS: PropertiesOf<DisplayOptions> = {
  messages: DISPLAY,
  converterHint: DISPLAY,
  validatorHint: DISPLAY,
  helpInstruction: DISPLAY,
  title: DISPLAY,
  labelEdge: DISPLAY,
};

const REQUIRED_TEXTS: PropertiesOf<RequiredTexts> = {
  hint: { type: 'string|null' },
  messageSummary: { type: 'string|null' },
  messageDetail: { type: 'string|null' },
};

export const EDITABLE_VALUE_PROPERTIES: PropertiesOf<EditableValueProps> = {
  converter: { type: 'string|object|Promise' },
  validators: { type: 'Array<object>|null' },
  asyncValidators: { type: 'Array<object>|null' },
  required: { type: 'boolean' },
  disabled: { type: 'boolean' },
  readonly: { type: 'boolean', binding: { consume: { name: 'readonly' } } },
  labelHint: { type: 'string' },
  labelEdge: {
    type: 'string',
    enumValues: ['inside', 'none', 'provided'],
    binding: { consume: { name: 'labelEdge' } },
  },
  colspan: { type: 'number' },
  labelledBy: { type: 'string|null' },
  describedBy: { type: 'string|null' },
  userAssistanceDensity: {
    type: 'string',
    enumValues: ['reflow', 'efficient', 'compact'],
    binding: { consume: { name: 'userAssistanceDensity' } },
  },
  displayOptions: { type: 'object', properties: DISPLAY_OPTIONS },
  help: { type: 'object', properties: { instruction: { type: 'string' } } },
  helpHints: {
    type: 'object',
    properties: { definition: { type: 'string|null' }, source: { type: 'string|null' } },
  },
  messagesCustom: { type: 'Array<object>', writeback: true },
  valid: {
    type: 'string',
    enumValues: ['invalidHidden', 'invalidShown', 'pending', 'valid'],
    readOnly: true,
    writeback: true,
  },
  translations: { type: 'object', properties: { required: { type: 'object', properties: REQUIRED_TEXTS } } },
};

export const EDITABLE_VALUE_METHODS: Record<keyof EditableValueMethods, object> = {
  getNodeBySubId: {},
  getSubIdByNode: {},
  refresh: {},
  reset: {},
  showMessages: {},
  validate: {},
};

/** The options of the widget that have other names on elements. */
export const ALIASED_PROPS = { readonly: 'readOnly' };
