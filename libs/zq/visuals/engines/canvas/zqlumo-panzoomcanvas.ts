/** A surface whose content people move and zoom, and the base of the components that show one. */
export { PanZoomCanvasEventManager } from './canvas-events';
export { PanZoomCanvasKeyboardHandler } from './canvas-keys';
export { type PanEvent, PanZoomCanvas, type ZoomEvent } from './pan-zoom-canvas';
export { PanZoomComponent } from './pan-zoom-component';
