/*
 * Lets every asset count, unless a subclass narrows that by overriding the predicate.
 */
import { BaseKPI } from './baseKPI';

/** Every asset counts. */
export class TotalCountKPI extends BaseKPI {
  predicate(_asset: unknown): boolean {
    return true;
  }
}
