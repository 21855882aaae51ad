import { PanZoomCanvasKeyboardHandler } from 'zqs/zqlumo-panzoomcanvas';
import { type EventManager, type LogicalObject, LumoKeyboardEvent } from 'zqs/zqlumo-toolkit';
import type { Diagram } from '../diagram';

const BRACKETS: number[] = [LumoKeyboardEvent.OPEN_BRACKET, LumoKeyboardEvent.CLOSE_BRACKET];
const ANGLED_BRACKETS: number[] = [
  LumoKeyboardEvent.OPEN_ANGLED_BRACKET,
  LumoKeyboardEvent.CLOSE_ANGLED_BRACKET,
];

/**
 * Arrows lead from node to node, "[" into an open container and "]" out of it. Alt with "<" or ">" leads to a link, from
 * there up and down to the next one, left and right to an end.
 */
export class LumoDiagramKeyboardHandler extends PanZoomCanvasKeyboardHandler {
  constructor(
    private readonly diagram: Diagram,
    manager: EventManager,
  ) {
    super(diagram, manager);
  }

  override isNavigationEvent(event: LumoKeyboardEvent): boolean {
    const { keyCode, altKey } = event;
    return (
      BRACKETS.includes(keyCode) ||
      (altKey && ANGLED_BRACKETS.includes(keyCode)) ||
      super.isNavigationEvent(event)
    );
  }

  override processKeyDown(event: LumoKeyboardEvent): LogicalObject | null {
    const { keyCode, ctrlKey, shiftKey } = event;
    const isZero = keyCode === LumoKeyboardEvent.ZERO || keyCode === LumoKeyboardEvent.NUMPAD_ZERO;
    if (!isZero || ctrlKey || shiftKey || !this.diagram.IsZoomingEnabled())
      return super.processKeyDown(event);
    event.preventDefault();
    this.diagram.view.zoomToFit();
    return null;
  }
}
