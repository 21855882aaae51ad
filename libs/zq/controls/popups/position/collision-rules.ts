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
    if (flipIntoRoom(place, 'left', data)) return;
    const isRtl = DomUtils.getReadingDirection() === 'rtl';
    place.left =
      left + toCenter(data.at[0], data.targetWidth) + (isRtl ? data.elemWidth : -data.elemWidth) / 2;
    keepOnPage(place, 'left');
  },
  top(place, data) {
    const { top } = place;
    if (flipIntoRoom(place, 'top', data)) return;
    place.top = top + toCenter(data.at[1], data.targetHeight) + data.elemHeight / 2;
    keepOnPage(place, 'top');
  },
};

/** Flips to the other side of the target where that gives more room. Answers whether the popup fits there. */
function flipIntoRoom(place: Place, side: Side, data: CollisionData): boolean {
  flip[side](place, data);
  const { within, collisionPosition } = data;
  const [margin, size, scrolled, room] =
    side === 'left'
      ? [collisionPosition.marginLeft, data.collisionWidth, within.scrollLeft, within.width]
      : [collisionPosition.marginTop, data.collisionHeight, within.scrollTop, within.height];
  const start = place[side] - margin;
  const areaStart = within.isWindow ? scrolled : within.offset[side];
  return start >= areaStart && start + size <= areaStart + room;
}

/** The way from a side of the target to its centre. */
function toCenter(side: string, size: number): number {
  if (side === 'center') return 0;
  return side === 'left' || side === 'top' ? size / 2 : -size / 2;
}
