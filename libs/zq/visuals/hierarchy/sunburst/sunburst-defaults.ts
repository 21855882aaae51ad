/*
 * Hands the shared tree defaults the values for a sunburst, where a start angle of 90 degrees
 * against the clock puts the beginning of the first node at the top.
 */
import type { Context } from 'zqs/zqlumo-toolkit';
import { LumoTreeDefaults } from '../tree/tree-defaults';
import type { SunburstOptions } from './sunburst-options';

/** What sunbursts have otherwise than other trees. */
export class LumoSunburstDefaults extends LumoTreeDefaults<SunburstOptions> {
  constructor(context: Context) {
    super(context, {
      rotation: 'on',
      sorting: 'off',
      startAngle: 90,
      nodeDefaults: {
        borderColor: 'rgba(255,255,255,0.3)',
        borderWidth: 1,
        labelDisplay: 'auto',
        labelHalign: 'center',
        showDisclosure: 'off',
      },
    });
  }
}
