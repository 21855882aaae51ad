/*
 * Stands for the overview's window in keyboard navigation and for screen readers. It keeps no
 * reference to the window but asks the overview at every call, since a render may replace it.
 * Without a window the answers are null or an empty rectangle, and no ring is drawn.
 */
import { Config } from 'zqs/zqconfig';
import {
  type Displayable,
  type LogicalObject,
  type LumoKeyboardNavigable,
  Rectangle,
  RingedObject,
  type RingKeeper,
} from 'zqs/zqlumo-toolkit';
import { Translations } from 'zqs/zqtranslation';
import type { Overview } from './overview';

/** The window as the keyboard and screen readers find it. */
export class WindowPeer extends RingedObject implements LogicalObject, LumoKeyboardNavigable {
  constructor(private readonly overview: Overview) {
    super();
  }

  getDisplayable(): Displayable | null {
    return this.overview.getSlidingWindow();
  }

  getAriaLabel(): string {
    const options = { style: 'percent', numberingSystem: 'latn' } as const;
    const { format } = new Intl.NumberFormat(Config.getLocale(), options);
    // Shares of the range become percentages, such as 0.25 to 25%, written in the manner of the
    // locale but with Latin digits.
    const parts = this.overview.getShownPart().map((part) => format(part));
    return Translations.getTranslatedString('zq-lumoBaseComponent.labelVisibleRange', parts);
  }

  /**
   * Navigation ends where it began, as the window has no neighbours to go to.
   */
  getNextNavigable(): this {
    return this;
  }

  getKeyboardBoundingBox(target?: Displayable | null): Rectangle {
    return this.getDisplayable()?.getDimensions(target) ?? new Rectangle();
  }

  getTargetElem(): Element | null {
    return this.getDisplayable()?.getElem() ?? null;
  }

  /** Drawn anew each time, since the window may have got another size. */
  override showKeyboardFocusEffect(): void {
    this.hideKeyboardFocusEffect();
    super.showKeyboardFocusEffect();
  }

  protected override showRing(ring: RingKeeper): void {
    const window = this.overview.getSlidingWindow();
    // The rectangle begins at 0, 0 because it is relative to the window, not to the overview.
    if (window) ring.show(window, new Rectangle(0, 0, window.getWidth(), window.getHeight()), -1);
  }
}
