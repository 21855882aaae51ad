/** The key of the message that explains a failed request. */
export function explainFailure({ status = 0 }: { status?: number }): string {
  if (status === 401 || status === 403) return 'loginRefused';
  // Something else than a monitoring server may answer, with a page of its own or with none: the address is wrong.
  return status >= 400 && status !== 404 ? 'loginServerFailed' : 'loginUnreachable';
}
