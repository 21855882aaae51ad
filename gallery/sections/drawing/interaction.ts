/*
 * Connects a drawn map of machines with the page around it: events of the map appear as text, and
 * machines dragged out of it can be dropped on an ordinary element. The same private method draws
 * the map with data and without. A separate drawing lists the same machines in a scrollable
 * window.
 */
import ko from 'knockout';
import { type Context, type FiredEvent, OutputText, SimpleScrollableContainer } from 'zqs/zqlumo-toolkit';
import '../../drawing';
import type { Draw } from '../../drawing';
import '../../icons.css';
import { MachineMap } from '../../machine-map';
import type { Machine } from '../../machine-marker';

/**
 * Spreads 14 machines by remainders, so the data look scattered but are the same on each load.
 * Index 3 gives M4 in Press with x 0.27, y 0.31 and load 87. The remainders keep x within 0.06 to
 * 0.95, y within 0.12 to 0.81 and load within 0 to 100.
 */
const MACHINES: Machine[] = Array.from({ length: 14 }, (_, i) => ({
  id: `M${i + 1}`,
  hall: ['Press', 'Paint', 'Assembly'][i % 3],
  x: 0.06 + ((i * 37) % 90) / 100,
  y: 0.12 + ((i * 53) % 70) / 100,
  load: (i * 29) % 101,
}));

const TRANSLATIONS = {
  componentName: 'Map of machines',
  labelAndValue: '{0}: {1}',
  labelDataVisualization: 'Data visualization',
};

/**
 * Leaves 10 pixels free on each side. The rows are 28 pixels apart, so the last starts at 368, and
 * the content is prepared only after all rows are in the pane.
 */
const drawList: Draw = (context, width, height) => {
  const window = new SimpleScrollableContainer(context, width - 20, height - 20, 'asNeeded');
  window.setTranslate(10, 10);
  MACHINES.forEach(({ id, load }, i) => {
    window.getScrollingPane().addChild(new OutputText(context, `${id}: ${load} %`, 0, 4 + i * 28));
  });
  context.getStage().addChild(window);
  window.prepareContent();
};

export const view = `
<div class="gallery-drawings">
  <figure>
    <figcaption>Hover, click, drag out, zoom by wheel or two fingers, walk by Tab and arrow keys</figcaption>
    <div class="gallery-drawing" tabindex="0" data-bind="drawing: drawMap"></div>
    <p>Last event: <zq-bind-text value="[[lastEvent]]"></zq-bind-text></p>
  </figure>
  <figure>
    <figcaption>Drop machines here</figcaption>
    <div class="gallery-drawing" on-dragenter="[[accept]]" on-dragover="[[accept]]" on-drop="[[drop]]">
      <zq-bind-text value="[[dropped]]"></zq-bind-text>
    </div>
  </figure>
  <figure>
    <figcaption>Without data</figcaption>
    <div class="gallery-drawing" tabindex="0" data-bind="drawing: drawNoData"></div>
  </figure>
  <figure>
    <figcaption>A window that scrolls by the wheel or a finger</figcaption>
    <div class="gallery-drawing" data-bind="drawing: drawList"></div>
  </figure>
</div>`;

export default class Interaction {
  readonly lastEvent = ko.observable('');
  readonly dropped = ko.observable('');
  readonly drawList = drawList;

  readonly drawMap: Draw = (context, width, height) => this.#draw(context, MACHINES, width, height);
  readonly drawNoData: Draw = (context, width, height) => this.#draw(context, [], width, height);

  /**
   * Browsers refuse a drop unless dragenter or dragover is cancelled, so without this the drop
   * handler would not run.
   */
  readonly accept = (event: DragEvent) => event.preventDefault();
  /**
   * The type asked for must equal the one offered in the map's drag options; otherwise getData
   * gives an empty text.
   */
  readonly drop = (event: DragEvent) => {
    event.preventDefault();
    this.dropped(event.dataTransfer?.getData('text/machines') ?? '');
  };

  /**
   * Passes the instance along with the method, because the method loses its own "this" when handed
   * over as a plain function.
   */
  #draw(context: Context, machines: Machine[], width: number, height: number): void {
    const map = new MachineMap(context, this.#tell, this);
    context.getStage().addChild(map);
    const dnd = { drag: { machines: { dataTypes: 'text/machines' } } };
    map.render({ machines, dnd, translations: TRANSLATIONS }, width, height);
  }

  /**
   * The array acts as a filter on property names at each level, so the text holds just these two.
   * Skipping "ready" keeps it from replacing the last user event.
   */
  #tell({ type, ...details }: FiredEvent): void {
    if (type !== 'ready') this.lastEvent(`${type} ${JSON.stringify(details, ['selection', 'categories'])}`);
  }
}
