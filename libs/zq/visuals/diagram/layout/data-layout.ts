import ZqMap from 'zqs/zqmap';
import type { DiagramLayout } from '../diagram-options';
import type { PlainPoint } from './geometry';
import type { LumoDiagramLayoutContext } from './layout-context';
import type {
  LinkPoints,
  LumoDiagramLayoutContextLink,
  LumoDiagramLayoutContextNode,
} from './layout-records';

/** Where a label stands. */
export interface LabelLayout extends PlainPoint {
  /** Radians, clockwise. */
  rotationAngle?: number | null;
  /** What the label turns about, in its own coordinates. */
  rotationPoint?: PlainPoint | null;
  /** Which part of the label stands there: "left", "center" or "right". */
  halign?: string | null;
  /** "top", "middle", "bottom" or "baseline". */
  valign?: string | null;
}

export interface NodePlace extends PlainPoint {
  id: unknown;
  /** In the same space as the node. */
  labelLayout?: LabelLayout | null;
  /** Those inside of it, which count from behind its padding. */
  nodes?: readonly NodePlace[] | null;
}

export interface LinkPath {
  id: unknown;
  points?: LinkPoints | null;
  /** The id of the container inside of which the points count. Default: the top level. */
  coordinateSpace?: unknown;
  /** In the same space as the points. */
  labelLayout?: LabelLayout | null;
}

/** A place beside each node, or a function that gives the place of each label. */
export type DefaultLabelLayout =
  | LabelLayout
  | ((
      context: LumoDiagramLayoutContext,
      node: LumoDiagramLayoutContextNode,
    ) => LabelLayout | null | undefined);

export interface LayoutData {
  nodes?: readonly NodePlace[] | null;
  links?: readonly LinkPath[] | null;
  /** For nodes without a label layout of their own. */
  labelLayout?: DefaultLabelLayout | null;
}

type LabelledRecord = LumoDiagramLayoutContextNode | LumoDiagramLayoutContextLink;

function _setLabelPosition(
  record: LabelledRecord,
  layout?: LabelLayout | null,
  offset?: PlainPoint | null,
): void {
  if (!layout) return;
  record.setLabelPosition({ x: layout.x + (offset?.x ?? 0), y: layout.y + (offset?.y ?? 0) });
  record.setLabelRotationAngle(layout.rotationAngle);
  record.setLabelRotationPoint(layout.rotationPoint);
  record.setLabelHalign(layout.halign);
  record.setLabelValign(layout.valign);
}

function _positionNodeAndLabel(
  node: LumoDiagramLayoutContextNode,
  place: NodePlace,
  context: LumoDiagramLayoutContext,
  labelLayout?: DefaultLabelLayout | null,
): void {
  node.setPosition(place);
  if (place.labelLayout) _setLabelPosition(node, place.labelLayout);
  else if (typeof labelLayout === 'function') _setLabelPosition(node, labelLayout(context, node));
  else _setLabelPosition(node, labelLayout, place);
}

/** Places nodes, each after those inside of it. What the data don't name stays where it is, with all in it. */
function _positionChildNodes(
  nodes: readonly LumoDiagramLayoutContextNode[],
  places: readonly NodePlace[] | null | undefined,
  context: LumoDiagramLayoutContext,
  labelLayout?: DefaultLabelLayout | null,
): void {
  const placesById = new ZqMap(places?.map((place) => [place.id, place]));
  for (const node of nodes) {
    const place = placesById.get(node.getId());
    if (!place) continue;
    _positionChildNodes(node.getChildNodes(), place.nodes, context, labelLayout);
    _positionNodeAndLabel(node, place, context, labelLayout);
  }
}

/** Helps applications to lay out diagrams. */
export const DiagramUtils = {
  /**
   * A layout that takes all places from data, as for the plan of a plant:
   *
   *     layout = DiagramUtils.layoutFromData({ nodes: [{ id: 'press', x: 0, y: 40 }], labelLayout: { x: 0, y: 50 } });
   */
  layoutFromData({ nodes, links, labelLayout }: LayoutData): DiagramLayout {
    return (context) => {
      const roots = Array.from({ length: context.getNodeCount() }, (_, i) => context.getNodeByIndex(i)!);
      _positionChildNodes(roots, nodes, context, labelLayout);
      for (const path of links ?? []) {
        const link = context.getLinkById(path.id);
        link?.setPoints(path.points);
        link?.setCoordinateSpace(path.coordinateSpace);
        if (link) _setLabelPosition(link, path.labelLayout);
      }
    };
  },
};
