/*
 * Joins two markers into one item: selection and hover effects go to both, shared state is read
 * back from the high one, and their centres serve as four animation numbers.
 */
import {
  Container,
  type Context,
  type Displayable,
  type Rectangle,
  type SimpleMarker,
} from 'zqs/zqlumo-toolkit';

/** The markers at both ends of a range, which are used as one. */
export class LumoChartRangeMarker extends Container {
  constructor(
    context: Context,
    readonly lowMarker: SimpleMarker,
    readonly highMarker: SimpleMarker,
  ) {
    super(context);
    this.addChild(lowMarker);
    this.addChild(highMarker);
  }

  getBoundingBox1(): Rectangle {
    return this.lowMarker.getDimensionsSelf();
  }

  getBoundingBox2(): Rectangle {
    return this.highMarker.getDimensionsSelf();
  }

  /**
   * The union also covers the gap between the ends: boxes from 46 to 54 and from 86 to 94 give 46
   * to 94.
   */
  override getDimensions(target?: Displayable | null): Rectangle {
    return this.ConvertCoordSpaceRect(this.getBoundingBox1().getUnion(this.getBoundingBox2()), target);
  }

  getDataColor(): string {
    return this.highMarker.getDataColor();
  }

  /**
   * One end can answer for both only while selection changes go through `setSelected` here, which
   * keeps them equal.
   */
  isSelected(): boolean {
    return this.highMarker.isSelected();
  }

  setSelected(selected: boolean): void {
    this.lowMarker.setSelected(selected);
    this.highMarker.setSelected(selected);
  }

  showHoverEffect(): void {
    this.lowMarker.showHoverEffect();
    this.highMarker.showHoverEffect();
  }

  hideHoverEffect(): void {
    this.lowMarker.hideHoverEffect();
    this.highMarker.hideHoverEffect();
  }

  /** The centres of both ends. */
  getAnimParams(): number[] {
    const { lowMarker, highMarker } = this;
    return [lowMarker.getCx(), lowMarker.getCy(), highMarker.getCx(), highMarker.getCy()];
  }

  /**
   * Expects the order of `getAnimParams`, low end first; swapped pairs would exchange the ends.
   */
  setAnimParams([x1, y1, x2, y2]: readonly number[]): void {
    this.lowMarker.setCx(x1).setCy(y1);
    this.highMarker.setCx(x2).setCy(y2);
  }
}
