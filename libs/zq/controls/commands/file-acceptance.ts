import { Translations } from 'zqs/zqtranslation';

/** What is known of a file: while it is dragged only its type. */
export type FileFacts = Pick<File, 'type'> & Partial<Pick<File, 'name'>>;

const WILDCARDS = ['image/*', 'video/*', 'audio/*'];

/**
 * Whether a file fits a list of extensions (".pdf") and types ("image/png", "image/*"). A blank entry fits all. The
 * entries count in their order: the first type refuses a file that has none.
 */
export function _acceptFile(accept: readonly string[] | null | undefined, file?: FileFacts): boolean {
  if (!accept?.length || !file) return true;
  for (const entry of accept.map((text) => text.trim())) {
    if (!entry) return true;
    if (entry.startsWith('.')) {
      if (!file.name || file.name.toLowerCase().endsWith(entry.toLowerCase())) return true;
    } else if (!file.type) return false;
    else if (entry === file.type) return true;
    else if (WILDCARDS.includes(entry) && file.type.startsWith(entry.slice(0, -1))) return true;
  }
  return false;
}

/** How messages call a file's type. */
export function getTypeLabel({ type, name = '' }: FileFacts): string {
  if (type) return type;
  const dot = name.lastIndexOf('.');
  return dot < 0 ? Translations.getTranslatedString('zq-zqFilePicker.unknownFileType') : name.slice(dot);
}

/** The type labels of the files that fit and of those that don't, each once. A label may be on both lists. */
export function _validateTypes(
  accept: readonly string[] | null | undefined,
  files: Iterable<FileFacts> = [],
) {
  const accepted = new Set<string>();
  const rejected = new Set<string>();
  for (const file of files) (_acceptFile(accept, file) ? accepted : rejected).add(getTypeLabel(file));
  return { accepted: [...accepted], rejected: [...rejected] };
}

export interface FileMessage {
  severity: 'error';
  summary: string;
}

function makeMessage(key: string, parameters?: Record<string, string>): FileMessage[] {
  return [
    { severity: 'error', summary: Translations.getTranslatedString(`zq-zqFilePicker.${key}`, parameters) },
  ];
}

export function _getMimeTypeValidationMessages(rejected: readonly string[]): FileMessage[] {
  if (rejected.length === 1) return makeMessage('singleFileTypeUploadError', { fileType: rejected[0] });
  const separator = Translations.getTranslatedString('zq-converter.plural-separator');
  return makeMessage('multipleFileTypeUploadError', { fileTypes: rejected.join(separator) });
}

/** What speaks against taking these files together; nothing when they may be taken. */
export function findFaults(
  files: readonly FileFacts[],
  { accept, selectionMode }: { accept?: string[] | null; selectionMode?: string },
): FileMessage[] | undefined {
  if (selectionMode === 'single' && files.length > 1) return makeMessage('singleFileUploadError');
  const { rejected } = _validateTypes(accept, files);
  return rejected.length > 0 ? _getMimeTypeValidationMessages(rejected) : undefined;
}
