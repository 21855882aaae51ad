import { Context } from 'zqs/zqlumo-toolkit';
import { LumoAxis } from '../../axis/axis';
import type { LumoAxisInfo } from '../../axis/axis-info';
import type { AxisOptions } from '../../axis/axis-options';

type GivenAxisOptions = Partial<Omit<AxisOptions, 'tickLabel' | 'titleStyle'>> & {
  tickLabel?: Partial<AxisOptions['tickLabel']>;
};

/** Draws an axis of 400 by 60 pixels, unless it is to have another size. */
export function drawAxis(options: GivenAxisOptions, width = 400, height = 60, direction = 'ltr'): LumoAxis {
  const container = document.createElement('div');
  document.body.append(container);
  const context = new Context(container);
  context.setReadingDirection(direction as 'ltr' | 'rtl');
  const axis = new LumoAxis(context);
  context.getStage().addChild(axis);
  axis.render(options as AxisOptions, width, height);
  return axis;
}

/** What is known of an axis of one of the kinds, once it is drawn. */
export function getInfo<I extends LumoAxisInfo>(...args: Parameters<typeof drawAxis>): I {
  return drawAxis(...args).getInfo() as I;
}

/** The texts of a row of labels. */
export function readLabels(info: LumoAxisInfo, level?: number): (string | undefined)[] {
  return (info.getLabels(info.getCtx(), level) ?? []).flatMap((label) => label?.getTextString() ?? []);
}
