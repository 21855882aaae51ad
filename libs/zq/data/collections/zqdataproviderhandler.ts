import { Component, type ComponentType, h } from 'preact';
import { Logger } from 'zqs/zqlogger';
import type { DataProvider } from '../contract/data-provider';
import type { DataProviderMutationEvent } from '../contract/data-provider-events';
import { readBlocks, toItems } from '../contract/iteration';
import { WorkQueue } from '../contract/work-queue';
import { getUpdatedItemsFromMutationDetail, type KeyedItem, toKeyedItem } from './item-list';

export type { KeyedItem } from './item-list';

export const DataProviderHandlerUtils = { getUpdatedItemsFromMutationDetail };

interface HandlerProps {
  /** Gives the function that ends the busy state. */
  addBusyState(description: string): () => void;
  [property: string]: unknown;
}

interface HandlerState {
  items: KeyedItem[];
}

interface Connection {
  provider: DataProvider;
  /** Fetches and changes wait for each other, so that changes during a fetch are not lost. */
  queue: WorkQueue;
  /** Ends each busy state that the provider's answers still hold. */
  waits: Set<() => void>;
}

/**
 * Wraps a component that shows a list of items so that it takes a data provider instead.
 * @param propertyName the property that holds the provider outside and the items inside
 */
export function withDataProvider<P extends object>(
  component: ComponentType<P>,
  propertyName: string,
): ComponentType<HandlerProps> {
  return class extends Component<HandlerProps, HandlerState> {
    static override displayName =
      `WithDataProvider(${component.displayName || component.name || 'Component'})`;
    override state: HandlerState = { items: [] };
    /** The latest items. The state follows only with the next rendering. */
    #items: KeyedItem[] = [];
    #connection?: Connection;

    override componentDidMount(): void {
      this.#connect();
    }

    override componentDidUpdate(): void {
      if (this.#getProvider() === this.#connection?.provider) return;
      this.#disconnect();
      this.#connect();
    }

    override componentWillUnmount(): void {
      this.#disconnect();
    }

    override render({ addBusyState: _, ...props }: HandlerProps, { items }: HandlerState) {
      return h(component as ComponentType<object>, { ...props, [propertyName]: items });
    }

    #getProvider(): DataProvider | undefined {
      return (this.props[propertyName] as DataProvider | null) ?? undefined;
    }

    #connect(): void {
      const provider = this.#getProvider();
      if (!provider) {
        this.#show([]);
        return;
      }
      this.#connection = { provider, queue: new WorkQueue(), waits: new Set() };
      provider.addEventListener('mutate', this.#handleMutation);
      provider.addEventListener('refresh', this.#fetchAll);
      this.#fetchAll();
    }

    #disconnect(): void {
      if (!this.#connection) return;
      const { provider, waits } = this.#connection;
      this.#connection = undefined;
      provider.removeEventListener('mutate', this.#handleMutation);
      provider.removeEventListener('refresh', this.#fetchAll);
      // Nobody waits for it any more, and it may never answer.
      for (const resolve of waits) resolve();
      waits.clear();
    }

    #show(items: KeyedItem[]): void {
      this.#items = items;
      this.setState({ items });
    }

    readonly #fetchAll = () => {
      this.#enqueue('fetching the rows', async (provider) => {
        const items: KeyedItem[] = [];
        for await (const block of readBlocks(provider.fetchFirst({ size: -1 }))) {
          for (const item of toItems(block)) items.push(toKeyedItem(item));
        }
        return items;
      });
    };

    readonly #handleMutation = ({ detail }: DataProviderMutationEvent) => {
      this.#enqueue('applying a change of the rows', (provider) =>
        getUpdatedItemsFromMutationDetail(detail, this.#items, provider),
      );
    };

    #enqueue(description: string, getItems: (provider: DataProvider) => Promise<KeyedItem[]>): void {
      const connection = this.#connection;
      if (!connection) return;
      const resolve = this.props.addBusyState(description);
      connection.waits.add(resolve);
      connection.queue.run(async () => {
        try {
          const items = await getItems(connection.provider);
          // Another provider may have taken its place meanwhile.
          if (connection === this.#connection) this.#show(items);
        } catch (error) {
          Logger.error('The rows of a data provider could not be read: %o', error);
        } finally {
          if (connection.waits.delete(resolve)) resolve();
        }
      });
    }
  };
}
