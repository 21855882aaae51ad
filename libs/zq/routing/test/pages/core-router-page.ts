/** A `zq-module` element that a core router fills, with another one for a child router in one of its screens. */
import ko from 'knockout';
import 'zqs/theme/brevin.css';
import { CoreRouter } from 'zqs/zqcorerouter';
import { registerModules, registerTexts } from 'zqs/zqloader';
import 'zqs/zqmodule-element';
import { ModuleRouterAdapter, type RoutedModuleParameters } from 'zqs/zqmodulerouter-adapter';
import { UrlParamAdapter } from 'zqs/zqurlparamadapter';
import { isAnimated, views } from './views';

/**
 * Route path and module name are the same: showModule('list') gives the path "list" and the module
 * "list", which must be registered below.
 */
const showModule = (module: string) => ({ path: module, detail: { module } });

/**
 * View model of the screen with the inner region. It hangs a child router below the router that it
 * is given, and its fields are what the inner zq-module element binds to.
 */
class Incidents {
  readonly router: CoreRouter;
  readonly modules: ModuleRouterAdapter;
  readonly animation: unknown;

  constructor({ parentRouter }: RoutedModuleParameters) {
    this.router = parentRouter.createChildRouter([
      { path: '', redirect: 'list' },
      showModule('list'),
      showModule('details'),
    ]);
    this.modules = new ModuleRouterAdapter(this.router);
    this.animation = isAnimated ? this.modules.animation : undefined;
    // The child router exists only from this constructor on, so it is synced here, after its
    // adapter has been made.
    this.router.sync();
  }
}

class List {
  constructor(private readonly parameters: RoutedModuleParameters) {}
  /**
   * The route "details" belongs to the child router, so parentRouter is that one here. The arrow
   * function keeps this when a binding calls it.
   */
  readonly open = () => this.parameters.parentRouter.go({ path: 'details' });
}

registerModules({
  home: async () => ({ default: {} }),
  incidents: async () => ({ default: Incidents }),
  list: async () => ({ default: List }),
  details: async () => ({ default: {} }),
});
registerTexts(views('<zq-module config="[[modules.config]]" animation="[[animation]]"></zq-module>'));

const router = new CoreRouter([{ path: '', redirect: 'home' }, showModule('home'), showModule('incidents')], {
  urlAdapter: new UrlParamAdapter(),
});
const modules = new ModuleRouterAdapter(router);
// The region is bound before the first sync, so it is in place when the router settles on a
// screen.
ko.applyBindings({ router, modules, animation: isAnimated ? modules.animation : undefined });
router.sync();
