import $ from 'zqs/zqjquery';
import 'zqs/zqbutton';
import { followPointer } from './follow-pointer';

/** Milliseconds until a held button goes on by itself, and then between its steps. */
const HOLD_DELAY = 400;
const HOLD_INTERVAL = 75;

interface StepButtonOptions {
  /** Names the icon. */
  icon: 'up' | 'down';
  label: string;
  /**
   * Called when a press begins. What it gives takes the steps back, for a press that turned out to be something else,
   * such as the start of scrolling.
   */
  begin(): () => void;
  step(): void;
  /** Called when the user lets go. */
  finish(event: Event): void;
}

type ButtonSource = { zqButton(...args: unknown[]): void };

/** Makes a button that steps once when it is pressed, and on and on while it is held. */
export function makeStepButton({ icon, label, begin, step, finish }: StepButtonOptions): HTMLButtonElement {
  const button = document.createElement('button');
  ($(button) as unknown as ButtonSource).zqButton({
    label,
    display: 'icons',
    chroming: 'borderless',
    icons: { start: `zq-inputnumber-${icon}-icon` },
  });
  // The keyboard has its own keys for that, and the field keeps the focus.
  button.tabIndex = -1;
  button.addEventListener('mousedown', (event) => event.preventDefault());
  button.addEventListener('pointerdown', (press) => {
    if (press.button !== 0) return;
    const takeBack = begin();
    let timer = setTimeout(repeat, HOLD_DELAY);
    function repeat(): void {
      step();
      timer = setTimeout(repeat, HOLD_INTERVAL);
    }
    followPointer(press, {
      end: (event) => {
        clearTimeout(timer);
        finish(event);
      },
      cancel: () => {
        clearTimeout(timer);
        takeBack();
      },
    });
    step();
  });
  // Screen readers click without a press.
  button.addEventListener('click', (event) => {
    if (event.detail > 0) return;
    step();
    finish(event);
  });
  return button;
}

export function setButtonDisabled(button: HTMLButtonElement, disabled: boolean): void {
  ($(button) as unknown as ButtonSource).zqButton('option', 'disabled', disabled);
}
