import { Component } from 'preact';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import { Translations } from 'zqs/zqtranslation';
import {
  customElement,
  type MetadataOf,
  type ObservedGlobalProps,
  type PropertyChanged,
  Root,
} from 'zqs/zqvcomponent';

export interface SelectorProps {
  /** The key of the row that the box selects; null for a box that selects all. */
  rowKey?: unknown;
  /** The selection that the box shows and changes. */
  selectedKeys?: KeySet | null;
  onSelectedKeysChanged?: PropertyChanged<KeySet>;
  /** Shows that some of what the box stands for is selected. */
  indeterminate?: boolean;
  onIndeterminateChanged?: PropertyChanged<boolean>;
  /** "all" makes a box that selects all rows; in "single" mode a choice replaces the one before. */
  selectionMode?: 'all' | 'multiple' | 'single';
}

declare global {
  interface TorvikComponents {
    /** The checkbox of an item, which chooses that item in its collection. */
    'zq-selector': { props: SelectorProps };
  }
}

const metadata: MetadataOf<SelectorProps> = {
  properties: {
    rowKey: { type: 'any' },
    selectedKeys: { type: 'object|null', writeback: true },
    indeterminate: { type: 'boolean', writeback: true },
    selectionMode: { type: 'string', enumValues: ['all', 'multiple', 'single'] },
  },
  extension: { _OBSERVED_GLOBAL_PROPS: ['aria-label', 'aria-labelledby'] },
};

type AriaProps = ObservedGlobalProps<'aria-label' | 'aria-labelledby'>;

@customElement('zq-selector')
export class Selector extends Component<SelectorProps & AriaProps> {
  static override defaultProps = {
    rowKey: null,
    selectedKeys: null,
    indeterminate: false,
    selectionMode: 'multiple',
  } satisfies SelectorProps;
  static _metadata = metadata;

  override render(props: Selector['props']) {
    const { indeterminate } = props;
    const isSelected = this.#isSelected();
    const state = indeterminate ? ' zq-indeterminate' : isSelected ? ' zq-selected' : '';
    return (
      <Root class="zq-selector">
        <span class={`zq-selector-box${state}`}>
          <input
            type="checkbox"
            // Or browsers bring back what was chosen before they loaded the page anew.
            autocomplete="off"
            class="zq-checkbox"
            checked={isSelected}
            indeterminate={indeterminate}
            aria-label={this.#getName()}
            aria-labelledby={props['aria-labelledby']}
            onChange={this.#toggle}
          />
        </span>
      </Root>
    );
  }

  /** A box among the texts of a row seldom has a label. */
  #getName(): AriaProps['aria-label'] {
    const { 'aria-label': name, 'aria-labelledby': labelIds } = this.props;
    return name || labelIds ? name : Translations.getTranslatedString('zq-zqSelector.labelSelect');
  }

  #isSelected(): boolean {
    const { rowKey, selectedKeys, selectionMode } = this.props;
    if (!selectedKeys) return false;
    return selectionMode === 'all' ? selectedKeys.isAddAll() : selectedKeys.has(rowKey);
  }

  readonly #toggle = () => {
    const { indeterminate, onIndeterminateChanged, onSelectedKeysChanged } = this.props;
    if (indeterminate) onIndeterminateChanged?.(false);
    onSelectedKeysChanged?.(this.#getToggled());
  };

  #getToggled(): KeySet {
    const { rowKey, selectedKeys, selectionMode } = this.props;
    const keys = selectedKeys ?? new KeySetImpl();
    const isSelected = this.#isSelected();
    if (selectionMode === 'all') return isSelected ? keys.clear() : keys.addAll();
    if (isSelected) return keys.delete([rowKey]);
    return selectionMode === 'single' ? new KeySetImpl([rowKey]) : keys.add([rowKey]);
  }
}
