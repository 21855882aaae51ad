/*
 * Draws an n-box in one pass: an invisible ground with a clip, the axes, the cells, what the cells
 * hold, and last the open list of a group. The cells, groups and list are kept in the n-box's
 * `drawing`, and the order matters, since later steps ask the cells drawn before them for their
 * room and position. Counts, groups or single nodes fill the cells, one kind at a time. Grid data
 * that isn't valid ends the pass with a message, and a grid without nodes ends it after the cells.
 */
import {
  Agent,
  ClipPath,
  type Container,
  type Context,
  CSSStyle,
  Point,
  Rect,
  Rectangle,
} from 'zqs/zqlumo-toolkit';
import type { NBox } from './n-box';
import { renderAxes } from './n-box-axes';
import { LumoNBoxCategoryNode } from './n-box-category-node';
import { LumoNBoxCell } from './n-box-cell';
import type { NBoxData } from './n-box-data';
import { getDrawerBounds, LumoNBoxDrawer } from './n-box-drawer';
import type { NBoxDrawing } from './n-box-drawing';
import { getCategoryNodeId, type NodeGroup } from './n-box-groups';
import { getCellDims, layoutNodeList, layoutNodes } from './n-box-layout';
import { measureNodes } from './n-box-node-drawing';
import { NodeRows } from './n-box-node-rows';
import type { NBoxOptions } from './n-box-options';
import { layoutGroups } from './n-box-squares';
import { getLineHeight } from './n-box-texts';

/** Pixels above and below the text of a cell's header together. */
const HEADER_PADDING = 10;

/** Writes the counts in place of nodes: in one size for all, at which the largest fits. */
export function renderBodyCountLabels(drawing: NBoxDrawing): void {
  const style = drawing.data.options.styleDefaults.cellDefaults.bodyCountLabelStyle;
  const cells = drawing.getOpenCells();
  // Sizes of 40, 28 and 33 give 28 for all. With no open cells the minimum is Infinity, which
  // reaches nobody, since the loop below has nothing to draw.
  const size = Math.min(...cells.map((cell) => cell.getOptimalCountSize(style)));
  // The style belongs to the options, so each cell gets a copy with the size set.
  for (const cell of cells) cell.drawBodyCount(style.clone().setStyle('font-size', size));
}

/** Draws an n-box into a container. All that it draws goes into the n-box's `drawing`. */
export class LumoNBoxRenderer {
  readonly #context: Context;
  readonly #drawing: NBoxDrawing;
  readonly #data: NBoxData;
  readonly #options: NBoxOptions;
  readonly #isRtl: boolean;
  /** In pixels. */
  readonly #gap: number;

  /** @param space what is left for the grid */
  constructor(
    private readonly nbox: NBox,
    private readonly container: Container,
    private readonly space: Rectangle,
  ) {
    this.#context = nbox.getCtx();
    // Taken once, so the n-box must have the drawing to be filled in place before a renderer is
    // made.
    this.#drawing = nbox.drawing;
    this.#data = this.#drawing.data;
    this.#options = this.#data.options;
    this.#isRtl = Agent.isRightToLeft(this.#context);
    this.#gap = CSSStyle.toNumber(this.#options._gridGap);
  }

  render(): void {
    this.#renderBackground();
    if (!this.#data.grid.hasValidData()) {
      this.#renderEmptyText();
      return;
    }
    renderAxes(this.nbox, this.container, this.space);
    this.#renderCells();
    // Without nodes there is no list to open either, so the drawer is passed over too.
    if (this.#data.nodes.length === 0) return;
    // Counts win over grouping: with both set, no groups are drawn.
    if (this.#options.cellContent === 'counts') renderBodyCountLabels(this.#drawing);
    else if (this.#data.getGrouping()) this.#renderCategoryNodes();
    else this.#renderIndividualNodes();
    this.#renderDrawer();
  }

  /** Takes the pointer where nothing else is, and keeps everything inside. */
  #renderBackground(): void {
    const { x, y, w, h } = this.space;
    const background = new Rect(this.#context, x, y, w, h);
    background.setInvisibleFill();
    this.container.addChild(background);
    const clipPath = new ClipPath();
    clipPath.addRect(x, y, w, h);
    this.container.setClipPath(clipPath);
  }

  #renderEmptyText(): void {
    const { translations, _statusMessageStyle: style } = this.#options;
    const manager = this.nbox.getEventManager();
    // Without an event manager no message is drawn, and only the ground is there.
    if (manager) {
      this.nbox.renderEmptyText(
        this.container,
        translations?.labelInvalidData ?? '',
        this.space,
        manager,
        style,
      );
    }
  }

  // The cells

  #getHeaderSize(): number {
    const { countLabel, styleDefaults } = this.#options;
    // A single label gives all cells the same header height, and a `countLabel` function does so
    // whatever it returns. An empty label counts as none.
    const hasHeader = countLabel || this.#data.grid.cells.some((cell) => cell.label || cell.countLabel);
    return hasHeader
      ? getLineHeight(this.container, styleDefaults.cellDefaults.labelStyle, HEADER_PADDING)
      : 0;
  }

  #renderCells(): void {
    const { grid } = this.#data;
    const headerSize = this.#getHeaderSize();
    grid.cells.forEach((_, i) => {
      const cell = new LumoNBoxCell(this.nbox, i, grid.getPlace(i));
      // Pushed in grid order, so that a cell's place in `drawing.cells` is its cell index, by
      // which groups and nodes look it up.
      this.#drawing.cells.push(cell);
      cell.render(this.container, getCellDims(grid, i, this.space, this.#gap, this.#isRtl), headerSize);
    });
  }

  // Single nodes

  #renderIndividualNodes(): void {
    const { nodes, grid } = this.#data;
    const members = this.#data.getCellMembers();
    const cells = this.#drawing.getOpenCells().filter(({ cellIndex }) => members[cellIndex].length > 0);
    const shown = cells.flatMap(({ cellIndex }) => members[cellIndex].map((i) => nodes[i]));
    // Measured over the nodes of all these cells together, so that they share one content size
    // whichever cell they are in.
    const content = measureNodes(this.container, this.#data, shown);
    // With no cell maximized, one layout serves all cells, from their rooms and node counts.
    // Otherwise each open cell gets a list of its own, laid out by its width.
    if (grid.getMaximizedCellIndex() === null) {
      const spaces = cells.map((cell) => {
        const { w, h } = cell.getChildArea();
        return { w, h, count: members[cell.cellIndex].length };
      });
      const rows = new NodeRows(this.nbox, layoutNodes(spaces, content));
      for (const cell of cells) rows.renderInCell(cell, members[cell.cellIndex]);
      return;
    }
    for (const cell of cells) {
      const { w } = cell.getChildArea();
      const rows = new NodeRows(this.nbox, layoutNodeList(w, content));
      rows.renderInList(cell.addChildList(), members[cell.cellIndex], w);
    }
  }

  // Groups

  /** Groups across cells lie where most of their nodes belong. */
  #renderCategoryNodes(): void {
    const { groups, grid } = this.#data;
    // The key null holds groups across cells: they go straight into the main container, with the
    // centres of their nodes to guide the layout. Others are laid out from 0, 0 in a container
    // inside their cell, and those of minimized cells are left out.
    const areas = [...groups]
      .filter(([cellIndex]) => cellIndex === null || !grid.isCellMinimized(cellIndex))
      .map(([cellIndex, map]) => {
        const members = [...map.values()];
        const sizes = members.map(({ nodeIndices }) => nodeIndices.length);
        if (cellIndex === null) {
          const centres = members.map((group) => this.#findCentre(group));
          return { container: this.container, members, sizes, centres, bounds: this.space };
        }
        const cell = this.#drawing.cells[cellIndex];
        const { w, h } = cell.getChildArea();
        const container = cell.addChildContainer();
        return { container, members, sizes, bounds: new Rectangle(0, 0, w, h) };
      });
    layoutGroups(areas).forEach((squares, i) => {
      const { container, members, bounds } = areas[i];
      squares.forEach(({ x, y, side }, j) => {
        const node = new LumoNBoxCategoryNode(this.nbox, members[j], side);
        // In a cell, x is turned round for right-to-left: 30 in a width of 200 becomes 170. Groups
        // across cells keep theirs, since their centres come from cells that are already placed
        // from right to left.
        const isMirrored = this.#isRtl && container !== this.container;
        node.setTranslate(isMirrored ? bounds.w - x : x, y);
        container.addChild(node);
        this.#drawing.categoryNodes.set(getCategoryNodeId(members[j]), node);
      });
    });
  }

  /** The mean of the middles of the cells that a group's nodes are in. */
  #findCentre({ nodeIndices }: NodeGroup): Point {
    // Each node counts once, so fuller cells pull harder: two nodes in a cell with its middle at
    // 50 and one at 200 give (50 + 50 + 200) / 3 = 100. The group needs at least one node for the
    // division.
    let [x, y] = [0, 0];
    for (const index of nodeIndices) {
      const cell = this.#drawing.cells[this.#data.cellIndexes[index]];
      const { w, h } = cell.getBox();
      x += cell.getTranslateX() + w / 2;
      y += cell.getTranslateY() + h / 2;
    }
    return new Point(x / nodeIndices.length, y / nodeIndices.length);
  }

  #renderDrawer(): void {
    const group = this.#data.getDrawerGroup();
    if (!group) return;
    const drawer = new LumoNBoxDrawer(this.nbox, group, this.#getDrawerBounds(group));
    // Set before the rows are drawn, because a `LumoNBoxNode` reads `drawing.drawer` when it is
    // made and later hands the keyboard focus to it.
    this.#drawing.drawer = drawer;
    this.container.addChild(drawer);
    const width = drawer.getListWidth();
    const content = measureNodes(this.container, this.#data, this.#data.getMembers(group));
    const rows = new NodeRows(this.nbox, layoutNodeList(width, content));
    rows.renderInList(drawer.getChildContainer(), group.nodeIndices, width);
  }

  #getDrawerBounds({ cell }: NodeGroup): Rectangle {
    // Compared with undefined, so that cell 0 counts as a cell. A group across cells has none, and
    // its list is placed in the whole space.
    const isInCell = cell !== undefined && this.#data.grid.isCellMaximized(cell);
    if (!isInCell) return getDrawerBounds(this.space, this.#gap);
    // The same arguments as in #renderCells, so that the list is fitted to the maximized cell as
    // drawn.
    const dims = getCellDims(this.#data.grid, cell, this.space, this.#gap, this.#isRtl);
    return getDrawerBounds(dims, this.#gap, this.#getHeaderSize());
  }
}
