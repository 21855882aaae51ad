import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';

export interface OAuthAttributes {
  /** A token that the application has got already. Prefer it: whoever reads the page can read a client secret. */
  access_token?: string;
  client_id?: string;
  client_secret?: string;
  /** The address that gives tokens for the client's id and secret. */
  bearer_url?: string;
  [attribute: string]: unknown;
}

interface AccessTokenRequest extends OAuthAttributes {
  /** The name of the header that carries the authorization. */
  auth_header: string;
}

/** A token is renewed that long before it expires, in milliseconds, since a request takes its time. */
const MARGIN = 30_000;

/** Authorizes the requests of models and collections. */
export class OAuth extends ZqObject {
  declare accessTokenRequest: AccessTokenRequest;
  declare accessTokenResponse: OAuthAttributes;
  /** In milliseconds since 1970. */
  declare _expiry: number;

  override Init(attributes?: OAuthAttributes, headerName = 'Authorization'): void {
    super.Init();
    this._init(this, attributes ?? {}, headerName);
  }

  _init(oauth: OAuth, attributes: OAuthAttributes, headerName: string): void {
    const { access_token, client_id, client_secret, bearer_url } = attributes;
    oauth.accessTokenRequest = { auth_header: headerName };
    oauth.accessTokenResponse = {};
    oauth._expiry = Number.POSITIVE_INFINITY;
    if (access_token) {
      oauth._initAccessToken(oauth.accessTokenResponse, attributes);
    } else if (client_id && client_secret && bearer_url) {
      oauth._initAccessToken(oauth.accessTokenRequest, { client_id, client_secret, bearer_url });
      const isSecure = new URL(bearer_url, document.baseURI).protocol === 'https:';
      if (!isSecure) Logger.warn('The client secret goes to %s without encryption', bearer_url);
    }
  }

  /** Headers that authorize a request. Gets a token first when there is none that still holds. */
  getHeader(): Record<string, string> {
    const { auth_header, client_secret } = this.accessTokenRequest;
    const isMissing = !this.accessTokenResponse.access_token || this._expiry < Date.now() + MARGIN;
    if (isMissing && client_secret) this.clientCredentialGrant();
    const { access_token } = this.accessTokenResponse;
    return access_token ? { [auth_header]: `Bearer ${access_token}` } : {};
  }

  /** The server doesn't accept the token any more, so that the next request needs another one. */
  refuse(): void {
    if (this.accessTokenRequest.client_secret) this._cleanAccessToken(this.accessTokenResponse);
  }

  /** Gets a token. The page stands still until it is there. */
  clientCredentialGrant(): void {
    const { auth_header, client_id, client_secret, bearer_url } = this.accessTokenRequest;
    const credentials = this._base64_encode(`${client_id}:${client_secret}`);
    const request = $.ajax({
      type: 'POST',
      async: false,
      url: bearer_url,
      dataType: 'json',
      data: 'grant_type=client_credentials',
      headers: { [auth_header]: `Basic ${credentials}` },
      success: (answer: OAuthAttributes & { expires_in?: number }) => {
        this._initAccessToken(this.accessTokenResponse, answer);
        const seconds = Number(answer.expires_in ?? Number.POSITIVE_INFINITY);
        this._expiry = Date.now() + seconds * 1000;
      },
    });
    if (request.state() !== 'resolved') throw new Error(request.responseText);
  }

  /** Fills the record of a token anew. */
  _initAccessToken(record: OAuthAttributes, attributes: OAuthAttributes): void {
    this._cleanAccessToken(record);
    Object.assign(record, attributes);
  }

  _cleanAccessToken(record: OAuthAttributes): void {
    for (const name of Object.keys(record)) if (name !== 'auth_header') delete record[name];
  }

  _base64_encode(text: string): string {
    return btoa(text);
  }
}
ZqObject.createSubclass(OAuth, ZqObject, 'zq.OAuth');

registerLegacyNamespaceProp('OAuth', OAuth);
