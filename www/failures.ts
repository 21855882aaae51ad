/** The key of the message that explains a failed request. */
export function explainFailure({ status }: { status?: number }): string {
  if (status === 401 || status === 403) return 'loginRefused';
  return status ? 'loginServerFailed' : 'loginUnreachable';
}
