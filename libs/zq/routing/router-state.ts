import ko from 'knockout';
import type { Router } from './router';

/**
 * A callback that may refuse a change of state, at once or later. One that leads elsewhere instead calls `go` without
 * waiting for it: the next change begins only after the answer.
 */
export type Guard = () => boolean | Promise<boolean>;

export interface RouterStateConfig {
  /** Part of the page's title, behind the labels of the levels above. */
  label?: unknown;
  /** The page's whole title; it wins over all labels. */
  title?: string | (() => unknown);
  canEnter?: Guard;
  canExit?: Guard;
  /** Called when the state has become the router's current one. */
  enter?: () => void;
  parameters?: Record<string, unknown>;
  /** The name of the module that shows the state; the state's id when absent. */
  value?: string | ko.Observable<string | undefined>;
}

/** The parts of a shown view model that routers ask. */
export interface RoutedViewModel {
  canExit?: Guard;
}

export class RouterState {
  readonly _label: unknown;
  readonly _title: RouterStateConfig['title'];
  readonly _canEnter?: Guard;
  readonly _canExit?: Guard;
  readonly enter?: () => void;
  readonly parameters: Record<string, unknown>;
  /** The view model that shows the state, while it is shown. */
  viewModel?: RoutedViewModel;

  constructor(
    readonly _id: string,
    private readonly config: RouterStateConfig,
    readonly _router: Router,
  ) {
    this._label = config.label;
    this._title = config.title;
    this._canEnter = config.canEnter;
    this._canExit = config.canExit;
    this.enter = config.enter;
    this.parameters = config.parameters ?? {};
  }

  get id(): string {
    return this._id;
  }

  /** Absent while an observable name has no value yet. */
  getModuleName(): string | undefined {
    return 'value' in this.config ? ko.unwrap(this.config.value) : this._id;
  }

  /** The question to ask before the state is left. The view model knows best. */
  getExitGuard(): Guard | undefined {
    const { viewModel } = this;
    return viewModel?.canExit ? () => viewModel.canExit?.() ?? true : this._canExit;
  }
}
