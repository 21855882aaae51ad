import ko from 'knockout';
import type { ShowAgain } from './module-region';
import type { Router } from './router';
import type { RoutedViewModel, RouterState } from './router-state';

/** What a module gets to know about the router that shows it, as its parameter `zqRouter`. */
export interface RouterParameters {
  parentRouter: Router;
  /** How the router last moved; read when asked for. */
  readonly direction: string | undefined;
  parameters: Record<string, ko.Observable<unknown>>;
}

/** Tells a module region what to show. */
export interface RouterModuleConfig {
  readonly name: string | undefined;
  readonly params: { zqRouter: RouterParameters };
  readonly lifecycleListener: {
    attached(info: { viewModel?: RoutedViewModel }): void;
    failed(info: { showAgain: ShowAgain }): void;
  };
}

/**
 * The configuration that shows a router's current state. It is replaced when another module is to be shown.
 * When only parameters change, their observables do, and the shown module stays.
 */
export function observeModuleConfig(router: Router): ko.Observable<RouterModuleConfig> {
  const getPlace = () => router.parent?.stateId.peek();
  // The same for all states, and before the first one: pages wrap what is in it.
  const lifecycleListener: RouterModuleConfig['lifecycleListener'] = {
    attached: ({ viewModel }) => {
      const current = router.currentState.peek();
      if (current) current.viewModel = viewModel;
    },
    failed: ({ showAgain }) => router._retries.add(showAgain),
  };
  const makeConfig = (state?: RouterState) => ({
    name: state?.getModuleName(),
    params: makeParams(router, state),
    lifecycleListener,
  });
  const observable: ko.Observable<RouterModuleConfig> = ko.observable(makeConfig(router.currentState.peek()));
  let shown = router.currentState.peek();
  /** The parent's state in which this router's region stands. */
  let place = getPlace();

  ko.computed(() => {
    const state = router.currentState();
    const name = state?.getModuleName();
    const config = observable.peek();
    if (state === shown && name === config.name) return;
    const viewModel = shown?.viewModel;
    // When the state comes again, nobody should ask a module that has gone.
    if (shown) shown.viewModel = undefined;
    const isReturn = !shown;
    shown = state;
    // The region goes with the view around it, and shouldn't be seen empty before.
    if (!state && place !== getPlace()) return;
    place = getPlace();
    if (name !== config.name || isReturn) {
      router._retries.clear();
      observable(makeConfig(state));
    } else if (state) {
      // The shown module serves the new state as well.
      state.viewModel = viewModel;
      setParameters(config.params.zqRouter.parameters, state.parameters);
      for (const showAgain of router._retries) showAgain(true);
    }
  });
  return observable;
}

/** The configuration as one record for good, whose members are read from what the observable holds. */
export function followModuleConfig(observable: ko.Observable<RouterModuleConfig>): RouterModuleConfig {
  return {
    get name() {
      return observable().name;
    },
    get params() {
      return observable().params;
    },
    get lifecycleListener() {
      return observable().lifecycleListener;
    },
  };
}

function makeParams(router: Router, state?: RouterState): RouterModuleConfig['params'] {
  const parameters: RouterParameters['parameters'] = {};
  setParameters(parameters, state?.parameters ?? {});
  return {
    zqRouter: {
      parentRouter: router,
      get direction() {
        return router._navigationType;
      },
      parameters,
    },
  };
}

function setParameters(observables: RouterParameters['parameters'], values: Record<string, unknown>): void {
  for (const name of Object.keys({ ...observables, ...values })) {
    observables[name] ??= ko.observable();
    observables[name](values[name]);
  }
}
