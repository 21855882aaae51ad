import type { PlainRecord } from 'zqs/zqcore-base';
import { logger } from '../logger';
import { type BodyRecord, readRequestBody, toBody } from './body-record';
import { omitCredentials } from './credentials';
import type { HeaderRecord } from './headers';

const PREFIX = 'Stowvane Toolkit persistenceUtils: ';

/** The stored form of a request. Headers that prove who the user is are left out. */
export interface RequestRecord extends PlainRecord {
  url: string;
  method: string;
  headers: HeaderRecord;
  body?: BodyRecord;
}

export interface RecordOptions {
  /** Reads the given object itself, which can't be read again then. */
  _noClone?: boolean;
}

/** Copies what can be read of a request, a response or a record of one. */
export function copyProperties(source: object, skipped: string[]): PlainRecord {
  const copy: PlainRecord = {};
  for (const name in source) {
    const value = (source as PlainRecord)[name];
    if (typeof value !== 'function' && !name.startsWith('_') && !skipped.includes(name)) copy[name] = value;
  }
  return copy;
}

export function toHeaderRecord(headers: Headers): HeaderRecord {
  const record = Object.fromEntries(headers);
  if (record.date) return record;
  logger.log(`${PREFIX}Setting HTTP date header since it's null or not exposed`);
  return { ...record, date: new Date().toUTCString() };
}

const SKIPPED = ['body', 'headers', 'signal'];

export async function requestToJSON(request: Request, options: RecordOptions = {}): Promise<RequestRecord> {
  logger.log(`${PREFIX}requestToJSON()`);
  const source = options._noClone ? request : request.clone();
  const record = {
    ...copyProperties(source, SKIPPED),
    headers: omitCredentials(toHeaderRecord(source.headers)),
  } as RequestRecord;
  return { ...record, body: await readRequestBody(source) };
}

/** Makes a new request of a record. Credentials are the caller's to add. */
export async function requestFromJSON(record: RequestRecord | undefined): Promise<Request | undefined> {
  logger.log(`${PREFIX}requestFromJSON()`);
  if (!record) return undefined;
  const body = toBody(record.body);
  const headers = new Headers(record.headers);
  // A form is written anew, with another boundary.
  if (record.body?.formData) headers.delete('content-type');
  return new Request(record.url, { ...copyProperties(record, SKIPPED), headers, body });
}
