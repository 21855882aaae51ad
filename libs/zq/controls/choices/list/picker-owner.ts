import type { Choice, ChoiceSource } from '../sources/choices';
import type { RenderChoice } from './result-content';

/** What a picker asks of the control that it is part of. */
export interface PickerOwner {
  readonly root: HTMLElement;
  /** The frame of the field, at which the choices show. */
  readonly frame: HTMLElement;
  /** Whether several can be chosen. What is chosen leaves the list then. */
  readonly isMany: boolean;
  /** Whether an empty list closes, since the user may enter something else in the field. */
  readonly closesWhenEmpty: boolean;
  /** Whether the user is at the first choice that fits a text as soon as it shows. */
  readonly offersFirst: boolean;
  /** What the page has put above the choices. */
  readonly header: Element | null;
  /** The element that has the focus while the choices are open. */
  getFocused(): HTMLElement;
  getSource(): ChoiceSource | undefined;
  /** What the user has typed and not entered yet. */
  getTyped(): string | undefined;
  /** Whether there are choices, or may be once the user asks for them. */
  mayOffer(): boolean;
  /** Whether choices are looked for that fit a text. */
  isLongEnough(term: string): boolean;
  isChosen(value: unknown): boolean;
  /** The entry above all choices with which the user takes a choice back, where that is possible. */
  getPlaceholder(): Choice | undefined;
  /** The user has pressed a choice. */
  pick(choice: Choice, event: Event): void;
  /** Answers false when the choices must not show now. */
  allowsOpening(event?: Event): boolean;
  handleToggle(isOpen: boolean): void;
  /** Hears of the choices that show, however many have come so far. */
  handleChoices(choices: readonly Choice[]): void;
  /** All choices show. When there are more to come, their count is infinite. */
  handleAllChoices(count: number): void;
  /** The page's own way to show a choice. */
  getRenderer(): RenderChoice | undefined;
  addBusyState(subject: string): () => void;
  /** Says how many choices there are. */
  describeCount(count: number): string;
  /** Says that all choices are chosen already. */
  describeNoMore(): string;
}
