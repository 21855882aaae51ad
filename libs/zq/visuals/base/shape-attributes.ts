import type { ElementDescriptor } from 'zqs/zqcustomelement-registry';

type ParseFunction = NonNullable<ElementDescriptor['parseFunction']>;

/** The names of shapes that an attribute accepts. */
type Shapes = Readonly<Record<string, boolean>>;

const SHAPES: Shapes = {
  circle: true,
  ellipse: true,
  square: true,
  rectangle: true,
  diamond: true,
  triangleUp: true,
  triangleDown: true,
  plus: true,
  human: true,
  star: true,
};

/** Reads the attributes of visualizations that name a shape or hold the path of one. */
export const LumoAttributeUtils = {
  /** Paths have numbers in them, names don't. */
  _SHAPE_REGEXP: /\d/,
  _SHAPE_ENUMS: SHAPES,

  /**
   * The parse function of an element that has such attributes.
   * @param shapeAttributes their names, such as "marker-shape"
   */
  shapeParseFunction(
    shapeAttributes: Readonly<Record<string, boolean>>,
    shapes: Shapes = SHAPES,
  ): ParseFunction {
    return (value, name, _metadata, parse) => {
      if (!Object.hasOwn(shapeAttributes, name)) return parse(value);
      if (LumoAttributeUtils._SHAPE_REGEXP.test(value) || Object.hasOwn(shapes, value)) return value;
      throw new Error(`Found: '${value}'. Expected one of the following: ${Object.keys(shapes).join(',')}`);
    };
  },
};
