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

/** One fetch of all rows with the changes that came since. */
class Reading {
  static #count = 0;
  /** Higher than that of all earlier ones. */
  readonly number = ++Reading.#count;
  /** The fetch and the changes wait for each other, so that changes during the fetch are not lost. */
  readonly queue = new WorkQueue();
  /** Ends each busy state that the provider's answers still hold. */
  readonly #waits = new Set<() => void>();

  constructor(readonly provider: DataProvider) {}

  /** Gives the function that ends the waiting. */
  wait(resolve: () => void): () => void {
    this.#waits.add(resolve);
    return () => {
      if (this.#waits.delete(resolve)) resolve();
    };
  }

  /** Nobody waits for it any more, and it may never answer. */
  abandon(): void {
    for (const resolve of this.#waits) resolve();
    this.#waits.clear();
  }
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
    /** The latest one. Those before it may still answer earlier, and show their rows until it does. */
    #reading?: Reading;
    /** The number of the reading whose rows show. */
    #shownNumber = 0;

    override componentDidMount(): void {
      this.#connect();
    }

    override componentDidUpdate(): void {
      if (this.#getProvider() === this.#reading?.provider) return;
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
      provider.addEventListener('mutate', this.#handleMutation);
      provider.addEventListener('refresh', this.#handleRefresh);
      this.#fetchAll(provider);
    }

    #disconnect(): void {
      if (!this.#reading) return;
      const { provider } = this.#reading;
      provider.removeEventListener('mutate', this.#handleMutation);
      provider.removeEventListener('refresh', this.#handleRefresh);
      this.#reading.abandon();
      this.#reading = undefined;
    }

    #show(items: KeyedItem[]): void {
      this.#items = items;
      this.setState({ items });
    }

    readonly #handleRefresh = () => {
      if (this.#reading) this.#fetchAll(this.#reading.provider);
    };

    #fetchAll(provider: DataProvider): void {
      const earlier = this.#reading;
      this.#reading = new Reading(provider);
      this.#enqueue(this.#reading, 'fetching the rows', async () => {
        const items: KeyedItem[] = [];
        for await (const block of readBlocks(provider.fetchFirst({ size: -1 }))) {
          for (const item of toItems(block)) items.push(toKeyedItem(item));
        }
        return items;
      });
      earlier?.abandon();
    }

    readonly #handleMutation = ({ detail }: DataProviderMutationEvent) => {
      const reading = this.#reading;
      if (!reading) return;
      this.#enqueue(reading, 'applying a change of the rows', () =>
        getUpdatedItemsFromMutationDetail(detail, this.#items, reading.provider),
      );
    };

    #enqueue(reading: Reading, description: string, getItems: () => Promise<KeyedItem[]>): void {
      const endWaiting = reading.wait(this.props.addBusyState(description));
      reading.queue.run(async () => {
        try {
          const items = await getItems();
          // Another provider may have taken its place meanwhile, or a later reading.
          if (reading.provider !== this.#reading?.provider || reading.number < this.#shownNumber) return;
          this.#shownNumber = reading.number;
          this.#show(items);
        } catch (error) {
          Logger.error('The rows of a data provider could not be read: %o', error);
        } finally {
          endWaiting();
        }
      });
    }
  };
}
