import type { ElementDescriptor } from 'zqs/zqcustomelement-registry';
import LumoAttributeUtils from 'zqs/zqlumo-base';

/** Nodes can look on the small map as they do otherwise. In this order, errors tell them. */
const OVERVIEW_SHAPES = {
  circle: true,
  diamond: true,
  ellipse: true,
  human: true,
  plus: true,
  rectangle: true,
  square: true,
  star: true,
  triangleDown: true,
  triangleUp: true,
  inherit: true,
};

const parseIcon = LumoAttributeUtils.shapeParseFunction({ 'icon.shape': true });
const parseOverviewIcon = LumoAttributeUtils.shapeParseFunction(
  { 'overview.icon.shape': true },
  OVERVIEW_SHAPES,
);

/** Reads the attributes of a node, of which some name a shape or hold the path of one. */
export const parseNodeShapes: NonNullable<ElementDescriptor['parseFunction']> = (
  value,
  name,
  metadata,
  parse,
) => parseIcon(value, name, metadata, (text) => parseOverviewIcon(text, name, metadata, parse));
