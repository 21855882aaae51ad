/** Which files may be taken, and what to tell about the others. */

/** What is known of a file: while it is dragged only its type. */
export type FileFacts = Pick<File, 'type'> & Partial<Pick<File, 'name'>>;

export interface FileLimits {
  /** Extensions (".pdf") and types ("image/png", "image/*"). Without any, all files fit. */
  accept?: readonly string[] | null;
  /** Whether several files fit at once. Default: "multiple". */
  selectionMode?: 'single' | 'multiple';
}

export interface FileMessage {
  severity: 'error';
  summary: string;
}

/** What components say of files, in the user's language. */
export interface FileTexts {
  /** The type of a file that tells none. */
  unknownType(): string;
  onlyOneFile(): string;
  wrongTypes(labels: readonly string[]): string;
}

const WILDCARDS = ['image/*', 'video/*', 'audio/*'];

/**
 * Whether a file fits a list of extensions and types. A blank entry fits all. The entries count in their order: the
 * first type refuses a file that has none.
 */
export function _acceptFile(accept: FileLimits['accept'], file?: FileFacts): boolean {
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
function getTypeLabel({ type, name = '' }: FileFacts, texts: Pick<FileTexts, 'unknownType'>): string {
  if (type) return type;
  const dot = name.lastIndexOf('.');
  return dot < 0 ? texts.unknownType() : name.slice(dot);
}

/** The type labels of the files that fit and of those that don't, each once. A label may be on both lists. */
export function _validateTypes(
  accept: FileLimits['accept'],
  files: Iterable<FileFacts>,
  texts: Pick<FileTexts, 'unknownType'>,
) {
  const accepted = new Set<string>();
  const rejected = new Set<string>();
  for (const file of files) (_acceptFile(accept, file) ? accepted : rejected).add(getTypeLabel(file, texts));
  return { accepted: [...accepted], rejected: [...rejected] };
}

/** What speaks against taking these files together; nothing when they may be taken. */
export function findFaults(
  files: readonly FileFacts[],
  { accept, selectionMode }: FileLimits,
  texts: FileTexts,
): FileMessage[] | undefined {
  if (selectionMode === 'single' && files.length > 1) {
    return [{ severity: 'error', summary: texts.onlyOneFile() }];
  }
  const { rejected } = _validateTypes(accept, files, texts);
  return rejected.length > 0 ? [{ severity: 'error', summary: texts.wrongTypes(rejected) }] : undefined;
}
