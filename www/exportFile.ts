/** Lets the user save a text or a blob as a file. */
export function exportFile(content: string | Blob, filename: string): void {
  const isText = typeof content === 'string';
  const address = isText
    ? `data:text/csv;charset=utf-8,${encodeURIComponent(content)}`
    : URL.createObjectURL(content);
  const link = document.createElement('a');
  link.href = address;
  link.download = filename;
  document.body.append(link);
  link.click();
  link.remove();
  // The download has taken the content over once the click's task has ended.
  if (!isText) setTimeout(() => URL.revokeObjectURL(address));
}
