import { Translations } from 'zqs/zqtranslation';

/** A failed request, or an error that came before or after one. */
export interface Failure {
  /** 0 when no server has answered; absent when no request was to blame. */
  status?: number;
  /** What the server says of it, where it does. */
  responseJSON?: { status?: number | string; detail?: string };
}

/** Says that the search service is away for a while, with what the server tells of it; nothing for other failures. */
export function explainOutage({ responseJSON }: Failure): string | undefined {
  if (Number(responseJSON?.status) !== 503) return undefined;
  return Translations.getTranslatedString('esNotAvailableTryAgain', { detail: responseJSON?.detail ?? '' });
}

/** Explains to a signed-in user why a request failed. */
export function explainFailure(error: Failure): string {
  return explainOutage(error) ?? Translations.getTranslatedString(findReason(error));
}

function findReason({ status }: Failure): string {
  if (status === 0) return 'serverUnreachable';
  if (status === 401) return 'sessionEnded';
  return status === 403 ? 'notAllowed' : 'loginServerFailed';
}

/** The key of the message that explains why a sign-in failed. */
export function explainSignInFailure({ status }: Failure): string {
  // The server has let the user in, but a part of the app is missing.
  if (status === undefined) return 'loadFailed';
  if (status === 401 || status === 403) return 'loginRefused';
  // Something else than a monitoring server may answer, with a page of its own or with none: the address is wrong.
  return status >= 400 && status !== 404 ? 'loginServerFailed' : 'loginUnreachable';
}
