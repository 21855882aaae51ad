// biome-ignore-all lint/a11y/useSemanticElements: a button could hold neither texts of several lines nor a trigger
// biome-ignore-all lint/a11y/useFocusableInteractive: the tab stop comes with what else depends on the surroundings
import type { ComponentChildren } from 'preact';
import { useMemo, useRef, useState } from 'preact/hooks';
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
import { Text } from '../basics/text';
import { useTabbableMode } from '../focus/tabbable-mode';
import { mergeProps } from '../input/merge-props';
import { useHover } from '../input/pointer';
import { usePress } from '../input/press';
import type { Handlers } from '../input/toggle';
import { Spacer } from '../layout/primitives';
import { classNames } from '../style/class-names';
import { dimensionInterpolations, mergeInterpolations } from '../style/interpolations';
import type { Size } from '../style/sizes';
import type { TranslationBundle } from '../surroundings/environment';
import { usePackTexts } from '../surroundings/texts';
import css from './file-picker.module.css';

export interface FilePickerProps {
  /** The accepted types: extensions such as ".pdf", and types such as "image/png" or "image/*". Default: all. */
  accept?: string[];
  /** Which camera or recorder a phone is to offer in place of its files. Default: "none". */
  capture?: PickOptions['capture'];
  isDisabled?: boolean;
  /** How many files can be taken at once. Default: "multiple". */
  selectionMode?: 'multiple' | 'single';
  /** The first text of the drop zone. */
  primaryText?: string;
  /** The second text of the drop zone. */
  secondaryText?: string;
  accessibleLabel?: string;
  /** Default: as wide as the surroundings. */
  width?: Size;
  height?: Size;
  /** Files were picked or dropped. */
  onCommit?(detail: { files: FileList }): void;
  /** Files were refused. During a drag, `until` resolves when it is over. */
  onReject?(detail: { messages: FileMessage[]; until: Promise<void> | null }): void;
  /** Shown in place of the drop zone. */
  children?: ComponentChildren;
}

type FormProps = FilePickerProps & { translations: TranslationBundle };

const interpolateSize = mergeInterpolations([dimensionInterpolations.width, dimensionInterpolations.height]);

function makeTexts(translations: TranslationBundle): FileTexts {
  return {
    unknownType: () => translations.filePicker_unknownFileTypeUploadError(),
    onlyOneFile: () => translations.filePicker_singleFileUploadError(),
    wrongTypes(labels) {
      if (labels.length === 1) return translations.filePicker_singleTypeUploadError({ fileType: labels[0] });
      const fileTypes = labels.join(translations.plural_separator());
      return translations.filePicker_multipleFileTypeUploadError({ fileTypes });
    },
  };
}

function getLines({ primaryText, secondaryText, selectionMode = 'multiple', translations }: FormProps) {
  const key = selectionMode === 'single' ? 'filePicker_secondaryText' : 'filePicker_secondaryTextMultiple';
  return [primaryText || translations.filePicker_primaryText(), secondaryText || translations[key]()];
}

export function getAriaLabel(props: FormProps): string {
  const { accessibleLabel, isDisabled, translations } = props;
  if (accessibleLabel) return accessibleLabel;
  const lines = getLines(props);
  return (isDisabled ? lines : [translations.filePicker_addFiles(), ...lines]).join('. ');
}

function DefaultContent(props: FormProps) {
  const [primary, secondary] = getLines(props);
  const { isDisabled } = props;
  return (
    <>
      <Text variant={isDisabled ? 'disabled' : 'primary'} weight="bold" size="xl">
        {primary}
      </Text>
      <Spacer height="1.5x" />
      <Text variant={isDisabled ? 'disabled' : 'secondary'} size="sm">
        {secondary}
      </Text>
    </>
  );
}

/** Lets an element take files: by a press, which opens the platform's chooser, or dropped onto it. */
function useFilepickerElementHelper(props: FormProps, showValidity?: (validity: DropValidity) => void) {
  const rootRef = useRef<HTMLDivElement>(null);
  const latest = useRef(props);
  latest.current = props;
  const texts = useMemo(() => makeTexts(props.translations), [props.translations]);
  // The platform may empty its own list as soon as the handler is over.
  const commit = (files: FileList) => latest.current.onCommit?.({ files: _createFileList(files) });
  const reject = (messages: FileMessage[], until: Promise<void> | null = null) =>
    latest.current.onReject?.({ messages, until });

  const drop = useMemo(
    () =>
      new FileDrop({
        texts,
        getRoot: () => rootRef.current,
        getLimits: () => latest.current,
        showValidity,
        select: commit,
        refuse: (messages, _, until) => reject(messages, until),
      }),
    [texts],
  );
  const { pressProps } = usePress((event) => {
    if (event.type !== 'click' && getPressedKey(event as KeyboardEvent) !== 'Enter') return;
    event.preventDefault();
    const { accept, selectionMode = 'multiple', capture = 'none' } = props;
    const take = (files: FileList) => {
      if (files.length === 0) return;
      // The chooser itself keeps to a single file where only one is wanted.
      const faults = findFaults([...files], { accept }, texts);
      if (faults) reject(faults);
      else commit(files);
    };
    pickFiles(take, { accept, selectionMode, capture });
  });
  const { isHover, hoverProps } = useHover();
  return { rootRef, isHover, hoverProps, pressProps, dragAndDropProps: drop.handlers as Handlers };
}

function DisabledFilePicker({ children, ...props }: FormProps) {
  const { class: _, ...style } = interpolateSize(props);
  return (
    <div
      role="button"
      aria-hidden="true"
      aria-label={getAriaLabel(props)}
      class={classNames([css.zone, css.disabled, !props.width && css.wide, 'zq-c-filepicker-disabled'])}
      style={style}
    >
      {children ?? (
        <div class={classNames(['zq-filepicker-dropzone', css.inner])}>
          <DefaultContent {...props} />
        </div>
      )}
    </div>
  );
}

/** The trigger has the tab stop, and the picker takes what reaches it from there. */
function CustomFilePicker({ children, ...props }: FormProps) {
  const { isTabbable } = useTabbableMode();
  const { rootRef, ...helper } = useFilepickerElementHelper(props);
  const { class: _, ...style } = interpolateSize(props);
  return (
    <div
      {...mergeProps<Handlers>(helper.pressProps, helper.dragAndDropProps, helper.hoverProps)}
      {...(isTabbable ? {} : { tabIndex: -1 })}
      ref={rootRef}
      role="button"
      aria-label={getAriaLabel({ ...props, primaryText: undefined, secondaryText: undefined })}
      class={classNames([css.zone, !props.width && css.wide])}
      style={style}
    >
      {children}
    </div>
  );
}

export function DefaultFilePicker(props: FormProps) {
  const { tabbableModeProps } = useTabbableMode();
  const [validity, setValidity] = useState<DropValidity>('NA');
  const { rootRef, ...helper } = useFilepickerElementHelper(props, setValidity);
  const { class: _, ...style } = interpolateSize(props);
  // The toolkit's theme knows the first of each, others the second.
  const validityClass = validity !== 'NA' && `zq-${validity}-drop zq-c-${validity}-drop`;
  return (
    <div
      {...mergeProps<Handlers>(helper.pressProps, helper.hoverProps, tabbableModeProps)}
      ref={rootRef}
      role="button"
      aria-label={getAriaLabel(props)}
      class={classNames([css.zone, !props.width && css.wide])}
      style={style}
    >
      <div
        {...helper.dragAndDropProps}
        class={classNames(['zq-filepicker-dropzone', css.inner, validityClass])}
      >
        <DefaultContent {...props} />
      </div>
    </div>
  );
}

/** Takes files from the user, by a press or dropped onto it, and tells which of them don't fit. */
export function FilePicker(props: FilePickerProps) {
  const translations = usePackTexts();
  if (props.isDisabled) return <DisabledFilePicker {...props} translations={translations} />;
  const Form = props.children ? CustomFilePicker : DefaultFilePicker;
  return <Form {...props} translations={translations} />;
}
