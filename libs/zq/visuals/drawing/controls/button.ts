/*
 * Shows a button by keeping one child drawing per state and making at most one of them visible.
 * The base class turns pointer, toggle and enabling changes into flags and calls `showState`,
 * which picks a state by those flags and ends in `#show`. The setters go through `#replace`, which
 * keeps the map, the children and the shown drawing in step.
 */
import { Agent } from '../page/agent';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { type ButtonCallback, ControlButton } from './control-button';

type State = 'up' | 'over' | 'down' | 'disabled' | 'overDown';

/** A button that has another drawing for each of its states. A state without one looks like the first. */
export class Button extends ControlButton {
  readonly #states = new Map<State, Displayable>();
  #shown: Displayable | null = null;

  constructor(
    context: LumoContext,
    upState?: Displayable | null,
    overState?: Displayable | null,
    downState?: Displayable | null,
    disabledState?: Displayable | null,
    id?: unknown,
    callback?: ButtonCallback | null,
    callbackObj?: unknown,
  ) {
    super(context, id, callback, callbackObj);
    this.setUpState(upState);
    this.setOverState(overState);
    this.setDownState(downState);
    this.setDisabledState(disabledState);
    // The base class starts disabled, so this is a real change that adds the listeners and calls
    // `showState`. It has to wait until `super` has returned, because `#states` doesn't exist
    // before.
    this.setEnabled(true);
  }

  get upState(): Displayable | undefined {
    return this.#states.get('up');
  }

  get overState(): Displayable | undefined {
    return this.#states.get('over');
  }

  get downState(): Displayable | undefined {
    return this.#states.get('down');
  }

  get disabledState(): Displayable | undefined {
    return this.#states.get('disabled');
  }

  /** For a button that stays pressed, while the pointer is on it. */
  get overDownState(): Displayable | undefined {
    return this.#states.get('overDown');
  }

  setUpState(displayable?: Displayable | null): void {
    this.#replace('up', displayable);
    if (!this.#shown) this.drawUpState();
  }

  setOverState(displayable?: Displayable | null): void {
    this.#replace('over', displayable);
  }

  setDownState(displayable?: Displayable | null): void {
    this.#replace('down', displayable);
  }

  setDisabledState(displayable?: Displayable | null): void {
    this.#replace('disabled', displayable);
  }

  setOverDownState(displayable?: Displayable | null): void {
    this.#replace('overDown', displayable);
  }

  drawUpState(): void {
    this.#show(this.upState);
  }

  drawOverState(): void {
    this.#show(this.overState);
  }

  drawDownState(): void {
    this.#show(this.downState);
  }

  drawOverDownState(): void {
    // With neither drawing set, `#show` receives undefined and falls back to the up state.
    this.#show(this.overDownState ?? this.downState);
  }

  protected override showState(): void {
    const isOver = this.isOver && !Agent.isTouchDevice();
    // The order ranks the states: disabled beats pressed, pressed beats toggled, and hovering only
    // chooses between the two variants of what remains.
    if (!this.isEnabled()) this.#show(this.disabledState);
    else if (this.isDown) this.drawDownState();
    else if (this.isToggled()) isOver ? this.drawOverDownState() : this.drawDownState();
    else isOver ? this.drawOverState() : this.drawUpState();
  }

  /** What takes the place of the drawing that is shown is shown too. */
  #replace(state: State, displayable?: Displayable | null): void {
    const previous = this.#states.get(state);
    if (displayable === previous) return;
    const isShown = previous !== undefined && previous === this.#shown;
    previous?.removeFromParent();
    this.#states.delete(state);
    if (displayable) {
      this.#states.set(state, displayable);
      displayable.setVisible(false);
      this.addChild(displayable);
    }
    // Null becomes undefined here, so that the default of `#show` applies. A removed over state
    // gives way to the up state; a removed up state leaves nothing shown, as the map has already
    // lost it.
    if (isShown) this.#show(displayable ?? undefined);
  }

  /**
   * Hiding comes first, so a drawing that is shown again ends up visible.
   */
  #show(displayable = this.upState): void {
    this.#shown?.setVisible(false);
    this.#shown = displayable ?? null;
    displayable?.setVisible(true);
  }
}
