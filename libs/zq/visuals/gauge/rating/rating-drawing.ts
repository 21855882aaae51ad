import {
  Agent,
  Container,
  type Context,
  type Displayable,
  ImageMarker,
  type Rectangle,
  Use,
} from 'zqs/zqlumo-toolkit';
import { BarAxis } from '../bar-geometry';
import { LedGauge, type LedGaugeOptions } from '../led/led-gauge';
import type { RatingGauge } from './rating-gauge';
import type { DrawnState, RatingGaugeOptions } from './rating-options';

type ShapeOptions = Pick<RatingGaugeOptions, 'disabled' | 'preserveAspectRatio'>;

/** Shapes of one look. They all show the same one, which stands among the definitions and ends with the row. */
export class ShapeRow extends Container {
  declare shape: Displayable | null;

  override _release(): void {
    super._release();
    this.shape?.destroy();
  }
}

/** Where the theme and the platform choose the colours, classes bring them. */
function getStateOptions(
  { svgClassName = '', svgStyle, ...state }: DrawnState,
  isDisabled = false,
): Partial<LedGaugeOptions> {
  const isHighContrast = Agent.isHighContrast();
  if (!isDisabled && !isHighContrast) return { ...state, svgClassName, svgStyle } as Partial<LedGaugeOptions>;
  const name = state.state === 'unselected' ? 'unselected' : 'selected';
  const stateClass = `zq-rating-gauge-${name}${isDisabled ? '-disabled' : ''}`;
  const classes = [isDisabled ? '' : svgClassName, stateClass, isHighContrast ? 'zq-hicontrast' : ''];
  return {
    ...state,
    svgClassName: classes.filter(Boolean).join(' '),
    svgStyle: isDisabled ? undefined : svgStyle,
  } as Partial<LedGaugeOptions>;
}

/** One shape of a state; nothing for a state that shows none. */
function _createShape(
  context: Context,
  x: number,
  y: number,
  width: number,
  height: number,
  state: DrawnState,
  { disabled, preserveAspectRatio }: ShapeOptions,
): Displayable | null {
  if (state.source) {
    const image = new ImageMarker(context, x + width / 2, y + height / 2, width, height, null, state.source);
    if (preserveAspectRatio === 'none') image.setPreserveAspectRatio('none');
    return image;
  }
  if (state.type === 'none') return null;
  const led = new LedGauge(context, null, null, true);
  if (x !== 0 || y !== 0) led.setTranslate(x, y);
  led.render(getStateOptions(state, disabled), width, height);
  return led;
}

/**
 * The part of the shapes that stands for the values between two others. They are counted from where people begin to
 * read, or from the bottom.
 */
function getSpan(gauge: RatingGauge, from: number, to: number): Rectangle {
  const axis = new BarAxis(gauge.getCtx(), gauge.getOptions().orientation);
  const size = axis.isVertical ? gauge.cellHeight : gauge.cellWidth;
  return axis.cut(gauge.bounds, from * size, to * size);
}

/** Draws all shapes of the rating in one state. */
function _createShapes(gauge: RatingGauge, container: Container, state: DrawnState): ShapeRow {
  const context = gauge.getCtx();
  const options = gauge.getOptions();
  const row = new ShapeRow(context);
  container.addChild(row);
  row.shape = _createShape(context, 0, 0, gauge.cellWidth, gauge.cellHeight, state, options);
  if (!row.shape) return row;
  for (let i = 0; i < options.max; i++) {
    const { x, y } = getSpan(gauge, i, i + 1);
    row.addChild(new Use(context, x, y, row.shape));
  }
  return row;
}

export const LumoRatingGaugeRenderer = { _createShapes, _createShape, getSpan };
