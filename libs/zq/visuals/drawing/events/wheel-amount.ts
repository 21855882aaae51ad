/** What browsers tell of a turned wheel, some of it in fields that are no longer in the standard. */
interface WheelRecord {
  wheelDelta?: number;
  wheelDeltaY?: number;
  deltaMode?: number;
  deltaY?: number;
  detail?: number;
}

export interface WheelAmount {
  wheelDelta?: number;
  deltaMode?: number;
  deltaY?: number;
}

/** The units of the older fields in a line. */
const UNITS_PER_LINE = 40;
const PIXELS_PER_LINE = 15;

/** How far a wheel was turned, in lines, whichever way the browser tells it. */
export function readWheelAmount(event: WheelRecord): WheelAmount {
  const { deltaMode, deltaY } = event;
  if (event.wheelDeltaY !== undefined) return { wheelDelta: event.wheelDeltaY / UNITS_PER_LINE };
  if (deltaY !== undefined) {
    if (deltaMode === WheelEvent.DOM_DELTA_PAGE) return { deltaMode, deltaY };
    const lines = deltaMode === WheelEvent.DOM_DELTA_LINE ? deltaY : deltaY / PIXELS_PER_LINE;
    return { deltaMode, deltaY, wheelDelta: -lines };
  }
  return { wheelDelta: event.wheelDelta === undefined ? event.detail : event.wheelDelta / UNITS_PER_LINE };
}
