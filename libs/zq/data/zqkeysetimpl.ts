import { KeyLookupSet } from './key-lookup-set';

/** Known by this name to the visualizations. */
export { KeyLookupSet as KeySetImpl };

export default KeyLookupSet;
