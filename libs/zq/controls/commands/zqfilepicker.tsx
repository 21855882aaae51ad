/** `zq-file-picker`: lets the user choose files or drop them, and hands to the page those that fit. */
import { Component, createRef } from 'preact';
import {
  _createFileList,
  type DropValidity,
  FileDrop,
  type FileMessage,
  type FileTexts,
  findFaults,
  type PickOptions,
  pickFiles,
} from 'zqs/zqfilechoice';
import { getPressedKey } from 'zqs/zqpressedkey';
import { Translations } from 'zqs/zqtranslation';
import {
  type Action,
  type CancelableAction,
  customElement,
  type MetadataOf,
  type ObservedGlobalProps,
  Root,
  type Slot,
} from 'zqs/zqvcomponent';

export interface FilePickerProps {
  /** The accepted types: extensions such as ".pdf", and types such as "image/png" or "image/*". Default: all. */
  accept?: string[] | null;
  /** Which camera or recorder a phone is to offer in place of its files. */
  capture?: PickOptions['capture'];
  /** Whether it does nothing. Default: false. */
  disabled?: boolean;
  /** The first text of the drop zone, or a function that gives it. */
  primaryText?: string | (() => string);
  /** The second text of the drop zone, or a function that gives it. */
  secondaryText?: string | ((context: { selectionMode: string }) => string);
  /** How files are chosen. "auto" means by click and by drop. */
  selectOn?: 'auto' | 'click' | 'drop' | 'clickAndDrop';
  /** How many files can be taken at once. Default: "multiple". */
  selectionMode?: 'multiple' | 'single';
  /** Shown in place of the drop zone. */
  trigger?: Slot;
  /** Raised before files are taken. A promise handed to `accept` that rejects refuses them. */
  onZqBeforeSelect?: CancelableAction<{ files: FileList; originalEvent: Event | null }>;
  /** Files were picked or dropped. */
  onZqSelect?: Action<{ files: FileList; originalEvent: Event | null }>;
  /** Raised for files that are refused. During a drag, `until` resolves when the drag has left. */
  onZqInvalidSelect?: Action<{
    messages: FileMessage[] | undefined;
    originalEvent: Event | null;
    until: Promise<void> | null;
  }>;
}

declare global {
  interface TorvikComponents {
    /** Takes files, by a press or dropped onto it. */
    'zq-file-picker': {
      props: FilePickerProps;
      methods: Pick<FilePicker, 'focus' | 'blur' | '_doSelectHelper'>;
    };
  }
}

const metadata: MetadataOf<FilePickerProps, Pick<FilePicker, 'focus' | 'blur' | '_doSelectHelper'>> = {
  properties: {
    accept: { type: 'Array<string>|null' },
    capture: { type: 'string', enumValues: ['none', 'environment', 'user', 'implementation'] },
    disabled: { type: 'boolean' },
    primaryText: { type: 'string|function' },
    secondaryText: { type: 'string|function' },
    selectOn: { type: 'string', enumValues: ['auto', 'click', 'drop', 'clickAndDrop'] },
    selectionMode: { type: 'string', enumValues: ['multiple', 'single'] },
  },
  events: { zqBeforeSelect: { cancelable: true }, zqSelect: {}, zqInvalidSelect: {} },
  methods: { focus: {}, blur: {}, _doSelectHelper: {} },
  slots: { trigger: {} },
  extension: { _OBSERVED_GLOBAL_PROPS: ['aria-label', 'role'] },
};

interface FilePickerState {
  /** What the drag over the picker is worth, as the drop zone shows it. */
  validity: DropValidity;
}

type Props = FilePickerProps & ObservedGlobalProps<'aria-label' | 'role'>;

function getText(key: string, parameters?: Record<string, string>): string {
  return Translations.getTranslatedString(`zq-zqFilePicker.${key}`, parameters);
}

const texts: FileTexts = {
  unknownType: () => getText('unknownFileType'),
  onlyOneFile: () => getText('singleFileUploadError'),
  wrongTypes(labels) {
    if (labels.length === 1) return getText('singleFileTypeUploadError', { fileType: labels[0] });
    const separator = Translations.getTranslatedString('zq-converter.plural-separator');
    return getText('multipleFileTypeUploadError', { fileTypes: labels.join(separator) });
  },
};

@customElement('zq-file-picker')
export class FilePicker extends Component<Props, FilePickerState> {
  static override defaultProps = {
    accept: null,
    capture: 'none',
    disabled: false,
    selectOn: 'auto',
    selectionMode: 'multiple',
  } satisfies FilePickerProps;
  static _metadata = metadata;

  override state: FilePickerState = { validity: 'NA' };
  readonly rootRef = createRef<HTMLElement>();
  readonly #container = createRef<HTMLDivElement>();
  readonly #drop = new FileDrop({
    texts,
    getRoot: () => this.rootRef.current,
    getLimits: () => this.props,
    showValidity: (validity) => this.setState({ validity }),
    select: (files, event) => this.#select(files, event),
    refuse: (messages, event, until) => this.#refuse(messages, event, until),
  });
  #endSelection?: () => void;

  override render(props: Props) {
    const { disabled, trigger } = props;
    const content = trigger ?? this.#renderTexts();
    const rootClass = `zq-filepicker${trigger ? '' : ' zq-filepicker-no-trigger'}`;
    if (disabled) {
      return (
        <Root class={rootClass}>
          <div class="zq-filepicker-disabled zq-filepicker-container">{content}</div>
        </Root>
      );
    }
    const dropHandlers = props.selectOn === 'click' ? {} : this.#drop.handlers;
    const isClickable = props.selectOn !== 'drop';
    return (
      <Root class={rootClass} ref={this.rootRef}>
        {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useAriaPropsSupportedByRole: without a role, the trigger inside is the button */}
        <div
          class="zq-filepicker-container"
          ref={this.#container}
          tabIndex={trigger ? undefined : 0}
          role={props.role ?? (isClickable && !trigger ? 'button' : undefined)}
          aria-label={this.#getAriaLabel(isClickable)}
          onClick={isClickable ? this.#handleSelectingFiles : undefined}
          onKeyPress={this.#handleSelectingFiles}
          {...(trigger ? dropHandlers : {})}
        >
          {trigger ?? (
            <div class={`zq-filepicker-dropzone${this.#getValidityClass()}`} {...dropHandlers}>
              {content}
            </div>
          )}
        </div>
      </Root>
    );
  }

  /** Brings the focus here. */
  focus(): void {
    const container = this.#container.current;
    const target = this.props.trigger
      ? container?.querySelector<HTMLElement>('button, a[href], input, [tabindex]')
      : container;
    target?.focus();
  }

  /** Takes the focus away. */
  blur(): void {
    if (this.rootRef.current?.contains(document.activeElement))
      (document.activeElement as HTMLElement).blur();
  }

  /** Takes files as if the user had chosen them, and resolves when the page has been told of the outcome. */
  _doSelectHelper(files: ArrayLike<File>): Promise<void> {
    return new Promise((resolve) => {
      this.#endSelection = resolve;
      this.#handleChosenFiles(_createFileList(files));
    });
  }

  #renderTexts() {
    return [
      <div class="zq-filepicker-text">{this.#getPrimaryText()}</div>,
      <div class="zq-filepicker-secondary-text">{this.#getSecondaryText()}</div>,
    ];
  }

  #getValidityClass(): string {
    const { validity } = this.state;
    return validity === 'NA' ? '' : ` zq-${validity}-drop`;
  }

  #getPrimaryText(): string {
    const { primaryText } = this.props;
    if (typeof primaryText === 'function') return primaryText();
    return primaryText || getText('dropzonePrimaryText');
  }

  #getSecondaryText(): string {
    const { secondaryText, selectionMode = 'multiple' } = this.props;
    if (typeof secondaryText === 'function') return secondaryText({ selectionMode });
    const key = selectionMode === 'single' ? 'secondaryDropzoneText' : 'secondaryDropzoneTextMultiple';
    return secondaryText || getText(key);
  }

  #getAriaLabel(isClickable: boolean): Props['aria-label'] {
    const label = this.props['aria-label'];
    if (label || !isClickable) return label;
    if (this.props.trigger) return 'Add Files.';
    return `Add Files. ${this.#getPrimaryText()}. ${this.#getSecondaryText()}`;
  }

  readonly #handleSelectingFiles = (event: Event): boolean => {
    const isKey = event.type === 'keypress';
    if (isKey && getPressedKey(event as KeyboardEvent) !== 'Enter') return false;
    event.preventDefault();
    const { accept, selectionMode, capture = 'none' } = this.props;
    pickFiles((files) => this.#handleChosenFiles(files), { accept, selectionMode, capture });
    return true;
  };

  #handleChosenFiles(files: FileList): void {
    if (files.length === 0) return;
    // The chooser itself keeps to a single file where only one is wanted.
    const faults = findFaults([...files], { accept: this.props.accept }, texts);
    if (faults) this.#refuse(faults, null);
    else this.#select(files, null);
  }

  async #select(list: FileList, originalEvent: Event | null): Promise<void> {
    const files = _createFileList(list);
    const { onZqBeforeSelect, onZqSelect } = this.props;
    try {
      await onZqBeforeSelect?.({ files, originalEvent });
    } catch (reason) {
      this.#refuse(reason as FileMessage[] | undefined, originalEvent);
      return;
    }
    onZqSelect?.({ files, originalEvent });
    this.#endSelection?.();
  }

  #refuse(messages: FileMessage[] | undefined, originalEvent: Event | null, until?: Promise<void>): void {
    this.props.onZqInvalidSelect?.({ messages, originalEvent, until: until ?? null });
    this.#endSelection?.();
  }
}
