/** A page region that the hierarchical router fills, with a region for a child router in one of its screens. */
import ko from 'knockout';
import 'zqs/theme/brevin.css';
import 'zqs/zqbindings';
import { registerModules, registerTexts } from 'zqs/zqloader';
import 'zqs/zqmodule';
import { ModuleAnimations } from 'zqs/zqmoduleanimations';
import { Router } from 'zqs/zqrouter';
import { isAnimated, views } from './views';

/** What the region of a router shows, with the animation for the way in which the router has moved. */
function makeConfig(router: Router) {
  return ko.pureComputed(() => {
    const config = router.moduleConfig;
    const { direction = 'forward' } = config.params.zqRouter;
    return isAnimated ? { ...config, animation: ModuleAnimations.getNavigateAnimation(direction) } : config;
  });
}

class Incidents {
  readonly router = Router.rootInstance.getChildRouter('incidents') as Router;
  readonly moduleConfig = makeConfig(this.router);
}

registerModules({
  home: async () => ({ default: {} }),
  incidents: async () => ({ default: Incidents }),
  list: async () => ({
    default: { open: () => Router.rootInstance.getChildRouter('incidents')?.go('details') },
  }),
  details: async () => ({ default: {} }),
});
registerTexts(views('<section data-bind="zqModule: moduleConfig"></section>'));

function enterIncidents(): void {
  const root = Router.rootInstance;
  if (root.getChildRouter('incidents')) return;
  root.createChildRouter('incidents').configure({ list: { label: 'List' }, details: { label: 'Details' } });
  Router.sync();
}

Router.defaults.urlAdapter = new Router.urlParamAdapter();
Router.defaults.baseUrl = location.pathname;
const router = Router.rootInstance.configure({
  home: { label: 'Home' },
  incidents: { label: 'Incidents', enter: enterIncidents },
});
Router.sync();
ko.applyBindings({ router, moduleConfig: makeConfig(router) });
