import { type BusyDescription, Context } from 'zqs/zqcontext';

/** Keeps the context of the element that a template belongs to, or else the page, busy until the result is called. */
export function addBusyState(componentElement: Element | null, description: BusyDescription): () => void {
  const context = componentElement ? Context.getContext(componentElement) : Context.getPageContext();
  return context.getBusyContext().addBusyState({ description });
}
