import { Container, type Context, type Matrix, Rect } from 'zqs/zqlumo-toolkit';
import { constrain, type Limits } from './limits';

/** Where the content of a canvas may be moved: "x" and "y" for one direction only, anything else for both. */
export type PanDirection = 'auto' | 'x' | 'y' | (string & {});

/** What holds for moving and enlarging the content of a canvas. */
export abstract class CanvasSettings extends Container {
  /** Pixels around content that was made to fit. */
  static readonly DEFAULT_PADDING = 20;

  readonly DEFAULT_PAN_INCREMENT = 15;
  readonly DEFAULT_ZOOM_INCREMENT = 0.05;
  /** In seconds. */
  readonly DEFAULT_ANIMATION_DURATION = 0.5;

  /** Whether content can be pulled beyond its limits, and springs back when it is let go. */
  _bElasticConstraints = false;
  readonly #panX: Limits = { min: null, max: null };
  readonly #panY: Limits = { min: null, max: null };
  #minZoom = 0.1;
  #maxZoom = 1;
  #panIncrement = this.DEFAULT_PAN_INCREMENT;
  #zoomIncrement = this.DEFAULT_ZOOM_INCREMENT;
  #padding = CanvasSettings.DEFAULT_PADDING;
  #isPanningEnabled = true;
  #panDirection: PanDirection = 'auto';
  #isZoomingEnabled = true;
  #isZoomToFitEnabled = true;
  #animationDuration = this.DEFAULT_ANIMATION_DURATION;
  protected readonly backgroundPane: Rect;
  protected readonly contentPane: Container;

  constructor(
    context: Context,
    protected width: number,
    protected height: number,
  ) {
    super(context);
    this.backgroundPane = new Rect(context, 0, 0, width, height);
    this.backgroundPane.setInvisibleFill();
    this.contentPane = new Container(context);
    this.addChild(this.backgroundPane);
    this.addChild(this.contentPane);
  }

  /** Takes the pointer where there is no content. */
  getBackgroundPane(): Rect {
    return this.backgroundPane;
  }

  getContentPane(): Container {
    return this.contentPane;
  }

  /** Its scale is the zoom, its translation the pan. */
  getContentPaneMatrix(): Matrix {
    return this.contentPane.getMatrix();
  }

  getSize(): { width: number; height: number } {
    return { width: this.width, height: this.height };
  }

  getZoom(): number {
    return this.getContentPaneMatrix().getA();
  }

  getPanX(): number {
    return this.getContentPaneMatrix().getTx();
  }

  getPanY(): number {
    return this.getContentPaneMatrix().getTy();
  }

  getMinZoom(): number {
    return this.#minZoom;
  }

  /** @param zoom 0 for none */
  setMinZoom(zoom: number): void {
    this.#minZoom = zoom;
  }

  getMaxZoom(): number {
    return this.#maxZoom;
  }

  /** @param zoom 0 for none */
  setMaxZoom(zoom: number): void {
    this.#maxZoom = zoom;
  }

  setMinPanX(x: number | null): void {
    this.#panX.min = x;
  }

  setMaxPanX(x: number | null): void {
    this.#panX.max = x;
  }

  setMinPanY(y: number | null): void {
    this.#panY.min = y;
  }

  setMaxPanY(y: number | null): void {
    this.#panY.max = y;
  }

  /** Pixels by which a key moves the content. */
  getPanIncr(): number {
    return this.#panIncrement;
  }

  setPanIncr(increment: number): void {
    this.#panIncrement = increment;
  }

  /** What a key adds to the zoom. */
  getZoomIncr(): number {
    return this.#zoomIncrement;
  }

  /** Content that fits only at a small zoom needs small steps. */
  setZoomIncr(increment: number): void {
    this.#zoomIncrement = increment;
  }

  getZoomToFitPadding(): number {
    return this.#padding;
  }

  setZoomToFitPadding(padding: number): void {
    this.#padding = padding;
  }

  isPanningEnabled(): boolean {
    return this.#isPanningEnabled;
  }

  setPanningEnabled(isEnabled: boolean): void {
    this.#isPanningEnabled = isEnabled;
  }

  getPanDir(): PanDirection {
    return this.#panDirection;
  }

  setPanDir(direction: PanDirection): void {
    this.#panDirection = direction;
  }

  isZoomingEnabled(): boolean {
    return this.#isZoomingEnabled;
  }

  setZoomingEnabled(isEnabled: boolean): void {
    this.#isZoomingEnabled = isEnabled;
  }

  isZoomToFitEnabled(): boolean {
    return this.#isZoomToFitEnabled;
  }

  setZoomToFitEnabled(isEnabled: boolean): void {
    this.#isZoomToFitEnabled = isEnabled;
  }

  /** In seconds. */
  getAnimDur(): number {
    return this.#animationDuration;
  }

  setAnimDur(duration: number): void {
    this.#animationDuration = duration;
  }

  ConstrainPanX(x: number): number {
    return constrain(x, this.#panX, this.#getRoom(this.width / 2));
  }

  ConstrainPanY(y: number): number {
    return constrain(y, this.#panY, this.#getRoom(this.height / 2));
  }

  ConstrainZoom(zoom: number): number {
    const limits = { min: this.#minZoom || null, max: this.#maxZoom || null };
    return constrain(Math.max(zoom, 0), limits, this.#getRoom(this.#maxZoom - this.#minZoom));
  }

  #getRoom(room: number): number {
    return this._bElasticConstraints ? room : 0;
  }
}
