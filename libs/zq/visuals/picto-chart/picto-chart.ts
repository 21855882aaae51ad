import { ItemComponent, placeKeyboardFocus } from 'zqs/zqlumo-items';
import {
  type ComponentCallback,
  type Container,
  type Context,
  CSSStyle,
  Dimension,
  type Displayable,
  Rectangle,
  ToolkitUtils,
} from 'zqs/zqlumo-toolkit';
import { LumoPictoChartDefaults } from './picto-defaults';
import { LumoPictoChartRenderer } from './picto-drawing';
import { LumoPictoChartEventManager } from './picto-events';
import type { LayoutInfo } from './picto-grid';
import type { LumoPictoChartItem } from './picto-item';
import { LumoPictoChartKeyboardHandler } from './picto-keyboard';
import type { PictoChartOptions } from './picto-options';

/** Shows counts by as many small pictures, in the cells of a grid. It can take its size from what it shows. */
export class PictoChart extends ItemComponent<PictoChartOptions> {
  #items: LumoPictoChartItem[] = [];
  /** What the last look for a size has found out. */
  #layout: LayoutInfo | null = null;
  /** Stands in place of items, in the container of the last render. */
  #emptyText: Displayable | null = null;
  #container: Container | null = null;

  constructor(context: Context, callback?: ComponentCallback | null, callbackObj?: unknown) {
    super(context, callback, callbackObj);
    const manager = new LumoPictoChartEventManager(this);
    manager.addListeners(this);
    manager.setKeyboardHandler(new LumoPictoChartKeyboardHandler(manager));
    this.EventManager = manager;
    this.Defaults = new LumoPictoChartDefaults(context);
    // The drawing has a size of its own.
    context.removeSizingSvg();
  }

  /** @param width pixels, as is the height; 0 or nothing lets the chart choose */
  override render(options?: Partial<PictoChartOptions> | null, width = 0, height = 0): void {
    this.StopAnimation(true);
    this.getCache().clearCache();
    this.SetOptions(options);
    const { w, h } = this._getPreferredSize(width, height);
    const layout = this.#layout ?? LumoPictoChartRenderer.getInfo(this, w, h);
    this.#layout = null;
    const empty = layout.items ? { w: 0, h: 0 } : LumoPictoChartRenderer.getEmptyTextSize(this);
    this.Width = w || empty.w;
    this.Height = h || empty.h;
    ToolkitUtils.setSvgSize(this.context, this.Width, this.Height);
    const draw = (container: Container) => {
      this.#container = container;
      this.#emptyText = null;
      this.#items = LumoPictoChartRenderer.render(this, container, layout);
      const space = new Rectangle(0, 0, this.Width, this.Height);
      if (!layout.items) LumoPictoChartRenderer.renderEmptyText(this, container, space);
    };
    this.Redraw(`${width}x${height}`, draw, this._onRenderEnd);
  }

  /** The size that the chart needs where one or both sides are open. */
  _getPreferredSize(width: number, height: number): Dimension {
    this.#layout = null;
    if (width && height) return new Dimension(width, height);
    this.#layout = LumoPictoChartRenderer.getInfo(this, width, height);
    const { colCount, colWidth, rowCount, rowHeight } = this.#layout;
    return new Dimension(width || colCount * colWidth, height || rowCount * rowHeight);
  }

  _onRenderEnd(): void {
    this.RemoveOldDrawing();
    if (this.Animation) this.#container?.addChild(this.#emptyText);
    const first = this.#items.find((item) => !item.isNone()) ?? this.#items.at(-1);
    placeKeyboardFocus(this.EventManager, this.#items, first);
    this.highlight(this.Options.highlightedCategories);
    this.ReportRenderEnd();
  }

  getObjects(): readonly LumoPictoChartItem[] {
    return this.#items;
  }

  registerEmptyText(text: Displayable): void {
    this.#emptyText = text;
  }

  override GetAnimatedItems(): readonly LumoPictoChartItem[] {
    return this.#items;
  }

  override GetAnimationDuration(): number {
    return CSSStyle.getTimeMilliseconds(this.Options.animationDuration);
  }

  override GetHoverDelay(): number {
    return CSSStyle.getTimeMilliseconds(this.Options.hoverBehaviorDelay);
  }
}
