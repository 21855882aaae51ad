/** A visualization as small as can be, which shows what becomes of options, data and templates on their way. */
import { __registerWidget, CustomElementBridge } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { KeySet } from 'zqs/zqkeyset';
import { LumoBaseComponent, type VisualOptions } from 'zqs/zqlumo-base';
import {
  Automation,
  BaseComponent,
  type ComponentCallback,
  type Context,
  CSSStyle,
  type Displayable,
  EventFactory,
  Rect,
  TextUtils,
} from 'zqs/zqlumo-toolkit';

interface Bar {
  id: string;
  load: number;
  bars?: Bar[];
}

export interface BarsOptions {
  bars?: Bar[];
  barStyle?: PlainRecord;
  selection?: unknown[];
  translations?: PlainRecord;
  tooltip?: { renderer(context: PlainRecord): unknown };
}

class BarsAutomation extends Automation<Bars> {
  override getDomElementForSubId(subId: string): Element | null {
    const [, index] = /^bar\[(\d+)\]$/.exec(subId) ?? [];
    const bar = index === undefined ? null : (this.getComponent().getChildAt(Number(index)) ?? null);
    return bar?.getElem() ?? super.getDomElementForSubId(subId);
  }

  override GetSubIdForDomElement(displayable: Displayable): string {
    return `bar[${this.getComponent().getChildIndex(displayable)}]`;
  }
}

/** Draws a bar for each record and remembers what it was told. */
export class Bars extends BaseComponent<BarsOptions> {
  /** What the component was asked to do, in this order. */
  calls: string[] = [];
  /** In pixels, as the texts of the last drawing had it. */
  lineHeight = 0;
  /** Holds back the report that the drawing is ready, as an animation does. */
  isAnimated = false;
  readonly #automation = new BarsAutomation(this);

  override render(options: BarsOptions | null, width: number, height: number): void {
    this.calls.push(`render ${width}x${height}`);
    this.Options = options ?? this.Options;
    this.lineHeight = TextUtils.getTextStringHeight(this.context, new CSSStyle(this.Options.barStyle));
    this.removeChildren();
    this.Options.bars?.forEach(({ load }, i) => {
      this.addChild(new Rect(this.context, i * 10, 0, 8, load));
    });
    this.UpdateAriaAttributes();
    if (!this.isAnimated) this.RenderComplete();
  }

  override select(selection: readonly unknown[]): void {
    this.calls.push(`select ${selection}`);
  }

  getAutomation(): Automation {
    return this.#automation;
  }

  selectByUser(selection: unknown[]): void {
    this.dispatchEvent(EventFactory.newSelectionEvent(selection));
  }
}

export class ZqTestBars extends LumoBaseComponent {
  override _CreateLumoComponent(context: Context, callback: ComponentCallback, callbackObj: unknown): Bars {
    return new Bars(context, callback, callbackObj);
  }

  override _GetSimpleDataProviderConfigs() {
    const getExpanded = () => this.options.expanded;
    return {
      data: {
        templateName: 'barTemplate',
        templateElementName: 'zq-test-bar',
        resultPath: 'bars',
        getAliasedPropertyNames: () => ({ value: 'load' }),
        get expandedKeySet() {
          return getExpanded();
        },
      },
    };
  }

  override _OptionChangeHandler(options: PlainRecord, isByUser: boolean): void {
    if ('expanded' in options && !isByUser) this._readAnew('data');
    super._OptionChangeHandler(options, isByUser);
  }

  override _KeepsOptionsOnResize(): boolean {
    return true;
  }

  override _GetComponentDeferredDataPaths() {
    return { root: ['bars'] };
  }

  override _GetComponentRendererOptions() {
    return [{ path: 'tooltip/renderer', slot: 'tooltipTemplate' }];
  }

  override _GetChildStyleClasses() {
    return { 'zq-test-bar-style': { path: 'barStyle', property: 'TEXT' } };
  }

  override _ConvertLocatorToSubId(locator: { subId: string; index?: unknown }): string {
    return locator.subId === 'zq-test-bar' ? `bar[${locator.index}]` : locator.subId;
  }

  override _ConvertSubIdToLocator(subId: string) {
    return subId.startsWith('bar') ? { subId: 'zq-test-bar', index: this._GetFirstIndex(subId) } : {};
  }
}
__registerWidget('zq.zqTestBars', LumoBaseComponent, ZqTestBars);

declare global {
  interface TorvikComponents {
    'zq-test-bars': {
      props: {
        bars?: Bar[] | Promise<Bar[]>;
        barStyle?: object;
        data?: DataProvider;
        expanded?: KeySet;
        onExpandedChanged?: (expanded: KeySet) => void;
        selection?: unknown[];
        onSelectionChanged?: (selection: unknown[]) => void;
        tooltip?: { renderer?(context: object): object };
        trackResize?: VisualOptions['trackResize'];
      };
      methods: { refresh(): void; whenReady(): Promise<boolean> };
    };
    'zq-test-bar': { props: { value?: number; kind?: 'hot' | 'cold' } };
  }
}

CustomElementBridge.register('zq-test-bars', {
  metadata: {
    properties: {
      bars: { type: 'Array<object>|Promise' },
      barStyle: { type: 'object' },
      data: { type: 'object' },
      expanded: { type: 'object', writeback: true },
      selection: { type: 'Array<any>', writeback: true },
      tooltip: { type: 'object', properties: { renderer: { type: 'function' } } },
      trackResize: { type: 'string', enumValues: ['on', 'off'] },
    },
    methods: { refresh: {}, whenReady: {} },
    slots: { barTemplate: { data: {} }, tooltipTemplate: { data: {} } },
    extension: { _WIDGET_NAME: 'zqTestBars' },
  },
});

CustomElementBridge.register('zq-test-bar', {
  metadata: {
    properties: { value: { type: 'number' }, kind: { type: 'string', enumValues: ['hot', 'cold'] } },
    extension: { _CONSTRUCTOR: class {} },
  },
});
