import type { Automation, BaseComponent } from 'zqs/zqlumo-toolkit';

/** What draws in an element: a component of the drawing toolkit, with what only some components can do. */
export interface VisualComponent extends BaseComponent<object> {
  getAutomation?(): Automation;
  positionDataCursor?(position: unknown): void;
  scroll?(position: unknown): void;
}
