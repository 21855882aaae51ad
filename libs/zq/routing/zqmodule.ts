import ko from 'knockout';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { MODULE_DEFAULTS } from './module-defaults';
import { type ModuleConfig, ModuleRegion } from './module-region';

export type { RequireFunction } from './module-loading';
export type { ModuleAnimation, ModuleAnimationContext, ModuleConfig } from './module-region';

export const ModuleBinding = { defaults: MODULE_DEFAULTS };

const MEMBERS: (keyof ModuleConfig)[] = [
  'name',
  'params',
  'lifecycleListener',
  'cacheKey',
  'require',
  'animation',
  'view',
  'viewModel',
  'cleanupMode',
];

/** Reads the binding's value through its observables, so that a change of one shows another module. */
function readConfig(value: unknown): ModuleConfig {
  const config = ko.unwrap(value) as Record<string, unknown> | string | undefined;
  if (typeof config === 'string') return { name: config };
  // A page clears a member by null.
  return Object.fromEntries(MEMBERS.map((member) => [member, ko.unwrap(config?.[member]) ?? undefined]));
}

ko.bindingHandlers.zqModule = {
  init(host: Node, valueAccessor, _allBindings, _viewModel, bindingContext) {
    const region = new ModuleRegion(host, valueAccessor, bindingContext as ko.BindingContext);
    // Goes on while the host is out of the page for a while, unlike one that the library ends by itself.
    const following = ko.computed(() => {
      const config = readConfig(valueAccessor());
      ko.ignoreDependencies(() => region.show(config));
    });
    ko.utils.domNodeDisposal.addDisposeCallback(host, () => {
      following.dispose();
      region.dispose();
    });
    return { controlsDescendantBindings: true };
  },
};
ko.virtualElements.allowedBindings.zqModule = true;

registerLegacyNamespaceProp('ModuleBinding', ModuleBinding);
