/*
 * Gives tests a teal, selectable square of 20 by 20 that is its own data item: it answers for its
 * categories, its displayables, its tooltip and its label, and the label follows the selection.
 */
import type { LogicalObject } from '../input/logical-object';
import type { LumoContext } from '../scene/rendering-context';
import { SimpleMarker } from '../shapes/simple-marker';

/** A marker that stands for itself, as those of charts do. */
export class Item extends SimpleMarker implements LogicalObject {
  /**
   * Without a category the name takes its place, so two items share one only when told to or named
   * alike.
   */
  constructor(
    context: LumoContext,
    name: string,
    x: number,
    y: number,
    private readonly category = name,
  ) {
    super(context, SimpleMarker.SQUARE, x, y, 20, 20, null, true, false, name);
    this.setSolidFill('teal');
    this.setSelectable(true);
  }

  getCategories(): string[] {
    return [this.category];
  }

  getDisplayables(): this[] {
    return [this];
  }

  getTooltip(): string {
    return `Tip of ${this.getId()}`;
  }

  getAriaLabel(): string {
    return `Label of ${this.getId()}${this.isSelected() ? ', selected' : ''}`;
  }
}
