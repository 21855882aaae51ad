/*
 * Turns the announcements of a core router into one observable, from which path, parameters and
 * detail are computed, so that bindings follow the states it shows.
 */
import ko from 'knockout';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import type { CoreRouterState } from './core-routes';
import type { CoreRouter } from './zqcorerouter';

/** Offers the state of a core router to bindings. */
export class BindingRouterAdapter {
  readonly state: ko.Observable<CoreRouterState | undefined>;
  readonly path = ko.pureComputed(() => this.state()?.path);
  readonly params = ko.pureComputed(() => this.state()?.params ?? {});
  readonly detail = ko.pureComputed(() => this.state()?.detail ?? {});
  /** Ends the adapter. */
  readonly dispose: () => void;

  constructor(router: CoreRouter) {
    // The router may show nothing yet. Then the path is undefined, and parameters and detail are
    // empty objects.
    this.state = ko.observable(router._activeState);
    this.dispose = router.currentState.subscribe(({ state }) => {
      Logger.info('Router(%s) shows %s', router._name, state.path);
      this.state(state);
    });
  }
}

registerLegacyNamespaceProp('BindingRouterAdapter', BindingRouterAdapter);
