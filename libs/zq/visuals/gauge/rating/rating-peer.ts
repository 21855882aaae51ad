import { type Displayable, SimpleObjPeer } from 'zqs/zqlumo-toolkit';
import { getColor, getThreshold, getValThresholdIdx } from '../gauge-data';
import type { RatingGauge } from './rating-gauge';

/** Says what a rating means: the one under the pointer while people choose, or else the one that holds. */
export class LumoRatingGaugePeer extends SimpleObjPeer {
  constructor(private readonly _gauge: RatingGauge) {
    super(null, null, getColor(_gauge.getOptions()));
  }

  override getDatatip(_target?: Displayable | null, x = 0, y = 0): string | null {
    const options = this._gauge.getOptions();
    const isChoosing = this._gauge.getEventManager()?.__isMouseEditing();
    const value = isChoosing ? this._gauge.GetValueAt(x, y) : options.value;
    const threshold = getThreshold(options, getValThresholdIdx(options, value));
    return threshold?.shortDesc || options.shortDesc || null;
  }
}
