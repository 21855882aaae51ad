import { createContext } from 'preact';
import { useContext } from 'preact/hooks';

/** What an element hands to the messages that it shows. */
export interface MessagesSurroundings {
  /** Makes the element busy until the function that this gives is called. */
  addBusyState?(description: string): () => void;
}

export const MessagesContext = createContext<MessagesSurroundings>({});

export function useMessagesContext(): MessagesSurroundings {
  return useContext(MessagesContext);
}
