import { Container } from './container';
import type { LumoContext } from './rendering-context';

/** The root of what a context draws. Its coordinates are those in which drawings are compared. */
export class LumoStage extends Container {
  constructor(
    context: LumoContext,
    private readonly svgRoot: SVGSVGElement,
    id: string,
  ) {
    super(context, 'g', id);
    this.setId(id, true);
  }

  getSVGRoot(): SVGSVGElement {
    return this.svgRoot;
  }
}
