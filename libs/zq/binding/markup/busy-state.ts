import { type BusyDescription, Context } from 'zqs/zqcontext';

/** Keeps the context of an element, or else the page, busy until the result is called. */
export function addBusyState(element: Element | null, description: BusyDescription): () => void {
  const context = element ? Context.getContext(element) : Context.getPageContext();
  return context.getBusyContext().addBusyState({ description });
}
