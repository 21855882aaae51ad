import type { Node } from 'typescript/ast';

/** What becomes of a report. */
export const ExceptionType = {
  THROW_ERROR: 'error',
  /** An error, unless its key is on the disabled list. */
  WARN_IF_DISABLED: 'warn_if_disabled',
  LOG_WARNING: 'warning',
} as const;

export type ExceptionType = (typeof ExceptionType)[keyof typeof ExceptionType];

/** The reports of the compiler, each with its kind. */
export const ExceptionKey = {
  INVALID_SINCE: 'error',
  UNEXPECTED_APIDOC_EXCEPTION: 'warning',
  IGNORED_ZQMETADATA_INTERNALNAME: 'warning',
  WRITEBACK_MISSING_PREFIX: 'error',
  /** A callback that no page could set, since its type says nothing of an event. */
  UNSUPPORTED_CALLBACK_TYPE: 'error',
  PROP_DEFAULT_NONOBJECT_VALUE: 'error',
  UNKNOWN_DEFAULT: 'warning',
  IGNORED_DEFAULT_ANNOTATION: 'warning',
  MISSING_DYNAMIC_SLOT_DEF: 'warn_if_disabled',
  UNSUPPORTED_DEFAULT_SLOT_TYPE: 'error',
  COMPONENT_CHILDREN_NOT_DEFAULT_SLOT: 'error',
  CANNOT_CONVERT_TO_JSON: 'warning',
  MALFORMED_METADATA_VALUE: 'warning',
  TRIMMED_METADATA_STRING: 'warning',
} as const satisfies Record<string, ExceptionType>;

export type ExceptionKey = keyof typeof ExceptionKey;

let disabledList: readonly ExceptionKey[] = [];

/** A fault in the source of a component, told with its place. */
export class TransformerError extends Error {
  override name = 'TransformerError';

  constructor(componentName: string, message: string, node?: Node) {
    super(`${TransformerError.getMsgHeader(componentName, node)} ${message}`);
  }

  /** Where a report comes from: "button.tsx:12:3 - Button:". */
  static getMsgHeader(componentName: string, node?: Node): string {
    const file = node?.getSourceFile();
    if (!node || !file) return `${componentName}:`;
    const before = file.text.slice(0, node.getStart(file)).split('\n');
    return `${file.fileName}:${before.length}:${before[before.length - 1].length + 1} - ${componentName}:`;
  }

  /** Turns errors into warnings for the rest of the run, where their kind allows it. */
  static setDisabledList(keys: readonly ExceptionKey[] = []): void {
    disabledList = keys;
  }

  /** Throws, or writes a warning, as the key's kind asks. */
  static reportException(key: ExceptionKey, componentName: string, message: string, node?: Node): void {
    const kind = ExceptionKey[key];
    const isWarning =
      kind === ExceptionType.LOG_WARNING ||
      (kind === ExceptionType.WARN_IF_DISABLED && disabledList.includes(key));
    if (!isWarning) throw new TransformerError(componentName, message, node);
    console.log(`${TransformerError.getMsgHeader(componentName, node)} ${message}`);
  }
}
