/** Whether a field, or a group of fields, can be sent, and whether its user knows why not. */
export type ValidState = 'valid' | 'pending' | 'invalidHidden' | 'invalidShown';

/** The worst first. */
const RANKED: readonly ValidState[] = ['invalidShown', 'invalidHidden', 'pending', 'valid'];

/** The worst of the states; none at all are valid. */
export function combineValidStates(states: Iterable<ValidState>): ValidState {
  const present = new Set(states);
  return RANKED.find((state) => present.has(state)) ?? 'valid';
}
