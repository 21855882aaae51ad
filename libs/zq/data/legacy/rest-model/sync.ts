import { readValue } from '../read-value';
import type { Attributes } from './model';
import { isId } from './model-ids';
import type { RequestHandle, Synced, SyncMethod, SyncOptions } from './request-options';
import { RestImpl } from './rest-transport';
import { URLError } from './url-error';

const NEEDS_ID: SyncMethod[] = ['update', 'patch', 'delete'];

/** Makes the request for an operation. What replaces it as a subject's `sync` calls back `success` or `error`. */
export function sync(method: SyncMethod, subject: Synced, options: SyncOptions): RequestHandle {
  const id = subject.GetId?.();
  // Without an id the address would be that of all records.
  if (NEEDS_ID.includes(method) && !isId(id))
    throw new URLError(`Without an id there is nothing to ${method}`);
  const getAddress = () => {
    const address = subject._getReadAddress?.(options) ?? readValue(subject.url, subject);
    if (!address) throw new URLError();
    return address;
  };
  const transport = new RestImpl(getAddress, subject.customURL);
  const { success, error, parsedData, context = subject } = options;
  switch (method) {
    case 'create':
      return transport.addRecord(parsedData, error, options, context);
    case 'update':
    case 'patch':
      return transport.updateRecord(success, id, parsedData, error, options, context, method === 'patch');
    case 'delete':
      return transport.deleteRecord(id, error, options, context);
    case 'read':
      return subject.GetId
        ? transport.getRecord(success, error, id, options, context)
        : transport.getRecords(success, error, options, context);
  }
}

/**
 * Hands an operation to the `sync` of its subject, with all that the request needs. The subject's secrets go only into
 * the options made for that, since those of the caller are shown to everyone who listens.
 */
export function _internalSync(
  method: SyncMethod,
  subject: Synced,
  options: SyncOptions,
): RequestHandle | undefined {
  const prepared: SyncOptions = {
    ...options,
    ...subject.ModifyOptionsForCustomURL?.(options),
    // That of an earlier request with the same options.
    xhr: undefined,
    dataType: options.dataType ?? subject.dataType,
    jsonpCallback: options.jsonpCallback ?? subject.jsonpCallback,
  };
  if (subject.oauth) prepared.oauthHeader = subject.oauth.getHeader();
  if (method !== 'read' && method !== 'delete') {
    const attributes = method === 'patch' ? options.attrs : options.saveAttrs;
    prepared.parsedData = subject.parseSave?.(attributes as Attributes);
  }
  const request = subject.sync(method, subject, prepared);
  options.xhr = prepared.xhr ?? request;
  return options.xhr;
}
