/** A copy of a list of files, which stays when the platform empties its own. */
export function _createFileList(files: ArrayLike<File>): FileList {
  const list = [...Array.from(files)];
  return Object.create(FileList.prototype, {
    length: { value: list.length },
    item: { value: (index: number) => list[index] ?? null },
    [Symbol.iterator]: { value: () => list.values() },
    ...Object.fromEntries(list.map((file, i) => [i, { value: file, enumerable: true }])),
  });
}
