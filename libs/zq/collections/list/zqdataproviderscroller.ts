import { DataProviderContentHandler } from './content/data-content';
import { TreeDataProviderContentHandler } from './content/grouped-content';
import { IteratingDataProviderContentHandler } from './content/iterating-content';

export { DataProviderContentHandler };

/** The content handlers of lists that read a data provider, for lists of other kinds to extend. */
export const DataProviderScroller = {
  IteratingDataProviderContentHandler,
  TreeDataProviderContentHandler,
};
