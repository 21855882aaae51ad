import * as mapping from './data-mapping';
import { parseMultipartFormData } from './multipart';
import { isReplayRequest } from './replay-mark';
import { requestFromJSON, requestToJSON } from './request-record';
import {
  _cloneResponse,
  _isTextPayload,
  isCachedResponse,
  responseFromJSON,
  responseToJSON,
  setResponsePayload,
} from './response-record';

export type { DataMapping, FilterCriterion, MappedItem } from './data-mapping';
export type { MultipartPart } from './multipart';
export type { RequestRecord } from './request-record';
export type { ResponseRecord } from './response-record';

/** Turns requests and responses into records that a store can keep, and back. */
export const persistenceUtils = {
  requestToJSON,
  requestFromJSON,
  responseToJSON,
  responseFromJSON,
  setResponsePayload,
  parseMultipartFormData,
  isCachedResponse,
  isReplayRequest,
  _cloneResponse,
  _isTextPayload,
  ...mapping,
};
