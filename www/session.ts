import ko from 'knockout';
import type { ModuleConfig } from 'zqs/zqmodule';
import { ModuleAnimations } from 'zqs/zqmoduleanimations';
import { Router } from 'zqs/zqrouter';
import { isAgreementAccepted } from './agreement';
import type { Launcher } from './launcher';

/** What the page region shows before the router's screens: the sign-in, then perhaps the licence agreement. */
const beforeScreens = ko.observable<ModuleConfig | undefined>({ name: 'login/login' });

/** What the page region shows. */
export const moduleConfig = ko.pureComputed((): ModuleConfig => beforeScreens() ?? getScreenConfig());

/** Screens come and go the way the user moves through them. */
function getScreenConfig(): ModuleConfig {
  const { name, params, lifecycleListener } = Router.rootInstance.moduleConfig;
  return {
    name,
    params,
    lifecycleListener: { ...lifecycleListener, transitionCompleted: focusScreen },
    animation: ModuleAnimations.getNavigateAnimation(params.zqRouter.direction ?? ''),
  };
}

/** Lets keyboards and screen readers go on at the top of a new screen, unless it has put the focus elsewhere. */
function focusScreen(): void {
  if (document.activeElement === document.body) document.getElementById('page-container')?.focus();
}

/** True once the screens are shown. */
export const loggedIn = ko.pureComputed(() => beforeScreens() === undefined);

/** Prepares the page for the user who has just signed in, and shows what comes first. */
export async function startSession(launcher: Launcher): Promise<void> {
  await launcher.waitDevice();
  await launcher.setLocale();
  const application = await launcher.createWebApplication();
  if (isAgreementAccepted(application.iotUser.userName)) await showScreens();
  else {
    beforeScreens({
      name: 'eula/eula',
      lifecycleListener: { transitionCompleted: focusScreen },
      animation: ModuleAnimations.moveForward,
    });
  }
}

/** Hands the page region to the router, with the screen that the address names, or the first. */
export async function showScreens(): Promise<void> {
  await Router.sync();
  beforeScreens(undefined);
}

/** Loads the page anew, without a screen in its address: nothing of this user or server reaches the next. */
export function signOut(): void {
  location.replace(location.pathname);
}
