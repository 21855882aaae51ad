import { __registerWidget, type OptionFlags } from 'zqs/zqcomponentcore';
import { EditableValueWidget } from 'zqs/zqeditablevalue';
import { Logger } from 'zqs/zqlogger';
import type { ChoiceForm } from '../field/choice-form';
import { ChoiceWidget } from '../field/choice-widget';
import type { PartClasses } from '../field/sub-ids';
import { TypedEntry } from '../field/typed-entry';
import type { ValueOption } from '../sources/choices';
import { SearchForm } from './search-form';

const WRONG_VALUE = 'zqInputSearch value has to be an array of string or a string.';

/** The widget `zqInputSearch`: an older search field, whose value is a list of texts. It has no element. */
export class InputSearchWidget extends ChoiceWidget {
  override _GetDefaultStyleClass(): string {
    return 'zq-inputsearch';
  }

  override _createForm(): ChoiceForm {
    return new SearchForm(this);
  }

  override _describeOther(value: unknown): ValueOption {
    return { value, label: this._formatOther(value) };
  }

  override _getPartClasses(): PartClasses {
    return {
      'zq-inputsearch-input': 'zq-inputsearch-input',
      'zq-inputsearch-search': 'zq-inputsearch-search-button',
      'zq-inputsearch-search-button': 'zq-inputsearch-search-button',
    };
  }

  override _setOption(name: string, value: unknown, flags?: OptionFlags): this {
    return super._setOption(name, name === 'value' ? this._copyValue(value) : value, flags);
  }

  /** The page may change its own list, which must count as another value then. */
  _copyValue(value: unknown): unknown {
    if (value == null) return value;
    if (typeof value === 'string') return [value];
    if (Array.isArray(value)) return [...value];
    Logger.error(WRONG_VALUE);
    return value;
  }

  /** All entries are texts, also those of suggestions. */
  override _parseValue(entry: unknown): unknown[] {
    const entries = this._copyValue(entry);
    if (!Array.isArray(entries)) return [];
    return entries.map((text) => String(this._parseTyped(text instanceof TypedEntry ? text.text : text)));
  }
}

__registerWidget('zq.zqInputSearch', EditableValueWidget, InputSearchWidget);
