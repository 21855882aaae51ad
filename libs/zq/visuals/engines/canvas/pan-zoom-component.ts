import type { PlainRecord } from 'zqs/zqcore-base';
import { BaseComponent, ComponentEventType, type Container, type FiredEvent } from 'zqs/zqlumo-toolkit';
import { type PanEvent, PanZoomCanvas, type ZoomEvent } from './pan-zoom-canvas';

/**
 * The base of visualizations whose content people move and zoom. Each render with options draws into a new canvas, so
 * that the content before it can still be seen leaving. Whoever derives from this class removes that earlier canvas and
 * destroys it, at once or when its animation has ended.
 */
export abstract class PanZoomComponent<O extends object = PlainRecord> extends BaseComponent<O> {
  declare private canvas: PanZoomCanvas | null;
  declare private isResizing: boolean;
  declare private isPanningEnabled: boolean;
  declare private isZoomingEnabled: boolean;

  override Init(...args: Parameters<BaseComponent['Init']>): void {
    super.Init(...args);
    this.canvas = null;
    this.isResizing = false;
    this.isPanningEnabled = true;
    this.isZoomingEnabled = true;
  }

  /** The canvas of the last render. */
  getPanZoomCanvas(): PanZoomCanvas | null {
    return this.canvas;
  }

  /** @param options without them, what is drawn only gets another size */
  override render(options: Partial<O> | null | undefined, width: number, height: number): void {
    this.isResizing = !options && this.canvas !== null;
    this.PreRender();
    this.SetOptions(options);
    this.Width = width;
    this.Height = height;
    this.Render();
  }

  /** Called before anything changes. */
  PreRender(): void {
    this.StopAnimation(true);
  }

  override SetOptions(options?: Partial<O> | null): void {
    super.SetOptions(options);
    if (options || !this.Options) this.Options = this.Defaults.calcOptions(options);
  }

  /** Provides the canvas. Components then add what it shows. */
  Render(container: Container = this): void {
    if (this.isResizing) {
      this.canvas?.setSize(this.Width, this.Height);
      return;
    }
    const canvas = new PanZoomCanvas(this.context, this.Width, this.Height, this);
    canvas.setPanningEnabled(this.isPanningEnabled);
    canvas.setZoomingEnabled(this.isZoomingEnabled);
    canvas.addEvtListener(
      ComponentEventType.ZOOM,
      this.HandleZoomEvent as (event: FiredEvent) => void,
      false,
      this,
    );
    canvas.addEvtListener(
      ComponentEventType.PAN,
      this.HandlePanEvent as (event: FiredEvent) => void,
      false,
      this,
    );
    container.addChild(canvas);
    this.canvas = canvas;
  }

  /** Whether this render only changes the size. */
  IsResize(): boolean {
    return this.isResizing;
  }

  /** Called for all that happens to the zoom of the canvas. */
  HandleZoomEvent(_event: ZoomEvent): void {}

  /** Called for all that happens to the place of the content. */
  HandlePanEvent(_event: PanEvent): void {}

  IsPanningEnabled(): boolean {
    return this.isPanningEnabled;
  }

  SetPanningEnabled(isEnabled: boolean): void {
    this.isPanningEnabled = isEnabled;
    this.canvas?.setPanningEnabled(isEnabled);
  }

  IsZoomingEnabled(): boolean {
    return this.isZoomingEnabled;
  }

  SetZoomingEnabled(isEnabled: boolean): void {
    this.isZoomingEnabled = isEnabled;
    this.canvas?.setZoomingEnabled(isEnabled);
  }

  /**
   * Limits how far content can be moved at a zoom: some of it always covers the middle of the canvas.
   * @param x of the content's bounds, as all of them in its own coordinates
   */
  ConstrainPanning(x: number, y: number, width: number, height: number, zoom: number): void {
    const { canvas } = this;
    if (!canvas) return;
    const size = canvas.getSize();
    const [middleX, middleY] = [size.width / 2, size.height / 2];
    canvas.setMinPanX(middleX - (x + width) * zoom);
    canvas.setMaxPanX(middleX - x * zoom);
    canvas.setMinPanY(middleY - (y + height) * zoom);
    canvas.setMaxPanY(middleY - y * zoom);
  }
}
