/** Prints a text through a hidden frame, which goes when printing is over. */
export function printContent(content: string): void {
  const frame = document.createElement('iframe');
  frame.id = 'print-content';
  Object.assign(frame.style, { visibility: 'hidden', position: 'fixed', right: '0', bottom: '0' });
  frame.addEventListener('load', () => fillAndPrint(frame, content));
  document.body.append(frame);
}

function fillAndPrint(frame: HTMLIFrameElement, content: string): void {
  const { contentWindow: frameWindow, contentDocument: frameDocument } = frame;
  // Some web views report the load a second time, after the document has been written.
  if (!frameWindow || !frameDocument || frameDocument.body.hasChildNodes()) return;
  const lines = content.split(/\r\n|\n|\r/);
  frameDocument.body.append(
    ...lines.flatMap((line, i) => (i > 0 ? [frameDocument.createElement('br'), line] : [line])),
  );
  frameWindow.addEventListener('afterprint', () => setTimeout(() => frame.remove()));
  frameWindow.print();
}
