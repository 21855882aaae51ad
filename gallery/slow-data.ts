import type { DataProvider, TreeDataProvider } from 'zqs/zqdataprovider';

/** Milliseconds that each answer takes. */
const DELAY = 900;

/**
 * Lets a provider answer late on all its levels, or not at all.
 * @param isLost tells for each answer whether it gets lost
 */
export function slowDown<P extends DataProvider>(provider: P, isLost: () => boolean): P {
  const level: DataProvider & Partial<TreeDataProvider> = provider;
  const fetchFirst = level.fetchFirst.bind(level);
  level.fetchFirst = (parameters) => {
    const iterator = fetchFirst(parameters)[Symbol.asyncIterator]();
    const next = async () => {
      await new Promise((resolve) => setTimeout(resolve, DELAY));
      if (isLost()) throw new Error('The answer was lost');
      return iterator.next();
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  };
  const getChildren = level.getChildDataProvider?.bind(level);
  if (!getChildren) return provider;
  const known = new Map<unknown, ReturnType<typeof getChildren>>();
  level.getChildDataProvider = (key) => {
    const children = getChildren(key);
    if (children && !known.has(key)) known.set(key, slowDown(children, isLost));
    return children;
  };
  return provider;
}
