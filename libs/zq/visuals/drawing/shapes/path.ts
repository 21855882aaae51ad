import { createPathArray, getPathString, type PathCommands } from '../geometry/path-reader';
import type { LumoContext } from '../scene/rendering-context';
import { Shape } from './shape';

/** An outline by SVG path data. */
export class Path extends Shape {
  constructor(context: LumoContext, commands?: string | PathCommands | null, id?: unknown) {
    super(context, 'path', id);
    this.setCmds(commands);
  }

  getCmds(): string | undefined {
    return this.GetProperty('d') as string | undefined;
  }

  /** @param commands path data, or its letters and numbers in a list; nothing is drawn without */
  setCmds(commands?: string | PathCommands | null): this {
    return this._setGeometry('d', Array.isArray(commands) ? getPathString(commands) : commands);
  }

  /** The letters and numbers of the path data. */
  getCommandsArray(): PathCommands {
    return createPathArray(this.getCmds()) ?? [];
  }

  /** @param rule "evenodd" leaves holes where the outline goes round twice, whichever way */
  setFillRule(rule: 'nonzero' | 'evenodd'): this {
    return this.SetSvgProperty('fill-rule', rule, 'nonzero');
  }

  override copyShape(): Path {
    const copy = new Path(this.context, this.getCmds());
    return copy.SetSvgProperty('fill-rule', this.GetProperty('fill-rule'), 'nonzero');
  }
}
