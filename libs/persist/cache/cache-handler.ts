import { logger } from '../logger';
import { omitCredentials } from '../records/credentials';
import { type RequestRecord, requestToJSON } from '../records/request-record';
import { type ResponseRecord, responseToJSON } from '../records/response-record';
import * as keys from './cache-keys';
import { _endpointToOptionsMap, _getJsonProcessor, _getQueryHandler } from './endpoints';
import * as rows from './entity-rows';

/** A request and its response, as a row of the cache's store. */
export interface CacheEntry {
  key: string | number;
  metadata: keys.RequestMetadata;
  value: {
    requestData: RequestRecord;
    /** The JSON text of `bodyAbstract` names the stored resources that the body is made of. */
    responseData: ResponseRecord & { bodyAbstract?: string };
    /** Whether a write has made something else of it, of which only the server can tell. */
    isOutdated?: boolean;
  };
}

async function constructRequestResponseCacheData(request: Request, response: Response): Promise<CacheEntry> {
  logger.log('Stowvane Toolkit DefaultCacheHandler: constructRequestResponseCacheData()');
  const [requestData, responseData] = await Promise.all([
    requestToJSON(request),
    responseToJSON(response, { excludeBody: rows.hasShredder(request) }),
  ]);
  responseData.headers = omitCredentials(responseData.headers);
  const key = keys._constructCacheKey(request, response);
  return { key, metadata: keys.constructMetadata(request), value: { requestData, responseData } };
}

/** How the layer names and stores requests, their responses and the resources in these. */
export const DefaultCacheHandler = {
  _endpointToOptionsMap,
  _getJsonProcessor,
  _getQueryHandler,
  constructRequestResponseCacheData,
  constructMetadata: keys.constructMetadata,
  constructSearchCriteria: keys.constructSearchCriteria,
  getMatchedCacheKeys: keys.getMatchedCacheKeys,
  extractBaseUrl: keys.extractBaseUrl,
  getVariesRegExp: keys.getVariesRegExp,
  constructResponse: rows.constructResponse,
  hasShredder: rows.hasShredder,
  shredResponse: rows.shredResponse,
  constructShreddedData: rows.constructShreddedData,
  cacheShreddedData: rows.cacheShreddedData,
  fillResponseBodyWithShreddedData: rows.fillResponseBodyWithShreddedData,
  deleteShreddedData: rows.deleteShreddedData,
  _isCompleteCollection: rows._isCompleteCollection,
};
