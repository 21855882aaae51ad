/** How a tip comes and goes. In the two pending states a timer runs, in the two after them the tip shows or hides. */
export type TooltipState =
  'unmounted' | 'mountPending' | 'mounting' | 'mounted' | 'unmountPending' | 'unmounting';

export type TooltipEvent = 'open' | 'close' | 'disable' | 'timeout' | 'transitionEnd';

const TRANSITIONS: Record<TooltipState, Partial<Record<TooltipEvent, TooltipState>>> = {
  unmounted: { open: 'mountPending' },
  mountPending: { close: 'unmounted', timeout: 'mounting' },
  mounting: { close: 'unmountPending', transitionEnd: 'mounted' },
  mounted: { close: 'unmountPending' },
  unmountPending: { open: 'mounted', timeout: 'unmounting' },
  unmounting: { open: 'mountPending', transitionEnd: 'unmounted' },
};

export function getNextState(state: TooltipState, event: TooltipEvent): TooltipState {
  return event === 'disable' ? 'unmounted' : (TRANSITIONS[state][event] ?? state);
}
