import { BLANK_LINE, getBoundary, INVALID_FORM, LINE_END } from './multipart';

const useLineEnds = (text: string) => text.replace(/\r\n?|\n/g, LINE_END);
const quote = (name: string) => `"${name.replace(/[\r\n"]/g, (sign) => encodeURIComponent(sign))}"`;

/**
 * Writes a form as browsers do. Safari can't read one out of a request again that has a file which the page has made, such
 * as a smaller photo.
 */
export function writeForm(form: FormData): Blob {
  // Browsers write the types of blobs in small letters.
  const boundary = `----form${crypto.getRandomValues(new Uint32Array(4)).join('')}`;
  const parts = Array.from(form).flatMap(([name, value]) => {
    const start = `--${boundary}${LINE_END}Content-Disposition: form-data; name=${quote(useLineEnds(name))}`;
    if (typeof value === 'string') return [start, BLANK_LINE, useLineEnds(value), LINE_END];
    const type = value.type || 'application/octet-stream';
    const file = `; filename=${quote(value.name)}${LINE_END}Content-Type: ${type}`;
    return [start, file, BLANK_LINE, value, LINE_END];
  });
  const type = `multipart/form-data; boundary=${boundary}`;
  return new Blob([...parts, `--${boundary}--${LINE_END}`], { type });
}

function readField(head: string, body: ArrayBuffer): [string, FormDataEntryValue] {
  const readLine = (name: string) => new RegExp(`^${name}: *([^\r\n]*)`, 'im').exec(head)?.[1] ?? '';
  const parameters = readLine('content-disposition').matchAll(/(\w+)=(?:"([^"]*)"|([^;\s]*))/g);
  const { name, filename }: Record<string, string | undefined> = Object.fromEntries(
    Array.from(parameters, ([, parameter, quoted, plain]) => [parameter, quoted ?? plain]),
  );
  if (name == null) throw new Error(INVALID_FORM);
  if (filename != null) return [name, new File([body], filename, { type: readLine('content-type') })];
  return [name, new TextDecoder('utf-8', { ignoreBOM: true }).decode(body)];
}

/** Reads a form. By itself, Safari loses the fields and files whose names have other letters than western ones. */
export function readForm(bytes: ArrayBuffer, contentType: string): FormData {
  const form = new FormData();
  const delimiter = `${LINE_END}--${getBoundary(contentType)}`;
  // This encoding makes one sign of each byte.
  const text = LINE_END + new TextDecoder('x-user-defined').decode(bytes);
  const [preamble, ...parts] = text.split(delimiter);
  let start = preamble.length + delimiter.length - LINE_END.length;
  for (const part of parts.slice(0, -1)) {
    const headEnd = start + part.indexOf(BLANK_LINE) + BLANK_LINE.length;
    const end = start + part.length;
    const head = new TextDecoder().decode(bytes.slice(start, headEnd));
    form.append(...readField(head, bytes.slice(headEnd, end)));
    start = end + delimiter.length;
  }
  return form;
}
