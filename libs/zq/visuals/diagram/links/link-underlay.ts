import { type Context, Path, Stroke } from 'zqs/zqlumo-toolkit';
import { type ConnectedLink, END, LumoDiagramLinkConnectorUtils, START } from './connectors';

/** A wider line under a link, by which people see what they do with it. It doesn't take the pointer. */
export class LumoDiagramLinkUnderlay extends Path {
  constructor(context: Context, commands: (string | number)[], stroke: Stroke) {
    super(context, commands);
    this.setStroke(stroke);
    this.setMouseEnabled(false);
  }

  /** Reaches over the mark at the start of the link. */
  addUnderlayStart(points: readonly number[], type: string, link: ConnectedLink): void {
    this.#addConnector(points, type, link, START);
  }

  addUnderlayEnd(points: readonly number[], type: string, link: ConnectedLink): void {
    this.#addConnector(points, type, link, END);
  }

  #addConnector(points: readonly number[], type: string, link: ConnectedLink, position: number): void {
    const stroke = this.getStroke();
    if (!stroke) return;
    const [color, linkWidth] = [stroke.getColor(), link.GetAppliedLinkWidth()];
    const connector = LumoDiagramLinkConnectorUtils.CreateConnectorShape(
      this.context,
      type,
      new Stroke(color, 1, linkWidth),
      { getLinkColor: () => color, GetAppliedLinkWidth: () => linkWidth },
    );
    if (!connector) return;
    connector.setStroke(new Stroke(color, 1, stroke.getWidth()));
    connector.setStyle({ strokeLinejoin: 'round' });
    LumoDiagramLinkConnectorUtils.TransformConnector(connector, points, position);
    this.addChild(connector);
  }
}
