import type { DataProvider, TreeDataProvider } from 'zqs/zqdataprovider';

type Provider = DataProvider & Partial<TreeDataProvider>;

/**
 * Holds each answer of a provider back, and those of all levels below it.
 * @param wait is called for each block. What it throws is thrown in the block's place
 * @param travel is called for each answer, whose rows are then as they were before
 */
export function holdAnswers<P extends DataProvider>(
  provider: P,
  wait: () => Promise<unknown>,
  travel?: () => Promise<unknown>,
): P {
  const level: Provider = provider;
  const fetchFirst = level.fetchFirst.bind(level);
  level.fetchFirst = (parameters) => {
    const iterator = fetchFirst(parameters)[Symbol.asyncIterator]();
    const next = async () => {
      await wait();
      const block = await iterator.next();
      await travel?.();
      return block;
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  };
  if (travel) {
    const fetchByOffset = level.fetchByOffset.bind(level);
    level.fetchByOffset = async (parameters) => {
      const rows = await fetchByOffset(parameters);
      await travel();
      return rows;
    };
  }
  const getChildren = level.getChildDataProvider?.bind(level);
  if (!getChildren) return provider;
  level.getChildDataProvider = (key) => {
    const children = getChildren(key);
    // Some trees give the same provider each time.
    return (
      children && (Object.hasOwn(children, 'fetchFirst') ? children : holdAnswers(children, wait, travel))
    );
  };
  return provider;
}
