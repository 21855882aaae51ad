/*
 * Shows diagrams of a plant: halls that open down to their machines, a layout of the page's own,
 * live gauges inside nodes, nodes and links edited by dragging, and a slow source. Generated trees
 * of halls, lines and machines feed three of them, and a short list of steps feeds two. Changes
 * run through observables: a timer replaces the live tree, and the drop handlers replace positions
 * or add links, after which the providers and the layout bound to them follow.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqdiagram';
import type { LumoDiagramLayoutContext } from 'zqs/zqdiagram-toolkit';
import { DiagramUtils } from 'zqs/zqdiagram-utils';
import 'zqs/zqgauge';
import 'zqs/zqinputtext';
import { AllKeySetImpl, KeySetImpl } from 'zqs/zqkeyset';
import '../../drawing.css';
import { slowDown } from '../../slow-data';

interface Machine {
  /**
   * Serves as the key in the providers, so it has to be unique in the whole tree and not just
   * among siblings.
   */
  id: string;
  name: string;
  load: number;
  children?: Machine[];
}

const COLORS = ['#0a6aa1', '#b84f0b', '#00745a'];

/**
 * Builds three levels whose ids spell the path from the top, which is how links and expanded keys
 * refer to them. The third machine on the second line of the first hall is H0L1M2, is named M123
 * and has the load (0 + 17 + 46) % 100 = 63. The loads come from the indexes, so each call gives
 * the same tree.
 */
function makeHalls(halls: number, lines: number, machines: number): Machine[] {
  return Array.from({ length: halls }, (_, h) => ({
    id: `H${h}`,
    name: `Hall ${h + 1}`,
    load: 50,
    children: Array.from({ length: lines }, (_, l) => ({
      id: `H${h}L${l}`,
      name: `Line ${l + 1}`,
      load: 60,
      children: Array.from({ length: machines }, (_, m) => ({
        id: `H${h}L${l}M${m}`,
        name: `M${h + 1}${l + 1}${m + 1}`,
        load: (h * 31 + l * 17 + m * 23) % 100,
      })),
    })),
  }));
}

/**
 * Two separate data types let the drop targets tell the drags apart: the background takes
 * machines, the nodes take ports.
 */
const [MACHINE, PORT] = ['text/gallery-machine', 'text/gallery-port'];

interface Point {
  x: number;
  y: number;
}

interface DropTarget extends Point {
  dataContext: { id: string };
}

/** A box with a port on its right side. */
function drawMachine({ id }: { id: unknown }) {
  // SVG elements have to be made in the SVG namespace; with plain createElement the group would
  // not be drawn. The class of the circle matters as well, since dragging looks for ports by it.
  const parts = document.createElementNS('http://www.w3.org/2000/svg', 'g');
  parts.innerHTML = `<rect width="120" height="44" rx="8" fill="var(--zq-color-surface)" stroke="var(--zq-color-border-strong)"/>
    <text x="60" y="27" text-anchor="middle" font-size="13"></text>
    <circle class="gallery-port" cx="120" cy="22" r="8" fill="var(--zq-color-accent)"/>`;
  // Added as text after the markup has been parsed, so characters such as < or & in an id show as
  // they are.
  parts.querySelector('text')?.append(String(id));
  return { insert: parts };
}

/**
 * The names are used as keys of the nodes and as ends of the links, so no name may occur twice.
 */
const STEPS = ['Press', 'Paint shop', 'Assembly', 'Welding', 'Inspection', 'Packing'];

/**
 * Returns a copy of a machine and of all below it, with the same ids, so that nodes can be matched
 * by key across updates. The load rises by 7 and wraps at 100: 95 becomes 2. Children are added
 * just where there were some, so a leaf doesn't gain an empty property.
 */
function renew({ load, children, ...machine }: Machine): Machine {
  return { ...machine, load: (load + 7) % 100, ...(children && { children: children.map(renew) }) };
}

/** What a card takes: room for its own content, or a frame around the nodes inside. */
function getFrame({ state, content }: { state: { expanded: boolean }; content: SVGGraphicsElement | null }) {
  // A closed node, or one whose content isn't there yet, gets a fixed size, as there is nothing to
  // measure.
  if (!state.expanded || !content) return { x: 0, y: 0, w: 190, h: 140 };
  const { x, y, width, height } = content.getBBox();
  // Leaves 16 at the left, right and bottom and 44 at the top, where the card's name stands; the
  // height therefore grows by 44 + 16 = 60. Content at (10, 20) of 300 by 200 gets a frame at (-6,
  // -24) of 332 by 260.
  return { x: x - 16, y: y - 44, w: width + 32, h: height + 60 };
}

function getBorder({
  hovered,
  selected,
  focused,
}: Record<'hovered' | 'selected' | 'focused', boolean>): string {
  // The order sets the precedence: focus hides selection, and selection hides hovering.
  if (focused) return 'var(--zq-color-focus)';
  if (selected) return '#0a506b';
  return hovered ? '#5c6872' : '#c3ccd4';
}

/** From left to right, or the other way round for people who read so. */
function layOutInRow(context: LumoDiagramLayoutContext): void {
  const isRtl = context.getLocaleR2L();
  for (let i = 0; i < context.getNodeCount(); i++) {
    // Fills columns of two from top to bottom. The node at index 3 is in column 1, second row, at
    // (180, 110), or at (-180, 110) from right to left.
    const column = Math.floor(i / 2);
    context.getNodeByIndex(i)?.setPosition({ x: (isRtl ? -column : column) * 180, y: (i % 2) * 110 });
  }
}

export const view = `
<div class="gallery-drawings">
  <figure>
    <figcaption>Halls open and close; links into closed ones are drawn as one</figcaption>
    <zq-diagram node-data="[[halls]]" link-data="[[belts]]" expanded="{{expanded}}" selection-mode="multiple"
      selection="{{selection}}" hover-behavior="dim" node-highlight-mode="nodeAndLinks"
      animation-on-data-change="auto" promoted-link-behavior="full" overview.rendered="on">
      <template slot="nodeTemplate" data-zq-as="row">
        <zq-diagram-node label="[[row.data.name]]" short-desc="[[row.data.name]]"
          icon.color="[[getColor(row.data)]]"></zq-diagram-node>
      </template>
      <template slot="linkTemplate" data-zq-as="row">
        <zq-diagram-link start-node="[[row.data.from]]" end-node="[[row.data.to]]"
          end-connector-type="arrow"></zq-diagram-link>
      </template>
    </zq-diagram>
    <p>Selected: <zq-bind-text value="[[selection().join(', ')]]"></zq-bind-text></p>
  </figure>
  <figure>
    <figcaption>A layout of the page's own</figcaption>
    <zq-diagram node-data="[[steps]]" link-data="[[ways]]" layout="[[layOutInRow]]" selection-mode="single"
      style="height: 16rem">
      <template slot="nodeTemplate" data-zq-as="row">
        <zq-diagram-node label="[[row.data]]"
          background-svg-style='{"width": 120, "height": 44, "fill": "var(--zq-color-surface)", "stroke": "var(--zq-color-border-strong)", "rx": 8}'></zq-diagram-node>
      </template>
      <template slot="linkTemplate" data-zq-as="row">
        <zq-diagram-link start-node="[[row.data.from]]" end-node="[[row.data.to]]" label="[[row.data.label]]"
          end-connector-type="arrowOpen"></zq-diagram-link>
      </template>
    </zq-diagram>
  </figure>
  <figure class="gallery-wide">
    <figcaption>Gauges and notes in each node: type, hover and move on while the data change</figcaption>
    <zq-diagram node-data="[[stations]]" expanded="[[allOpen]]" selection-mode="multiple" overview.rendered="on"
      style="height: 40rem">
      <template slot="nodeTemplate" data-zq-as="row">
        <zq-diagram-node short-desc="[[row.data.name]]"></zq-diagram-node>
      </template>
      <template slot="nodeContentTemplate" data-zq-as="node">
        <svg overflow="visible" :width="[[getFrame(node).w]]" :height="[[getFrame(node).h]]">
          <foreignObject :x="[[getFrame(node).x]]" :y="[[getFrame(node).y]]" :width="[[getFrame(node).w]]"
            :height="[[getFrame(node).h]]">
            <div class="gallery-card" :style="[[{ borderColor: getBorder(node.state) }]]">
              <strong :style="[[{ marginInlineStart: node.state.expanded ? '1.5rem' : '0' }]]"><zq-bind-text value="[[node.itemData.name]]"></zq-bind-text></strong>
              <zq-bind-if test="[[!node.state.expanded]]">
                <zq-status-meter-gauge value="[[node.itemData.load]]" readonly="[[true]]"></zq-status-meter-gauge>
                <zq-input-text placeholder="Note" label-hint="[[node.itemData.name]]"></zq-input-text>
              </zq-bind-if>
            </div>
          </foreignObject>
          <zq-diagram-child-content></zq-diagram-child-content>
        </svg>
      </template>
    </zq-diagram>
    <p><label><input type="checkbox" data-bind="checked: isLive" /> New data each second</label></p>
  </figure>
  <figure>
    <figcaption>Drag machines to elsewhere, and draw links from port to port</figcaption>
    <zq-diagram node-data="[[planned]]" link-data="[[drawn]]" layout="[[plan]]" dnd="[[dnd]]"
      node-content.renderer="[[drawMachine]]" style="height: 20rem">
      <template slot="linkTemplate" data-zq-as="row">
        <zq-diagram-link start-node="[[row.data.from]]" end-node="[[row.data.to]]"
          end-connector-type="arrow"></zq-diagram-link>
      </template>
    </zq-diagram>
  </figure>
  <figure>
    <figcaption>The server is slow, and every third answer gets lost</figcaption>
    <zq-diagram node-data="[[slowHalls]]" selection-mode="single" style="height: 20rem">
      <template slot="nodeTemplate" data-zq-as="row">
        <zq-diagram-node label="[[row.data.name]]"></zq-diagram-node>
      </template>
    </zq-diagram>
  </figure>
  <figure>
    <figcaption>Nothing there</figcaption>
    <zq-diagram style="height: 6rem"></zq-diagram>
  </figure>
</div>`;

export default class DiagramSection {
  readonly halls = new ArrayTreeDataProvider(makeHalls(3, 2, 4), { keyAttributes: 'id' });
  /**
   * Opens two halls, and of their lines just H0L0, so at first the machines of that line alone are
   * in view. The diagram writes back what the user opens and closes.
   */
  readonly expanded = ko.observable(new KeySetImpl(['H0', 'H0L0', 'H1']));
  readonly selection = ko.observable<string[]>([]);
  /**
   * The ends lie at different depths on purpose of the promoted links: link 4 ends at a machine in
   * H1L0, which is closed at first, and link 5 leads on into the closed hall H2. Link 3 ends at a
   * line instead of a machine.
   */
  readonly belts = new ArrayDataProvider(
    [
      { id: 1, from: 'H0L0M0', to: 'H0L0M1' },
      { id: 2, from: 'H0L0M1', to: 'H0L0M2' },
      { id: 3, from: 'H0L0M2', to: 'H0L1' },
      { id: 4, from: 'H0L0M3', to: 'H1L0M1' },
      { id: 5, from: 'H1L0M1', to: 'H2L0M0' },
      { id: 6, from: 'H1L0M2', to: 'H2L1M0' },
    ],
    { keyAttributes: 'id' },
  );
  readonly steps = new ArrayDataProvider(STEPS, { keyAttributes: '@value' });
  /**
   * Joins each step to the one before it: slice(1) shifts the list, so at i = 1 the step is
   * 'Assembly' and STEPS[i] is 'Paint shop'. That link alone has a label with text. Six steps give
   * five links.
   */
  readonly ways = new ArrayDataProvider(
    STEPS.slice(1).map((step, i) => ({ id: i, from: STEPS[i], to: step, label: i === 1 ? '40/h' : '' })),
    { keyAttributes: 'id' },
  );
  readonly layOutInRow = layOutInRow;

  /**
   * Holds the positions of the four nodes in the drag example, under the same ids as their keys.
   * They start in two columns 200 apart and rows 120 apart, so i = 3 lies at (200, 120).
   */
  readonly #places = ko.observable(
    STEPS.slice(0, 4).map((id, i) => ({ id, x: (i % 2) * 200, y: Math.floor(i / 2) * 120 })),
  );
  readonly planned = new ArrayDataProvider(STEPS.slice(0, 4), { keyAttributes: '@value' });
  readonly #drawnLinks = ko.observableArray([{ id: 0, from: STEPS[0], to: STEPS[1] }]);
  /**
   * Wraps the observable array, so a link pushed there shows up without a new provider. The array
   * has to be declared first, because it is read right here.
   */
  readonly drawn = new ArrayDataProvider(this.#drawnLinks, { keyAttributes: 'id' });
  /**
   * Computed again when the positions are replaced, which hands the diagram a new layout and so
   * moves the nodes.
   */
  readonly plan = ko.pureComputed(() => DiagramUtils.layoutFromData({ nodes: this.#places() }));
  readonly drawMachine = drawMachine;
  /**
   * Says what can be dragged and where it may land. The handlers are arrow functions, which keep
   * access to the private methods when the diagram calls them.
   */
  readonly dnd = {
    drag: { nodes: { dataTypes: MACHINE }, ports: { dataTypes: PORT, selector: '.gallery-port' } },
    drop: {
      background: { dataTypes: MACHINE, drop: (event: DragEvent, place: Point) => this.#move(event, place) },
      nodes: { dataTypes: PORT, drop: (event: DragEvent, target: DropTarget) => this.#join(event, target) },
    },
  };

  #answers = 0;
  /**
   * Counts before it compares, so the callback is false for the first two calls and true for the
   * third, and so on in threes.
   */
  readonly slowHalls = slowDown(
    new ArrayTreeDataProvider(makeHalls(3, 2, 4), { keyAttributes: 'id' }),
    () => ++this.#answers % 3 === 0,
  );

  readonly machines = ko.observableArray(makeHalls(3, 2, 5));
  readonly stations = new ArrayTreeDataProvider(this.machines, { keyAttributes: 'id' });
  /**
   * Counts every key as contained, so halls and lines are open without being listed.
   */
  readonly allOpen = new AllKeySetImpl();
  readonly isLive = ko.observable(true);
  /**
   * Expressions in the template can reach members of the view model but not functions of the
   * module, hence these fields.
   */
  readonly getFrame = getFrame;
  readonly getBorder = getBorder;

  constructor() {
    setInterval(() => {
      // The timer keeps running when the box is unchecked and merely skips its work. Mapping
      // yields a new array, and writing it to the observable is what tells the provider of the
      // change.
      if (this.isLive()) this.machines(this.machines().map(renew));
    }, 1000);
  }

  /**
   * Moves the dropped machines, which may be several at once. Each comes with its own offset from
   * the pointer, so a group keeps its shape: a drop at (300, 200) with the offset (-60, -22) puts
   * the node at (240, 178).
   */
  #move(event: DragEvent, { x, y }: Point): void {
    const nodes: { id: string; nodeOffset: Point }[] = JSON.parse(
      event.dataTransfer?.getData(MACHINE) ?? '[]',
    );
    const moved = new Map(nodes.map(({ id, nodeOffset }) => [id, nodeOffset]));
    this.#places(
      this.#places().map((place) => {
        // Nodes that were not dragged aren't in the map and keep their old entry.
        const offset = moved.get(place.id);
        return offset ? { ...place, x: x + offset.x, y: y + offset.y } : place;
      }),
    );
    event.preventDefault();
  }

  /**
   * Adds a link from the node that owns the dragged port to the node it was dropped on. The new id
   * is the current length, which stays unique because links are added here and not removed.
   */
  #join(event: DragEvent, { dataContext }: DropTarget): void {
    const port = JSON.parse(event.dataTransfer?.getData(PORT) ?? '{}');
    this.#drawnLinks.push({ id: this.#drawnLinks().length, from: port.dataContext.id, to: dataContext.id });
    event.preventDefault();
  }

  /**
   * Divides the load into thirds: 0 to 33 takes the first colour, 34 to 67 the second, 68 to 99
   * the third, so 63 gives the second. The remainder keeps the index within the list for loads of
   * 102 and more.
   */
  readonly getColor = ({ load }: Machine) => COLORS[Math.floor(load / 34) % COLORS.length];
}
