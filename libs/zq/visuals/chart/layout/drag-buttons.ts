/** The buttons that say what a drag in the plot area does. */
import { DomUtils } from 'zqs/zqdomutils';
import {
  Agent,
  type ButtonCallback,
  Container,
  type Context,
  IconButton,
  Path,
  PathUtils,
  type Rectangle,
  ToolkitUtils,
} from 'zqs/zqlumo-toolkit';
import { isScrollable, isZoomable } from '../axes/behavior';
import type { Chart } from '../chart';
import { isBLAC, isPolar } from '../model/chart-types';

// In pixels. A button is as large as all that is touched.
export const _BUTTON_SIZE = 24;
/** Around the icon. */
export const _BUTTON_PADDING = 12;
/** Between the row of buttons and the corner of the plot area. */
export const _BUTTON_CORNER_DIST = 4;

const BUTTON_WIDTH = _BUTTON_SIZE + 2 * _BUTTON_PADDING;
const CORNER_RADIUS = 8;

type DragAction = 'select' | 'pan' | 'zoom';

/** From the corner of the plot area inwards. */
const ORDER: readonly DragAction[] = ['select', 'pan', 'zoom'];

/** The end of a row that a button stands at. */
type RowPosition = 'start' | 'end' | 'middle' | 'alone';

/** What the user can choose between. Where only one thing is possible, a drag does that. */
function getActions(chart: Chart): DragAction[] {
  const { dragMode, selectionMode } = chart.Options;
  if (dragMode !== 'user' || isPolar(chart)) return [];
  const isTouched = DomUtils.isTouchSupported();
  const isNeeded: Record<DragAction, boolean> = {
    select: selectionMode === 'multiple' && (isTouched || isScrollable(chart)),
    // A finger moves the page until the user says that it is to move the chart.
    pan: isTouched && isScrollable(chart),
    // Charts with groups are zoomed by a drag along their axis.
    zoom: !Agent.isTouchDevice() && isZoomable(chart) && !isBLAC(chart),
  };
  return ORDER.filter((action) => isNeeded[action]);
}

export function renderDragButtons(chart: Chart): void {
  const { EventManager: manager, Options: options } = chart;
  if (!manager) return;
  const actions = getActions(chart);
  if (actions.length > 0) {
    const callbacks: Record<DragAction, ButtonCallback> = {
      select: manager.onSelectButtonClick,
      pan: manager.onPanButtonClick,
      zoom: manager.onZoomButtonClick,
    };
    chart.dragButtons = new Container(chart.getCtx());
    chart.addChild(chart.dragButtons);
    for (const [i, action] of actions.entries()) {
      const button = createButton(chart, action, getRowPosition(i, actions.length), callbacks[action]);
      chart.dragButtons.addChild(button);
      manager[`${action}Button`] = button;
    }
    positionDragButtons(chart);
  }
  manager.setDragMode(options.dragMode === 'user' ? null : options.dragMode);
}

/** The first button stands at the corner, which is the end of the row. */
function getRowPosition(index: number, count: number): RowPosition {
  if (count === 1) return 'alone';
  if (index === 0) return 'end';
  return index === count - 1 ? 'start' : 'middle';
}

function createButton(
  chart: Chart,
  action: DragAction,
  position: RowPosition,
  callback: ButtonCallback,
): IconButton {
  const context = chart.getCtx();
  const { _resources, translations } = chart.Options;
  const icon = {
    style: ToolkitUtils.getIconStyle(context, _resources?.[action] ?? ''),
    size: _BUTTON_SIZE,
  };
  const background = _createDragButtonBackground(context, position);
  const button = new IconButton(context, 'outlined', icon, background, action, callback, chart.EventManager);
  button.setToggleEnabled(true);
  button.setTooltip(translations?.[LABELS[action]]);
  return button;
}

const LABELS: Record<DragAction, string> = {
  select: 'tooltipSelect',
  pan: 'tooltipPan',
  zoom: 'tooltipZoom',
};

/** Rounds only the corners at the ends of a row, so that it reads as one piece. */
export function _createDragButtonBackground(context: Context, position: RowPosition): Path {
  const isRtl = Agent.isRightToLeft(context);
  const isLeftRound = position === 'alone' || position === (isRtl ? 'end' : 'start');
  const isRightRound = position === 'alone' || position === (isRtl ? 'start' : 'end');
  const [left, right] = [isLeftRound, isRightRound].map((isRound) => (isRound ? CORNER_RADIUS : 0));
  const corner = -_BUTTON_PADDING;
  const commands = PathUtils.roundedRectangle(
    corner,
    corner,
    BUTTON_WIDTH,
    BUTTON_WIDTH,
    left,
    right,
    right,
    left,
  );
  const background = new Path(context, commands);
  background.setInvisibleFill();
  background.setPixelHinting(Agent.getDevicePixelRatio() > 1);
  return background;
}

/** Puts the buttons in a row into the upper corner of the plot area, at the end of the lines of text. */
export function positionDragButtons(chart: Chart): void {
  const space = chart.__getPlotAreaSpace()?.clone();
  const manager = chart.EventManager;
  if (!space || !manager) return;
  space.x += _BUTTON_CORNER_DIST;
  space.w -= 2 * _BUTTON_CORNER_DIST;
  space.y += _BUTTON_CORNER_DIST;
  for (const action of ORDER) _positionDragButton(chart, manager[`${action}Button`], space);
}

function _positionDragButton(chart: Chart, button: IconButton | null, space: Rectangle): void {
  if (!button) return;
  const y = space.y + _BUTTON_PADDING;
  if (Agent.isRightToLeft(chart.getCtx())) {
    button.setTranslate(space.x + _BUTTON_PADDING, y);
    space.x += BUTTON_WIDTH;
  } else {
    button.setTranslate(space.x + space.w - _BUTTON_SIZE - _BUTTON_PADDING, y);
  }
  space.w -= BUTTON_WIDTH;
}
