import ko from 'knockout';
import { Logger } from 'zqs/zqlogger';
import { MODULE_DEFAULTS } from './module-defaults';
import type { ModuleConfig, ViewModel } from './module-region';
import type { ModuleView } from './module-view';

export type LifecyclePoint = 'attached' | 'bindingsApplied' | 'detached' | 'transitionCompleted';

/** For a module given to a `zq-module` element: the event of each point, and the view model's method. */
const ELEMENT_POINTS: Partial<Record<LifecyclePoint, { event: string; method: string }>> = {
  attached: { event: 'zqViewConnected', method: 'connected' },
  detached: { event: 'zqViewDisconnected', method: 'disconnected' },
  transitionCompleted: { event: 'zqTransitionEnd', method: 'transitionCompleted' },
};

/** What a point tells besides the view model: whether the view was cached, or the nodes that now are. */
export interface PointDetails {
  fromCache?: boolean;
  cachedNodes?: Node[];
}

/**
 * Calls a method if there is one. What it reads must not make the region show its module again, and what it throws
 * must not keep one module from making room for the next.
 */
export function callMethod(target: object | undefined, name: string, info?: object): void {
  const method = (target as Record<string, unknown> | undefined)?.[name];
  if (typeof method !== 'function') return;
  try {
    ko.ignoreDependencies(() => method.call(target, info));
  } catch (error) {
    Logger.error('%s of a module failed: %o', name, error);
  }
}

/** Tells the life cycle of a module to those who want to know: listener, view model, `zq-module` element. */
export class ModuleLifecycle {
  constructor(
    private readonly host: Node,
    private readonly valueAccessor: () => unknown,
    /** Set when the module was given to this element instead of being loaded by name. */
    readonly moduleElement: Element | undefined,
    private readonly config: ModuleConfig,
    private readonly viewModel: ViewModel | undefined,
    private readonly view: ModuleView,
  ) {}

  tell(point: LifecyclePoint, details: PointDetails = {}): void {
    if (this.moduleElement) {
      this.#tellElement(point);
      return;
    }
    const { host: element, valueAccessor, viewModel } = this;
    callMethod(this.config.lifecycleListener, point, { element, valueAccessor, viewModel, ...details });
    callMethod(viewModel, MODULE_DEFAULTS[`${point}Handler`], { element, valueAccessor, ...details });
  }

  tellStart(): void {
    this.#dispatch('zqTransitionStart');
  }

  #tellElement(point: LifecyclePoint): void {
    const names = ELEMENT_POINTS[point];
    if (!names) return;
    callMethod(this.viewModel, names.method, this.#describe());
    this.#dispatch(names.event, point !== 'transitionCompleted');
  }

  #dispatch(type: string, withView = true): void {
    const detail = this.#describe(withView);
    ko.ignoreDependencies(() => this.moduleElement?.dispatchEvent(new CustomEvent(type, { detail })));
  }

  #describe(withView = true): object {
    return {
      ...(this.viewModel && { viewModel: this.viewModel }),
      ...(withView && { view: this.view.getNodes() }),
    };
  }
}
