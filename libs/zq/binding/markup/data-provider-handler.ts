import type { ComponentType } from 'preact';
import { loadModule } from 'zqs/zqloader';

/** A row of a data provider. */
export interface ProvidedRow {
  data: unknown;
  key: unknown;
}

/** Props of a component that reads a data provider and hands its rows on. */
export type ProviderProps<P, N extends keyof P> = Omit<P, N> &
  Record<N, unknown> & { addBusyState(description: string): () => void };

interface DataProviderHandler {
  /** Makes a component that takes a data provider in the named prop, and gives the component its rows there. */
  withDataProvider<P extends Record<N, ProvidedRow[]>, N extends keyof P & string>(
    component: ComponentType<P>,
    propertyName: N,
  ): ComponentType<ProviderProps<P, N>>;
}

/** Data providers belong to a higher layer, which is loaded only for pages that use them. */
export function loadDataProviderHandler(): Promise<DataProviderHandler> {
  return loadModule('zqs/zqdataproviderhandler');
}
