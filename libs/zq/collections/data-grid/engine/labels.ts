/*
 * Names the header levels of a grid by placing small elements in its corners. Each answer from the
 * source goes through show, which keeps the labels whose value is unchanged, makes the others and
 * removes what is left over. Painting wipes inline styles, so positions are set afterwards from
 * the level sizes in the grid. Features hear of a label through dress once it is painted, and
 * through leave before it changes or goes.
 */
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import type { HeaderSet } from 'zqs/zqgriddatasource';
import type { HeaderAxis } from '../element/grid-options';
import { AXIS_CLASSES, CLASSES } from '../style-classes';
import type { LumoDataGrid } from './data-grid-engine';
import type { Corner } from './frame';
import { type GridLabel, getDirection, getValue, HEADER_AXES, setItem } from './grid-items';
import { applyLook } from './painter';

/**
 * Labels of rows and of columns share one corner, which is why place may have to split a line
 * between them.
 */
const CORNERS: Record<HeaderAxis, Corner> = {
  row: 'topStart',
  column: 'topStart',
  rowEnd: 'topEnd',
  columnEnd: 'bottomStart',
};

/** What names the levels of the headers, in the corners between them. */
export class GridLabels {
  #labels: GridLabel[] = [];
  #isStale = false;

  constructor(private readonly grid: LumoDataGrid) {}

  get(axis: HeaderAxis, level: number): GridLabel | undefined {
    return this.#labels.find((label) => label.axis === axis && label.level === level);
  }

  show(headers: Record<HeaderAxis, HeaderSet | null>): void {
    const wanted = HEADER_AXES.flatMap((axis) =>
      this.grid.levels[axis].flatMap((_, level) => {
        const label = headers[axis]?.getLabel?.(level);
        // A label without a value gets no element, but 0 or an empty text does.
        return label && getValue(label.data) != null ? [{ axis, level, label }] : [];
      }),
    );
    const old = this.#labels;
    // While this runs, the field still holds the former list, so get finds labels of the last
    // answer.
    this.#labels = wanted.map(({ axis, level, label }) => {
      const known = this.get(axis, level);
      // The same object and element go on, so whatever features have put on them stays. A changed
      // value gets a new element, and the old one goes below.
      if (known && Object.is(getValue(known.data), getValue(label.data)))
        return Object.assign(known, { data: label.data, metadata: { metadata: label.metadata } });
      return this.#make(axis, level, label);
    });
    for (const label of old) if (!this.#labels.includes(label)) this.#remove(label);
    if (this.#isStale) this.repaint();
    else {
      this.place();
      this.grid.tame(this.#labels);
    }
  }

  /** Has the next answer show all of them anew. */
  forgetLooks(): void {
    // Without labels there is nothing to show anew, as new ones are painted when made.
    this.#isStale = this.#labels.length > 0;
  }

  /** Shows them anew, as after a change of what they look like. */
  repaint(): void {
    this.#isStale = false;
    for (const label of this.#labels) {
      this.grid.leave(label);
      if (label.isRendered) this.grid.content.empty(label.element);
      label.context = undefined;
      this.#paint(label);
    }
    this.place();
    this.grid.tame(this.#labels);
  }

  /** Names of rows' levels stand above them, those of columns' levels beside them. */
  place(): void {
    const { levels } = this.grid;
    const getStart = (axis: HeaderAxis, level: number) => {
      // Sizes run from the outermost level, which lies at the far edge on the end sides. With
      // sizes 40 and 60, level 1 starts at 40 for rows, but level 0 starts at 60 for rowEnd.
      const before = axis.endsWith('End') ? levels[axis].slice(level + 1) : levels[axis].slice(0, level);
      return before.reduce((total, size) => total + size, 0);
    };
    for (const { axis, level, element } of this.#labels) {
      const { style } = element;
      const innermost = levels[axis === 'columnEnd' ? 'columnEnd' : 'column'];
      const isLast = level === innermost.length - 1;
      // Where both are in one line, they share it.
      const isShared =
        axis === 'column' ? isLast && this.#has('row') : this.#has('column', innermost.length - 1);
      if (getDirection(axis) === 'row') {
        style.insetInlineStart = `${getStart(axis, level)}px`;
        style.width = `${levels[axis][level]}px`;
        style.bottom = '0';
        // With an innermost column level of 30 pixels and labels of both kinds, the column's label
        // takes the upper 15 and the row's the lower 15.
        style.height = `${(innermost.at(-1) ?? 0) / (isShared && axis === 'row' ? 2 : 1)}px`;
      } else {
        style.top = `${getStart(axis, level)}px`;
        style.height = `${innermost[level] / (isShared && axis === 'column' ? 2 : 1)}px`;
        style.insetInline = '0';
      }
    }
  }

  clear(): void {
    for (const label of this.#labels) this.#remove(label);
    this.#labels = [];
  }

  #has(axis: HeaderAxis, level?: number): boolean {
    return this.#labels.some(
      (label) => label.axis === axis && (level === undefined || label.level === level),
    );
  }

  #make(axis: HeaderAxis, level: number, { data, metadata }: { data: unknown; metadata: object }): GridLabel {
    const element = document.createElement('div');
    const label: GridLabel = {
      ...{ type: 'label', element, axis, level, data, isRendered: false },
      metadata: { metadata },
    };
    element.id = ElementUtils.getUniqueId();
    setItem(label);
    this.#paint(label);
    this.grid.frame.corners[CORNERS[axis]].append(element);
    return label;
  }

  #paint(label: GridLabel): void {
    const { content } = this.grid;
    const { element, axis } = label;
    element.className = `${CLASSES.headerlabel} ${AXIS_CLASSES[axis]}-label`;
    element.removeAttribute('style');
    applyLook(element, content.getLook(label));
    content.fill(label, element);
    this.grid.dress(label);
  }

  #remove(label: GridLabel): void {
    this.grid.leave(label);
    // What the application has filled goes through the content, which also filled it.
    if (label.isRendered) this.grid.content.remove(label.element);
    else label.element.remove();
  }
}
