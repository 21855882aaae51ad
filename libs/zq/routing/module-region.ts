import ko from 'knockout';
import { Context } from 'zqs/zqcontext';
import { Logger } from 'zqs/zqlogger';
import { MODULE_DEFAULTS } from './module-defaults';
import { callMethod, ModuleLifecycle } from './module-lifecycle';
import { endsWithView, loadModuleParts, makeViewModel, type RequireFunction } from './module-loading';
import { getScrollPosition, ModuleView, scrollAtOnce, toNodes } from './module-view';

export type ViewModel = object;

/** What an animation gets to know about a change of modules. */
export interface ModuleAnimationContext {
  /** The region: an element, or the comment that opens a virtual one. */
  node: Node;
  valueAccessor?: () => unknown;
  /** True for the first module of a region. */
  isInitial: boolean;
  oldViewModel?: ViewModel;
  newViewModel?: ViewModel;
}

export interface ModuleAnimation {
  canAnimate?(context: ModuleAnimationContext): boolean;
  /** May give parents in which the two views stand while they are animated. */
  prepareAnimation(
    context: ModuleAnimationContext,
  ): { newViewParent?: Element; oldViewParent?: Element } | undefined;
  animate(context: ModuleAnimationContext): Promise<unknown>;
  /** Takes away what was there only for the animation. The old view has left it by then. */
  cleanUp?(context: ModuleAnimationContext): void;
}

/** What a region is to show: a module by its name, or a view and a view model as they are. */
export interface ModuleConfig {
  name?: string;
  /** Handed to the view model. */
  params?: unknown;
  /**
   * Its methods `attached`, `bindingsApplied`, `detached` and `transitionCompleted` hear how the module fares, and
   * `failed` that it can't be shown.
   */
  lifecycleListener?: object;
  /** Keeps the module under this key while another one is shown. */
  cacheKey?: string;
  /** Loads the module in place of the page's loader. */
  require?: RequireFunction;
  animation?: ModuleAnimation;
  view?: unknown;
  viewModel?: ViewModel;
  /** "none" leaves the bindings of a given view alone when it goes. */
  cleanupMode?: 'onDisconnect' | 'none';
}

/** Has a region load again what it could not load, and for another record also what threw. What is there stays. */
export type ShowAgain = (isOtherRecord: boolean) => void;

interface Module {
  view: ModuleView;
  viewModel?: ViewModel;
  config: ModuleConfig;
  lifecycle: ModuleLifecycle;
}

/** On the element of a region that keeps cached views, which is no view itself. */
export const CACHE_CLASS = 'zq-helper-module-cache';
const MODULE_ELEMENT = 'zq-module';

/** One region of the page, which shows one module at a time. */
export class ModuleRegion {
  /** Views stand before this comment, also where the region itself is made of comments. */
  readonly #end = document.createComment(' end of the region ');
  /** The modules with a cache key, also while they are shown. */
  readonly #cache = new Map<string, Module>();
  #cacheHolder?: HTMLElement;
  #shown?: Module;
  #isInitial = true;
  /** Resolves the busy state of the running change. While it is the same function, that change is still wanted. */
  #endChange?: () => void;
  /** What the region was to show last, if that isn't there. */
  #missing?: { config: ModuleConfig; isLoaded: boolean };

  constructor(
    private readonly host: Node,
    private readonly valueAccessor: () => unknown,
    private readonly bindingContext: ko.BindingContext,
  ) {
    ko.virtualElements.setDomNodeChildren(host, [this.#end]);
  }

  /** Shows another module. One that is still loading is dropped. */
  show(config: ModuleConfig): void {
    const end = this.#beginChange(config);
    const cached = config.cacheKey === undefined ? undefined : this.#cache.get(config.cacheKey);
    try {
      if (cached) this.#change(this.#makeModule(config, cached.view, cached.viewModel), end, true);
      else if (config.view !== undefined) this.#change(this.#takeGivenModule(config), end);
      else if (config.name) this.#load(config, config.name, end);
      else this.#change(undefined, end);
    } catch (error) {
      end();
      throw error;
    }
  }

  /** Ends what the region shows and what it keeps. The binding library cleans their views. */
  dispose(): void {
    this.#endChange?.();
    this.#missing = undefined;
    const modules = new Set(this.#cache.values());
    if (this.#shown) modules.add(this.#shown);
    this.#cache.clear();
    this.#shown = undefined;
    for (const module of modules) {
      // A view that was given may live on.
      if (module.config.view !== undefined) this.#leave(module);
      else disposeViewModel(module);
    }
  }

  #beginChange(config: ModuleConfig): () => void {
    this.#endChange?.();
    this.#missing = undefined;
    const element = this.host instanceof Element ? this.host : (this.host.parentElement ?? document.body);
    const resolve = Context.getContext(element)
      .getBusyContext()
      .addBusyState({ description: () => `zqModule shows ${describe(config)}` });
    this.#markBusy(true);
    const end = () => {
      if (this.#endChange !== end) return;
      this.#endChange = undefined;
      this.#markBusy(false);
      resolve();
    };
    this.#endChange = end;
    return end;
  }

  /** For screen readers, and for style sheets that show the user that something is on its way. */
  #markBusy(isBusy: boolean): void {
    if (this.host instanceof Element) this.host.ariaBusy = isBusy ? 'true' : null;
  }

  async #load(config: ModuleConfig, name: string, end: () => void): Promise<void> {
    let isLoaded = false;
    try {
      const [view, module] = await loadModuleParts(name, config.require);
      isLoaded = true;
      if (this.#endChange !== end) return;
      const viewModel = ko.ignoreDependencies(() => makeViewModel(module, config.params));
      this.#change(this.#makeModule(config, new ModuleView(toNodes(view)), viewModel), end);
    } catch (error) {
      Logger.error('zqModule could not show %s: %o', name, error);
      // The page may have asked once more for what it shows.
      const shown = this.#shown?.config;
      const isThere = shown?.name === name && shown.params === config.params;
      if (this.#endChange === end && !isThere) this.#missing = { config, isLoaded };
      this.#fail(config, end);
    }
  }

  readonly #showAgain: ShowAgain = (isOtherRecord) => {
    if (!this.#missing) return;
    const { config, isLoaded } = this.#missing;
    // What threw would do so again, and may itself have asked for a page inside it.
    if (!isLoaded || isOtherRecord) ko.ignoreDependencies(() => this.show(config));
  };

  /** Ends a change whose module can't be shown. Nobody hears of one that another has overtaken. */
  #fail(config: ModuleConfig, end: () => void): void {
    if (this.#endChange === end)
      callMethod(config.lifecycleListener, 'failed', { showAgain: this.#showAgain });
    end();
  }

  #takeGivenModule(config: ModuleConfig): Module {
    const view = ModuleView.take(toNodes(config.view), config.viewModel);
    if (view) return this.#makeModule(config, view, config.viewModel);
    const id = this.#end.parentElement?.id;
    throw new Error(`The zq-module with id '${id}' cannot apply binding on a previously cleaned view.`);
  }

  #makeModule(config: ModuleConfig, view: ModuleView, viewModel: ViewModel | undefined): Module {
    const parent = this.#end.parentElement;
    const moduleElement =
      config.view !== undefined && parent?.localName === MODULE_ELEMENT ? parent : undefined;
    const lifecycle = new ModuleLifecycle(
      this.host,
      this.valueAccessor,
      moduleElement,
      config,
      viewModel,
      view,
    );
    return { view, viewModel, config, lifecycle };
  }

  #change(module: Module | undefined, end: () => void, fromCache = false): void {
    const old = this.#shown;
    this.#shown = module;
    if (module?.config.cacheKey !== undefined) this.#cache.set(module.config.cacheKey, module);
    if (module && module.view === old?.view) {
      end();
      return;
    }
    const context = this.#describeChange(old, module);
    if (module) this.#isInitial = false;
    module?.lifecycle.tellStart();

    const wanted = module?.config.animation;
    const animation = wanted && (wanted.canAnimate?.(context) ?? true) ? wanted : undefined;
    const parents = animation?.prepareAnimation(context) ?? {};
    const region = context.node instanceof Element ? context.node : undefined;
    if (old && region) old.view.regionScroll = getScrollPosition(region);
    if (!animation) this.#leave(old);
    else if (old && parents.oldViewParent) {
      old.view.place(parents.oldViewParent, null);
      scrollAtOnce(parents.oldViewParent, old.view.regionScroll);
    }

    const isAttached = module !== undefined && this.#attach(module, parents.newViewParent, fromCache);
    if (isAttached && region) scrollAtOnce(region, module.view.regionScroll);
    const finish = () => {
      // Another change may have followed, and even have brought the old module back.
      if (animation && old?.view !== this.#shown?.view) this.#leave(old);
      animation?.cleanUp?.(context);
      if (isAttached && module === this.#shown) {
        // The animation's own parent was only for the time of the change.
        if (parents.newViewParent) module.view.place(this.#end.parentNode as Node, this.#end);
        module.lifecycle.tell('transitionCompleted');
      }
      if (module && !isAttached) this.#fail(module.config, end);
      else end();
    };
    if (animation) animation.animate(context).then(finish, finish);
    else finish();
  }

  #describeChange(old: Module | undefined, module: Module | undefined): ModuleAnimationContext {
    const moduleElement = module?.lifecycle.moduleElement;
    return {
      node: moduleElement ?? this.host,
      valueAccessor: moduleElement ? undefined : this.valueAccessor,
      isInitial: this.#isInitial,
      oldViewModel: old?.viewModel,
      newViewModel: module?.viewModel,
    };
  }

  /** Gives false when the view can't be bound, which keeps no old one from leaving. */
  #attach(module: Module, parent: Element | undefined, fromCache: boolean): boolean {
    const { view, viewModel, config, lifecycle } = module;
    try {
      if (parent) view.place(parent, null);
      else view.place(this.#end.parentNode as Node, this.#end);
      const isNew = !fromCache && !view.isBoundTo(viewModel);
      if (isNew) {
        const context = this.bindingContext.createChildContext(viewModel, undefined, (child) => {
          Object.assign(child, { $module: viewModel });
        });
        view.bind(context);
      }
      lifecycle.tell('attached', { fromCache });
      if (isNew) lifecycle.tell('bindingsApplied');
      return true;
    } catch (error) {
      Logger.error('zqModule could not bind %s: %o', describe(config), error);
      this.#dropFromCache(module);
      return false;
    }
  }

  /** From now on the module is like one without a key: it ends when another is shown, which may be the next try. */
  #dropFromCache(module: Module): void {
    const { cacheKey, ...config } = module.config;
    if (cacheKey === undefined) return;
    this.#cache.delete(cacheKey);
    module.config = config;
  }

  #leave(module: Module | undefined): void {
    if (!module) return;
    const { view, config, lifecycle } = module;
    if (config.cacheKey === undefined) {
      lifecycle.tell('detached');
      view.remove(config.cleanupMode !== 'none');
      disposeViewModel(module);
    } else if (this.#cache.has(config.cacheKey)) {
      view.place(this.#getCacheHolder(), null);
      lifecycle.tell('detached', { cachedNodes: view.getNodes() });
    } else {
      // The region has ended, with all that it kept, while this view was on its way out.
      view.remove();
    }
  }

  /** Where cached views keep their bindings alive, out of sight. */
  #getCacheHolder(): HTMLElement {
    if (!this.#cacheHolder) {
      this.#cacheHolder = document.createElement('div');
      this.#cacheHolder.className = CACHE_CLASS;
      this.#cacheHolder.hidden = true;
      ko.virtualElements.prepend(this.host, this.#cacheHolder);
    }
    return this.#cacheHolder;
  }
}

function describe(config: ModuleConfig): string {
  return config.name ?? 'a given view';
}

/** A view model that was given belongs to whoever made it, unless that was for this view, which can't come back. */
function disposeViewModel({ viewModel, config }: Module): void {
  const isOver = config.view === undefined || (config.cleanupMode !== 'none' && endsWithView(viewModel));
  if (isOver) callMethod(viewModel, MODULE_DEFAULTS.disposeMethod);
}
