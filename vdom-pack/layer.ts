import { createContext } from 'preact';

export interface LayerHost {
  /** The element that hosts the floating surfaces of the components below. */
  getHost(): HTMLElement;
}

export const LayerContext = createContext<LayerHost>({ getHost: () => document.body });
