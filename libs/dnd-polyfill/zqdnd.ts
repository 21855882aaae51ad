/**
 * Lets the page's drag and drop work with touch input. Loading this module is enough: listeners for the standard
 * drag events then also hear of what a finger drags.
 */
import { DragController } from './drag-controller';
import { TouchDriver } from './touch-driver';

let driver: TouchDriver | undefined;

export function init(): void {
  if (driver) return;
  driver = new TouchDriver(new DragController(), document.documentElement);
  driver.install();
}

export function destroy(): void {
  driver?.remove();
  driver = undefined;
}

init();
