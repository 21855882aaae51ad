import {
  Animator,
  type EventManager,
  KeyboardHandler,
  type LogicalObject,
  LumoKeyboardEvent,
} from 'zqs/zqlumo-toolkit';
import type { PanZoomCanvas } from './pan-zoom-canvas';

/** What shows a canvas, which is another one after each render. */
export interface CanvasHolder {
  getPanZoomCanvas(): PanZoomCanvas | null;
}

/** Moves and zooms the content of a canvas by keys. All other keys lead from object to object. */
export class PanZoomCanvasKeyboardHandler extends KeyboardHandler {
  constructor(
    protected readonly _component: CanvasHolder,
    eventManager: EventManager,
  ) {
    super(eventManager);
  }

  override processKeyDown(event: LumoKeyboardEvent): LogicalObject | null {
    const canvas = this._component.getPanZoomCanvas();
    if (!canvas || !this.#act(event, canvas)) return super.processKeyDown(event);
    event.preventDefault();
    return null;
  }

  /** Whether the key means the canvas. */
  #act(event: LumoKeyboardEvent, canvas: PanZoomCanvas): boolean {
    const { keyCode, ctrlKey, shiftKey } = event;
    if (keyCode === LumoKeyboardEvent.PAGE_UP || keyCode === LumoKeyboardEvent.PAGE_DOWN) {
      const step = keyCode === LumoKeyboardEvent.PAGE_UP ? canvas.getPanIncr() : -canvas.getPanIncr();
      if (ctrlKey || shiftKey) canvas.panBy(step, 0);
      else canvas.panBy(0, step);
      return true;
    }
    // With Control, these keys zoom the page.
    if (ctrlKey) return false;
    const isZero = keyCode === LumoKeyboardEvent.ZERO || keyCode === LumoKeyboardEvent.NUMPAD_ZERO;
    if (LumoKeyboardEvent.isEquals(event) || LumoKeyboardEvent.isPlus(event)) this.#zoomBy(canvas, 1);
    else if (LumoKeyboardEvent.isMinus(event) || LumoKeyboardEvent.isUnderscore(event))
      this.#zoomBy(canvas, -1);
    else if (isZero && !shiftKey) this.#fit(canvas);
    else return false;
    return true;
  }

  #zoomBy(canvas: PanZoomCanvas, steps: number): void {
    canvas.zoomTo(canvas.getZoom() + steps * canvas.getZoomIncr());
  }

  #fit(canvas: PanZoomCanvas): void {
    const animator = new Animator(canvas.getCtx(), canvas.getAnimDur());
    canvas.zoomToFit(animator);
    animator.play();
  }
}
