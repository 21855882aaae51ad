/**
 * The device's files, through the phone bridge's file plugin. Its operations take callbacks; these give promises.
 */

/** Writes into a file. The types of the browser's own API lack it. */
interface FileWriter {
  onwriteend: (() => void) | null;
  onerror: (() => void) | null;
  readonly error: unknown;
  write(content: Blob): void;
}

interface WritableFile extends FileSystemFileEntry {
  createWriter(resolve: (writer: FileWriter) => void, reject: (error: unknown) => void): void;
  remove(resolve: () => void, reject: (error: unknown) => void): void;
  moveTo(
    parent: FileSystemDirectoryEntry,
    name: string,
    resolve: (entry: FileSystemEntry) => void,
    reject: (error: unknown) => void,
  ): void;
}

declare global {
  interface Window {
    /** Comes with the phone bridge's file plugin. */
    requestFileSystem?(
      type: number,
      size: number,
      resolve: (system: FileSystem) => void,
      reject: (error: unknown) => void,
    ): void;
  }
}

/** The plugin's number for files that stay until the application removes them. */
const PERSISTENT = 1;

/** The plugin's numbers for files that aren't there. */
const NOT_FOUND = 1;
const SYNTAX_ERROR = 12;

export function openRoot(): Promise<FileSystemDirectoryEntry> {
  return new Promise((resolve, reject) => {
    if (!window.requestFileSystem) throw new Error('The file plugin is missing.');
    window.requestFileSystem(PERSISTENT, 0, ({ root }) => resolve(root), reject);
  });
}

export function openDirectory(
  parent: FileSystemDirectoryEntry,
  name: string,
): Promise<FileSystemDirectoryEntry> {
  return new Promise((resolve, reject) =>
    parent.getDirectory(
      name,
      { create: true },
      (entry) => resolve(entry as FileSystemDirectoryEntry),
      reject,
    ),
  );
}

function getFile(directory: FileSystemDirectoryEntry, name: string, create: boolean): Promise<WritableFile> {
  return new Promise((resolve, reject) =>
    directory.getFile(name, { create }, (entry) => resolve(entry as WritableFile), reject),
  );
}

/** Browsers name the error, the plugin numbers it. */
function isMissing(error: unknown): boolean {
  const { name, code } = Object(error);
  return name === 'NotFoundError' || name === 'SyntaxError' || code === NOT_FOUND || code === SYNTAX_ERROR;
}

async function findFile(directory: FileSystemDirectoryEntry, name: string) {
  try {
    return await getFile(directory, name, false);
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }
}

export async function writeFile(
  directory: FileSystemDirectoryEntry,
  name: string,
  content: Blob,
): Promise<void> {
  const file = await getFile(directory, name, true);
  const writer = await new Promise<FileWriter>((resolve, reject) => file.createWriter(resolve, reject));
  await new Promise<void>((resolve, reject) => {
    writer.onerror = () => reject(writer.error);
    writer.onwriteend = () => resolve();
    writer.write(content);
  });
}

/** Gives nothing when there is no such file. */
export async function readFile(directory: FileSystemDirectoryEntry, name: string): Promise<Blob | undefined> {
  const entry = await findFile(directory, name);
  if (!entry) return undefined;
  const file = await new Promise<File>((resolve, reject) => entry.file(resolve, reject));
  // A file of the plugin is no blob of the browser, so its bytes are read.
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(new Blob([reader.result as ArrayBuffer]));
    reader.onerror = () => reject(reader.error);
    reader.readAsArrayBuffer(file);
  });
}

/** Tells whether there was such a file and it could be removed. */
export async function removeFile(directory: FileSystemDirectoryEntry, name: string): Promise<boolean> {
  const file = await findFile(directory, name);
  if (!file) return false;
  return new Promise((resolve) =>
    file.remove(
      () => resolve(true),
      () => resolve(false),
    ),
  );
}

/** Gives a file another name, over the file that has it. */
export async function renameFile(
  directory: FileSystemDirectoryEntry,
  name: string,
  newName: string,
): Promise<void> {
  const file = await getFile(directory, name, false);
  await new Promise((resolve, reject) => file.moveTo(directory, newName, resolve, reject));
}

export async function listFiles(directory: FileSystemDirectoryEntry): Promise<string[]> {
  const reader = directory.createReader();
  const names: string[] = [];
  for (;;) {
    // A hundred at most come in one call.
    const entries = await new Promise<FileSystemEntry[]>((resolve, reject) =>
      reader.readEntries(resolve, reject),
    );
    if (entries.length === 0) return names;
    names.push(...entries.filter(({ isFile }) => isFile).map(({ name }) => name));
  }
}
