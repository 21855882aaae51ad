import { GenericEvent } from '../contract/zqeventtarget';
import type { EditItem } from './edit-buffer';

/** The edits that wait to be submitted have changed. The detail lists them. */
export class BufferingDataProviderSubmittableChangeEvent<K = unknown, D = unknown> extends GenericEvent<
  EditItem<K, D>[]
> {
  constructor(detail: EditItem<K, D>[]) {
    super('submittableChange', { detail });
  }
}
