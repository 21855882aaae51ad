import { DomUtils } from 'zqs/zqdomutils';
import { ThemeUtils } from 'zqs/zqthemeutils';

const PREFIX = '--zq-private-table-global-';

/** The defaults that a theme gives tables. */
const NAMES = {
  display: `${PREFIX}display-default`,
  horizontalGridVisible: `${PREFIX}horizontal-grid-visible-default`,
  loadIndicator: `${PREFIX}load-indicator-default`,
  stickyLayout: `${PREFIX}sticky-layout-default`,
  statusDelay: '--zq-private-core-global-loading-indicator-delay-duration',
};

/** What the theme says about tables. */
export class TableTheme {
  get(name: keyof typeof NAMES): string {
    return ThemeUtils.getCachedCSSVarValues([NAMES[name]])[0];
  }

  hasSkeletons(): boolean {
    return this.get('loadIndicator') === 'skeleton';
  }

  /** Whether header, footer and columns may stay in sight within what scrolls. */
  hasStickyLayout(): boolean {
    return this.get('stickyLayout') !== 'disabled';
  }

  /** Milliseconds until a table tells that its rows are late. */
  getStatusDelay(): number {
    return DomUtils.getCSSTimeUnitAsMillis(this.get('statusDelay') || '250ms');
  }
}
