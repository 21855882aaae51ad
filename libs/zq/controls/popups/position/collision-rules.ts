import { DomUtils } from 'zqs/zqdomutils';
import $ from 'zqs/zqjqueryui';

type Side = 'left' | 'top';
type Place = Record<Side, number>;

/** What the position utility tells its rules, in pixels. */
interface CollisionData {
  targetWidth: number;
  targetHeight: number;
  elemWidth: number;
  elemHeight: number;
  collisionWidth: number;
  collisionHeight: number;
  collisionPosition: { marginLeft: number; marginTop: number };
  at: [horizontal: string, vertical: string];
  within: {
    isWindow: boolean;
    offset: Place;
    scrollLeft: number;
    scrollTop: number;
    width: number;
    height: number;
  };
}

/** Changes the place that a popup would have by its alignment alone. */
type Rule = Record<Side, (place: Place, data: CollisionData) => void>;

const { position: rules } = ($ as unknown as { ui: { position: Record<string, Rule> } }).ui;
const { fit, flip } = rules;

/** Nobody can scroll to what is above or left of the page. */
function keepOnPage(place: Place, side: Side): void {
  place[side] = Math.max(0, place[side]);
}

rules.fit = {
  left(place, data) {
    fit.left(place, data);
    keepOnPage(place, 'left');
  },
  top(place, data) {
    fit.top(place, data);
    keepOnPage(place, 'top');
  },
};

/** Flips to the other side of the target and, where there is no room either, covers the target's centre. */
rules.flipcenter = {
  left(place, data) {
    const { left } = place;
    flip.left(place, data);
    const { within, collisionPosition, collisionWidth } = data;
    const start = within.isWindow ? within.scrollLeft : within.offset.left;
    if (fits(place.left - collisionPosition.marginLeft, collisionWidth, start, within.width)) return;
    const isRtl = DomUtils.getReadingDirection() === 'rtl';
    place.left =
      left + toCenter(data.at[0], data.targetWidth) + (isRtl ? data.elemWidth : -data.elemWidth) / 2;
    keepOnPage(place, 'left');
  },
  top(place, data) {
    const { top } = place;
    flip.top(place, data);
    const { within, collisionPosition, collisionHeight } = data;
    const start = within.isWindow ? within.scrollTop : within.offset.top;
    if (fits(place.top - collisionPosition.marginTop, collisionHeight, start, within.height)) return;
    place.top = top + toCenter(data.at[1], data.targetHeight) + data.elemHeight / 2;
    keepOnPage(place, 'top');
  },
};

function fits(start: number, size: number, areaStart: number, areaSize: number): boolean {
  return start >= areaStart && start + size <= areaStart + areaSize;
}

/** The way from a side of the target to its centre. */
function toCenter(side: string, size: number): number {
  if (side === 'center') return 0;
  return side === 'left' || side === 'top' ? size / 2 : -size / 2;
}
