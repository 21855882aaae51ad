import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';

/** Something has no address on the server, so that no request can be made for it. */
export class URLError extends Error {
  override readonly name = 'URLError';

  constructor(message = 'A model or collection needs an address: "urlRoot", "url" or "customURL"') {
    super(message);
  }
}

registerLegacyNamespaceProp('URLError', URLError);
