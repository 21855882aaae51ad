import type { Point } from '../geometry/point';
import { ComponentEventType } from './event-types';

export type MarqueeEvent = ReturnType<(typeof viewEvents)['newMarqueeEvent']>;
export type PanZoomEvent = ReturnType<(typeof viewEvents)['newPanZoomEvent']>;
export type SimpleScrollbarEvent = ReturnType<(typeof viewEvents)['newSimpleScrollbarEvent']>;

/** What changed in an option, a value or the part of the data that is in view. */
export const viewEvents = {
  /** Asks the host to take over an option that the user has changed. */
  newOptionChangeEvent(key: string, value: unknown, optionMetadata?: unknown) {
    return { type: ComponentEventType.OPTION_CHANGE, key, value, optionMetadata };
  },

  /** @param complete false while the user is still changing the value */
  newValueChangeEvent(oldValue: unknown, newValue: unknown, complete: boolean) {
    return { type: ComponentEventType.VALUE_CHANGE, oldValue, newValue, complete };
  },

  /** @param startAngle degrees, as the element's option has them */
  newSunburstRotationEvent(startAngle: number, complete: boolean) {
    return { type: ComponentEventType.ROTATION, startAngle, complete };
  },

  /** Edges of axes that don't change are left out. */
  newOverviewEvent(
    subtype: string,
    newX1?: number | null,
    newX2?: number | null,
    newY1?: number | null,
    newY2?: number | null,
    oldX1?: number | null,
    oldX2?: number | null,
    oldY1?: number | null,
    oldY2?: number | null,
  ) {
    const edges = { newX1, newX2, newY1, newY2, oldX1, oldX2, oldY1, oldY2 };
    return { type: ComponentEventType.OVERVIEW, subtype, ...edges };
  },

  /**
   * @param animator moves the content, if the change is animated
   * @param pos where the content comes to stand
   * @param panAndZoom whether the content moves as well
   */
  newZoomEvent(
    subtype: string,
    newZoom?: number | null,
    oldZoom?: number | null,
    animator?: object | null,
    zoomCenter?: Point | null,
    pos?: Point | null,
    panAndZoom?: boolean,
  ) {
    const type = ComponentEventType.ZOOM;
    return { type, subtype, newZoom, oldZoom, animator, zoomCenter, pos, panAndZoom };
  },

  /**
   * @param newX where the content comes to stand, as `newY`
   * @param animator moves the content, if the change is animated
   * @param complete false while the user is still moving it
   */
  newPanEvent(
    subtype: string,
    newX: number,
    newY: number,
    oldX: number,
    oldY: number,
    animator?: object | null,
    complete = true,
  ) {
    return { type: ComponentEventType.PAN, subtype, newX, newY, oldX, oldY, animator, complete };
  },

  /** Pixels by which the edges of the view move: first since the last event, then since the gesture began. */
  newPanZoomEvent(
    subtype: string,
    dxMin: number,
    dxMax: number,
    dyMin: number,
    dyMax: number,
    dxMinTotal: number,
    dxMaxTotal: number,
    dyMinTotal: number,
    dyMaxTotal: number,
  ) {
    const steps = { dxMin, dxMax, dyMin, dyMax };
    return {
      type: ComponentEventType.PAN_ZOOM,
      subtype,
      ...steps,
      dxMinTotal,
      dxMaxTotal,
      dyMinTotal,
      dyMaxTotal,
    };
  },

  /** The place and the size are absent along an axis on which the marquee can't be resized. */
  newMarqueeEvent(
    subtype: 'start' | 'move' | 'end',
    x: number | null,
    y: number | null,
    w: number | null,
    h: number | null,
    ctrlKey: boolean,
  ) {
    return { type: ComponentEventType.MARQUEE, subtype, x, y, w, h, ctrlKey };
  },

  newSimpleScrollbarEvent(subtype: 'move' | 'end', newMin: number, newMax: number) {
    return { type: ComponentEventType.SIMPLE_SCROLLBAR, subtype, newMin, newMax };
  },

  /** Times in milliseconds. */
  newTimelineViewportChangeEvent(viewportStart: number, viewportEnd: number, minorAxisScale: string) {
    return { type: ComponentEventType.VIEWPORT_CHANGE, viewportStart, viewportEnd, minorAxisScale };
  },

  newGanttViewportChangeEvent(
    viewportStart: number,
    viewportEnd: number,
    majorAxisScale: string,
    minorAxisScale: string,
  ) {
    const scales = { majorAxisScale, minorAxisScale };
    return { type: ComponentEventType.VIEWPORT_CHANGE, viewportStart, viewportEnd, ...scales };
  },

  /** @param offsetY how far the first row in view has scrolled out of it */
  newGanttScrollPositionChangeEvent(y: number, rowIndex: number, offsetY: number) {
    return { type: ComponentEventType.SCROLL_POSITION_CHANGE, y, rowIndex, offsetY };
  },

  /** Without values the whole map is in view again. */
  newThematicMapViewportChangeEvent(tx?: number, ty?: number, zoom?: number) {
    return { type: ComponentEventType.THEMATIC_MAP_VIEWPORT_CHANGE, tx, ty, zoom };
  },
};
