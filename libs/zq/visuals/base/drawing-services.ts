import { Components } from 'zqs/zqcomponentcore';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import { IntlConverterUtils } from 'zqs/zqconverterutils-i18n';
import zq, { type PlainRecord } from 'zqs/zqcore-base';
import { KeySetImpl } from 'zqs/zqkeysetimpl';
import type { Context, ReadingDirection } from 'zqs/zqlumo-toolkit';
import ZqMap from 'zqs/zqmap';
import { ThemeUtils } from 'zqs/zqthemeutils';

/** What a drawing wants to know of the widget that it is in. */
interface DrawingHost {
  _IsCustomElement(): boolean;
  _GetReadingDirection(): ReadingDirection;
  _FixRendererContext(context: PlainRecord): PlainRecord;
  /** The menu of the element, also while it is open and lies elsewhere. */
  _contextMenuGestureInit?: Element;
}

const LOCALE_HELPERS = {
  isoToDateConverter: (text: string) => IntlConverterUtils.isoToLocalDate(text),
  dateToIsoWithTimeZoneConverter: (date: Date) => date.toISOString(),
};

/** Gives a drawing what it needs of the toolkit around it. @param dataProperties the options that hold providers */
export function installServices(context: Context, host: DrawingHost, dataProperties: string[]): void {
  context.setReadingDirection(host._GetReadingDirection());
  Object.assign(context, {
    isCustomElement: () => host._IsCustomElement(),
    hasContextMenu: () => host._contextMenuGestureInit !== undefined,
    fixRendererContext: (dataContext: object) => host._FixRendererContext({ ...dataContext }),
    getThemeBehavior: ThemeUtils.getBehavior,
    getNumberConverter: (options: object) => new IntlNumberConverter(options),
    getLocaleHelpers: () => LOCALE_HELPERS,
    getTooltipAttachedCallback: () => Components.subtreeAttached,
    dataProviderProps: dataProperties,
    zqMap: ZqMap,
    KeySetImpl,
    zq,
  } satisfies Partial<Context>);
}
