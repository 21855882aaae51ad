/*
 * Passes each shorthand on to one of two abstract setters, so a subclass only has to place its
 * parts there.
 */
import { Container } from '../scene/container';
import type { HorizontalAlignment } from './output-text';
import type { VerticalAlignment } from './text-utils';

/** A text made of several displayables. It is aligned as a plain one is. */
export abstract class TextContainer extends Container {
  abstract setHorizAlignment(alignment: HorizontalAlignment): void;
  /**
   * Must also take 'auto', the baseline at y, which has no shorthand here.
   */
  abstract setVertAlignment(alignment: VerticalAlignment): void;

  alignLeft(): void {
    this.setHorizAlignment('left');
  }

  alignCenter(): void {
    this.setHorizAlignment('center');
  }

  alignRight(): void {
    this.setHorizAlignment('right');
  }

  alignTop(): void {
    this.setVertAlignment('top');
  }

  alignMiddle(): void {
    this.setVertAlignment('middle');
  }

  /**
   * A plain text 20 pixels high has 8 of them above its y here, but 10 with 'middle'.
   */
  alignCentral(): void {
    this.setVertAlignment('central');
  }

  alignBottom(): void {
    this.setVertAlignment('bottom');
  }
}
