import type zq from 'zqs/zqcore-base';
import type { KeySetImpl } from 'zqs/zqkeysetimpl';
import type ZqMap from 'zqs/zqmap';

/** Writes numbers as the user's locale does. */
interface NumberFormat {
  format(value: number): string;
}

/**
 * What the element that hosts a drawing puts on its context before the first render. The toolkit only reads it, and
 * does without what is absent.
 */
export abstract class HostServices {
  /** Whether the host is a custom element, whose applications get the page's own events. */
  isCustomElement?: () => boolean;
  /** Whether the host has a menu for what is drawn. */
  hasContextMenu?: () => boolean;
  /** Completes what an application's renderer is told. */
  fixRendererContext?: (dataContext: object) => object;
  /** The name of the theme's behaviour. */
  getThemeBehavior?: () => string;
  getNumberConverter?: (options: object) => NumberFormat | null;
  getLocaleHelpers?: () => Record<string, unknown>;
  /** Gives a function that wants to know of each tip that appears. */
  getTooltipAttachedCallback?: () => ((tooltip: HTMLElement) => void) | null;
  /** The options that hold data providers, which are never copied. */
  dataProviderProps?: readonly string[];
  zqMap?: typeof ZqMap;
  KeySetImpl?: typeof KeySetImpl;
  zq: typeof zq | null = null;
}
