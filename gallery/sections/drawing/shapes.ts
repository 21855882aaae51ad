/*
 * Draws sample sheets of vector shapes, markers, fills and effects, one function per sheet. Each
 * function creates its shapes around the origin, styles them and passes them to a shared helper,
 * which places them in a grid and adds them to the stage. The class at the end pairs the functions
 * with titles, and the view comes from the shared drawing module. Order matters in the sheet with
 * effects, where clip path and mask are computed from the places the grid has given out.
 */
import {
  Circle,
  ClipPath,
  type Context,
  Image,
  ImageMarker,
  Line,
  LinearGradientFill,
  type Mask,
  Matrix,
  Path,
  PatternFill,
  Polygon,
  Polyline,
  Rect,
  Rectangle,
  Shadow,
  type Shape,
  SimpleMarker,
  Stroke,
  Use,
} from 'zqs/zqlumo-toolkit';
import type { Draw } from '../../drawing';

/**
 * Encoding is needed because the markup contains "#" characters, and a raw "#" would end the data
 * URL and begin a fragment.
 */
const PICTURE = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 4"><path fill="#0a6aa1" d="M0 0h4v4H0z"/><path fill="#fff" d="M1 3l1-2 1 2z"/></svg>',
)}`;
const [BLUE, ORANGE, GREEN, VIOLET] = ['#0a6aa1', '#c8590f', '#00745a', '#a565b8'];

/** Puts shapes into rows of equal cells. Each is made around the origin and must fit 40 pixels. */
function arrange(context: Context, width: number, shapes: Shape[], cell = 60): void {
  // At least one column, even when the width is below one cell, since a remainder by zero would
  // give NaN as the place. With width 200 there are 3 columns, and shape 4 goes to column 1, row
  // 1, centred at (90, 90).
  const columns = Math.max(Math.floor(width / cell), 1);
  shapes.forEach((shape, i) => {
    shape.setTranslate(((i % columns) + 0.5) * cell, (Math.floor(i / columns) + 0.5) * cell);
    context.getStage().addChild(shape);
  });
}

/** What an event manager does for real items. */
function makeSelectable(shape: Shape): void {
  shape.setSelectable(true);
  shape.addEvtListener('mouseover', () => shape.showHoverEffect());
  shape.addEvtListener('mouseout', () => shape.hideHoverEffect());
  // Toggles, so a second click takes the selection away again.
  shape.addEvtListener('click', () => shape.setSelected(!shape.isSelected()));
}

const drawShapes: Draw = (context, width) => {
  // Never put on the stage itself; the three Use shapes refer to it, so it is drawn through them.
  const star = new Polygon(context, [0, -6, 2, -2, 6, 0, 2, 2, 0, 6, -2, 2, -6, 0, -2, -2]);
  star.setSolidFill(ORANGE);
  // The fifth shape needs the even-odd rule: both of its squares run in the same direction, so the
  // default nonzero rule would fill the inner one instead of leaving a hole.
  const filled = [
    new Rect(context, -20, -15, 40, 30),
    new Rect(context, -20, -15, 40, 30).setCornerRadius(8),
    new Circle(context, 0, 0, 18),
    new Path(context, 'M-18,10 C-18,-30 18,-30 18,10 Z'),
    new Path(context, 'M-18-18h36v36h-36zM-8-8h16v16h-16z').setFillRule('evenodd'),
    new Polygon(context, [0, -18, 18, 18, -18, 18]),
  ];
  const lines = [
    new Line(context, -18, 18, 18, -18),
    new Polyline(context, [-18, 10, -6, -10, 6, 8, 18, -12]),
    new Path(context, 'M-18,0 Q-9,-24 0,0 T18,0'),
  ];
  // Closed shapes get a fill and open lines just a stroke, because a filled open path would be
  // painted as an area.
  for (const shape of filled) shape.setSolidFill(BLUE);
  for (const line of lines) line.setSolidStroke(GREEN, 1, 3);
  const others = [
    new Image(context, PICTURE, -18, -18, 36, 36),
    ...[-12, 0, 12].map((x) => new Use(context, x, x / 2, star)),
  ];
  arrange(context, width, [...filled, ...lines, ...others]);
};

/**
 * The last entry is path data rather than a named constant; the marker's constructor receives both
 * in the same parameter.
 */
const MARKERS = [
  SimpleMarker.CIRCLE,
  SimpleMarker.ELLIPSE,
  SimpleMarker.SQUARE,
  SimpleMarker.RECTANGLE,
  SimpleMarker.DIAMOND,
  SimpleMarker.TRIANGLE_UP,
  SimpleMarker.TRIANGLE_DOWN,
  SimpleMarker.PLUS,
  SimpleMarker.HUMAN,
  SimpleMarker.STAR,
  'M0,0h10l-5,5 5,5h-10z',
];

const drawMarkers: Draw = (context, width) => {
  const markers = MARKERS.map((type, i) => {
    const marker = new SimpleMarker(context, type, 0, 0, 28, 28, '4px');
    // Four colours take turns, so the fifth marker is blue again.
    const color = [BLUE, ORANGE, GREEN, VIOLET][i % 4];
    marker.setDataColor(color);
    marker.setSolidFill(color);
    return marker;
  });
  const picture = new ImageMarker(context, 0, 0, 32, 32, '50%', PICTURE);
  picture.setSolidStroke(ORANGE, 1, 2);
  const hollow = new SimpleMarker(context, SimpleMarker.CIRCLE, 0, 0, 28, 28);
  hollow.setSolidFill(BLUE);
  hollow.setHollow();
  const all = [...markers, picture, hollow];
  for (const marker of all) makeSelectable(marker);
  arrange(context, width, all);
};

const drawStates: Draw = (context, width) => {
  // Colours are set before the change is applied, so the hover or selected look is added to a
  // marker that already has its fill.
  const makeState = (change: (shape: SimpleMarker) => void, type: string = SimpleMarker.CIRCLE) => {
    const marker = new SimpleMarker(context, type, 0, 0, 32, 32);
    marker.setDataColor(BLUE);
    marker.setSolidFill(BLUE);
    change(marker);
    return marker;
  };
  const hover = (shape: Shape) => shape.showHoverEffect();
  const select = (shape: Shape) => shape.setSelected(true);
  const both = (shape: Shape) => [hover, select].map((change) => change(shape));
  // The first change does nothing and shows the state at rest. Four changes times two marker types
  // make eight markers; in a width of 240 pixels the circles fill the first row and the diamonds
  // the second.
  const states = [() => {}, hover, select, both];
  // The callbacks are wrapped on purpose: map also passes the index, which makeState would
  // otherwise take as its marker type.
  arrange(context, width, [
    ...states.map((change) => makeState(change)),
    ...states.map((change) => makeState(change, SimpleMarker.DIAMOND)),
  ]);
};

/**
 * Combines six shapes with two sizes into twelve names, such as "smallDiagonalLeft" and
 * "largeDiagonalLeft". Replacing the first space is enough, as no shape name has more than one.
 */
const PATTERNS = ['Diagonal Left', 'Diagonal Right', 'Crosshatch', 'Checker', 'Triangle', 'Diamond'].flatMap(
  (shape) => ['small', 'large'].map((size) => `${size}${shape.replace(' ', '')}`),
);

const drawFills: Draw = (context, width) => {
  const gradients = [0, 45, 90, 180, 270].map(
    (angle) => new LinearGradientFill(angle, [BLUE, '#ffffff', ORANGE]),
  );
  const patterns = PATTERNS.map((pattern) => new PatternFill(pattern, GREEN));
  // The matrix is a quarter turn, so this sample shows a pattern whose tiles are rotated while the
  // square stays upright.
  const turned = new PatternFill(PatternFill.LG_TRIANGLE_CHECK, VIOLET, '#fff', new Matrix(0, 1, -1, 0));
  const shapes = [...gradients, ...patterns, turned].map((fill) => {
    // Squares of 48 pixels in cells of 60 leave gaps of 12.
    const shape = new Rect(context, -24, -24, 48, 48);
    shape.setFill(fill);
    return shape;
  });
  arrange(context, width, shapes);
};

/** Lets a shape fade out to the right. The mask's place is that of the shape in its parent. */
function makeFadingMask(shape: Shape): Mask {
  // Both stops are white and only their opacity falls from 1 to 0, so the mask alters how visible
  // the shape is and not its colour.
  const gradient = new LinearGradientFill(0, ['#fff', '#fff'], [1, 0]);
  // Read once, at the time of the call, so the shape must already be in its final place.
  const [x, y] = [shape.getTranslateX(), shape.getTranslateY()];
  // The id is built from the stage's id alone; a second mask on the same stage would get the same
  // one. The bounds reach 6 pixels beyond each side of the 36-pixel square.
  return {
    getId: () => `fade${shape.getCtx().getStage().getId()}`,
    getGradient: () => gradient,
    getBounds: () => new Rectangle(x - 24, y - 24, 48, 48),
  };
}

const drawEffects: Draw = (context, width) => {
  const shapes = Array.from({ length: 8 }, () => {
    const shape = new Rect(context, -18, -18, 36, 36);
    shape.setSolidFill('#dbedf5');
    return shape;
  });
  // Names go by position, so their number and order must agree with the eight shapes made above;
  // the order also decides the cell each one gets.
  const [dashed, dotted, inner, outer, shadow, clipped, masked, faint] = shapes;
  dashed.setStroke(new Stroke(BLUE, 1, 2, false, Stroke.getDefaultDashProps('dashed', 2)));
  dotted.setStroke(new Stroke(BLUE, 1, 2, false, Stroke.getDefaultDashProps('dotted', 2)));
  for (const shape of [inner, outer]) shape.setSolidStroke(BLUE, 0.6, 6);
  inner.setStrokeAlignment('inner');
  outer.setStrokeAlignment('outer');
  for (const shape of [clipped, masked, faint]) shape.setSolidFill(ORANGE);
  faint.setAlpha(0.4);
  // Has to run before the clip path and the mask are made, because both read the translation set
  // here. Earlier they would be placed around the origin.
  arrange(context, width, shapes);
  shadow.addDrawEffect(new Shadow(2, 3, 3, 'rgba(0, 0, 0, 0.5)'));
  // A clip path stands still while what it clips is turned.
  clipped.setMatrix(new Matrix().rotate(0.6).translate(clipped.getTranslateX(), clipped.getTranslateY()));
  // Built from a circle left of the centre and a rounded rectangle right of it. In a width of 300
  // the centre is (30, 90), so the circle sits at (18, 90) and the rectangle starts at (30, 78).
  const clip = new ClipPath();
  clip.addCircle(clipped.getTranslateX() - 12, clipped.getTranslateY(), 12);
  clip.addRect(clipped.getTranslateX(), clipped.getTranslateY() - 12, 20, 24, 4, 4);
  clipped.setClipPath(clip);
  masked.setMask(makeFadingMask(masked));
};

export { drawingsView as view } from '../../drawing';

export default class Shapes {
  readonly drawings = [
    { title: 'Shapes', draw: drawShapes },
    { title: 'Markers: hover and click them', draw: drawMarkers },
    { title: 'At rest, hovered, selected, both', draw: drawStates },
    { title: 'Gradients and patterns', draw: drawFills },
    { title: 'Strokes, shadow, clip path, mask, opacity', draw: drawEffects },
  ];
}
