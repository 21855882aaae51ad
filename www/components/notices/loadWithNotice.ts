import type ko from 'knockout';
import { explainFailure, type Failure } from '../../failures';

/** Loads what a screen shows, while its `load-notice` says that it loads or why nothing came. */
export async function loadWithNotice(
  { loading, failure }: { loading: ko.Observable<boolean>; failure: ko.Observable<string> },
  load: () => Promise<void>,
): Promise<void> {
  failure('');
  loading(true);
  try {
    await load();
  } catch (error) {
    console.error(error);
    failure(explainFailure(error as Failure));
  } finally {
    loading(false);
  }
}
