import { type Context, type Displayable, type LogicalObject, Path } from 'zqs/zqlumo-toolkit';

/** An area that no item of the application covers. */
export class LumoMapArea extends Path implements LogicalObject {
  constructor(context: Context, commands: string, id: string) {
    super(context, commands, id);
    this.setFillRule('evenodd');
  }

  /** What shows that something can be dropped here. */
  getDropSiteFeedback(): Displayable & Path {
    return this.copyShape();
  }
}
