import { Point } from '../geometry/point';
import { Agent } from '../page/agent';
import { createSvgDocument } from '../page/svg-elements';
import { FillDefinitions } from '../paint/fill-definitions';
import { Definitions } from './definitions';
import {
  addSizingSvg,
  getDrawingPosition,
  getDrawingScale,
  isOutOfView,
  isShown,
  removeSizingSvg,
} from './host-layout';
import { HostServices } from './host-services';

/** The SVG document of one drawing, its definitions and its place on the page. */
export abstract class DrawingDocument extends HostServices {
  readonly #root: SVGSVGElement;
  readonly #definitions = new Definitions();
  readonly #fillDefinitions = new FillDefinitions(this.#definitions);
  #sizingSvg: SVGSVGElement | null = null;
  #offscreen?: boolean;
  #destroyed = false;

  /**
   * @param id begins the ids of the drawing's elements
   * @param referenceElement stands where the drawing does, and tells its place on the page
   */
  constructor(
    private readonly container: HTMLElement,
    id?: string | null,
    private readonly referenceElement?: Element | null,
  ) {
    super();
    this.#root = createSvgDocument(id && `${id}_svg`);
    container.append(this.#root);
    this.addSizingSvg();
    this.#root.append(this.#definitions.element);
  }

  getSvgDocument(): SVGSVGElement {
    return this.#root;
  }

  getContainer(): HTMLElement {
    return this.container;
  }

  getDefs(): SVGDefsElement {
    return this.#definitions.element;
  }

  getDefinitions(): Definitions {
    return this.#definitions;
  }

  getFillDefinitions(): FillDefinitions {
    return this.#fillDefinitions;
  }

  appendDefs(element: Element): void {
    this.#definitions.append(element);
  }

  removeDefs(element: Element): void {
    this.#definitions.remove(element);
  }

  removeDefsById(id: string): void {
    this.#definitions.removeById(id);
  }

  increaseGlobalDefReference(id: string): void {
    this.#definitions.hold(id);
  }

  decreaseGlobalDefReference(id?: string | null): void {
    this.#definitions.release(id);
  }

  existsGlobalDefReference(id: string): boolean {
    return this.#definitions.isUsed(id);
  }

  addSizingSvg(): void {
    this.#sizingSvg ??= addSizingSvg(this.container, this.#root);
  }

  /** For drawings that set their own size. */
  removeSizingSvg(): void {
    if (!this.#sizingSvg) return;
    removeSizingSvg(this.#sizingSvg, this.#root);
    this.#sizingSvg = null;
  }

  /** Whether texts and boxes can be measured now. Asked before each render. */
  isReadyToRender(): boolean {
    this.#offscreen = undefined;
    return !this.#destroyed && isShown(this.container);
  }

  /**
   * Whether the drawing lies wholly outside of the window, so that nobody would see it move.
   * @param noCache looks again instead of giving the answer of this render
   */
  isOffscreen(noCache = false): boolean {
    if (noCache) return isOutOfView(this.#root);
    this.#offscreen ??= isOutOfView(this.#root);
    return this.#offscreen;
  }

  /** In whole pixels. */
  getStageAbsolutePosition(): Point {
    const { x, y } = this.referenceElement
      ? Agent.getElementPosition(this.referenceElement)
      : getDrawingPosition(this.#root);
    return new Point(Math.trunc(x), Math.trunc(y));
  }

  /** @param position of the stage, if it is known */
  pageToStageCoords(pageX: number, pageY: number, position = this.getStageAbsolutePosition()): Point {
    const scale = getDrawingScale(this.#root);
    return new Point((pageX - position.x) / scale, (pageY - position.y) / scale);
  }

  stageToPageCoords(stageX: number, stageY: number): Point {
    const { x, y } = this.getStageAbsolutePosition();
    const scale = getDrawingScale(this.#root);
    return new Point(stageX * scale + x, stageY * scale + y);
  }

  destroy(): void {
    this.#destroyed = true;
  }
}
