import type { LumoTouch, LumoTouchEvent } from '../../events/event-wrappers';
import { Point } from '../../geometry/point';
import type { Displayable } from '../../scene/displayable';
import { findDisplayable } from '../../scene/element-owner';
import { SvgDocumentUtils } from '../../scene/svg-document-utils';

/** What is known of a finger on the screen. Places are in pixels of the screen, or of the page where that is said. */
export interface TouchRecord {
  x: number;
  y: number;
  prevX: number;
  prevY: number;
  pageX: number;
  pageY: number;
  prevPageX: number;
  prevPageY: number;
  /** The last step. */
  dx: number;
  dy: number;
  origx: number;
  origy: number;
  /** Whether the touch may still become a tap. */
  fireClick: boolean;
  touchMoved: boolean;
  startTarget: Displayable | null;
  /** Whether the touch has ended an animation, which took its target away from under the finger. */
  isDisplaced: boolean;
  /** What lies under the finger now. */
  currentObj: Displayable | null;
  startTouch: LumoTouch;
  touchMode: 'default' | 'longPress';
  /** What a held finger was last said to be on. */
  prevHoverObj: Displayable | null;
}

/** Two fingers, in pixels of the page. */
export interface PinchFigures {
  /** How far apart they are, and how much farther than before the last step. */
  dist: number;
  dz: number;
  /** Their middle, and its last step. */
  cx: number;
  cy: number;
  dcx: number;
  dcy: number;
}

/** @param isInterruption whether the touch has ended an animation */
export function makeTouchRecord(touch: LumoTouch, isInterruption: boolean): TouchRecord {
  const { screenX, screenY, pageX, pageY } = touch;
  const under = SvgDocumentUtils.elementFromTouch(touch);
  const target = (isInterruption && findDisplayable(touch.target)) || under;
  return {
    x: screenX,
    y: screenY,
    prevX: screenX,
    prevY: screenY,
    pageX,
    pageY,
    prevPageX: pageX,
    prevPageY: pageY,
    dx: 0,
    dy: 0,
    origx: screenX,
    origy: screenY,
    fireClick: true,
    touchMoved: false,
    startTarget: target,
    isDisplaced: target !== under && target?.getElem().isConnected === true,
    currentObj: under,
    startTouch: touch,
    touchMode: 'default',
    prevHoverObj: null,
  };
}

/** @param tolerance pixels along either axis by which a resting finger may shift */
export function moveTouchRecord(record: TouchRecord, touch: LumoTouch, tolerance: number): void {
  const { screenX, screenY, pageX, pageY } = touch;
  const { x: prevX, y: prevY, pageX: prevPageX, pageY: prevPageY } = record;
  const step = { dx: screenX - prevX, dy: screenY - prevY };
  Object.assign(record, {
    x: screenX,
    y: screenY,
    pageX,
    pageY,
    prevX,
    prevY,
    prevPageX,
    prevPageY,
    ...step,
  });
  record.currentObj = SvgDocumentUtils.elementFromTouch(touch);
  const distance = Math.max(Math.abs(screenX - record.origx), Math.abs(screenY - record.origy));
  if (distance > tolerance) record.touchMoved = true;
}

export function getAveragePosition(records: readonly TouchRecord[]): Point {
  const average = (read: (record: TouchRecord) => number) =>
    records.reduce((sum, record) => sum + read(record), 0) / records.length;
  return new Point(
    average(({ pageX }) => pageX),
    average(({ pageY }) => pageY),
  );
}

export function measurePinch(first: TouchRecord, second: TouchRecord): PinchFigures {
  const dist = Math.hypot(first.pageX - second.pageX, first.pageY - second.pageY);
  const previous = Math.hypot(first.prevPageX - second.prevPageX, first.prevPageY - second.prevPageY);
  const [cx, cy] = [(first.pageX + second.pageX) / 2, (first.pageY + second.pageY) / 2];
  return {
    dist,
    dz: dist - previous,
    cx,
    cy,
    dcx: cx - (first.prevPageX + second.prevPageX) / 2,
    dcy: cy - (first.prevPageY + second.prevPageY) / 2,
  };
}

export function isCancelled(event: LumoTouchEvent): boolean {
  return event.getNativeEvent().type === 'touchcancel';
}
