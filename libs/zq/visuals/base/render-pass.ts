import type { PlainRecord } from 'zqs/zqcore-base';
import { getShowLoadingDelay, LoadingStatus } from 'zqs/zqloadingstatus';
import { Logger } from 'zqs/zqlogger';
import { JsonUtils, type NoCloneMap } from 'zqs/zqlumo-toolkit';
import { Translations } from 'zqs/zqtranslation';
import { type DeferredDataPaths, findDeferredValues } from './deferred-data';
import { DrawingHost } from './drawing-host';
import { FontWatch } from './font-watch';
import { LumoJsonPath } from './option-path';
import { LumoStyleProcessor, type StyleDefinitions } from './theme-styles';

/** Values for a record, each with its place there. */
export interface PlacedValues {
  paths: string[];
  values: unknown[];
}

function readTextSize(): string {
  return getComputedStyle(document.documentElement).fontSize;
}

/**
 * Prepares options for the component. Each pass works on a copy of the element's own ones, puts the theme's styles,
 * data, templates and renderers into it, and hands it over when all that was still to come is there. Only the newest
 * pass counts.
 */
export abstract class RenderPassWidget extends DrawingHost {
  static override options: object = {};
  /** In pixels, as the component was last drawn; null before the first time. */
  declare _width: number | null;
  declare _height: number | null;
  /** The room for the next pass, if that was measured already; null when there is none to draw in. */
  declare _room?: { width: number; height: number } | null;
  declare _renderCount: number;
  /** How many values the newest pass still waits for. */
  declare _numDeferredObjs: number;
  /** The options of the newest pass while it waits. */
  declare _optionsCopy: PlainRecord | null;
  /** Set while the drawing is out of date, since nobody could see another one. */
  declare _renderNeeded: boolean;
  declare _noClonePaths?: NoCloneMap;
  declare _styleProcessor?: LumoStyleProcessor;
  /** That of the page when the theme was read, which gives its sizes by it. */
  declare _textSize?: string;
  declare _fontWatch?: FontWatch;
  /** Whether the keyboard stops here because of the drawing, and not of the page. */
  declare _isTabStop: boolean;
  declare _loadingStatus: LoadingStatus;

  override _ComponentCreate(): void {
    super._ComponentCreate();
    this._width = null;
    this._height = null;
    this._renderCount = 0;
    this._numDeferredObjs = 0;
    this._optionsCopy = null;
    this._renderNeeded = false;
    this._isTabStop = false;
    this._loadingStatus = new LoadingStatus();
    this._fontWatch = new FontWatch(this._context!, () => !this._renderNeeded && this._RequestRender());
  }

  abstract _RequestRender(): void;

  /** @param isResize whether only the size has changed */
  _Render(isResize = false): void {
    this._forgetPass();
    if (!this._takeRoom()) return;
    this._NotReady();
    this._try(() => {
      if (isResize && this._KeepsOptionsOnResize() && this._component?.getOptions()) {
        this._component.render(null, this._width ?? 0, this._height ?? 0);
        return;
      }
      this._LoadResources();
      const options = JsonUtils.clone(this.options as PlainRecord, null, this._GetComponentNoClonePaths());
      this._PrepareOptions(options);
      if (this._numDeferredObjs > 0) this._waitWith(options);
      else this._RenderComponent(options, isResize);
    });
  }

  /** Takes the room that there is for the drawing. Where there is none, that waits until there is. */
  _takeRoom(): boolean {
    if (this._room === undefined) this._lookAtPage();
    const room = this._room;
    this._room = undefined;
    this._renderNeeded = !room;
    if (!room) {
      this._MakeReady();
      return false;
    }
    this._width = room.width;
    this._height = room.height;
    return true;
  }

  /** Whether the component, in another size, draws again what it has. It gets null in place of options then. */
  _KeepsOptionsOnResize(): boolean {
    return false;
  }

  /** Does a part of a pass. If it fails, the page must not wait for the drawing. */
  _try(work: () => void): void {
    try {
      work();
    } catch (error) {
      Logger.error(`The visualization '${this.element[0].id}' could not be drawn: %o`, error);
      this._MakeReady();
    }
  }

  _waitWith(options: PlainRecord): void {
    this._optionsCopy = options;
    this._showLoading();
  }

  /** Has what is still drawn step back, if nothing takes its place soon. */
  _showLoading(): void {
    const { element } = this._loadingStatus;
    if (!element.isConnected) this.element.append(element);
    const text = Translations.getTranslatedString('zq-zqListView.msgFetchingData');
    this._loadingStatus.show(text, getShowLoadingDelay());
  }

  override _MakeReady(): void {
    this._loadingStatus.hide();
    super._MakeReady();
  }

  /** What a pass still waits for comes too late from now on. */
  _forgetPass(): void {
    this._renderCount += 1;
    this._numDeferredObjs = 0;
    this._optionsCopy = null;
  }

  /** Measures the room for the next pass. */
  _lookAtPage(): void {
    this._room = this._context?.isReadyToRender() ? this._getSize() : null;
  }

  /** The size of the room for the drawing, in pixels. */
  _getSize(): { width: number; height: number } {
    return { width: this.element.width() ?? 0, height: this.element.height() ?? 0 };
  }

  /** Completes the copy. What isn't there yet is put in by `_DeferValues`. */
  _PrepareOptions(options: PlainRecord): void {
    this._ProcessStyles(options);
    const paths = this._GetComponentDeferredDataPaths();
    const deferred = findDeferredValues(options, paths, (record) => this._GetDataContext(record));
    for (const { target, path, promise } of deferred) this._DeferValue(target, path, promise, []);
  }

  /** Hands the options to the component, which reports when it is ready. */
  _RenderComponent(options: PlainRecord, _isResize = false): void {
    this._loadingStatus.hide();
    this._component?.render(options, this._width ?? 0, this._height ?? 0);
    this._fontWatch?.follow();
    this._updateTabStop();
  }

  /** The keyboard stops at drawings that the user can work with, unless the page has decided that itself. */
  _updateTabStop(): void {
    const [element] = this.element;
    // What is drawn in another drawing is reached through that.
    const isInteractive = this._context?.getContainer() === element && this._context.isInteractive();
    if (!isInteractive) element.removeAttribute('aria-activedescendant');
    if (isInteractive && !element.hasAttribute('tabindex')) {
      element.tabIndex = 0;
      this._isTabStop = true;
    } else if (!isInteractive && this._isTabStop) {
      element.removeAttribute('tabindex');
      this._isTabStop = false;
    }
  }

  /** Elements put here what their component needs of the page into the option `_resources`. */
  _LoadResources(): void {}

  _ProcessStyles(options: PlainRecord): void {
    if (!this._styleProcessor) {
      this._styleProcessor = new LumoStyleProcessor();
      this._textSize = readTextSize();
    }
    this._styleProcessor.processStyles(this.element[0], options, this._GetChildStyleClasses());
  }

  /** Has the theme read anew when the user has chosen larger or smaller texts since. True if so. */
  _followTextSize(): boolean {
    if (!this._styleProcessor || this._textSize === readTextSize()) return false;
    this._styleProcessor = undefined;
    return true;
  }

  /** Which options take values of the theme. */
  _GetChildStyleClasses(): StyleDefinitions {
    return {};
  }

  _GetComponentDeferredDataPaths(): DeferredDataPaths {
    return {};
  }

  /** What a function is told that fetches data for an option. */
  _GetDataContext(_options: PlainRecord): PlainRecord {
    return {};
  }

  /** The options that the copy shares with the element, such as data and converters. */
  _GetComponentNoClonePaths(): NoCloneMap {
    if (!this._noClonePaths) {
      const { root = [] } = this._GetComponentDeferredDataPaths();
      const names = [...root, ...Object.keys(this._GetSimpleDataProviderConfigs())];
      this._noClonePaths = Object.fromEntries(names.map((name) => [name, true]));
    }
    return this._noClonePaths;
  }

  /** Has the newest pass wait for values that go into its options or into a record in them. */
  _DeferValues(target: PlainRecord, promise: PromiseLike<PlacedValues | null>): void {
    const renderCount = this._renderCount;
    this._numDeferredObjs += 1;
    promise.then(
      (placed) => this._renderDeferredData(renderCount, target, placed?.paths, placed?.values),
      (error) => {
        Logger.error(`Data of the visualization '${this.element[0].id}' could not be read: %o`, error);
        this._renderDeferredData(renderCount, target);
      },
    );
  }

  /** @param fallback stands there if the value can't be had */
  _DeferValue(target: PlainRecord, path: string, promise: PromiseLike<unknown>, fallback: unknown): void {
    new LumoJsonPath(target, path).setValue(fallback, true);
    const placed = promise.then((value) => ({ paths: [path], values: [value] }));
    this._DeferValues(target, placed);
  }

  _renderDeferredData(
    renderCount: number,
    optionsTo: PlainRecord,
    paths: readonly string[] = [],
    values: readonly unknown[] = [],
  ): void {
    if (!this._context || renderCount !== this._renderCount) return;
    this._numDeferredObjs -= 1;
    for (const [i, path] of paths.entries()) new LumoJsonPath(optionsTo, path).setValue(values[i], true);
    if (this._numDeferredObjs > 0 || !this._optionsCopy) return;
    const options = this._optionsCopy;
    this._optionsCopy = null;
    if (this._takeRoom()) this._try(() => this._RenderComponent(options));
  }
}
