import { logger } from '../logger';
import { readForm, writeForm } from './forms';
import { getContentType } from './headers';

/** The stored form of a body: one of the first four members, or none for an empty one. */
export interface BodyRecord {
  text?: string;
  arrayBuffer?: ArrayBuffer | Blob;
  blob?: Blob;
  formData?: Record<string, FormDataEntryValue>;
  /** Where fields of a form share a name, `formData` has the last of them and this the ones before it. */
  earlierFormData?: Record<string, FormDataEntryValue[]>;
}

/** What only looks like a text would come back damaged, so nothing is replaced and no byte order mark dropped. */
function decodeStrictly(bytes: ArrayBuffer): string | undefined {
  try {
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes);
  } catch {
    return undefined;
  }
}

export function toBodyRecord(bytes: ArrayBuffer, mayBeText: boolean): BodyRecord {
  const text = mayBeText ? decodeStrictly(bytes) : undefined;
  if (text != null) return { text };
  return bytes.byteLength > 0 ? { arrayBuffer: bytes } : {};
}

function toFormRecord(form: FormData): BodyRecord {
  const fields = new Map(Array.from(form.keys(), (name) => [name, form.getAll(name)]));
  const last = Array.from(fields, ([name, values]) => [name, values.at(-1)]);
  const record: BodyRecord = { formData: Object.fromEntries(last) };
  const earlier = Array.from(fields, ([name, values]) => [name, values.slice(0, -1)] as const);
  const repeated = earlier.filter(([, values]) => values.length > 0);
  if (repeated.length > 0) record.earlierFormData = Object.fromEntries(repeated);
  return record;
}

function toForm({ formData = {}, earlierFormData = {} }: BodyRecord): FormData {
  const form = new FormData();
  for (const [name, last] of Object.entries(formData)) {
    for (const value of [...(earlierFormData[name] ?? []), last]) form.append(name, value);
  }
  return form;
}

export async function readRequestBody(request: Request): Promise<BodyRecord> {
  const type = getContentType(request.headers);
  if (!type.includes('multipart/form-data')) return toBodyRecord(await request.arrayBuffer(), true);
  logger.log('Stowvane Toolkit persistenceUtils: Copying multipart payload');
  return toFormRecord(readForm(await request.arrayBuffer(), type));
}

/** Makes a body again. A text goes as bytes, or browsers would add a content type that the original lacked. */
export function toBody(record: BodyRecord = {}): BodyInit | null {
  if (record.text) return new TextEncoder().encode(record.text);
  return record.arrayBuffer ?? record.blob ?? (record.formData ? writeForm(toForm(record)) : null);
}
