import { toTime } from 'zqs/zqlumo-timecomponent';
import { ClipPath, Container, Path, PathUtils } from 'zqs/zqlumo-toolkit';
import { _prepareDependencyMarkers } from './dependencies/markers';
import type { Gantt } from './gantt';
import type { Span } from './layout/layout-records';
import { LumoGanttReferenceObjects } from './reference-objects';

const { moveTo, verticalLineTo } = PathUtils;

/**
 * What lies over each other in the canvas, from the ground up. All of it moves with time; what belongs to rows also
 * moves with them.
 */
export class GanttLayers {
  readonly databodyBackground: Container;
  readonly verticalGridlines: Path;
  readonly referenceAreas: Container;
  readonly rowReferenceObjects: Container;
  readonly databody: Container;
  readonly referenceLines: Container;
  readonly dndArtifacts: Container;
  readonly marqueeArtifacts: Container;
  readonly timeCursorContainer: Container;
  #dependencies: Container | null = null;
  /** Around those layers that are scrolled with the rows, of which they show what lies beside the axes. */
  readonly #windows: Container[] = [];
  #timeCursor: LumoGanttReferenceObjects | null = null;
  #translateY = 0;
  /** The times between which there are gridlines. */
  #grid: Span | null = null;

  constructor(private readonly gantt: Gantt) {
    const canvas = gantt.getTimeZoomCanvas() as Container;
    const add = () => {
      const layer = new Container(gantt.getCtx());
      canvas.addChild(layer);
      return layer;
    };
    this.databodyBackground = this.#addScrolled();
    this.verticalGridlines = new Path(gantt.getCtx());
    this.verticalGridlines.setClassName(gantt.GetStyleClass('verticalGridline'));
    this.verticalGridlines.setPixelHinting(true);
    this.verticalGridlines.setMouseEnabled(false);
    canvas.addChild(this.verticalGridlines);
    this.referenceAreas = add();
    this.rowReferenceObjects = this.#addScrolled();
    this.databody = this.#addScrolled();
    this.databody.setClassName(gantt.GetStyleClass('databodyContent'));
    this.referenceLines = add();
    this.timeCursorContainer = add();
    this.dndArtifacts = this.#addScrolled();
    this.dndArtifacts.setMouseEnabled(false);
    this.marqueeArtifacts = this.#addScrolled();
    // What only marks times leaves the pointer to the rows and tasks below it.
    for (const layer of [this.referenceAreas, this.rowReferenceObjects, this.referenceLines]) {
      layer.setMouseEnabled(false);
    }
    this.timeCursorContainer.setMouseEnabled(false);
  }

  /** Made with the first line, between the tasks and what marks times. */
  getDependencies(): Container {
    this.#dependencies ??= this.#addScrolled(this.databody);
    _prepareDependencyMarkers(this.gantt);
    return this.#dependencies;
  }

  getTranslateY(): number {
    return this.#translateY;
  }

  /** Scrolls all that belongs to rows. */
  setTranslateY(y: number): void {
    this.#translateY = y;
    for (const window of this.#windows) window.getChildAt(0)?.setTranslateY(y);
  }

  /** Follows a new size of the content or of the room for it. */
  fit(): void {
    for (const window of this.#windows) this.#clip(window);
    this.#grid = null;
    this.drawGridlines();
    this.#drawReferenceObjects();
    this.showTimeCursor(null);
  }

  /** Draws the lines between units of time that are in view, or near it. */
  drawGridlines(): void {
    const { gantt } = this;
    const [start, end] = [gantt.getViewportStartTime(), gantt.getViewportEndTime()];
    if (this.#grid && this.#grid.start <= start && this.#grid.end >= end) return;
    const margin = end - start;
    this.#grid = { start: Math.max(start - margin, gantt._start), end: Math.min(end + margin, gantt._end) };
    const isShown = gantt.getOptions().gridlines.vertical !== 'hidden';
    const units = isShown
      ? (gantt.getMinorAxis()?.listIntervals(this.#grid.start, this.#grid.end) ?? [])
      : [];
    const [top, bottom] = [gantt.getDatabodyStart(), gantt.getDatabodyStart() + gantt.getDatabodyHeight()];
    const lines = units
      .filter((unit) => unit.start > gantt._start)
      .map((unit) => moveTo(gantt.mirror(gantt.getDatePos(unit.start)), top) + verticalLineTo(bottom));
    this.verticalGridlines.setCmds(lines.join('') || null);
  }

  /** Marks the times of the options over all rows. */
  #drawReferenceObjects(): void {
    const { gantt } = this;
    const isTime = (value: unknown) => toTime(gantt.getCtx(), value) !== null;
    const records = gantt.getOptions().referenceObjects ?? [];
    const lines = records.filter(({ type, value }) => (type ?? 'line') === 'line' && isTime(value));
    const areas = records.filter(({ type, start, end }) => type === 'area' && isTime(start) && isTime(end));
    for (const [layer, kind, found] of [
      [this.referenceLines, 'line', lines],
      [this.referenceAreas, 'area', areas],
    ] as const) {
      emptyOut(layer);
      if (found.length > 0) this.#addMarks(layer, new LumoGanttReferenceObjects(gantt, kind, found));
    }
  }

  /** The line that follows the pointer. */
  getTimeCursor(): LumoGanttReferenceObjects {
    if (!this.#timeCursor) {
      this.#timeCursor = new LumoGanttReferenceObjects(this.gantt, 'timeCursor', [{ type: 'line' }]);
      this.#timeCursor.setMouseEnabled(false);
      this.timeCursorContainer.addChild(this.#timeCursor);
    }
    return this.#timeCursor;
  }

  /** @param time nothing hides it */
  showTimeCursor(time: number | null): void {
    const cursor = this.getTimeCursor();
    cursor.setVisible(time !== null);
    if (time === null) return;
    const { gantt } = this;
    cursor.updateRefObjs([{ type: 'line', value: new Date(time).toISOString() }]);
    cursor.setExtent(gantt.getDatabodyStart(), gantt.getDatabodyStart() + gantt.getDatabodyHeight());
  }

  destroy(): void {
    const others = [this.referenceAreas, this.referenceLines, this.timeCursorContainer];
    for (const layer of [this.verticalGridlines, ...this.#windows, ...others]) {
      layer.removeFromParent();
      layer.destroy();
    }
  }

  /** @param below the layer over which it lies. Default: all there are. */
  #addScrolled(below?: Container): Container {
    const { gantt } = this;
    const canvas = gantt.getTimeZoomCanvas() as Container;
    const window = new Container(gantt.getCtx());
    const ground = below?.getParent();
    canvas.addChildAt(window, ground ? canvas.getChildIndex(ground) + 1 : canvas.getNumChildren());
    const layer = new Container(gantt.getCtx());
    window.addChild(layer);
    layer.setTranslateY(this.#translateY);
    this.#windows.push(window);
    this.#clip(window);
    return layer;
  }

  #addMarks(layer: Container, marks: LumoGanttReferenceObjects): void {
    const top = this.gantt.getDatabodyStart();
    marks.setExtent(top, top + this.gantt.getDatabodyHeight());
    layer.addChild(marks);
  }

  #clip(window: Container): void {
    const { gantt } = this;
    const clip = new ClipPath();
    clip.addRect(0, gantt.getDatabodyStart(), gantt.getContentLength(), gantt.getDatabodyHeight());
    window.setClipPath(clip);
  }
}

function emptyOut(layer: Container): void {
  while (layer.getNumChildren() > 0) {
    const child = layer.getChildAt(0);
    child?.removeFromParent();
    child?.destroy();
  }
}
