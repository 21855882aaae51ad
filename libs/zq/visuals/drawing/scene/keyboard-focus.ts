import { LumoKeyboardEvent } from '../events/event-wrappers';
import { isShiftOfTab } from '../events/keyboard-event';
import type { Displayable } from './displayable';
import { releaseKeyTargets, setCurrentKeyTarget } from './key-routing';

/** The first key after the focus has come. */
export type EntranceKey = Pick<KeyboardEvent, 'keyCode' | 'shiftKey'> & { type?: string };

/** The displayables of one drawing that take the keyboard in turn, such as a chart and its legend. */
export class KeyboardFocusList {
  #displayables: readonly Displayable[] = [];
  #index = 0;
  /** Whether the keyboard goes to the current one alone. */
  #isRouted = false;

  constructor(private readonly container: Element) {}

  getCurrent(): Displayable | undefined {
    return this.#displayables[this.#index];
  }

  /** Whoever has the keyboard keeps it if it is still there; otherwise the first one gets it. */
  replace(displayables: readonly Displayable[]): void {
    const current = this.getCurrent();
    this.#displayables = displayables;
    this.#index = Math.max(displayables.indexOf(current as Displayable), 0);
    if (this.#isRouted) setCurrentKeyTarget(this.container, this.getCurrent() ?? null);
  }

  /** False for a displayable that isn't in the list. */
  setCurrent(displayable: Displayable): boolean {
    const index = this.#displayables.indexOf(displayable);
    if (index < 0) return false;
    this.#index = index;
    this.#isRouted = true;
    setCurrentKeyTarget(this.container, displayable);
    return true;
  }

  /** Lets the user come in at the end that he came from, when the key that brought him is Tab. */
  reset(event: EntranceKey): void {
    const isShiftFirst = isShiftOfTab(event);
    if (event.keyCode !== LumoKeyboardEvent.TAB && !isShiftFirst) return;
    const entrance = this.#displayables.at(event.shiftKey || isShiftFirst ? -1 : 0);
    if (entrance) this.setCurrent(entrance);
  }

  release(): void {
    releaseKeyTargets(this.container);
  }
}
