import { Context, type FiredEvent } from 'zqs/zqlumo-toolkit';
import type { DiagramOptions } from '../diagram-options';
import { Diagram } from '../zqdiagram-toolkit';

/** A diagram of 400 by 300 pixels that gets its records as from data providers. */
export function makeDiagram({ isProvided = true } = {}) {
  const container = document.createElement('div');
  container.style.cssText = 'position: absolute; left: 20px; top: 10px; width: 400px; height: 300px';
  document.body.append(container);
  const context = Object.assign(new Context(container), { isCustomElement: () => isProvided });
  const events: FiredEvent[] = [];
  const diagram = new Diagram(context, (event) => events.push(event));
  context.getStage().addChild(diagram);
  const render = (options: Partial<DiagramOptions> | null, width = 400, height = 300) =>
    diagram.render(options, width, height);
  /** The types of the events since the last call. */
  const takeEvents = () => events.splice(0).map(({ type }) => type);
  return { diagram, context, events, render, takeEvents };
}

/** Where a node stands in the layout, with its size. */
export function getBox(diagram: Diagram, id: unknown): number[] {
  const { x, y, w, h } = diagram.getNodeById(id)!.getKeyboardBoundingBox(diagram.getContentPane());
  return [x, y, w, h].map(Math.round);
}

/** How far the ends of each link are from its nodes, in pixels. */
export function getGaps(diagram: Diagram): number[] {
  return [...diagram.scene!.links.values()].flatMap((link) =>
    [
      { point: link.getLinkStart(), node: link.getStartNode() },
      { point: link.getLinkEnd(), node: link.getEndNode() },
    ].map(({ point, node }) => {
      const place = diagram.getContentPane()!.stageToLocal(link.localToStage(point!));
      const { x, y, w, h } = node!.getKeyboardBoundingBox(diagram.getContentPane());
      return Math.hypot(Math.max(x - place.x, 0, place.x - x - w), Math.max(y - place.y, 0, place.y - y - h));
    }),
  );
}
