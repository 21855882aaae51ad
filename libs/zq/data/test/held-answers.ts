import type { DataProvider, TreeDataProvider } from 'zqs/zqdataprovider';

type Provider = DataProvider & Partial<TreeDataProvider>;

/**
 * Holds each answer of a provider back, and those of all levels below it.
 * @param wait is called for each block. What it throws is thrown in the block's place
 */
export function holdAnswers<P extends DataProvider>(provider: P, wait: () => Promise<unknown>): P {
  const level: Provider = provider;
  const fetchFirst = level.fetchFirst.bind(level);
  level.fetchFirst = (parameters) => {
    const iterator = fetchFirst(parameters)[Symbol.asyncIterator]();
    const next = async () => {
      await wait();
      return iterator.next();
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  };
  const getChildren = level.getChildDataProvider?.bind(level);
  if (!getChildren) return provider;
  level.getChildDataProvider = (key) => {
    const children = getChildren(key);
    // Some trees give the same provider each time.
    return children && (Object.hasOwn(children, 'fetchFirst') ? children : holdAnswers(children, wait));
  };
  return provider;
}
